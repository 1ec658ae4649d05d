/** What someone wishes for, which others may give them, and the few things that they put forward. */
import { html, nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { api } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { type KnownUser, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { saveSelf } from '../people/own.ts'
import { perkOf } from '../people/perks.ts'
import type { Refresh } from './profile-actions.ts'
import { card } from './profile-card.ts'

interface Priced {
  id: string
  glyph?: string
  name: string
  price: number
}

const prices = fetched(async () => (await api<{ perks: Priced[] }>('GET', '/api/perks')).perks)

/** Prices are asked for once, and only for someone who wishes for anything. */
export function askPrices({ wishlist = [] }: Partial<KnownUser> = {}) {
  // Prices that are already there are not loaded again, so this may be called repeatedly.
  if (wishlist.length && !prices.value) prices.load()
}

const MOST = 8

async function give(userId: string, id: string, refresh: Refresh, button: EventTarget | null) {
  // Without an answer there is neither thanks nor a refresh, and the wish stays on show as it was.
  if (!(await attempt(() => api('POST', '/api/perks/gift', { id, userId }), button))) return
  toast('🎁 Gifted from their wishlist!')
  await refresh()
}

const drop = (id: string, button: EventTarget | null) =>
  saveSelf({ wishlist: (S.user?.wishlist ?? []).filter((own) => own !== id) }, button)

export const wants = ({ id: userId, wishlist = [], entitlements = [] }: KnownUser, refresh: Refresh) => {
  // What they already own goes before the cut, so it takes up no place: of 10 wishes with 3 owned,
  // 7 are shown; of 12 with 3 owned, the first 8 that remain.
  const wished = wishlist.filter((id) => !entitlements.includes(id)).slice(0, MOST)
  if (!wished.length) return nothing
  // On one's own profile a row offers to drop the wish, on another's to give it.
  const row = (id: string) => {
    // Until the prices have come, or when the perk is not among them, the row shows the bare id
    // and its button works all the same, since both actions need only the id.
    const perk = prices.value?.find((own) => own.id === id)
    return html`
      <li>
        <span>${perk ? html`${perk.glyph ?? '💎'} <b>${perk.name}</b> <small>💎${perk.price}</small>` : id}</span>
        ${
          userId === S.user?.id
            ? iconButton('close', '✕', ({ currentTarget }) => drop(id, currentTarget))
            : html`<button type="button" class="small" @click=${({ currentTarget }: Event) => give(userId, id, refresh, currentTarget)}>${label('🎁 Gift')}</button>`
        }
      </li>`
  }
  return card('♡ Wants', html`<ul class="wants">${wished.map(row)}</ul>`)
}

export const showcase = ({ showcase: own = [], stickers = [] }: KnownUser) => {
  // Stickers are looked up first, by their prefixed id, then the catalogue. An id found in neither
  // yields an empty list, which flatMap drops, so it leaves no gap; if nothing remains, there is
  // no card.
  const shown = own.flatMap((id) => {
    const sticker = stickers.find((each) => `stk_${each.id}` === id)
    if (sticker) return [html`<img src=${U(sticker.url)} alt=${sticker.name} title=${sticker.name} loading="lazy">`]
    const perk = perkOf(id)
    return perk ? [html`<span role="img" aria-label=${perk.name} title=${perk.name}>${perk.glyph ?? '🏅'}</span>`] : []
  })
  return shown.length ? card('Showcase', html`<div class="showcase">${shown}</div>`) : nothing
}
