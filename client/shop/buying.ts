/** Buying perks, giving them to others, and putting them on. */
import { html } from 'lit-html'
import { stackSlotsOf } from '../../common/capacities.ts'
import type { Perk } from '../../common/perks/perk.ts'
import { api } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { ent, S } from '../page/state.ts'
import { themeDef } from '../page/theme.ts'
import { lotFile } from '../people/lottie.ts'
import { knowSelf, refreshSelf, saveSelf } from '../people/own.ts'
import { userPicker } from '../people/user-picker.ts'
import { isOnDevice, wearOnDevice } from './device-perks.ts'
import { clearPreview } from './preview.ts'
import type { PricedPerk, ValuedBundle } from './stock.ts'
import { knowBalance } from './wallet.ts'
import { changeFor, fieldOf } from './worn-fields.ts'

/**
 * Sends purchases, gifts and changes of what someone wears to the world, and takes the answers
 * over into the page. Claims of single perks and of bundles both end in `take`, which updates what
 * is owned, the badges, the wishlist and the balance together. Wearing goes through `saveSelf`,
 * except for perks that live on the device. Where the world caps a list, the code sends the longer
 * one and compares it with what comes back.
 */
interface Bought {
  entitlements: string[]
  balance: number
  granted?: string[]
}

export const isOwned = ({ id }: Perk) => ent().includes(id)

/** The badges that came along are on show from now on. */
function take({ entitlements, balance }: Bought) {
  clearPreview()
  // Copied before `knowSelf` changes what is owned; afterwards nothing would count as new.
  const before = new Set(ent())
  // Only new badges are put on show. One that was owned before and taken off stays off.
  const badges = entitlements.filter((id) => !before.has(id) && id.startsWith('badge_'))
  const { badges: shown = [], wishlist = [] } = S.user ?? {}
  knowSelf({
    entitlements,
    badges: [...new Set([...shown, ...badges])],
    wishlist: wishlist.filter((id) => !entitlements.includes(id)),
  })
  knowBalance(balance)
}

/** Answers whether it is theirs now. */
export async function claimPerk(id: string, button?: EventTarget | null) {
  const bought = await attempt(() => api<Bought>('POST', '/api/perks/claim', { id }), button)
  if (bought) take(bought)
  return !!bought
}

export async function buyPerk({ id, kind, name, price }: PricedPerk, button: EventTarget | null) {
  // After a failed claim neither the refresh nor the notice of success follows.
  if (!(await claimPerk(id, button))) return
  // Upgrades bring more than themselves: a companion, a title, room for more.
  if (kind === 'perk') refreshSelf().catch(() => {})
  toast(price ? html`💎 Purchased: <b>${name}</b>` : html`🎉 Claimed: <b>${name}</b>`)
}

export async function buyBundle({ id, name }: ValuedBundle, button: EventTarget | null) {
  const bought = await attempt(() => api<Bought>('POST', '/api/bundles/claim', { id }), button)
  if (!bought) return
  take(bought)
  toast(html`🎁 <b>${name}</b> unpacked — ${bought.granted?.length ?? 0} new items!`)
  // Looks for a theme among the new items and cuts off the prefix of six characters: `theme_dusk`
  // becomes `dusk`. Without one, the empty string is looked up.
  const theme = themeDef(bought.granted?.find((own) => own.startsWith('theme_'))?.slice(6) ?? '')
  // Only a theme that is not free is applied, so the current one stays when the lookup ends at a
  // free theme.
  if (theme.free) return
  changeSettings({ theme: theme.id })
  toast(html`🎨 Theme applied: <b>${theme.name}</b> — change anytime in Settings → Appearance`)
}

export async function giftPerk({ id }: Perk, button: EventTarget | null) {
  // Only the first person picked gets the gift. An empty choice leaves `userId` undefined and ends
  // it before any request.
  const [userId] = await userPicker('Gift to… (pick ONE friend)')
  if (!userId) return
  const given = await attempt(() => api<{ balance: number }>('POST', '/api/perks/gift', { id, userId }), button)
  if (!given) return
  knowBalance(given.balance)
  toast(html`🎁 Gifted <b>${S.users[userId]?.username}</b>!`)
}

