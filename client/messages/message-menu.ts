/** What can be done with a message, as a menu where it was pressed. */
import { icon } from '../page/icons.ts'
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'
import { copyText } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'
import { messageLink } from '../places/open.ts'
import { actionsFor } from './actions.ts'
import { startSelection } from './selection.ts'

export function msgCtx(event: MouseEvent, message: ClientMessage) {
  const { target } = event
  // Links, pictures and marked text have the browser's own menu.
  const isOwn = target instanceof Element && target.closest('a, img, video, audio, textarea')
  if (isOwn || message.pending || getSelection()?.toString()) return
  event.preventDefault()
  const actions = actionsFor(message).map(
    ({ icon: drawing, words, name, run }): CtxMenuItem => ({
      icon: icon(drawing),
      label: words,
      danger: name === 'del',
      fn: () => run(message),
    }),
  )
  ctxMenu(event.clientX, event.clientY, [
    ...actions,
    { sep: true },
    { icon: icon('check'), label: 'Select…', fn: () => startSelection(message) },
    {
      icon: icon('link'),
      label: 'Copy link',
      fn: () => copyText(messageLink(message.channelId, message.id), 'Message link copied'),
    },
    { icon: icon('id'), label: 'Copy ID', fn: () => copyText(message.id, 'Message ID copied') },
  ])
}
