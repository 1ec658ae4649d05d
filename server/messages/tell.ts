/** The one broadcast of a message: to those who may read it. */
import type { Message } from '../../common/records/message.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { hostingLockPass } from '../guilds/hosting.ts'
import { canSeeChannel } from '../guilds/permissions.ts'
import { isJailed } from './history.ts'
import { isShown } from './places.ts'

type Place = NonNullable<ReturnType<typeof guildChan>>

/** Whether someone who sees a channel finds the message in its history. */
export const isReadBy = (world: World, { guild, channel }: Place, userId: string, message: Message) =>
  isShown(world, guild, userId, message) &&
  !isJailed(world, guild, userId, channel) &&
  hostingLockPass(world, guild, userId)

/** Tells of a new or changed message. Who could not read it in the channel's history does not hear of it either. */
export function tell(world: World, event: 'message_create' | 'message_update', message: Message) {
  const place = guildChan(world, message.channelId)
  if (!place) return world.emit(`channel:${message.channelId}`, event, message)
  const { guild, channel } = place
  const mayRead = (userId: string) => isReadBy(world, place, userId, message)
  const here = [...world.gateway.userSockets.keys()]
  if (here.every(mayRead)) return world.emit(`channel:${channel.id}`, event, message)
  for (const userId of here)
    if (canSeeChannel(world, guild, userId, channel) && mayRead(userId)) world.emit(`user:${userId}`, event, message)
}
