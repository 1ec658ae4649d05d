/** Who counts as being here: people with a live presence, never bots. */
import { isThere } from '../../common/gateway.ts'
import type { GuildMember, GuildView } from '../../common/records/guild.ts'
import { S } from '../page/state.ts'

export const memberIsBot = (userId: string) => !!S.users[userId]?.bot
export const presenceOnline = (userId: string) => !memberIsBot(userId) && isThere(S.presence[userId]?.status)

/** Several places show the open guild's count: it is taken once for each state of its members. */
let counted = { members: [] as readonly GuildMember[], presence: S.presence, users: S.users, online: 0 }

export function guildOnline({ members }: Pick<GuildView, 'members'>) {
  const { presence, users } = S
  if (members !== counted.members || presence !== counted.presence || users !== counted.users)
    counted = { members, presence, users, online: members.filter(({ userId }) => presenceOnline(userId)).length }
  return counted.online
}
