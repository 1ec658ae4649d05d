/** Reactions under a message. */
import { html, nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { jparse, lsGet } from '../page/storage.ts'
import { nameOf } from '../people/users.ts'
import { change } from './changing.ts'
import { emote } from './markdown.ts'

/**
 * Draws a chip for each emoji that somebody gave, and a last button that calls the caller's
 * `more`. Pressing a chip goes through toggleReact, as do the quick emoji in a message's bar, and
 * it hands the emoji to `change` without touching the message here.
 */
const LIKED = ['❤️', '👍', '😂', '🔥']

/** The four at hand: what was picked last, and well-known ones. */
export function quickReacts() {
  // Texts with a colon, such as ":wave:" or "sticker:…", are left out because the bar prints these
  // four as they stand.
  const recent = jparse<string[]>(lsGet('bm_emoji_recent'), []).filter((emoji) => !String(emoji).includes(':'))
  // The Set keeps the first of two equals: recent 🔥 🎉 give 🔥 🎉 ❤️ 👍.
  return [...new Set([...recent.slice(0, 4), ...LIKED])].slice(0, 4)
}

export const toggleReact = (messageId: string, emoji: string) => change(messageId, 'reactions', { emoji })

const drawn = (emoji: string) => {
  if (emoji.startsWith('sticker:')) return html`<img src=${U(emoji.slice(8))} alt="sticker reaction" loading="lazy">`
  // ":wave:" gives "wave"; a name that emote has nothing for stays as typed.
  const [, name] = /^:(.+):$/.exec(emoji) ?? []
  return (name && emote(name)) || emoji
}

const MOST_NAMES = 12

/** The reactions that were given, and a way to add another. */
export const reactionRow = ({ id, reactions }: ClientMessage, more: () => unknown) => {
  const given = reactions.filter(({ userIds }) => userIds.length)
  if (!given.length) return nothing
  const chip = ({ emoji, userIds }: ClientMessage['reactions'][number]) => {
    const names = userIds.slice(0, MOST_NAMES).map((userId) => nameOf(userId, S.guildId))
    // With 15 people the tip has 12 names "and 3 more".
    const more = userIds.length - names.length
    return html`
      <button
        type="button"
        aria-pressed=${userIds.includes(S.user?.id ?? '')}
        data-tip=${names.join(', ') + (more ? ` and ${more} more` : '')}
        @click=${() => toggleReact(id, emoji)}
      >${drawn(emoji)}<span>${userIds.length}</span></button>`
  }
  return html`<div class="reactions">${given.map(chip)}<button type="button" class="more" aria-label="Add a reaction" data-tip="Add a reaction" @click=${more}>${icon('react')}</button></div>`
}
