/** A notice for messages that speak to the person, wherever they were written. */
import { html } from 'lit-html'
import { previewOf } from '../../common/sealed.ts'
import { toast } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { isPriority, isWelcome, wordHit } from '../places/attention.ts'
import { guildOf } from '../places/find.ts'
import { mentionText } from '../places/unread.ts'

/**
 * Gives at most one toast per message: a mention of the person comes before a matched word, and
 * that before a priority author. isWelcome can veto all three. The author is loaded before nameOf
 * is asked for the name in the preview, whose text is cut to 80 characters.
 */
export async function notifyIfMention(message: ClientMessage) {
  const { authorId, channelId, content } = message
  const word = wordHit(message)
  const speaks = mentionText(message)
  if (!isWelcome(message) || !(speaks || word || isPriority(authorId))) return
  await ensureUsers([authorId])
  const preview = html`from ${nameOf(authorId, guildOf(channelId)?.id)}: ${previewOf(content).slice(0, 80)}`
  if (speaks) toast(html`📣 Mention ${preview}`)
  else if (word) toast(html`🔎 “${word}” ${preview}`)
  else toast(html`⭐ ${preview}`)
}
