/** Which of the gateway's rooms someone belongs in, by their guilds, channels and conversations. */
import type { Connection, Room } from '../core/gateway.ts'
import { dmById, dmsOf, guildChan, guildsOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel, channelsSeen } from './permissions.ts'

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

/** Puts a connection into the rooms that its person belongs in now, and out of all others. */
export function followRooms(world: World, connection: Connection) {
  const rooms = new Set<string>()
  for (const room of roomsOf(world, connection.userId)) {
    rooms.add(room)
    if (!connection.rooms.has(room)) connection.join(room)
  }
  for (const room of connection.rooms) if (isPlace(room) && !rooms.has(room)) connection.leave(room)
}

/** To be called when someone joined or left a guild, or their roles or a channel's overrides changed. */
export function refreshRooms(world: World, userIds: Iterable<string>) {
  for (const userId of userIds)
    for (const connection of world.gateway.connectionsOf(userId)) followRooms(world, connection)
}
