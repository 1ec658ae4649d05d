/** Badges: which ones someone wears, and which few their profile puts forward. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { api } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf, saveSelf } from '../people/own.ts'
import { isOwned } from './buying.ts'
import type { PricedPerk } from './stock.ts'

/**
 * Draws two folding groups of checkboxes, one for wearing badges and one for featuring them on the
 * profile. Both are built from the perks someone owns plus their stickers, and a tick sends the
 * whole new list, not just the change. The limit on worn badges shows in what the world sends
 * back, while the limit on featured ones is checked here before anything is sent.
 */
const MOST_SHOWN = 5

interface Entry {
  id: string
  words: unknown
}

/** Takes one into a list or out of it. */
const toggled = (list: readonly string[], id: string) =>
  list.includes(id) ? list.filter((own) => own !== id) : [...list, id]

/** The world keeps as many as someone may wear. */
const wear =
  ({ badges }: SelfUser, id: string) =>
  async ({ currentTarget }: Event) => {
    // Built from the user that `badgeGroups` was given, so a click adds to the list as it was
    // drawn.
    const next = toggled(badges, id)
    const saved = await saveSelf({ badges: next }, currentTarget)
    // A shorter list than was sent means that the world left some out: five sent and four kept
    // brings up this notice.
    if (saved && saved.badges.length < next.length) toast('🏅 You wear as many as you can — take another off first')
    repaint()
  }

const feature =
  ({ showcase = [] }: SelfUser, id: string) =>
  async ({ currentTarget }: Event) => {
    const next = toggled(showcase, id)
    // With five featured, a sixth makes 6 and stops here without a request; unticking one makes 4
    // and goes through.
    if (next.length > MOST_SHOWN) toast(`🏆 Your profile features ${MOST_SHOWN} — take one off first`)
    else {
      const saved = await attempt(
        () => api<{ showcase: string[] }>('POST', '/api/auth/showcase', { badges: next }),
        currentTarget,
      )
      // The world's list is taken over, not the one that was sent.
      if (saved) knowSelf({ showcase: saved.showcase })
    }
    repaint()
  }

/** A group folds under its heading, as this device remembers it. */
const group = (key: 'wear' | 'show', heading: string, content: unknown) => {
  // `1` stands for folded, so a group that was never touched starts open.
  const name = `bm_badges_${key}`
  const keep = ({ currentTarget }: Event) =>
    currentTarget instanceof HTMLDetailsElement && lsSet(name, currentTarget.open ? '0' : '1')
  return html`
    <details ?open=${lsGet(name) !== '1'} @toggle=${keep}>
      <summary title="Collapse/expand">${icon('next')}${label(heading)}</summary>
      <div>${content}</div>
    </details>`
}

/**
 * The same id can be in both groups. `mark` tells the boxes apart: one carries the id as its
 * value, the other in `data-showcase`.
 */
const box = ({ id, words }: Entry, on: boolean, choose: (event: Event) => void, mark: 'value' | 'show') => html`
  <label class="choice"><input type="checkbox" value=${mark === 'value' ? id : 'on'} data-showcase=${mark === 'show' ? id : nothing} .checked=${on} @change=${choose}>${words}</label>`

export const badgeGroups = (user: SelfUser, perks: readonly PricedPerk[]) => {
  const { badges, stickers, showcase = [] } = user
  const isArtist = user.entitlements.includes('art_studio')
  const own = perks.filter((perk) => perk.kind === 'badge' && isOwned(perk))
  const perkEntries = own.map(({ id, glyph = '🏅', name }): Entry => ({ id, words: `${glyph} ${name}` }))
  const picture = (url: string) => html`<img src=${U(url)} alt="" loading="lazy">`
  // Stickers share the lists with badges under a prefix: the sticker `ab` is `stk_ab` in `badges`
  // and `showcase`.
  const stickerEntries = stickers.map(
    ({ id, url, name }): Entry => ({ id: `stk_${id}`, words: html`${picture(url)}${name}` }),
  )
  // Holds what can be worn, not what is: the ticks come from `badges`. Stickers are offered here
  // only with the `art_studio` entitlement.
  const worn = isArtist ? [...perkEntries, ...stickerEntries] : perkEntries
  // Only what they own can be put forward: a sticker has to be worn for that.
  const shown = [...perkEntries, ...stickerEntries.filter(({ id }) => badges.includes(id) || showcase.includes(id))]
  const wearing = worn.map((entry) => box(entry, badges.includes(entry.id), wear(user, entry.id), 'value'))
  const featured = shown.map((entry) => box(entry, showcase.includes(entry.id), feature(user, entry.id), 'show'))
  return html`
    <div id="set-badges">
      ${isArtist && !stickers.length ? html`<p class="hint">🎨 Add sticker images below to wear them as badges</p>` : nothing}
      ${group('wear', `🎖 Wear badges (${worn.length})`, worn.length ? wearing : html`<p class="hint">Claim badges in the 💎 Shop</p>`)}
      ${group('show', `🏆 Showcase — max 5 featured on profile (${shown.length})`, shown.length ? featured : html`<p class="hint">Nothing to feature yet.</p>`)}
    </div>`
}
