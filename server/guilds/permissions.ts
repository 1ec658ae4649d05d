/** What someone may do in a guild, and which channels they see. */
import { EVERYONE, overridesShow, type Permission, rolesGrant } from '../../common/permissions.ts'
import type { Guild, GuildChannel, Override } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'

const runs = (world: World, guild: Guild, userId: string) => guild.ownerId === userId || isStaff(world, userId)

/** Whether someone may act with this permission. The owner and the world's staff always may, members or not. */
export function guildCan(world: World, guild: Guild, userId: string, permission: Permission) {
  if (runs(world, guild, userId)) return true
  const member = memberOf(guild, userId)
  return !!member && rolesGrant(guild, member, permission)
}

/** The guild, for someone who may act in it with this permission. */
export function guildFor(world: World, me: User, id: string, permission: Permission, refusal = 'mods only') {
  const guild = guildById(world, id) ?? refuse(404, 'not found')
  return guildCan(world, guild, me.id, permission) ? guild : refuse(403, refusal)
}

/** The guild, for one of its members. */
export function joinedGuild(world: World, me: User, id: string) {
  const guild = guildById(world, id) ?? refuse(404, 'not found')
  return memberOf(guild, me.id) ? guild : refuse(403, 'not a member')
}

/** Whether someone sees a channel: only members do, and among them owner and staff see all. */
export function canSeeChannel(world: World, guild: Guild, userId: string, channel: GuildChannel) {
  const member = memberOf(guild, userId)
  return !!member && (runs(world, guild, userId) || overridesShow(channel, member))
}

/** All channels of a guild that someone sees: the same rule, asked once for the whole guild. */
export function channelsSeen(world: World, guild: Guild, userId: string) {
  const member = memberOf(guild, userId)
  if (!member) return []
  return runs(world, guild, userId) ? guild.channels : guild.channels.filter((own) => overridesShow(own, member))
}

interface PermissionReport {
  name: string
  type: GuildChannel['type']
  view: boolean
  send: boolean
  /** Only for channels with a voice. */
  voice: boolean | null
  why: string[]
}

const KEYS: readonly (keyof Override)[] = ['VIEW', 'SEND', 'VOICE_CONNECT']

/** How one channel's overrides add up for these roles, for people to check. Here a deny beats every allow. */
function report(channel: GuildChannel, roles: readonly string[], bypass: boolean): PermissionReport {
  const denied = new Set<keyof Override>()
  const why: string[] = []
  for (const role of roles)
    for (const key of KEYS) {
      const word = channel.overrides?.[role]?.[key]
      if (!word || (word === 'allow' && denied.has(key))) continue
      if (word === 'deny') denied.add(key)
      why.push(`${role}:${key === 'VOICE_CONNECT' ? 'VOICE' : key} ${word}`)
    }
  const may = (key: keyof Override) => bypass || !denied.has(key)
  const { name, type } = channel
  return {
    name,
    type,
    view: may('VIEW'),
    send: may('SEND'),
    voice: type === 'voice' || type === 'stage' ? may('VOICE_CONNECT') : null,
    why: bypass ? ['staff/owner bypass'] : why.length ? why : ['defaults (everyone)'],
  }
}

/** What someone gets in each channel of a guild, and why. */
export function effPerms(world: World, guild: Guild, userId: string) {
  const roles = [EVERYONE, ...(memberOf(guild, userId)?.roles ?? [])]
  const bypass = runs(world, guild, userId)
  return Object.fromEntries(guild.channels.map((channel) => [channel.id, report(channel, roles, bypass)]))
}

export function permissionAudit(world: World) {
  world.http.get('/api/guilds/:id/permaudit/:uid', ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const isOwn = params.uid === me.id && !!memberOf(guild, me.id)
    const may = isOwn || guildCan(world, guild, me.id, 'MANAGE_MESSAGES')
    if (!may) refuse(403, 'mods only (or yourself)')
    return { perms: effPerms(world, guild, params.uid) }
  })
}