export function isWorn(perk: Perk) {
  const { user } = S
  if (!user || !isOwned(perk)) return false
  if (isOnDevice(perk)) return true
  // Frames come in two sorts: one with `art` is compared by its picture's address, the others by
  // their `css`.
  if (perk.kind === 'frame') return perk.art ? user.frameUrl === perk.art : user.frame === perk.css
  if (perk.kind === 'lottie') return user.lottie === lotFile(perk.id)
  const field = fieldOf(perk)
  return !!field && user[field] === perk.id
}

export async function equipPerk(perk: Perk, on: boolean, button: EventTarget | null) {
  clearPreview()
  // True means that the device has dealt with it, so nothing is sent to the world.
  if (wearOnDevice(perk, on)) return
  const change = changeFor(perk, on)
  // No request goes out when there is no change for this kind of perk, and no notice follows when
  // saving fails.
  if (!change || !(await saveSelf(change, button))) return
  if (on) toast(html`✅ Wearing <b>${perk.name}</b> — look at your avatar!`)
  else toast(html`↩️ Unworn <b>${perk.name}</b> (still 100% owned ✅)`)
}

export const isShown = ({ id }: Perk) => !!S.user?.badges.includes(id)

/** Puts a badge on show or takes it off. The world keeps as many as someone may show. */
export async function toggleBadge(perk: Perk, button: EventTarget | null) {
  const { badges = [] } = S.user ?? {}
  const next = isShown(perk) ? badges.filter((id) => id !== perk.id) : [...badges, perk.id]
  const saved = await saveSelf({ badges: next }, button)
  // Hiding a badge cannot set this off by itself; it is for an addition that the world left out,
  // such as six sent and five kept.
  if (saved && saved.badges.length < next.length) toast('🏅 Your showcase is full — hide another badge first')
}

export const isWished = ({ id }: Perk) => !!S.user?.wishlist.includes(id)

export async function toggleWish(perk: Perk, button: EventTarget | null) {
  const { wishlist = [] } = S.user ?? {}
  await saveSelf(
    { wishlist: isWished(perk) ? wishlist.filter((id) => id !== perk.id) : [...wishlist, perk.id] },
    button,
  )
}

/**
 * Worked out at each call, so a new upgrade counts as soon as the user in `S` has it.
 */
const slots = () => stackSlotsOf(S.user)
/** Whether more than one decoration can be worn at once. */
export const canStack = () => slots() > 1
export const isStacked = ({ id }: Perk) => S.user?.deco2 === id || !!S.user?.decoExtra.includes(id)

/** Wears one more decoration over the first. */
export async function stackDeco({ id, name }: Perk, button: EventTarget | null) {
  const { deco2, decoExtra = [] } = S.user ?? {}
  // The first decoration and `deco2` fill two slots, so a third needs at least three. This is
  // refused without asking the world.
  if (deco2 && slots() < 3) return toast('Slots 3+ need Stack Tier 2')
  // `deco2` is filled first and `decoExtra` takes all that follow.
  const saved = await saveSelf(deco2 ? { decoExtra: [...decoExtra, id] } : { deco2: id }, button)
  if (!saved) return
  // The list did not grow, so the tier's cap was reached: with two extras, three are sent and two
  // come back.
  if (deco2 && saved.decoExtra.length <= decoExtra.length) toast('Stack full (tier cap) — remove one first')
  else toast(html`✨ Stacked <b>${name}</b> (+1)`)
}

export async function unstackDeco({ id, name }: Perk, button: EventTarget | null) {
  const { decoExtra = [] } = S.user ?? {}
  // The last copy goes first: taking `a` from `a, b, a` finds index 2 and leaves `a, b`. With no
  // copy among the extras the result is -1, and `deco2` is emptied instead.
  const at = decoExtra.lastIndexOf(id)
  // `toSpliced` gives a new list, so the one in `S.user` is unchanged if saving fails.
  const saved = await saveSelf(at < 0 ? { deco2: '' } : { decoExtra: decoExtra.toSpliced(at, 1) }, button)
  if (saved) toast(html`➖ Unstacked <b>${name}</b> (−1)`)
}
