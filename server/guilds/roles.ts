/** Roles: making and deleting them, and giving them to members, for good or for a while. */
import { roleBonusOf } from '../../common/capacities.ts'
import { limitsOf } from '../../common/levels.ts'
import { EVERYONE, PERMISSIONS, type Permission } from '../../common/permissions.ts'
import type { Guild, GuildMember, Role } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { each, guildById, memberOf } from '../core/look-ups.ts'
import { fields, raw, text, texts, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isFounder, isReservedTitle, isStaff } from '../people/staff.ts'
import { audit } from './audit.ts'
import { guildFor } from './permissions.ts'
import { tellGuild, tellRoles } from './view.ts'

/**
 * The limit belongs to the pair of guild and maker, so two people who manage the same guild can
 * meet different limits. It is tested when a role is made; roles that already exist stay, even if
 * the limit sinks below their number.
 */
const roleLimit = (guild: Guild, maker: User) => limitsOf(guild).roles + roleBonusOf(maker)

/**
 * Six hex digits after the sign, in either case. A short form such as #fff does not match, so a
 * new role gets the default colour instead.
 */
const COLOUR = /^#[0-9a-f]{6}$/i

const isPermission = (name: string): name is Permission => PERMISSIONS.some((permission) => permission === name)

/** The guild, for someone who manages its roles. */
const managed = (world: World, me: User, id: string) => guildFor(world, me, id, 'MANAGE_ROLES', 'Need Manage Roles')

/** A member whose roles the caller may change. */
function changeable(world: World, me: User, guildId: string, userId: string) {
  // The guild and the member are looked up here because both are handed back to the route, which
  // then changes the member's record in place.
  const guild = guildById(world, guildId) ?? refuse(404, 'not found')
  const member = memberOf(guild, userId) ?? refuse(404, 'not a member')
  // Called for its refusal alone: the guild that it answers is already at hand.
  managed(world, me, guildId)
  // Manage Roles is not enough to change the roles of staff; the caller has to be staff too.
  if (isStaff(world, userId) && !isStaff(world, me.id))
    refuse(403, 'Legends cannot touch staff roles — founder & co-owners only 👑')
  return { guild, member }
}

/** Gives a member the roles that they came to earn, as far as the guild has them and the member doesn't. */
export function giveEarned(
  world: World,
  guild: Guild,
  member: GuildMember,
  action: 'AUTOROLE' | 'TENURE',
  earned: readonly { roleId: string; by: string }[],
) {
  // Testing what the member already holds makes repeated calls harmless: a second call with the
  // same list finds nothing due, and so writes no audit entry and sends no news.
  const due = earned.filter(
    ({ roleId }) =>
      roleId !== EVERYONE && !member.roles.includes(roleId) && guild.roles.some(({ id }) => id === roleId),
  )
  if (!due.length) return
  member.roles = [...member.roles, ...due.map(({ roleId }) => roleId)]
  // Each role gets its own entry, with 'auto' in the place of the person who acted, whereas the
  // member's roles are told once, after all of them are in.
  for (const { roleId, by } of due) audit(world, guild.id, 'auto', action, member.userId, `${roleId} @ ${by}`)
  tellRoles(world, guild, member)
}

/** Takes back the roles whose time is over. */
function endTimedRoles(world: World, guild: Guild) {
  const timed = guild.timedRoles ?? []
  // An entry whose end is exactly now counts as over. The timer in roles() uses the same
  // comparison, so a guild that it picks has something to end here.
  const over = timed.filter(({ until }) => until <= Date.now())
  const running = timed.filter((entry) => !over.includes(entry))
  // Entries that are over leave the list even when the loop below skips them, for instance because
  // the member has left the guild.
  guild.timedRoles = running
  for (const { userId, roleId } of over) {
    const member = memberOf(guild, userId)
    // The role stays while another entry for the same member and role still runs: of two that end
    // at 12:00 and 13:00, the first one is dropped without taking the role away.
    if (!member || running.some((entry) => entry.userId === userId && entry.roleId === roleId)) continue
    member.roles = member.roles.filter((id) => id !== roleId)
    audit(world, guild.id, 'auto', 'TEMP_EXPIRE', userId, roleId)
    tellRoles(world, guild, member)
  }
  // Saved once after the loop, because the list of timed roles has changed even if no member has.
  world.save()
}

