/** What members gain by writing in a guild: levels, and the roles that come with them. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { memberOf, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { guildFor, joinedGuild } from '../guilds/permissions.ts'
import { giveEarned } from '../guilds/roles.ts'

/**
 * Both fields are optional, so guilds without them need no change: readers fall back to the usual
 * curve and to no rules.
 */
declare module '../../common/records/guild.ts' {
  interface Guild {
    /** How slowly its levels rise, 50 to 2,000. */
    xpCurve?: number
    /** Roles that members get with a level. */
    autorole?: { level: number; roleId: string }[]
  }
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** By guild and person: messages there. */
    xp?: Record<string, number>
  }
}

/**
 * Messages needed for level 1 where a guild sets no curve; level 2 then takes 800 and level 3
 * takes 1,800.
 */
const CURVE = 200
/**
 * Counting stops here, which also bounds the levels: 70 on the usual curve, 141 on the quickest.
 */
const MOST = 1_000_000

const xpKey = (guildId: string, userId: string) => `${guildId}:${userId}`

/** Level n takes n² times as many messages as the first. */
export const xpLevel = (xp = 0, curve = CURVE) => Math.floor(Math.sqrt(xp / Math.max(50, curve || CURVE)))

function xpAward(world: World, guild: Guild, userId: string) {
  const member = memberOf(guild, userId)
  // Bots gain nothing, and neither do authors who are not members of the guild.
  if (!member || userById(world, userId)?.bot) return
  const key = xpKey(guild.id, userId)
  world.store.xp ??= {}
  const xp = Math.min(MOST, (world.store.xp[key] ?? 0) + 1)
  world.store.xp[key] = xp
  world.save()
  const level = xpLevel(xp, guild.xpCurve)
  // Every rule up to the level is handed on at each message, not just those newly reached. So a
  // rule added later also counts for members who are long past it, from their next message.
  const reached = guild.autorole?.filter((rule) => level >= rule.level) ?? []
  const earned = reached.map(({ roleId }) => ({ roleId, by: `Lv${level}` }))
  giveEarned(world, guild, member, 'AUTOROLE', earned)
}

function leaders(world: World, { id, xpCurve }: Guild) {
  // The key of nobody is the guild's id and the colon. The colon keeps guild "g1" from taking in
  // the entries of "g10".
  const prefix = xpKey(id, '')
  const { xp: all = {} } = world.store
  // By their keys: entries of everyone in every guild would take three times as long.
  return Object.keys(all)
    .filter((key) => key.startsWith(prefix))
    .map((key) => ({ userId: key.slice(prefix.length), xp: all[key] ?? 0 }))
    .sort((a, b) => b.xp - a.xp)
    .slice(0, 20)
    .map(({ userId, xp }) => ({
      ...{ userId, xp, level: xpLevel(xp, xpCurve) },
      name: userById(world, userId)?.username ?? '?',
    }))
}

export function xp(world: World) {
  const { http } = world
  // Messages that come without a guild earn nothing.
  world.when('messagePosted', ({ message, guild }) => guild && xpAward(world, guild, message.authorId))

  http.get('/api/guilds/:id/xp-leaders', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    return { leaders: leaders(world, guild), autorole: guild.autorole ?? [] }
  })

  http.post('/api/guilds/:id/autorole', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_ROLES', 'Need Manage Roles')
    const given = fields(body)
    const roleId = text(given.roleId, 64)
    // Checked before anything is written, so a request with an unknown role leaves the curve as it
    // was too.
    if (roleId && !guild.roles.some(({ id }) => id === roleId)) refuse(400, 'unknown role')
    // A curve of 10 is raised to 50, and 0 brings back the usual 200. Without the field the guild
    // keeps what it has.
    if (given.curve !== undefined) guild.xpCurve = Math.max(50, whole(given.curve, -1, 2_000, 0) || CURVE)
    // A role sets one rule, a level without a role clears them all, and a curve alone leaves the
    // rules be.
    if (roleId) {
      const level = Math.max(1, whole(given.level, -1, 100, 0) || 5)
      // A role has one rule at most: naming it again moves it to the new level.
      guild.autorole = [...(guild.autorole ?? []).filter((rule) => rule.roleId !== roleId), { level, roleId }]
    } else if (given.level !== undefined) guild.autorole = []
    world.save()
    return { ok: true, autorole: guild.autorole ?? [], curve: guild.xpCurve ?? CURVE }
  })

  http.delete('/api/guilds/:id/autorole/:rid', ({ me, params }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_ROLES', 'Need Manage Roles')
    // Only the rule goes; nothing here takes the role from members who have earned it. An id
    // without a rule changes nothing and still gets an ok.
    guild.autorole = guild.autorole?.filter(({ roleId }) => roleId !== params.rid)
    world.save()
    return { ok: true }
  })
}
