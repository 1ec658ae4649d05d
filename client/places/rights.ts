/** What the signed-in person may do, as far as the page can tell: it decides which controls are offered. */
import { EVERYONE, overridesShow, type Permission, rolesGrant } from '../../common/permissions.ts'
import type { GuildChannel, GuildView } from '../../common/records/guild.ts'
import { membersOf, S } from '../page/state.ts'

/** The founder and the co-owners of the world. */
export function isStaff(userId = S.user?.id) {
  const self = userId === S.user?.id ? S.user : undefined
  const known = S.users[userId ?? '']
  return !!(self?.founder || self?.coowner || known?.founder || known?.coowner)
}

export function guildCan(guild: GuildView | undefined, permission: Permission) {
  const me = S.user?.id
  if (!guild || !me) return false
  if (isStaff() || guild.ownerId === me) return true
  const member = membersOf(guild).get(me)
  return !!member && rolesGrant(guild, member, permission)
}

export function canViewChannel(guild: GuildView, channel: GuildChannel) {
  const me = S.user?.id ?? ''
  if (isStaff() || guild.ownerId === me) return true
  const member = membersOf(guild).get(me)
  return !!member && overridesShow(channel, member)
}

/** The open guild's roles, without the one that everyone has. */
export const ownRoles = () => S.activeGuild?.roles.filter(({ id }) => id !== EVERYONE) ?? []

/** Hidden from those without a role that opens it. */
export const isPrivate = ({ overrides }: GuildChannel) => overrides?.[EVERYONE]?.VIEW === 'deny'

export const isVoice = ({ type }: Pick<GuildChannel, 'type'>) => type === 'voice' || type === 'stage'
