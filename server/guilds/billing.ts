/** The daily round of rents: who can pay does, who can't is warned, and what nobody paid for months goes. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { now } from '../core/ids.ts'
import { each, userById } from '../core/look-ups.ts'
import { attempt, type World } from '../core/world.ts'
import { walletOf } from '../people/purse.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { HOSTING_REPRIVATE_FEE, hostingExempt } from './hosting.ts'
import { deleteGuild } from './leaving.ts'
import { dateOf, HOSTING_MONTH_MS, HOSTING_PRIVATE_MONTHLY, hostingPayers, hostingQuote, money } from './rent.ts'
import { tellGuild } from './view.ts'

const DAY = 24 * 60 * 60 * 1_000
/** So long a debt may last. */
const HOSTING_DELETE_MS = 120 * DAY
/** Hosts hear so long before what can't be undone. */
const AHEAD = 7 * DAY

interface HostingLogEntry {
  guildId: string
  name: string
  action: 'DELETE_UNPAID'
  detail: string
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** Guilds that went for their debts, newest first. */
    hostingLog?: readonly HostingLogEntry[]
    /** When the last round of rents was, in epoch milliseconds. */
    hostingSweptAt?: number
  }
}

declare module '../core/world.ts' {
  interface Announcements {
    /** Something about their guild's rent that people must hear of, wherever they are. */
    hostTold: { userIds: readonly string[]; subject: string; text: string }
  }
}

export function tellHosts(world: World, { name, ownerId, cohostId }: Guild, text: string) {
  const userIds = [...new Set([ownerId, cohostId ?? ''])].filter(Boolean)
  world.announce('hostTold', { userIds, subject: `Hosting of ${name}`, text })
}

/** Who pays that amount by the guild's plan; nobody unless all can. What a household owes is paid from one purse. */
function ablePayers(world: World, guild: Guild, amount: number) {
  const due = new Map<User, number>()
  const payers = hostingPayers(world, guild, amount).map(({ userId, share }) => {
    const user = userById(world, userId)
    const purse = user && !user.bot ? walletOf(world, user) : undefined
    if (purse) due.set(purse, (due.get(purse) ?? 0) + share)
    return { user, purse, share }
  })
  const able = payers.flatMap(({ user, purse, share }) =>
    user && purse && canAfford(world, user, due.get(purse) ?? 0) ? { user, share } : [],
  )
  return able.length === payers.length ? able : []
}

/** Has the next month paid, and all that is owed with it, if it renews itself and there is the money. */
function renew(world: World, guild: Guild, at: number) {
  const { amount, tier, debt, auto } = hostingQuote(guild, at)
  const payers = auto ? ablePayers(world, guild, debt + amount) : []
  if (!payers.length) return false
  const hostingDueAt = Math.max(at, guild.hostingDueAt ?? 0) + HOSTING_MONTH_MS
  const text = `Hosting renewed (${money(amount)}/mo ${tier}) — paid through ${dateOf(hostingDueAt)}`
  // Settled before anyone pays: whatever fails on the way, nobody pays for the same month twice.
  Object.assign(guild, { hostingDebt: 0, hostingDebtSince: 0, hostingDueAt, hostingNotice: { text, at: now() } })
  for (const { user, share } of payers) chargeDiamonds(world, user, share, `hosting:${tier}:${guild.id}`)
  audit(world, guild.id, guild.ownerId, 'HOSTING_RENEW', guild.id, `${debt + amount}💎 ${tier}`)
  return true
}

/** An unpaid private guild is no longer private, and owes nothing for it. */
function lapse(world: World, guild: Guild, at: number) {
  const text = `Private hosting lapsed (${money(HOSTING_PRIVATE_MONTHLY)}/mo unpaid) — server is public now. Go private again for ${money(HOSTING_REPRIVATE_FEE)}.`
  Object.assign(guild, { private: false, privateLapsed: true, hostingDueAt: at + HOSTING_MONTH_MS })
  guild.hostingNotice = { text, at: now() }
  audit(world, guild.id, guild.ownerId, 'HOSTING_LAPSE', guild.id, 'private revoked → public (unpaid)')
  tellHosts(world, guild, `${guild.name}: ${text}`)
}

/** When a guild in debt goes; never for one without. */
const endOf = ({ hostingDebt = 0, hostingDebtSince = 0 }: Guild) =>
  hostingDebt > 0 && hostingDebtSince ? hostingDebtSince + HOSTING_DELETE_MS : Number.POSITIVE_INFINITY

