/** The one broadcast of a message: to those who may read it. */
import type { Message } from '../../common/records/message.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel, guildCan } from '../guilds/permissions.ts'

/** Tells of a new or changed message. What someone in quarantine writes reaches only them and the moderators. */
export function tell(world: World, event: 'message_create' | 'message_update', message: Message) {
  const place = message.quar ? guildChan(world, message.channelId) : undefined
  if (!place) return world.emit(`channel:${message.channelId}`, event, message)
  const { guild, channel } = place
  for (const { userId } of guild.members) {
    if (!world.gateway.userSockets.has(userId) || !canSeeChannel(world, guild, userId, channel)) continue
    const reads = userId === message.authorId || guildCan(world, guild, userId, 'MANAGE_MESSAGES')
    if (reads) world.emit(`user:${userId}`, event, message)
  }
}
