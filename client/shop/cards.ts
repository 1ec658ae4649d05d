/** Cards of the shop: what a perk or a bundle looks like, what it costs, and what can be done with it. */
import { html, nothing } from 'lit-html'
import { Heart } from 'lucide'
import type { Perk } from '../../common/perks/perk.ts'
import type { VaultSale } from '../../common/perks/prices.ts'
import { U } from '../page/address.ts'
import { icon, iconButton } from '../page/icons.ts'
import { ent, S } from '../page/state.ts'
import { themeSwatch } from '../page/theme.ts'
import { face } from '../people/avatar.ts'
import { decoration, frameRing } from '../people/decorations.ts'
import { bannerLotUrl, lotFile, lottieSlot } from '../people/lottie.ts'
import { background } from '../people/perks.ts'
import { fxDemoStyle } from '../people/screen-effects.ts'
import { colorOf, nameOf } from '../people/users.ts'
import { glowing, onPlate } from '../people/wearing.ts'
import { bannerAttrs, layoutAttrs, profileEffect } from '../profiles/worn-profile.ts'
import {
  buyBundle,
  buyPerk,
  canStack,
  equipPerk,
  giftPerk,
  isOwned,
  isShown,
  isStacked,
  isWished,
  isWorn,
  stackDeco,
  toggleBadge,
  toggleWish,
  unstackDeco,
} from './buying.ts'
import { canTry, startPreview } from './preview.ts'
import type { PricedPerk, ValuedBundle } from './stock.ts'

/**
 * Draws the shop's cards as lit-html templates from a priced perk or a valued bundle. A perk's
 * card joins a picture, corner tools, tags and a bottom line that pairs its state with one main
 * button. Which buttons appear follows from owning, wearing, showing and stacking, asked of the
 * buying helpers at drawing time, so a card is right only as of its last drawing. Presses hand the
 * perk and the pressed button to functions in the buying and preview modules; nothing is changed
 * here directly. A bundle's card instead counts how many of its items are among the user's
 * entitlements.
 */
const ownName = () => nameOf(S.user?.id ?? '')
const ownFace = (look = '') => face(ownName(), colorOf(S.user?.id ?? ''), S.user?.avatar, look)

/** How it looks on whoever is looking at it. */
function art(perk: Perk) {
  // The empty default lets the fx branch split css without a check. The ✨ default shows up in the
  // last line alone, for kinds that have no picture of their own.
  const { id, kind, css = '', glyph = '✨' } = perk
  if (kind === 'banner')
    return html`<i class="fill ${bannerAttrs(id).cls}" style=${background(css)}></i>${lottieSlot(bannerLotUrl({ banner: id }), 'behind')}`
  if (kind === 'lottie') return html`<span class="person">${ownFace()}${lottieSlot(lotFile(id), 'around')}</span>`
  if (kind === 'glow') return html`<b>${glowing(id, ownName())}</b>`
  if (kind === 'plate') return html`<b>${onPlate(id, ownName())}</b>`
  if (kind === 'effect') return profileEffect(id)
  if (kind === 'deco') return html`<span class="person">${ownFace()}${decoration(id)}</span>`
  // Has to stand before the plain frame test: a frame with its own art is drawn as an image over
  // the face, while the others take their ring from css.
  if (kind === 'frame' && perk.art)
    return html`<span class="person">${ownFace()}<img class="frame-art" src=${U(perk.art)} alt="" loading="lazy"></span>`
  if (kind === 'frame') return html`<span class="person">${ownFace(`frame-${css}`)}${frameRing(css)}</span>`
  if (kind === 'layout') {
    const { cls, style } = layoutAttrs(id)
    return html`<span class="fill ${cls}" style=${style}><i class="card"></i><i class="card"></i></span>`
  }
  // Closer together than on the screen, so that some of them fall into the picture.
  if (kind === 'fx')
    return html`<i class="fill" style="${fxDemoStyle(...css.split(':', 2))}background-size: 75px 75px, 105px 105px"></i><span class="sign">✨</span>`
  // Without css the swatch is named by the id minus its first six characters, so theme_dark gives
  // dark.
  if (kind === 'theme')
    return html`<i class="fill" style="background: ${themeSwatch(css || id.slice(6))}"></i><b>Aa</b>`
  // Whatever matched no kind above ends here, badges included. For an app icon css holds the sign
  // itself, not a style.
  return html`<span class="sign">${kind === 'appicon' ? css : glyph}</span>`
}

/**
 * Zero is falsy and reads FREE; other prices get the grouping of the viewer's locale, such as
 * 1,200.
 */
export const shownPrice = (price: number) => (price ? html`${icon('diamond')}${price.toLocaleString()}` : 'FREE')

type Run = (perk: PricedPerk, button: EventTarget | null) => unknown

/**
 * Takes currentTarget, not target, because a click may land on a span inside the button. It must
 * be read while the event is being handled, since the browser empties it afterwards.
 */
const press = (perk: PricedPerk, words: unknown, run: Run, look = '') =>
  html`<button type="button" class="small ${look}" @click=${({ currentTarget }: Event) => run(perk, currentTarget)}>${words}</button>`

/**
 * A perk without an end date never retires, and at the very millisecond of its end it still counts
 * as available.
 */
const isRetired = ({ availableUntil }: Perk) => !!availableUntil && Date.now() > availableUntil
/**
 * One entitlement that starts with season_t is enough, whatever season the perk belongs to.
 */
const hasSeasonPass = () => ent().some((id) => id.startsWith('season_t'))

