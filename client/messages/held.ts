/** The messages that the page holds of the open conversation, and how one enters, changes and leaves. */
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'

const MOST = 500

export const held = {
  /** Nothing lies before the oldest of them. */
  complete: true,
}

/** The open channel or conversation, also while one of its threads is shown. */
export const openId = () => S.channelId || S.dmId

export const heldMessage = (id: string | null | undefined) =>
  id ? S.messages.find((message) => message.id === id) : undefined

/** What became of messages since a page of them was asked for: its answer may be older. Null is gone. */
const news = new Map<string, ClientMessage | null>()
export const forgetNews = () => news.clear()
export const withNews = (answered: readonly ClientMessage[]) =>
  answered.map((message) => news.get(message.id) ?? message).filter(({ id }) => news.get(id) !== null)

/** One's own message often comes back before the answer to it, and takes the place of its sketch. */
const isSketchOf = (message: ClientMessage) => (own: ClientMessage) =>
  own.pending && !message.pending && own.authorId === message.authorId && own.content === message.content

/** Adds a message once, however often it is heard of, after what was written before it. */
export function addMessage(message: ClientMessage) {
  if (heldMessage(message.id)) return
  news.delete(message.id)
  const sketch = S.messages.find(isSketchOf(message))
  const others = S.messages.filter((own) => own !== sketch)
  const isBefore = (own: ClientMessage) => !own.pending && own.createdAt <= message.createdAt
  const at = message.pending ? others.length : others.findLastIndex(isBefore) + 1
  S.messages = others.toSpliced(at, 0, message)
  // Whoever reads further up keeps what they read.
  if (S.stickBottom && S.messages.length > MOST) {
    S.messages = S.messages.slice(-MOST)
    held.complete = false
  }
  repaint()
}

export function changeMessage(message: ClientMessage) {
  news.set(message.id, message)
  S.messages = S.messages.map((own) => (own.id === message.id ? message : own))
  repaint()
}

export function dropMessages(...ids: string[]) {
  for (const id of ids) news.set(id, null)
  const gone = new Set(ids)
  S.messages = S.messages.filter(({ id }) => !gone.has(id))
  repaint()
}