export function roles(world: World) {
  const { http } = world

  world.every('timed roles', 60_000, () => {
    // Guilds without an entry that is due are left out, so they are neither rewritten nor saved.
    // Since this looks once a minute, a role can outlast its end by about that long.
    const due = world.store.guilds.filter(({ timedRoles }) => timedRoles?.some(({ until }) => until <= Date.now()))
    for (const guild of each(world, due)) endTimedRoles(world, guild)
  })

  http.post('/api/guilds/:id/roles', ({ me, params, body }) => {
    const guild = managed(world, me, params.id)
    const limit = roleLimit(guild, me)
    // With a limit of 20, someone can make the twentieth role while there are 19, and is refused
    // once there are 20.
    if (guild.roles.length >= limit) refuse(422, `Role limit reached (${limit}) — raise Server Level for more`)
    const given = fields(body)
    const name = text(given.name, 40) || 'New role'
    // Tested on the name as it will be stored, after cutting and defaulting. The PATCH route below
    // takes no name, so it needs no such test.
    if (isReservedTitle(name) && !isFounder(world, me.id))
      refuse(403, 'GOD and FOUNDER roles are reserved for the founder 👑')
    const color = raw(given.color, 20)
    // A missing list means VIEW and SEND, but an empty list is taken at its word and makes a role
    // without permissions.
    const perms = Array.isArray(given.perms) ? texts(given.perms, 50, 30) : ['VIEW', 'SEND']
    // Unknown permissions are dropped and repeated ones kept once, without a refusal. The position
    // is the number of roles before this one is added: with three roles it becomes 3.
    const role: Role = {
      id: uid('r'),
      name,
      color: COLOUR.test(color) ? color : '#99AAB5',
      perms: [...new Set(perms)].filter(isPermission),
      position: guild.roles.length,
      icon: text(given.icon, 8),
      group: text(given.group, 24),
    }
    guild.roles.push(role)
    audit(world, guild.id, me.id, 'ROLE_CREATE', role.id, role.name)
    tellGuild(world, guild)
    return { role }
  })

  http.patch('/api/guilds/:id/roles/:rid', ({ me, params, body }) => {
    const guild = managed(world, me, params.id)
    const role = guild.roles.find(({ id }) => id === params.rid) ?? refuse(404, 'not found')
    const given = fields(body)
    // A field that is absent stays as it was, while an empty text clears it. Other fields of the
    // body are ignored.
    if (given.icon !== undefined) role.icon = text(given.icon, 8)
    if (given.group !== undefined) role.group = text(given.group, 24)
    // An icon ★ with the group Team is logged as "★ [Team]"; without a group the brackets fall
    // away.
    audit(world, guild.id, me.id, 'ROLE_ICON', role.id, `${role.icon ?? ''}${role.group ? ` [${role.group}]` : ''}`)
    tellGuild(world, guild)
    return { role }
  })

  http.delete('/api/guilds/:id/roles/:rid', ({ me, params }) => {
    const guild = managed(world, me, params.id)
    if (params.rid === EVERYONE) refuse(400, '@everyone cannot be deleted')
    const role = guild.roles.find(({ id }) => id === params.rid) ?? refuse(404, 'not found')
    // Collected before the role is taken from anyone, because afterwards nobody could be found by
    // it, and the holders still have to be told below.
    const holders = guild.members.filter((member) => member.roles.includes(role.id))
    guild.roles = guild.roles.filter((other) => other !== role)
    // Offers of this role leave the shop with it; otherwise the shop would go on listing a role
    // that the guild no longer has.
    guild.roleShop = guild.roleShop?.filter(({ roleId }) => roleId !== role.id)
    for (const member of holders) member.roles = member.roles.filter((id) => id !== role.id)
    audit(world, guild.id, me.id, 'ROLE_DELETE', role.id, role.name)
    tellGuild(world, guild)
    for (const member of holders) tellRoles(world, guild, member)
    return { ok: true }
  })

  http.post('/api/guilds/:id/members/:uid/roles', ({ me, params, body }) => {
    const { guild, member } = changeable(world, me, params.id, params.uid)
    const wanted = texts(fields(body).roles, 500, 64)
    member.roles = [...new Set(wanted)].filter((id) => id !== EVERYONE && guild.roles.some((role) => role.id === id))
    audit(world, guild.id, me.id, 'MEMBER_ROLES', member.userId, member.roles.join(','))
    tellRoles(world, guild, member)
    return { ok: true }
  })

  http.post('/api/guilds/:id/members/:uid/temp-role', ({ me, params, body }) => {
    const { guild, member } = changeable(world, me, params.id, params.uid)
    const given = fields(body)
    const { id: roleId } = guild.roles.find(({ id }) => id === given.roleId) ?? refuse(400, 'unknown role')
    // Zero, or nothing readable, means an hour. A value of -1 is not falsy, so it is lifted to 1
    // instead of becoming 60. The most is 43,200 minutes, which is 30 days.
    const minutes = Math.max(1, whole(given.minutes, -1, 43_200, 0) || 60)
    const until = Date.now() + minutes * 60_000
    if (!member.roles.includes(roleId)) member.roles = [...member.roles, roleId]
    // Keeps one entry for each member and role: a new grant replaces the old end, whether that
    // makes the time longer or shorter.
    const others = guild.timedRoles?.filter((own) => own.userId !== member.userId || own.roleId !== roleId) ?? []
    guild.timedRoles = [...others, { userId: member.userId, roleId, until, by: me.id }]
    audit(world, guild.id, me.id, 'TEMP_ROLE', member.userId, `${roleId} ${minutes}m`)
    tellRoles(world, guild, member)
    return { ok: true, until }
  })
}
