/** The one broadcast of a message: to those who may read it. */
import type { Message } from '../../common/records/message.ts'
import type { Connection } from '../core/gateway.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { hostingLockPass } from '../guilds/hosting.ts'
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
  const mayHear = ({ userId }: Connection) => !place || isReadBy(world, place, userId, message)
  world.emit(`channel:${message.channelId}`, event, message, mayHear)
}
