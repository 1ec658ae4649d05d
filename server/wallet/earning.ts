/** Earning diamonds: one gate, with the household's monthly cap. */
import { monthKey } from '../../common/calendar.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { balanceOf, walletOf } from '../people/purse.ts'
import { founderBal, isFounder, isStaff, publicHistory } from '../people/staff.ts'
import { grantAscendantHouse, grantTitan } from './classes.ts'
import { questTick } from './quests.ts'
import { note, tellBalance } from './spending.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone earned diamonds, after all caps. */
    earned: { userId: string; amount: number }
  }
}

const MONTHLY_EARN_CAP = 250_000
const TITAN_EARN_CAP = 750_000
const ASCENDANT_EARN_CAP = 999_999_999
const TITAN_GOAL = 6_000_000
const CHAT_PAUSE = 30_000
const DAILY_PAUSE = 20 * 60 * 60 * 1_000

const MULTIPLIERS: readonly (readonly [string, number])[] = [
  ['class_ascendant', 15],
  ['class_titan', 12],
  ['earn_10x', 10],
  ['earn_5x', 5],
  ['earn_3x', 3],
  ['earn_2x', 2],
]

const owns = (user: User, perk: string) => user.entitlements.includes(perk)

export const earnMult = (user: User) => MULTIPLIERS.find(([perk]) => owns(user, perk))?.[1] ?? 1

export function earnCapOf(holder: User) {
  if (owns(holder, 'class_ascendant')) return ASCENDANT_EARN_CAP
  return owns(holder, 'class_titan') ? TITAN_EARN_CAP : MONTHLY_EARN_CAP
}

/** What a wallet may still earn this month. The first question of a month closes the last one. */
export function monthlyRoom(world: World, holder: User) {
  const last = holder.earnMonth
  if (last?.m !== monthKey()) {
    if (last && last.total > 0 && last.total >= earnCapOf(holder) - 1) {
      holder.capStreak = (holder.capStreak ?? 0) + 1
      if (holder.capStreak >= 12) grantAscendantHouse(world, holder)
    }
    holder.earnMonth = { m: monthKey(), total: 0 }
  }
  return Math.max(0, earnCapOf(holder) - (holder.earnMonth?.total ?? 0))
}

/** Credits what was earned, within the caps, and answers how much that was. */
export function earnAdd(world: World, user: User, amount: number): number {
  if (!(amount > 0) || !Number.isFinite(amount)) return 0
  if (isStaff(world, user.id)) {
    user.diamonds += amount
    if (!isFounder(world, user.id)) return amount
    user.earnLife += amount
    if (user.earnLife >= TITAN_GOAL) grantTitan(user)
    return amount
  }
  const holder = walletOf(world, user)
  const before = holder.diamonds
  const room = Math.min(amount, monthlyRoom(world, holder))
  // No credit lifts anyone above the founder, nor lowers who stands there already.
  holder.diamonds = Math.min(before + room, Math.max(founderBal(world), before))
  const credited = holder.diamonds - before
  if (holder.earnMonth) holder.earnMonth.total += credited
  user.earnLife += credited
  if (user.earnLife >= TITAN_GOAL) grantTitan(user)
  world.announce('earned', { userId: user.id, amount: credited })
  return credited
}

/** The same, written down with whoever earned it, who hears of it. */
export function rewardDiamonds(world: World, user: User, amount: number, reason: string) {
  const credited = earnAdd(world, user, amount)
  note(user, credited, reason)
  world.save()
  tellBalance(world, user)
  return credited
}

/** Gifts, refunds and grants are worth what they are. */
const isPlain = (reason: string) => /^(gift$|gift:|gift-sent:|refund|coowner-grant$)/.test(reason)

/** Rewards an activity and answers the balance. Chat pays once in a while. */
export function earnDiamonds(world: World, userId: string, amount: number, reason: string) {
  const user = userById(world, userId)
  if (!user || user.bot) return 0
  if (reason === 'chat') {
    if (Date.now() - user.lastEarn < CHAT_PAUSE) return balanceOf(world, user)
    user.lastEarn = Date.now()
  }
  const credited = earnAdd(world, user, isPlain(reason) ? amount : amount * earnMult(user))
  if (credited) note(walletOf(world, user), credited, reason)
  world.save()
  return balanceOf(world, user)
}

export function earning(world: World) {
  const { http } = world

  http.get('/api/wallet', ({ me }) => ({
    balance: balanceOf(world, me),
    unlimited: isFounder(world, me.id),
    canDaily: Date.now() - walletOf(world, me).lastDaily >= DAILY_PAUSE,
    history: publicHistory(world, me),
    hideGiftSent: isFounder(world, me.id),
  }))

  http.post('/api/daily', { wallet: true }, ({ me }) => {
    const holder = walletOf(world, me)
    const nextInMs = DAILY_PAUSE - (Date.now() - holder.lastDaily)
    if (nextInMs > 0) refuse(429, 'Daily already claimed', { nextInMs })
    holder.lastDaily = Date.now()
    const streak = Math.max(1, me.loginStreak.n)
    const credited = earnAdd(world, me, 10 + Math.min(40, 2 * (streak - 1)))
    note(holder, credited, 'daily')
    questTick(world, me.id, 'daily')
    world.save()
    tellBalance(world, me)
    return { ok: true, balance: balanceOf(world, me) }
  })
}
