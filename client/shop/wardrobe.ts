/** Everything one wears, at a glance: chosen from what one owns, and put on at once. */
import './wardrobe.css'
import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { stackSlotsOf } from '../../common/capacities.ts'
import { PLATE_SIZES } from '../../common/looks.ts'
import type { PerkKind } from '../../common/perks/perk.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { icon, iconButton } from '../page/icons.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { avatar } from '../people/avatar.ts'
import { saveSelf } from '../people/own.ts'
import { badgeRow, plate } from '../people/wearing.ts'
import { badgeGroups } from './badge-groups.ts'
import { canStack, isOwned, unstackDeco } from './buying.ts'
import { type PricedPerk, stock } from './stock.ts'

/**
 * Each entry holds the user's field, the kind of perk that fits it, and the label. The first two
 * differ for `deco2`, which is filled from the same decorations as `deco`. `satisfies` checks the
 * names against the types, while `as const` keeps them exact for `place`.
 */
const PLACES = [
  ['banner', 'banner', 'Profile banner'],
  ['glow', 'glow', 'Name glow'],
  ['plate', 'plate', 'Nameplate'],
  ['frame', 'frame', 'Profile frame'],
  ['deco', 'deco', 'Avatar deco'],
  ['deco2', 'deco', 'Stacked deco'],
  ['effect', 'effect', 'Profile effect'],
  ['layout', 'layout', 'Profile layout'],
] as const satisfies readonly (readonly [keyof SelfUser, PerkKind, string])[]

const SPOTS = [
  ['name', 'On name'],
  ['top', 'Top banner'],
  ['bottom', 'Bottom card'],
] as const satisfies readonly (readonly [SelfUser['profilePlatePos'], string])[]

/**
 * These frames can be chosen without being owned, so `place` neither disables them nor shows a
 * price.
 */
const FREE_FRAMES = ['frame_neon', 'frame_gold', 'frame_pixel']
const isTheirs = (perk: PricedPerk) => isOwned(perk) || FREE_FRAMES.includes(perk.id)

/** Saves a choice; one that is refused goes back to what is worn. */
const choose =
  (field: keyof SelfUser, now: string) =>
  async ({ target }: Event) => {
    // Narrows the target, so that its `value` can be read and set below.
    if (!(target instanceof HTMLSelectElement)) return
    // The select has to be put back by hand: after a refusal the template's values are the same as
    // before, so lit-html would leave the browser's own selection standing.
    if (!(await saveSelf({ [field]: target.value }))) target.value = now
  }

/**
 * The option whose value equals `now` is the selected one; an empty `now` therefore selects
 * "None".
 */
const option = (value: string, words: string, now: string, disabled = false) =>
  html`<option value=${value} ?selected=${value === now} ?disabled=${disabled}>${words}</option>`

/** What is not theirs yet stands there with its price. What they try on shows as chosen. */
const place =
  (user: SelfUser, perks: readonly PricedPerk[]) =>
  ([field, kind, words]: (typeof PLACES)[number]) => {
    // A look being tried on goes before the saved one, field by field. `??` lets an empty string
    // through, so trying on "nothing" also counts.
    const now = S.tried.look?.[field] ?? user[field]
    // Hidden perks are listed only for those who own them.
    const offered = perks.filter((perk) => perk.kind === kind && (!perk.hidden || isOwned(perk)))
    // Frames are saved by their `css` and all other kinds by their id, as `changeFor` does it.
    // Options and `now` must use the same form, or the worn perk would not be found.
    const worn = ({ id, css = '' }: PricedPerk) => (kind === 'frame' ? css : id)
    // A value that matches no offered perk gets an option of its own. If `now` is "x" and the
    // perks offered are a and b, the list is None, a, b, Custom image, with the last one selected.
    // Without it the select would fall back to None and hide that something is worn.
    const isPicture = !!now && !offered.some((perk) => worn(perk) === now)
    return html`
    <label class="field"><span>${words}</span>
      <select id="set-${field}" @change=${choose(field, now)}>
        ${option('', 'None', now)}
        ${offered.map((perk) => option(worn(perk), isTheirs(perk) ? perk.name : `${perk.name} (💎${perk.price})`, now, !isTheirs(perk)))}
        ${isPicture ? option(now, '🖼️ Custom image', now) : nothing}
      </select>
    </label>`
  }

/** Slots from the third up are filled in the shop, where each decoration shows. */
const stack = ({ decoExtra }: SelfUser, perks: readonly PricedPerk[]) => {
  // The number of the highest slot that is open; the hint for an empty stack counts from 3 up to
  // it.
  const last = stackSlotsOf(S.user)
  if (last < 3)
    return html`<p class="hint" id="set-stacklist">Stack Tier 2+ unlocks slots 3–6 here (💎 Shop → Upgrades).</p>`
  // Called once for each different id, because the list goes through a Set. For a, b, a there are
  // two rows, and the one for a says ×2.
  const row = (id: string) => {
    const perk = perks.find((own) => own.id === id)
    const times = decoExtra.filter((own) => own === id).length
    // The stock leaves out perks that do nothing in this world, so a stacked id may have no perk
    // here; its row is skipped.
    if (!perk) return nothing
    return html`<li><span>✨ ${perk.name}${times > 1 ? ` ×${times}` : ''}</span>${iconButton('close', '✕ −1', ({ currentTarget }) => unstackDeco(perk, currentTarget))}</li>`
  }
  return html`
    <ul id="set-stacklist">
      ${decoExtra.length ? [...new Set(decoExtra)].map(row) : html`<li class="hint">Slots 3–${last} open — hit ＋Stack on any owned deco in the 💎 Shop.</li>`}
    </ul>`
}

/**
 * The mirror is built at each call, the fields below it only when the perks, the user or `S.tried`
 * is another object than last time. A change written into the same object would not show there, so
 * these have to be replaced, as `knowBalance` does with the user.
 */
export const wardrobePane = () => {
  const { user } = S
  if (!user) return ''
  return html`
    <div class="mirror">
      ${avatar(user.id)}<b>${plate(user.id, user.username)}</b>${badgeRow(user.id, 20)}
      <button type="button" @click=${() => openScreen('shop')}>${icon('diamond')}Diamond Shop</button>
    </div>
    ${stock.show(({ perks }) =>
      guard(
        [perks, user, S.tried],
        () => html`
          <div class="two">
            ${PLACES.filter(([field]) => field !== 'deco2' || canStack()).map(place(user, perks))}
            <label class="field"><span>Nameplate size</span>
              <select id="plate-size" @change=${choose('plateSize', user.plateSize)}>
                ${PLATE_SIZES.map((size) => option(size, size, user.plateSize))}
              </select>
            </label>
            <label class="field"><span>Nameplate on my profile</span>
              <select id="profile-plate-pos" @change=${choose('profilePlatePos', user.profilePlatePos)}>
                ${SPOTS.map(([spot, words]) => option(spot, words, user.profilePlatePos))}
              </select>
            </label>
          </div>
          ${stack(user, perks)}${badgeGroups(user, perks)}`,
      ),
    )}`
}

/**
 * The pane shows its fields from `stock`, so opening it loads the perks and prices.
 */
export const openWardrobe = () => stock.load()
