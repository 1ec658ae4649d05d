/** Answering a message: the composer turns to it, and keeps what was typed before. */
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { field } from './field.ts'

export function replyTo(message: ClientMessage) {
  S.replyTo = message
  repaint()
  field()?.focus()
}

export function stopReply() {
  S.replyTo = null
  repaint()
}
