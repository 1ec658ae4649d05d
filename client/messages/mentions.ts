/** A notice for messages that speak to the person by name, wherever they are written. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { mentionText } from '../places/unread.ts'

export async function notifyIfMention(message: ClientMessage) {
  const { authorId, content } = message
  if (authorId === S.user?.id || [...S.mutes, ...S.blocks].includes(authorId) || !mentionText(message)) return
  await ensureUsers([authorId])
  toast(html`📣 <b>Mention</b> from ${nameOf(authorId, S.guildId)}: ${content.slice(0, 80)}`)
}
