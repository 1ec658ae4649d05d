/** Roles that members get by themselves once they have been there for so many days. */
import { EVERYONE } from '../../common/permissions.ts'
import type { Guild, GuildMember } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { guildById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { audit } from './audit.ts'
import { guildFor, joinedGuild } from './permissions.ts'
import { tellRoles } from './view.ts'

const HOUR = 60 * 60 * 1_000
const DAY = 24 * HOUR

/** The rules whose time has come for a member who does not have their role yet. */
function dueFor({ roles, tenureRoles = [] }: Guild, member: GuildMember) {
  const stay = Date.now() - Date.parse(member.joinedAt)
  return tenureRoles.filter(
    ({ days, roleId }) =>
      stay >= days * DAY &&
      roleId !== EVERYONE &&
      !member.roles.includes(roleId) &&
      roles.some(({ id }) => id === roleId),
  )
}

function honourTenure(world: World, guild: Guild) {
  for (const member of guild.members) {
    const due = dueFor(guild, member)
    if (!due.length) continue
    member.roles = [...member.roles, ...due.map(({ roleId }) => roleId)]
    for (const { roleId, days } of due) audit(world, guild.id, 'auto', 'TENURE', member.userId, `${roleId} @ ${days}d`)
    tellRoles(world, guild, member)
  }
}

export function tenure(world: World) {
  const { http } = world

  world.every('tenure', HOUR, () => {
    for (const { id } of world.store.guilds.filter(({ tenureRoles }) => tenureRoles?.length)) {
      const guild = guildById(world, id)
      if (guild) attempt(world, 'tenure', () => honourTenure(world, guild))
    }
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
      const days = Math.max(1, whole(given.days, -1, 3_650, 0) || 30)
      guild.tenureRoles = [...tenureRoles.filter((rule) => rule.roleId !== roleId), { days, roleId }]
    } else if (given.days !== undefined) {
      const days = whole(given.days, 0, 3_650, 0)
      guild.tenureRoles = tenureRoles.filter((rule) => rule.days !== days)
    }
    world.save()
    return { ok: true, roles: guild.tenureRoles ?? [] }
  })
}
