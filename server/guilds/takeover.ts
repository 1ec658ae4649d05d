/** What members learn of their guild's rent, and how one of them takes over from a host who is gone. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { guildById, memberOf, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { HOSTING_REPRIVATE_FEE, hostingExempt, hostingLocked } from './hosting.ts'
import {
  dateOf,
  HOSTING_MONTH_MS,
  HOSTING_PRIVATE_MONTHLY,
  HOSTING_PUBLIC_MONTHLY,
  HOSTING_TRIAL_MS,
  hostingPayers,
  hostingQuote,
  money,
} from './rent.ts'
import { memberView, tellAnew, tellGuild } from './view.ts'

const DAY = 24 * 60 * 60 * 1_000
/**
 * How long a host or co-host may be silent before losing their claim.
 */
const HOSTING_GONE_MS = 90 * DAY

/** Whether someone logged in, wrote, or signed up in the last months. */
function isActive(world: World, userId: string) {
  const user = userById(world, userId)
  // A missing account or a bot counts as inactive, so neither can block a takeover.
  if (!user || user.bot) return false
  // Someone with no recorded activity is measured from sign-up. Exactly 90 days still counts as
  // active.
  return Date.now() - (user.lastActiveAt ?? Date.parse(user.createdAt)) <= HOSTING_GONE_MS
}

/**
 * The eligible flag decides which other field exists, so a caller must check it before reading
 * price or reason.
 */
type Takeover = { eligible: false; reason: string } | { eligible: true; price: number }

/** Whether someone may become the host of a guild in debt, and for how much. */
function hostingTakeoverQuote(world: World, guild: Guild, userId: string): Takeover {
  const { ownerId, cohostId, hostingDebt = 0 } = guild
  // The co-host's first right lasts just as long as they are a member and active; otherwise any
  // member may step in.
  const cohostCan = !!cohostId && !!memberOf(guild, cohostId) && isActive(world, cohostId)
  // The order matters, because the first hurdle that stands becomes the reason given. For an
  // outsider and a guild without debt, the answer is the missing debt and not the missing
  // membership.
  const hurdles: readonly [boolean, string][] = [
    [hostingExempt(world, guild), 'exempt'],
    [hostingDebt <= 0, 'no debt — nothing to take over'],
    [!memberOf(guild, userId), 'members only'],
    [ownerId === userId, 'you are already the host'],
    [isActive(world, ownerId), 'host is still active'],
    [cohostCan && cohostId !== userId, 'co-host has first right'],
  ]
  const reason = hurdles.find(([stands]) => stands)?.[1]
  // The new host pays what is owed and a month on top: 25,000 of debt and 25,000 for the month
  // make 50,000.
  return reason ? { eligible: false, reason } : { eligible: true, price: hostingDebt + hostingQuote(guild).amount }
}

/** Makes someone the host of a guild that owes nothing any more. Answers who was before. */
export function giveHosting(world: World, guild: Guild, to: User, text: string, hostingDueAt = guild.hostingDueAt) {
  // Must be read before the assignment below overwrites the owner.
  const before = guild.ownerId
  // A co-host who becomes host gives up the co-host's place, so nobody holds both. The debt is
  // wiped without any charge here; collecting the money is up to the caller.
  Object.assign(guild, {
    ownerId: to.id,
    cohostId: guild.cohostId === to.id ? null : guild.cohostId,
    ...{ hostingDebt: 0, hostingDebtSince: 0, hostingDueAt },
    hostingNotice: { text, at: now() },
  })
  world.save()
  tellGuild(world, guild)
  // Both have a different standing in the guild now, so each is told anew, but only if still a
  // member. A former host may have left long ago.
  for (const userId of [before, to.id]) if (memberOf(guild, userId)) tellAnew(world, guild, userId)
  return before
}

/** Until when a guild is paid that someone pays a month for now. */
export const nextDue = ({ hostingDueAt = 0 }: Guild) => Math.max(Date.now(), hostingDueAt) + HOSTING_MONTH_MS

export function takeover(world: World) {
  const { http } = world
  const called = (userId: string) => userById(world, userId)?.username

  http.get('/api/guilds/:id/hosting', ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    if (!memberOf(guild, me.id)) refuse(403, 'members only')
    const quote = hostingQuote(guild)
    // Supplies the values for a guild on which these were never set, so the answer has the same
    // fields for each guild.
    const { cohostId = null, hostingSplit = 'host', hostingNotice = null, hostingDebtSince = 0 } = guild
    // The shares divide the debt and the coming month together, not the month alone.
    const payers = hostingPayers(world, guild, quote.debt + quote.amount)
    return {
      ...quote,
      exempt: hostingExempt(world, guild),
      lapsed: !!guild.privateLapsed,
      notice: hostingNotice,
      reprivateFee: HOSTING_REPRIVATE_FEE,
      publicMonthly: HOSTING_PUBLIC_MONTHLY,
      privateMonthly: HOSTING_PRIVATE_MONTHLY,
      trialDays: HOSTING_TRIAL_MS / DAY,
      split: hostingSplit,
      cohostId,
      cohostName: called(cohostId ?? '') ?? null,
      locked: hostingLocked(world, guild),
      debtSince: hostingDebtSince,
      shares: payers.map((payer) => ({ ...payer, name: called(payer.userId) ?? '?' })),
      takeover: hostingTakeoverQuote(world, guild, me.id),
    }
  })

  http.post('/api/guilds/:id/takeover', { wallet: true }, ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    // Worked out afresh on each request, so neither the right to take over nor the price depends
    // on what the page showed earlier.
    const quote = hostingTakeoverQuote(world, guild, me.id)
    if (!quote.eligible) refuse(403, `takeover unavailable: ${quote.reason}`)
    const { price } = quote
    // Refuses before anything has changed, and sends the price and balance along with the message.
    if (!canAfford(world, me, price))
      refuse(402, `Takeover costs ${money(price)} (debt + a month) — top up first`, {
        need: price,
        balance: balanceOf(world, me),
      })

    // Time already paid for is kept: with 10 days left, the month is added after those 10 days. An
    // overdue guild counts from the present instead of from the old date.
    const dueAt = nextDue(guild)
    const text = `Host taken over by ${me.username} — paid through ${dateOf(dueAt)}`
    // The guild is handed over before the charge. Nothing is awaited between the check of the
    // purse and the charge, so no other request can spend the diamonds in between.
    const before = giveHosting(world, guild, me, text, dueAt)
    chargeDiamonds(world, me, price, `hosting:takeover:${guild.id}`)
    audit(world, guild.id, me.id, 'HOSTING_TAKEOVER', guild.id, `was ${before}, paid ${price}💎`)
    return { ok: true, guild: memberView(world, guild, me.id), balance: balanceOf(world, me) }
  })
}
