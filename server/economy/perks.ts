/** The perk shop: what there is, buying it for oneself, and giving it to others. */
import { BUNDLES } from '../../common/perks/bundles.ts'
import { builtIn, PERKS } from '../../common/perks/catalogue.ts'
import type { Perk } from '../../common/perks/perk.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { customPerks, perkById } from '../people/catalogue.ts'
import { balanceOf } from '../people/purse.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds, note, tellBalance } from '../wallet/spending.ts'
import { grantPerk } from './grants.ts'
import { perkPrice } from './prices.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Diamonds spent on perks for oneself, over the account's life. */
    shopSpend?: number
  }
}

const owns = ({ entitlements }: User, id: string) => entitlements.includes(id)
/**
 * Any tier counts, since only the start of the id is compared.
 */
const hasSeasonPass = ({ entitlements }: User) => entitlements.some((id) => id.startsWith('season_t'))

/** Why a perk is not for sale to someone, which they are told. */
function refuseUnsold(user: User, { id, vault, availableUntil, hidden }: Perk) {
  // The first rule that fails decides the answer, so an item that is both hidden and in the vault
  // is refused for the missing vault tier first.
  if (vault && !owns(user, `season_t${vault}`)) refuse(403, `That vault item needs Season Vault Tier ${vault} 🍂`)
  const isRetired = !!availableUntil && Date.now() > availableUntil
  // Owners pass too, so that claiming a retired perk again reaches the owned answer in the claim
  // route instead of a 410.
  if (isRetired && !owns(user, id) && !hasSeasonPass(user)) refuse(410, 'That seasonal collectible is retired 🍂')
  if (hidden) refuse(403, 'That one is won through donor rewards, never bought 👑')
}

/** Takes the price, as the last step. What is free is written down as well. */
function pay(world: World, user: User, price: number, reason: string) {
  // chargeDiamonds is left out for a price of 0, so the entry, the save and the balance message
  // are made here.
  if (price > 0) return chargeDiamonds(world, user, price, reason)
  note(user, 0, reason)
  world.save()
  tellBalance(world, user)
}

/**
 * Adds up the current prices, sale included, of the built-in perks with these ids; an id that
 * isn't found is priced as an empty perk.
 */
const valued = (world: World, items: readonly string[]) =>
  items.reduce((sum, id) => sum + perkPrice(world, builtIn(id) ?? {}), 0)

export function perks(world: World) {
  const { http } = world

  http.get('/api/perks', ({ me }) => ({
    perks: [...PERKS, ...customPerks(world)].map((perk) => ({ ...perk, price: perkPrice(world, perk) })),
    mine: me.entitlements,
    // Without that service's key there is nothing that these could bring more of.
    idle: world.settings.giphyKey ? [] : ['giphy_t1', 'giphy_t2'],
    bundles: BUNDLES.map((bundle) => ({ ...bundle, value: valued(world, bundle.items) })),
  }))

  http.post('/api/perks/claim', { wallet: true }, ({ me, body }) => {
    const perk = perkById(world, text(fields(body).id, 100)) ?? refuse(404, 'unknown perk')
    const { id, req } = perk
    refuseUnsold(me, perk)
    // A function and not a value, because entitlements and balance must be read after the purchase
    // has changed them.
    const answer = () => ({ ok: true, entitlements: me.entitlements, balance: balanceOf(world, me) })
    // A repeated claim succeeds without charge. Nothing is awaited from here to the payment, so of
    // two claims at once the second finds the perk owned.
    if (owns(me, id)) return answer()
    if (req && !owns(me, req))
      refuse(422, `Requires ${builtIn(req)?.name ?? req} first — each tier builds on the one below it`)
    const price = perkPrice(world, perk)
    // Must come before the grant: the perk is handed over first and paid for last, so a shortfall
    // found later would leave it unpaid.
    if (!canAfford(world, me, price))
      refuse(402, `Need ${price}💎 (you have ${balanceOf(world, me)}💎) — chat, RSVP to events, or claim your daily!`)
    grantPerk(world, me, id)
    me.shopSpend = (me.shopSpend ?? 0) + price
    pay(world, me, price, `shop:${id}`)
    questTick(world, me.id, 'shop')
    return answer()
  })

  http.post('/api/perks/gift', { wallet: true }, ({ me, body }) => {
    const given = fields(body)
    const perk = perkById(world, text(given.id, 100)) ?? refuse(404, 'unknown perk')
    const { id, req, hidden, name } = perk
    if (hidden) refuse(403, 'That one cannot be gifted')
    const friend = userById(world, text(given.userId, 64))
    if (!friend || friend.bot || friend.id === me.id) return refuse(400, 'pick a friend')
    // The earlier tier is looked for with the friend, not with the giver.
    if (req && !owns(friend, req)) refuse(422, 'They need the previous tier first')
    if (owns(friend, id)) refuse(409, 'They already own it')
    const price = perkPrice(world, perk)
    if (!canAfford(world, me, price)) refuse(402, `Need ${price}💎 (you have ${balanceOf(world, me)}💎)`)
    // Read before the grant, which takes the perk off the wishlist; afterwards this would be false
    // even for a wish.
    const fulfilled = friend.wishlist.includes(id)
    const { pet } = friend
    grantPerk(world, friend, id)
    // Nobody loses the companion they raised because someone gave them another.
    if (pet) friend.pet = pet
    // The friend's ledger gets an entry of 0, so the gift shows there while their balance stays
    // the same.
    note(friend, 0, `shopgift-from:${me.username}`)
    pay(world, me, price, `shopgift:${id}`)
    world.emit(`user:${friend.id}`, 'perks', { entitlements: friend.entitlements })
    if (fulfilled)
      world.emit(`user:${friend.id}`, 'gift', {
        from: me.username,
        amount: 0,
        note: `wishlist fulfilled: ${name} ✨`,
      })
    return { ok: true, balance: balanceOf(world, me), fulfilled }
  })
}
