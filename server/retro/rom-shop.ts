/** The ROM shop: makers sell the games they share. Staff look at each first, and a part of the price is burnt. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { isStaff } from '../people/staff.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { addressOf, romsDb } from './rom-files.ts'

/**
 * A listing points at its game by `romId` and keeps no copy of name, system or size; those are
 * read from the game whenever the shop is shown. A listing may therefore outlive its game, and
 * readers must expect the look-up to find nothing.
 */
interface RomShopListing {
  id: string
  romId: string
  sellerId: string
  /** The seller's name then. */
  by: string
  /**
   * Whole diamonds from 10 to 50,000, since `priceOf` sets it both at the offer and at the
   * decision.
   */
  price: number
  /** Only what is live is for sale. */
  status: 'pending' | 'live' | 'off'
  /** In the order of purchase. */
  buyers: string[]
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    romShops?: readonly RomShopListing[]
  }
}

const PRICES = { least: 10, most: 50_000, usual: 100 }
/** The seller gets the rest. */
const FEE = 1 / 20

/**
 * The list is made at first use. It is typed readonly so that entries come in through `add`, yet
 * the listings themselves are changed in place: deciding sets `status` and `price`, selling pushes
 * to `buyers`.
 */
export function romShops({ store }: World): readonly RomShopListing[] {
  store.romShops ??= []
  return store.romShops
}

/** The games that only their buyers get. */
export const romsOnSale = (world: World) =>
  new Set(romShops(world).flatMap(({ status, romId }) => (status === 'live' ? [romId] : [])))

/**
 * Counts pending and live listings together, so one that is taken off frees a place.
 */
const romShopLimit = (world: World, userId: string) => (isStaff(world, userId) ? 100 : 10)

function priceOf(value: unknown, usual: number) {
  // Zero and what is no number fall back on `usual`; the rest is floored, then held within the
  // bounds: 12.9 gives 12, 0.5 gives 0 and then 10, 99,999 gives 50,000. Objects are sorted out
  // first, as `Number` would read `[20]` as 20 and can throw on an object with odd `valueOf` and
  // `toString` fields.
  const price = Number(typeof value === 'object' ? Number.NaN : value) || usual
  return Math.min(PRICES.most, Math.max(PRICES.least, Math.floor(price)))
}

/**
 * Pending counts as open too, so a game cannot be offered twice while staff still look at it.
 */
const isOpen = ({ status }: RomShopListing) => status !== 'off'

export function romShop(world: World) {
  const { http } = world
  const listingOf = (id: string) => romShops(world).find((own) => own.id === id)

  http.post('/api/romshop', ({ me, body }) => {
    const { romId, price } = fields(body)
    const rom = romsDb(world).find(({ id }) => id === raw(romId))
    // An unknown game and someone else's get the same answer, because a missing `rom` has no
    // `userId` that could match.
    if (rom?.userId !== me.id) refuse(404, 'your own shared ROM only')
    const open = romShops(world).filter(isOpen)
    if (open.some((own) => own.romId === rom.id)) refuse(409, 'already listed')
    const limit = romShopLimit(world, me.id)
    if (open.filter(({ sellerId }) => sellerId === me.id).length >= limit) refuse(429, `listing cap reached (${limit})`)
    const listing = add(romShops(world), {
      ...{ id: uid('rs'), romId: rom.id, sellerId: me.id, by: me.username, price: priceOf(price, PRICES.usual) },
      ...{ status: 'pending', buyers: [], at: now() },
    })
    world.save()
    return { ok: true, listing }
  })

  http.get('/api/romshop', ({ me }) => {
    const roms = new Map(romsDb(world).map((rom) => [rom.id, rom]))
    const all = romShops(world)
    const listings = all.flatMap(({ id, romId, sellerId, by, price, status, buyers, at }) => {
      const rom = roms.get(romId)
      if (status !== 'live' || !rom) return []
      // The address goes out to the seller and the buyers; everyone else gets null. The library's
      // list leaves live games out as well, unless members ask for their own.
      const owned = sellerId === me.id || buyers.includes(me.id)
      const { name, sys, size } = rom
      return [{ id, name, sys, size, by, price, at, owned, url: owned ? addressOf(rom) : null }]
    })
    const mine = all
      .filter(({ sellerId }) => sellerId === me.id)
      .map(({ id, romId, price, status, buyers }) => ({ id, romId, price, status, sales: buyers.length }))
    const waiting = isStaff(world, me.id) ? all.filter(({ status }) => status === 'pending') : []
    // A game deleted while it waited still shows here, with question marks, so that staff can turn
    // its listing down.
    const pending = waiting.map(({ id, romId, by, price, at }) => {
      const { name, sys } = roms.get(romId) ?? { name: '?', sys: '?' }
      return { id, name, sys, by, price, at }
    })
    return { listings, mine, pending }
  })

  http.post('/api/romshop/:id/decide', ({ me, params, body }) => {
    if (!isStaff(world, me.id)) refuse(403, 'staff only')
    const listing = listingOf(params.id) ?? refuse(404, 'not found')
    const { approve, off, price } = fields(body)
    if (approve === false || off) {
      listing.status = 'off'
      world.save()
      return { ok: true }
    }
    // Without a usable new price the present one stays: at 50,000, a sent 0 keeps 50,000 and a
    // sent 105 sets 105.
    Object.assign(listing, { price: priceOf(price, listing.price), status: 'live' })
    world.save()
    return { ok: true, listing }
  })

  function sell(me: User, listing: RomShopListing) {
    const { id, price, sellerId } = listing
    // Rounded down in the seller's favour: of 105 the fee is 5 and the seller gets 100, and below
    // 20 there is no fee.
    const fee = Math.floor(price * FEE)
    const seller = userById(world, sellerId)
    listing.buyers.push(me.id)
    chargeDiamonds(world, me, price, `romshop:${id}`)
    if (seller) payDiamonds(world, seller, price - fee, `romsale:${id}`)
    questTick(world, me.id, 'shop')
    world.save()
    return { ok: true, balance: balanceOf(world, me), fee }
  }

  http.post('/api/romshop/:id/buy', { wallet: true }, ({ me, params }) => {
    const listing = listingOf(params.id)
    // A live listing is not enough, as its game may have been deleted since.
    const isThere = romsDb(world).some(({ id }) => id === listing?.romId)
    if (listing?.status !== 'live' || !isThere) refuse(404, 'not for sale')
    const { price, sellerId, buyers } = listing
    if (sellerId === me.id) refuse(400, 'that is yours already')
    // Nothing is awaited between this check and the push to `buyers` in `sell`, so a second click
    // finds the first one's entry and ends here unpaid. It stands before the look at the purse, so
    // an owner who has spent everything still gets a yes.
    if (buyers.includes(me.id)) return { ok: true, owned: true, balance: balanceOf(world, me) }
    if (!canAfford(world, me, price)) refuse(402, `Need ${price}💎 (you have ${balanceOf(world, me)}💎)`)
    return sell(me, listing)
  })
}
