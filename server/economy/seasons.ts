/** Seasons: every month is a race of what people earn, with a bonus at each level. */
import { monthKey } from '../../common/calendar.ts'
import { each, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { rewardDiamonds } from '../wallet/earning.ts'

interface Season {
  /** Its month, `2026-12`. */
  id: string
  endsAt: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    season?: Season
  }
}

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Diamonds that the account itself earned this season. */
    seasonEarn?: number
  }
}

const LEVELS = [
  { from: 1_000, bonus: 100 },
  { from: 5_000, bonus: 300 },
  { from: 15_000, bonus: 800 },
  { from: 50_000, bonus: 2_000 },
] as const

/** Who earned less than this in a season loses a little of what counts towards the titans. */
const SHIELD = 50_000

const levelOf = (earned: number) => LEVELS.filter(({ from }) => earned >= from).length

function endOf(month: string) {
  const end = new Date(`${month}-01T00:00:00Z`)
  end.setUTCMonth(end.getUTCMonth() + 1)
  return end.toISOString()
}

/** Every month's first look ends the last season. */
export function seasonNow(world: World): Season {
  const { store } = world
  const last = store.season?.id
  if (store.season && last === monthKey()) return store.season
  for (const user of each(world, store.users)) {
    if (user.bot || !(user.earnLife > 0)) continue
    // Where none was held before, nobody missed it.
    if (last && (user.seasonEarn ?? 0) < SHIELD) user.earnLife = Math.floor(user.earnLife * 0.95)
    user.seasonEarn = 0
  }
  const season = { id: monthKey(), endsAt: endOf(monthKey()) }
  store.season = season
  world.save()
  return season
}

/** Counts what someone earned, and rewards the highest level that this reaches. */
function seasonTrack(world: World, userId: string, amount: number) {
  const user = userById(world, userId)
  if (!user || user.bot) return
  seasonNow(world)
  const before = levelOf(user.seasonEarn ?? 0)
  user.seasonEarn = (user.seasonEarn ?? 0) + amount
  const level = levelOf(user.seasonEarn)
  const reached = level > before && LEVELS[level - 1]
  if (!reached) return
  const bonus = rewardDiamonds(world, user, reached.bonus, `season-lv${level}`)
  world.emit(`user:${userId}`, 'gift', { from: 'Season', amount: bonus, note: `Season level ${level}!` })
}

export function seasons(world: World) {
  world.when('earned', ({ userId, amount }) => seasonTrack(world, userId, amount))

  world.http.get('/api/season', ({ me }) => {
    const { id, endsAt } = seasonNow(world)
    const earn = me.seasonEarn ?? 0
    const level = levelOf(earn)
    return { season: id, endsAt, earn, level, next: LEVELS[level]?.from ?? null }
  })
}
