/** A guild's rent: what a month costs it, when that is due, and who pays which part. */
import type { Guild } from '../../common/records/guild.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

const DAY = 24 * 60 * 60 * 1_000
export const HOSTING_TRIAL_MS = 30 * DAY
export const HOSTING_MONTH_MS = 30 * DAY
export const HOSTING_PUBLIC_MONTHLY = 25_000
export const HOSTING_PRIVATE_MONTHLY = 250_000

/** How notices name what it costs, and until when it is paid. */
export const money = (amount: number) => `${amount.toLocaleString('en')}💎`
export const dateOf = (at: number) => new Date(at).toLocaleDateString()

/** Where a guild stands with its rent. One whose beginning can't be read has always just begun. */
export function hostingQuote(guild: Guild, at = Date.now()) {
  const trialEndsAt = (Date.parse(guild.createdAt) || Date.now()) + HOSTING_TRIAL_MS
  const dueAt = Math.max(trialEndsAt, guild.hostingDueAt ?? 0)
  const isTrial = at < trialEndsAt
  return {
    phase: isTrial ? 'trial' : at < dueAt ? 'paid' : 'due',
    tier: guild.private ? 'private' : 'public',
    amount: guild.private ? HOSTING_PRIVATE_MONTHLY : HOSTING_PUBLIC_MONTHLY,
    trialEndsAt,
    dueAt: isTrial ? trialEndsAt : dueAt,
    daysLeft: isTrial ? Math.ceil((trialEndsAt - at) / DAY) : 0,
    debt: guild.hostingDebt ?? 0,
    auto: guild.hostingAuto !== false,
  }
}

/** Equal parts of an amount in whole diamonds: the first in line take what is left over. */
export function hostingShares(userIds: readonly string[], amount: number) {
  const base = Math.floor(amount / userIds.length)
  const rest = amount - base * userIds.length
  return userIds.map((userId, i) => ({ userId, share: base + (i < rest ? 1 : 0) }))
}

/** Who pays an amount by the guild's plan. Where the plan has nobody to rely on, the host pays. */
export function hostingPayers(world: World, guild: Guild, amount: number) {
  const { ownerId, cohostId, hostingSplit } = guild
  const people = guild.members.map(({ userId }) => userId).filter((id) => userById(world, id)?.bot === false)
  if (!people.length) return []
  const first = [ownerId, cohostId].flatMap((id) => (id && people.includes(id) ? id : []))
  const cohost = cohostId !== ownerId && first.find((id) => id === cohostId)
  if (hostingSplit === 'all') return hostingShares([...new Set([...first, ...people])], amount)
  if (cohost && hostingSplit === 'cohost') return [{ userId: cohost, share: amount }]
  if (cohost && hostingSplit === 'half') return hostingShares([ownerId, cohost], amount)
  return [{ userId: ownerId, share: amount }]
}
