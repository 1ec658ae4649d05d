/** Roles that a guild sells to its members: what they pay goes into the guild's treasury. */
import { EVERYONE } from '../../common/permissions.ts'
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { memberOf } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { BOOSTER } from './levels.ts'
import { guildFor, joinedGuild } from './permissions.ts'
import { tellGuild, tellRoles } from './view.ts'

/**
 * The upper bound for a price, in diamonds.
 */
const MOST = 500_000
const MANAGED = 'that role is staff-managed — ask a mod'

/** Who administers a guild is chosen, and boosts and ranks are earned: neither is for sale, nor to be dropped. */
const isManaged = ({ roles }: Guild, roleId: string) =>
  roleId === BOOSTER ||
  roleId.startsWith('qr_') ||
  roles.some(({ id, perms }) => id === roleId && perms.includes('ADMIN'))

export function roleShop(world: World) {
  const { http } = world

  http.get('/api/guilds/:id/roleshop', ({ me, params }) => ({
    shop: joinedGuild(world, me, params.id).roleShop ?? [],
  }))

  // One route does three things: `remove` takes a role off the shelf, `roleId` offers one, and
  // neither of them empties the whole shop. With both given, `remove` wins.
  http.post('/api/guilds/:id/roleshop', { wallet: true }, ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_ROLES', 'Need Manage Roles')
    const given = fields(body)
    const [gone, roleId] = [text(given.remove, 64), text(given.roleId, 64)]
    // Leaves out the role in question in either case, so a role is listed once at most and a new
    // price replaces the old one.
    const others = (guild.roleShop ?? []).filter((item) => item.roleId !== (gone || roleId))
    if (gone) guild.roleShop = others
    else if (!roleId) guild.roleShop = []
    else {
      // Everyone wears EVERYONE already, so it can't be sold. Managed roles do pass here; the
      // purchase turns them away.
      if (roleId === EVERYONE || !guild.roles.some(({ id }) => id === roleId)) refuse(400, 'unknown role')
      guild.roleShop = [...others, { roleId, price: whole(given.price, 0, MOST, 0) }]
    }
    world.save()
    tellGuild(world, guild)
    return { ok: true, shop: guild.roleShop }
  })

  http.post('/api/guilds/:id/roleshop/:rid/buy', { wallet: true }, ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    // The price comes from the shop as it stands now, not from the buyer's request.
    const { roleId, price } = guild.roleShop?.find((item) => item.roleId === params.rid) ?? refuse(404, 'not for sale')
    if (isManaged(guild, roleId)) refuse(403, MANAGED)
    const member = memberOf(guild, me.id) ?? refuse(403, 'not a member')
    // All refusals come before the first change, so a failed purchase leaves roles, treasury and
    // balance as they were. Nothing is awaited in between either: a second purchase finds the role
    // already worn and isn't charged.
    if (member.roles.includes(roleId)) refuse(400, 'already yours')
    if (!canAfford(world, me, price)) refuse(402, 'cannot cover that')
    member.roles = [...member.roles, roleId]
    // It is theirs for good, also where they once had it for a while.
    guild.timedRoles = guild.timedRoles?.filter((own) => own.userId !== me.id || own.roleId !== roleId)
    // A guild without a treasury starts from 0, so a first sale at 150 leaves 150. Other fields of
    // the treasury are kept.
    guild.treasury = { ...guild.treasury, balance: (guild.treasury?.balance ?? 0) + price }
    chargeDiamonds(world, me, price, `role:${guild.id}:${roleId}`)
    audit(world, guild.id, me.id, 'ROLE_BUY', roleId, `${price}💎 → treasury`)
    tellRoles(world, guild, member)
    return { ok: true }
  })

  http.delete('/api/guilds/:id/roleshop/:rid/leave', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    const { rid: roleId } = params
    // Only roles on sale can be dropped by their wearers. One that was given and never sold, or
    // has left the shop since, stays until a moderator takes it.
    if (!guild.roleShop?.some((item) => item.roleId === roleId)) refuse(404, MANAGED)
    const member = memberOf(guild, me.id)
    if (!member?.roles.includes(roleId)) return refuse(400, 'not yours')
    // Checked again here because a managed role may be on the shelf, and a member may wear it
    // without having bought it.
    if (isManaged(guild, roleId)) refuse(403, MANAGED)
    // Nothing is paid back: the treasury keeps the price, and wearing the role again means buying
    // it again.
    member.roles = member.roles.filter((id) => id !== roleId)
    audit(world, guild.id, me.id, 'ROLE_LEAVE', roleId, 'self-removed (no refund)')
    tellRoles(world, guild, member)
    return { ok: true }
  })
}
