/** Counts what people do, for their quests and ranks. */
import { monthKey } from '../../common/calendar.ts'
import { buildLadders, QUESTS, type Quest } from '../../common/quests.ts'
import type { User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone did something that counts. */
    counted: { userId: string; event: string }
  }
}

export const LADDERS: readonly Quest[] = buildLadders()

const isRung = (quest: Quest) => quest.id.startsWith('l_')

/** Whether a quest can be claimed now, and how far it is. Each can be once in a month. */
export function questClaimable(user: User, quest: Quest): { ok: boolean; count: number; done?: true } {
  const progress = user.quests?.[quest.id]
  if (progress?.claimed && progress.month === monthKey())
    return { ok: false, done: true, count: progress.count || quest.target }
  const count = (isRung(quest) ? user.counters?.[quest.event] : progress?.count) ?? 0
  return { ok: count >= quest.target, count }
}

/** The base quests as one person sees them. */
export const questState = (user: User) =>
  QUESTS.map((quest) => {
    const { ok: ready, count, done: claimed = false } = questClaimable(user, quest)
    return { ...quest, count, claimed, ready }
  })

const WINDOW = 10 * 60 * 1_000
const MOST_CLAIMS = 60
const claimLimits = memory(() => new Map<string, number[]>())

/** Whether a claim may go ahead. One that may is counted. */
export function claimPaced(world: World, userId: string) {
  const limits = claimLimits(world)
  const recent = (limits.get(userId) ?? []).filter((at) => Date.now() - at < WINDOW)
  const may = recent.length < MOST_CLAIMS
  limits.set(userId, may ? [...recent, Date.now()] : recent)
  return may
}

/** News of someone's quests wait so long for more, in milliseconds: whoever writes a lot hears a few times a second. */
const TOGETHER = 250
const waiting = memory(() => new Set<string>())

function tellSoon(world: World, userId: string) {
  if (waiting(world).has(userId) || !world.gateway.userSockets.has(userId)) return
  waiting(world).add(userId)
  world.after('quest news', TOGETHER, () => {
    waiting(world).delete(userId)
    const user = userById(world, userId)
    if (user) world.emit(`user:${userId}`, 'quests', { base: questState(user), counters: user.counters ?? {} })
  })
}

/** Tells that someone did something, so many times. Bots advance nothing. */
export function questTick(world: World, userId: string, event: string, times = 1) {
  const user = userById(world, userId)
  if (!user || user.bot) return
  const n = times || 1
  user.quests ??= {}
  user.counters ??= {}
  for (const { id, target } of QUESTS.filter((quest) => quest.event === event)) {
    const progress = user.quests[id] ?? { count: 0, claimed: false }
    user.quests[id] = { ...progress, count: Math.max(progress.count, Math.min(target, progress.count + n)) }
  }
  user.counters[event] = (user.counters[event] ?? 0) + n
  world.announce('counted', { userId, event })
  world.save()
  tellSoon(world, userId)
}
