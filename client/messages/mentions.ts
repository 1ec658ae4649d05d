/** A notice for messages that speak to the person in the open conversation. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { effNotif, isMuted, isPriority, snoozedUntil, wordHit } from '../places/attention.ts'
import { isOpen } from '../places/open.ts'
import { mentionText } from '../places/unread.ts'

/** Whether the person wants to hear of it at all. */
function isWelcome({ authorId, channelId }: ClientMessage) {
  if (authorId === S.user?.id || S.blocks.includes(authorId) || effNotif(channelId) === 'nothing') return false
  return isPriority(authorId) || !(S.mutes.includes(authorId) || snoozedUntil(authorId) || isMuted(channelId))
}

export async function notifyIfMention(message: ClientMessage) {
  const { authorId, channelId, content } = message
  // Messages of other places have their own alert.
  if (!isOpen(channelId)) return
  const word = wordHit(message)
  const speaks = mentionText(message)
  if (!isWelcome(message) || !(speaks || word || isPriority(authorId))) return
  await ensureUsers([authorId])
  const preview = html`from ${nameOf(authorId, S.guildId)}: ${content.slice(0, 80)}`
  if (speaks) toast(html`📣 Mention ${preview}`)
  else if (word) toast(html`🔎 “${word}” ${preview}`)
  else toast(html`⭐ ${preview}`)
}
