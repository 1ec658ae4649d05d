/** Rooms of one's own, which a lobby opens for whoever joins it, and which go when they are empty. */
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import { uid } from '../core/ids.ts'
import { each, guildChan, userById } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { removeChannel } from '../guilds/channels.ts'
import { tellChannel } from '../guilds/view.ts'
import { voiceStates } from './calls.ts'

/** Opens a room right below its lobby, for those who see the lobby. */
export function openRoom(world: World, guild: Guild, lobby: GuildChannel, userId: string) {
  const room = add(guild.channels, {
    id: uid('c'),
    guildId: guild.id,
    name: `${userById(world, userId)?.username || 'room'}'s room`.slice(0, 30),
    type: lobby.type,
    topic: 'Temporary — vanishes when empty',
    position: lobby.position + 0.5,
    category: lobby.category || 'VOICE',
    userLimit: lobby.userLimit ?? 0,
    ...(lobby.overrides && { overrides: lobby.overrides }),
    temp: true,
    tempLobby: false,
  })
  world.save()
  tellChannel(world, guild, room, 'channel_create')
  return room
}

/** Takes a channel away if it is such a room and nobody is in it. */
export function closeRoom(world: World, channelId: string) {
  const { guild, channel } = guildChan(world, channelId) ?? {}
  if (!guild || !channel?.temp || voiceStates(world, channelId).length) return
  removeChannel(world, guild, channelId)
}

/** Takes away all that are empty: also those that were left when the world stopped. */
export function gcTempVoice(world: World) {
  for (const guild of each(world, world.store.guilds))
    for (const { id, temp } of [...guild.channels]) if (temp) closeRoom(world, id)
}