const wayOut = (guild: Guild, price: number) =>
  guild.hostingAuto === false
    ? 'Auto-renew is off: switch it on in Server Settings.'
    : `Have ${money(price)} in the wallet by then, and it pays itself.`

function owe(world: World, guild: Guild, at: number) {
  const { amount, debt } = hostingQuote(guild, at)
  const hostingDebt = debt + amount
  const hostingDueAt = at + HOSTING_MONTH_MS
  const text = `Hosting past due (${money(hostingDebt)} owed) — hub listing paused until paid. Auto-renew pulls when funded.`
  Object.assign(guild, { hostingDebt, hostingDebtSince: guild.hostingDebtSince || at, hostingDueAt })
  guild.hostingNotice = { text, at: now() }
  audit(world, guild.id, guild.ownerId, 'HOSTING_DEBT', guild.id, `${hostingDebt}💎 owed`)
  const next = `Its members are locked out until it is paid. The next try is on ${dateOf(hostingDueAt)}.`
  const end = `Unpaid, the server is deleted after ${dateOf(endOf(guild))}.`
  tellHosts(world, guild, `${guild.name}: ${text} ${next} ${wayOut(guild, hostingDebt + amount)} ${end}`)
}

/** Takes an unpaid guild out of the world, and keeps a line about it. */
function end(world: World, guild: Guild) {
  const { id: guildId, name, hostingDebt = 0 } = guild
  const entry = {
    guildId,
    name,
    action: 'DELETE_UNPAID',
    detail: `${hostingDebt}💎 unpaid 4+ months`,
    at: now(),
  } as const
  deleteGuild(world, guild)
  world.store.hostingLog = [entry, ...(world.store.hostingLog ?? [])].slice(0, 100)
  tellHosts(
    world,
    guild,
    `${name} was deleted with everything in it: ${money(hostingDebt)} stayed unpaid for four months.`,
  )
}

/** Warns of a month that can't be paid, and of the end, once each: when their time came since the last round. */
function warn(world: World, guild: Guild, last: number, at: number) {
  const isNear = (time: number) => last < time - AHEAD && time - AHEAD <= at
  const { amount, debt, dueAt, auto } = hostingQuote(guild, at)
  if (isNear(endOf(guild))) {
    const words = `${guild.name} will be deleted with everything in it after ${dateOf(endOf(guild))}: ${money(debt)} are owed for its hosting.`
    tellHosts(world, guild, `${words} ${wayOut(guild, debt + amount)}`)
  } else if (!debt && isNear(dueAt) && !(auto && ablePayers(world, guild, amount).length)) {
    const then = guild.private ? 'the server becomes public' : 'its members are locked out'
    const words = `${guild.name}: hosting (${money(amount)}) is due on ${dateOf(dueAt)}, and can't be paid as things stand. Unpaid, ${then}.`
    tellHosts(world, guild, `${words} ${wayOut(guild, amount)}`)
  }
}

function bill(world: World, guild: Guild, last: number, at: number) {
  const since = at - last
  const isExempt = hostingExempt(world, guild)
  // Days on which nobody had to pay, or nobody could since the world was off, bring no guild closer to its end.
  if (guild.hostingDebtSince && (isExempt || since > 2 * DAY)) guild.hostingDebtSince += since
  if (isExempt) return

  const isPaidByPeople = userById(world, guild.ownerId)?.bot === false
  if (at > endOf(guild)) {
    if (isPaidByPeople && renew(world, guild, at)) tellGuild(world, guild)
    else end(world, guild)
    return
  }
  if (isPaidByPeople && hostingQuote(guild, at).phase === 'due') {
    if (!renew(world, guild, at)) (guild.private ? lapse : owe)(world, guild, at)
    tellGuild(world, guild)
  }
  warn(world, guild, last, at)
}

/** One round over all guilds. What it did is not done again by the next, however soon that comes. */
export function sweepHosting(world: World, at = Date.now()) {
  const last = Math.min(at, world.store.hostingSweptAt ?? at - DAY)
  world.store.hostingSweptAt = at
  for (const guild of each(world, world.store.guilds)) attempt(world, 'hosting', () => bill(world, guild, last, at))
  world.save()
}

export function billing(world: World) {
  world.after('hosting', 60_000, () => sweepHosting(world))
  world.every('hosting', DAY, () => sweepHosting(world))
}
