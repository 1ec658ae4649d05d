/** Play that pays: the Game Center tells of each minute at the games, and whole blocks of them are worth diamonds. */
import { refuse } from '../core/http.ts'
import { fields, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf, walletOf } from '../people/purse.ts'
import { earnAdd, monthlyRoom } from './earning.ts'
import { note, tellBalance } from './spending.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Seconds of play that were not paid yet, and all there ever were. */
    arcadeBank?: number
    arcadeLife?: number
    /** When play was last counted, in epoch milliseconds. */
    arcadeLastBeat?: number
  }
}

/** Diamonds for each block of play. */
export const ARCADE_BLOCK_PAY = 1_000
/** Seconds between two beats that count, and the most that one may tell of. */
const ARCADE_BEAT_MIN_S = 45
const MOST_S = 90

export function arcade(world: World) {
  const { http, settings } = world
  const block = settings.arcadeBlockS
  const rate = ARCADE_BLOCK_PAY

  http.get('/api/arcade/status', ({ me }) => ({
    banked: me.arcadeBank ?? 0,
    lifetime: me.arcadeLife ?? 0,
    block,
    rate,
  }))

  http.post('/api/arcade/heartbeat', { wallet: true }, ({ me, body }) => {
    if (me.bot) refuse(403, 'players only')
    const told = whole(fields(body).secs, -1, MOST_S, 0) || refuse(400, 'secs required')
    if (Date.now() - (me.arcadeLastBeat ?? 0) < ARCADE_BEAT_MIN_S * 1_000)
      return { ok: true, banked: me.arcadeBank ?? 0, ignored: 'too soon — play on' }
    const secs = Math.max(1, told)
    me.arcadeLastBeat = Date.now()
    me.arcadeLife = (me.arcadeLife ?? 0) + secs
    let banked = (me.arcadeBank ?? 0) + secs
    let paid = 0
    // What this month has no room for stays in the bank.
    while (banked >= block && monthlyRoom(world, walletOf(world, me)) > 0) {
      const credited = earnAdd(world, me, ARCADE_BLOCK_PAY)
      if (!credited) break
      banked -= block
      paid += credited
      note(me, credited, 'arcade:5h-play')
    }
    me.arcadeBank = banked
    world.save()
    tellBalance(world, me)
    return { ok: true, banked, paid, balance: balanceOf(world, me), block, rate }
  })
}
