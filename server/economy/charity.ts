/** The world's charity pool: anyone gives, and its staff helps out members in need. */
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    charity?: { balance: number }
  }
}

/**
 * A store without a charity entry counts as an empty pool, so nothing has to set one up before the
 * first gift.
 */
const holds = ({ store }: World) => store.charity?.balance ?? 0

/**
 * The amount is signed: a donation adds to the pool and a grant passes a negative one. There is no
 * floor here, so whoever takes out has to compare with the balance first.
 */
function put(world: World, amount: number) {
  world.store.charity = { balance: holds(world) + amount }
  world.save()
}

export function charity(world: World) {
  const { http } = world

  http.get('/api/charity', () => ({ balance: holds(world) }))

  http.post('/api/charity/donate', { wallet: true }, ({ me, body }) => {
    // A larger amount is brought within the range, not refused, so the checks and the charge must
    // use this number and not the one in the body.
    const amount = whole(fields(body).amount, 1, 100_000, 1)
    if (!canAfford(world, me, amount)) refuse(402, 'cannot cover that')
    put(world, amount)
    chargeDiamonds(world, me, amount, 'charity')
    return { ok: true, balance: holds(world) }
  })

  http.post('/api/charity/grant', { wallet: true }, ({ me, body }) => {
    if (!isStaff(world, me.id)) refuse(403, 'staff only')
    const given = fields(body)
    const amount = whole(given.amount, 1, 50_000, 1)
    const userId = text(given.userId, 64) || refuse(400, 'user + amount required')
    // This comparison keeps the pool from falling below zero: with 300 in it, a grant of 301 stops
    // here and one of 300 empties it.
    if (holds(world) < amount) refuse(402, 'pool too light')
    const user = userById(world, userId)
    if (!user || user.bot) return refuse(404, 'user not found')
    put(world, -amount)
    payDiamonds(world, user, amount, 'charity')
    return { ok: true, balance: holds(world) }
  })
}
