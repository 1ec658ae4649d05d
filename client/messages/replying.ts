/** Answering a message: the composer turns to it, and gives back afterwards what was being written. */
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { field, giveBack, setAside } from './field.ts'

export function replyTo(message: ClientMessage) {
  if (!S.replyTo) setAside()
  S.replyTo = message
  repaint()
  field()?.focus()
}

export function stopReply() {
  S.replyTo = null
  giveBack()
  repaint()
}
