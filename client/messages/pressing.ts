/** The ways to a message's menu, whose code comes when it is first opened. */
import { attempt } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'

export const msgMenu = (message: ClientMessage) =>
  attempt(async () => (await import('./message-menu.ts')).msgMenu(message))

/** A right-click on a message. */
export function msgCtx(event: MouseEvent, message: ClientMessage) {
  const { target } = event
  // Links, pictures and marked text have the browser's own menu.
  const isOwn = target instanceof Element && target.closest('a, img, video, audio, textarea')
  if (isOwn || message.pending || getSelection()?.toString()) return
  event.preventDefault()
  msgMenu(message)
}
