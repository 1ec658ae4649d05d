/** Which of the gateway's rooms someone belongs in, by their guilds, channels and conversations. */
import type { Guild } from '../../common/records/guild.ts'
import type { Connection, Room } from '../core/gateway.ts'
import { dmById, dmsOf, guildChan, guildsOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel, channelsSeen } from './permissions.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone who is connected sees these channels and conversations now, or no longer does. */
    sightChanged: { userId: string; channelIds: readonly string[] }
  }
}

/** Whether someone may follow a channel or a conversation. */
export function mayFollow(world: World, userId: string, channelId: string) {
  const place = guildChan(world, channelId)
  if (place) return canSeeChannel(world, place.guild, userId, place.channel)
  return !!dmById(world, channelId)?.memberIds.includes(userId)
}

function roomsOf(world: World, userId: string): Room[] {
  const guilds = guildsOf(world, userId)
  const channels = guilds.flatMap((guild) => channelsSeen(world, guild, userId))
  return [
    ...guilds.map(({ id }) => `guild:${id}` as const),
    ...[...channels, ...dmsOf(world, userId)].map(({ id }) => `channel:${id}` as const),
  ]
}

const isPlace = (room: string) => /^(guild|channel):/.test(room)

/** Puts a connection into the rooms that its person belongs in now, and out of all others. Answers those rooms. */
export function followRooms(world: World, connection: Connection) {
  const rooms = new Set(roomsOf(world, connection.userId))
  const joined = [...rooms].filter((room) => !connection.rooms.has(room))
  const left = [...connection.rooms].filter((room) => isPlace(room) && !rooms.has(room as Room))
  for (const room of joined) connection.join(room)
  for (const room of left) connection.leave(room)
  return [...joined, ...left]
}

/** To be called when someone joined or left a guild, or their roles changed. */
export function refreshRooms(world: World, userIds: Iterable<string>) {
  for (const userId of userIds) {
    const rooms = world.gateway.connectionsOf(userId).flatMap((connection) => followRooms(world, connection))
    const channelIds = new Set(rooms.flatMap((room) => /^channel:(.*)/.exec(room)?.[1] ?? []))
    if (channelIds.size) world.announce('sightChanged', { userId, channelIds: [...channelIds] })
  }
}

/** Has those members follow a channel who see it now, and nobody else: for them it is gone. */
export function followChannel(world: World, guild: Guild, channelId: string, sees: (userId: string) => boolean) {
  const room = `channel:${channelId}` as const
  for (const { userId } of guild.members) {
    const changed = world.gateway.connectionsOf(userId).filter(({ rooms }) => rooms.has(room) !== sees(userId))
    for (const connection of changed) {
      if (sees(userId)) connection.join(room)
      else {
        connection.leave(room)
        connection.emit('channel_delete', { id: channelId })
      }
    }
    if (changed.length) world.announce('sightChanged', { userId, channelIds: [channelId] })
  }
}
