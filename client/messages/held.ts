/** The messages that the page holds of the open conversation, and how one enters, changes and leaves. */
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'

const MOST = 500

export const heldMessage = (id: string | null | undefined) => S.messages.find((message) => message.id === id)

/** Adds a message that came in, once, however often it is heard of. */
export function addMessage(message: ClientMessage) {
  if (heldMessage(message.id)) return
  S.messages = [...S.messages, message].slice(-MOST)
  repaint()
}

export function changeMessage(message: ClientMessage) {
  S.messages = S.messages.map((own) => (own.id === message.id ? message : own))
  repaint()
}

export function dropMessages(...ids: string[]) {
  const gone = new Set(ids)
  S.messages = S.messages.filter(({ id }) => !gone.has(id))
  repaint()
}

/** The open channel or conversation, also while one of its threads is shown. */
export const openId = () => S.channelId || S.dmId
