/** What a member may do in a guild, and which channels they see: the rules that server and page share. */
import type { Guild, GuildChannel, GuildMember } from './records/guild.ts'

export const PERMISSIONS = [
  'VIEW',
  'SEND',
  'VOICE_CONNECT',
  'MANAGE_MESSAGES',
  'MANAGE_CHANNELS',
  'MANAGE_GUILD',
  'MANAGE_ROLES',
  'MANAGE_EVENTS',
  'MANAGE_NICKNAMES',
  'MANAGE_BOOSTS',
  'KICK',
  'BAN',
  'MUTE',
  'ADMIN',
] as const
export type Permission = (typeof PERMISSIONS)[number]

/** Every member's role, though no member lists it. */
export const EVERYONE = 'r_everyone'

/** Whether one of the member's own roles grants it. Owners and staff pass without asking this. */
export const rolesGrant = (guild: Pick<Guild, 'roles'>, member: GuildMember, permission: Permission) =>
  guild.roles.some((role) => member.roles.includes(role.id) && role.perms.includes(permission))

/** Whether the channel's overrides let the member see it: any allow shows it, else any deny hides it. */
export function overridesShow(channel: GuildChannel, member: GuildMember) {
  if (!channel.overrides) return true
  const words = [EVERYONE, ...member.roles].map((role) => channel.overrides?.[role]?.VIEW)
  return words.includes('allow') || !words.includes('deny')
}
