/** Guilds' treasuries: anyone gives, and who manages a guild pays out of it or sends some to another guild. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildById, userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildFor, joinedGuild } from '../guilds/permissions.ts'
import { isStaff, UNLIMITED } from '../people/staff.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'

/**
 * Most diamonds that one request may move, unless staff send it. Larger amounts are cut down to
 * this, not refused.
 */
const MOST = 250_000

/**
 * A guild that never received anything has no treasury record and counts as holding 0.
 */
const holds = ({ treasury }: Guild) => treasury?.balance ?? 0

/**
 * Adds to the balance, or takes from it when the amount is negative. It has no floor of its own,
 * so callers compare the amount with `holds` first.
 */
function put(guild: Guild, amount: number) {
  guild.treasury = { ...guild.treasury, balance: holds(guild) + amount }
}

/** What the request asks to be moved: at least one diamond, at most what that person may move at once. */
function amountFor(world: World, me: User, value: unknown) {
  // Objects, arrays and null count as 0, so `[500]` is not read as 500. Text that is no number
  // becomes 0 as well, and 2.9 becomes 2. '1e999' turns into Infinity, which the next line
  // refuses.
  const amount = Math.floor(Number(typeof value === 'object' ? 0 : value) || 0)
  if (amount < 0 || !Number.isFinite(amount)) refuse(400, 'bad amount')
  // Nothing given ends up as 1, and 300,000 as 250,000 for anyone but staff.
  return Math.max(1, Math.min(isStaff(world, me.id) ? UNLIMITED : MOST, amount))
}

export function treasury(world: World) {
  const { http } = world
  const managed = (me: User, id: string) => guildFor(world, me, id, 'MANAGE_GUILD', 'owner or staff only')

  http.get('/api/guilds/:id/treasury', ({ me, params }) => ({ balance: holds(joinedGuild(world, me, params.id)) }))

  http.post('/api/guilds/:id/treasury/donate', { wallet: true }, ({ me, params, body }) => {
    // Looks the guild up without asking for membership, which is why outsiders can give although
    // they cannot read the balance.
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const amount = amountFor(world, me, fields(body).amount)
    // Has to come before `put`, because the guild is credited before the giver is charged.
    if (!canAfford(world, me, amount)) refuse(402, 'cannot cover that')
    put(guild, amount)
    audit(world, guild.id, me.id, 'TREASURY_IN', guild.id, `${amount}💎`)
    chargeDiamonds(world, me, amount, `treasury:${guild.id}`)
    return { ok: true, balance: holds(guild) }
  })

  http.post('/api/guilds/:id/treasury/spend', { wallet: true }, ({ me, params, body }) => {
    const guild = managed(me, params.id)
    const given = fields(body)
    const amount = amountFor(world, me, given.amount)
    const userId = text(given.userId, 64) || refuse(400, 'user + amount required')
    // Compares the amount after the cap: with 260,000 held, an owner who isn't staff and asks for
    // 400,000 pays out 250,000, while staff are refused.
    if (holds(guild) < amount) refuse(402, 'treasury too light')
    const user = userById(world, userId)
    if (!user || user.bot) return refuse(404, 'user not found')
    const reason = text(given.reason, 60)
    // The checks that can refuse the request on the guild, the amount and the receiver are done by
    // now, so such a refusal leaves the balance as it was.
    put(guild, -amount)
    // The receiver's transaction carries the first 40 characters of the reason, the audit log up
    // to 60.
    payDiamonds(world, user, amount, `treasury:${reason.slice(0, 40)}`)
    audit(world, guild.id, me.id, 'TREASURY_OUT', userId, `${amount}💎 ${reason}`)
    return { ok: true, balance: holds(guild) }
  })

  http.post('/api/guilds/:id/treasury/transfer', { wallet: true }, ({ me, params, body }) => {
    const guild = managed(me, params.id)
    const given = fields(body)
    const amount = amountFor(world, me, given.amount)
    const other = guildById(world, text(given.guildId, 64))
    // The sender needs no rights in the receiving guild; it just has to exist and be a different
    // one.
    if (!other || other === guild) return refuse(400, 'pick another server')
    if (holds(guild) < amount) refuse(402, 'treasury too light')
    put(guild, -amount)
    put(other, amount)
    // Logged in the paying guild, with the receiving one as the target.
    audit(world, guild.id, me.id, 'TREASURY_XFER', other.id, `${amount}💎`)
    return { ok: true, balance: holds(guild) }
  })
}