/** The one thing to do with it now. */
function action(perk: PricedPerk) {
  // For what is not owned, retirement is tested before the price, so a free perk past its date is
  // also disabled. A season pass skips that test and leads on to Buy or Claim.
  if (!isOwned(perk)) {
    if (isRetired(perk) && !hasSeasonPass())
      return html`<button type="button" class="small" disabled>Retired 🍂</button>`
    return perk.price
      ? press(perk, html`Buy<span class="spoken"> 💎${perk.price}</span>`, buyPerk, 'main')
      : press(perk, 'Claim FREE', buyPerk, 'main')
  }
  if (perk.kind === 'badge')
    return isShown(perk) ? press(perk, 'Hide', toggleBadge) : press(perk, 'Showcase on profile', toggleBadge)
  // This kind has nothing to put on or take off, so owning it leaves no button; state calls it
  // Active.
  if (perk.kind === 'perk') return nothing
  return isWorn(perk)
    ? press(perk, 'remove', (own, button) => equipPerk(own, false, button))
    : press(perk, 'Equip', (own, button) => equipPerk(own, true, button))
}

/**
 * The words go by precedence: worn or showcased wins, then the kind that is active by being owned,
 * then plain Owned. An owned badge that is not showcased therefore reads Owned.
 */
function state(perk: PricedPerk) {
  if (!isOwned(perk)) return html`<span class="price">${shownPrice(perk.price)}</span>`
  const words =
    isWorn(perk) || (perk.kind === 'badge' && isShown(perk)) ? 'On you' : perk.kind === 'perk' ? 'Active' : 'Owned'
  return html`<span class="owned">${icon('check')}${words}</span>`
}

const tool = (perk: PricedPerk, drawing: Parameters<typeof iconButton>[0], words: string, run: Run, on?: boolean) =>
  iconButton(drawing, words, ({ currentTarget }) => run(perk, currentTarget), on)

/** What else can be done with it, in the corner of its picture. */
function tools(perk: PricedPerk) {
  const fitting = canTry(perk) ? tool(perk, 'visible', 'Try it on', startPreview) : nothing
  // Wishing and gifting are offered for perks not yet owned; a hidden perk can be wished for but
  // gets no gift button.
  if (!isOwned(perk))
    return html`
      ${fitting}
      ${tool(perk, Heart, isWished(perk) ? '♥ Wanted' : '♡ Wishlist', toggleWish, isWished(perk))}
      ${perk.hidden ? nothing : tool(perk, 'gift', 'Gift to a friend', giftPerk)}`
  // From here on the perk is owned. Stacking concerns decorations, and then just when canStack
  // allows it; otherwise trying on is the one tool left.
  if (perk.kind !== 'deco' || !canStack()) return fitting
  return html`
    ${fitting}
    ${isStacked(perk) ? tool(perk, 'down', '－Unstack', unstackDeco) : nothing}
    ${isWorn(perk) || isStacked(perk) ? nothing : tool(perk, 'add', '＋Stack', stackDeco)}`
}

const day = (at: number) => new Date(at).toLocaleDateString()

/**
 * The end date is drawn inside the season tag, so it needs a season to appear. The vault tag needs
 * a running sale that lists this id, and the percentage is for show: the price on the card comes
 * from the perk itself.
 */
function tags(perk: PricedPerk, sale: VaultSale | undefined) {
  const { id, season, availableUntil } = perk
  const until = availableUntil ? (isRetired(perk) ? ' — RETIRED' : ` — gone ${day(availableUntil)}`) : ''
  return html`
    ${season ? html`<span class="tag">🍂 ${season}${until}</span>` : nothing}
    ${sale?.perkIds.includes(id) ? html`<span class="tag live">VAULT −${sale.pct}%</span>` : nothing}`
}

export const perkCard = (perk: PricedPerk, sale: VaultSale | undefined) => html`
  <li class="perk ${isWorn(perk) ? 'worn' : ''}" data-perk=${perk.id}>
    <div class="art">${art(perk)}<div class="tools">${tools(perk)}</div></div>
    <b>${perk.name}</b>
    <small>${perk.desc}</small>
    ${tags(perk, sale)}
    <div class="line">${state(perk)}${action(perk)}</div>
  </li>`

export function bundleCard(bundle: ValuedBundle, perks: ReadonlyMap<string, PricedPerk>) {
  const { id, name, desc, items, price, value, glyph, css } = bundle
  // Of three items, owning all three shows Owned, owning one or two replaces the button with a
  // note to buy the rest singly, and owning none offers Buy. The struck-through value appears when
  // it exceeds the price, as with 900 against 600.
  const owned = items.filter((item) => ent().includes(item)).length
  const isWhole = owned === items.length
  const buy = ({ currentTarget }: Event) => buyBundle(bundle, currentTarget)
  return html`
    <li class="perk" data-bundle=${id}>
      <div class="art"><i class="fill" style=${background(css)}></i><span class="sign">${glyph}</span></div>
      <b>${name}</b>
      <small>${desc}</small>
      <ul>${items.map((item) => html`<li title=${perks.get(item)?.desc}>${perks.get(item)?.name ?? item}</li>`)}</ul>
      <div class="line">
        ${
          isWhole
            ? html`<span class="owned">${icon('check')}Owned</span>`
            : html`<span class="price">${shownPrice(price)}${value > price ? html`<s>${value.toLocaleString()}</s>` : nothing}</span>`
        }
        ${
          isWhole
            ? nothing
            : owned
              ? html`<small title="A bundle costs less because it is sold as a whole">Own part — buy rest individually</small>`
              : html`<button type="button" class="small main" @click=${buy}>Buy<span class="spoken"> bundle 💎${price}</span></button>`
        }
      </div>
    </li>`
}
