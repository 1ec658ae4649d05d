/** Roles that members get by themselves once they have been there for so many days. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { each } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { guildFor, joinedGuild } from './permissions.ts'
import { giveEarned } from './roles.ts'

const HOUR = 60 * 60 * 1_000
const DAY = 24 * HOUR

function honourTenure(world: World, guild: Guild) {
  for (const member of guild.members) {
    const stay = Date.now() - Date.parse(member.joinedAt)
    // Each rule reached counts, not just the longest: after 40 days, rules for 7 and 30 days both
    // give their role. A stay of exactly the set days is enough.
    const reached = guild.tenureRoles?.filter(({ days }) => stay >= days * DAY) ?? []
    // The label ends up in the log, where a 30-day rule reads as the role id followed by @ 30d.
    const earned = reached.map(({ roleId, days }) => ({ roleId, by: `${days}d` }))
    giveEarned(world, guild, member, 'TENURE', earned)
  }
}

export function tenure(world: World) {
  const { http } = world

  // Runs by the hour, so a role can come up to about an hour after the day is reached.
  world.every('tenure', HOUR, () => {
    const honouring = world.store.guilds.filter(({ tenureRoles }) => tenureRoles?.length)
    for (const guild of each(world, honouring)) attempt(world, 'tenure', () => honourTenure(world, guild))
  })

  http.get('/api/guilds/:id/tenure', ({ me, params }) => ({
    roles: joinedGuild(world, me, params.id).tenureRoles ?? [],
  }))

  http.post('/api/guilds/:id/tenure', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_ROLES', 'Need Manage Roles')
    const given = fields(body)
    const roleId = text(given.roleId, 64)
    const { tenureRoles = [] } = guild
    if (roleId && !guild.roles.some(({ id }) => id === roleId)) refuse(400, 'unknown role')
    if (roleId) {
      // Zero or unreadable days become 30. A result of -1 is truthy, passes the default and is
      // raised to 1.
      const days = Math.max(1, whole(given.days, -1, 3_650, 0) || 30)
      // Each role has one rule at most; setting it again replaces the old one.
      guild.tenureRoles = [...tenureRoles.filter((rule) => rule.roleId !== roleId), { days, roleId }]
    } else if (given.days !== undefined) {
      const days = whole(given.days, 0, 3_650, 0)
      // Removes each rule with this number of days. Only the rules change here, not the roles
      // members hold.
      guild.tenureRoles = tenureRoles.filter((rule) => rule.days !== days)
    }
    world.save()
    return { ok: true, roles: guild.tenureRoles ?? [] }
  })
}
