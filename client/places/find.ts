/** Finding a place by its id alone, and what a conversation is called. */
import type { DmChannel } from '../../common/records/message.ts'
import { S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'

export const guildOf = (channelId: string | null) =>
  S.guilds.find(({ channels }) => channels.some(({ id }) => id === channelId))

export const channelOf = (channelId: string | null) => guildOf(channelId)?.channels.find(({ id }) => id === channelId)

/** Every channel and conversation that the person has. */
export const placeIds = () => new Set([...S.dms, ...S.guilds.flatMap(({ channels }) => channels)].map(({ id }) => id))

/** The others in a conversation. */
export const dmNames = ({ memberIds }: DmChannel) =>
  memberIds
    .filter((id) => id !== S.user?.id)
    .map((id) => nameOf(id))
    .join(', ')

export const dmLabel = (dm: DmChannel) => (dm.isGroup && dm.name) || dmNames(dm) || 'DM'

/** What any conversation is called. */
export function chanNameOf(id: string) {
  const channel = channelOf(id)
  const dm = S.dms.find((own) => own.id === id)
  return channel ? `#${channel.name}` : dm ? dmLabel(dm) : 'chat'
}
