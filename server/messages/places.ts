/** Where messages are written: a guild's channel or a conversation, and whether someone may be there. */
import type { Guild } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { dmById, guildChan, memberOf, messageById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { checkHosting } from '../guilds/hosting.ts'
import { canSeeChannel, guildCan } from '../guilds/permissions.ts'

/** A place that the caller may read and write in. In a conversation there are no moderators. */
export function openPlace(world: World, me: User, channelId: string) {
  const place = guildChan(world, channelId)
  if (place) {
    const { guild, channel } = place
    if (!canSeeChannel(world, guild, me.id, channel)) refuse(403, 'private channel')
    checkHosting(world, guild, me.id)
    return { guild, channel, dm: undefined, moderates: guildCan(world, guild, me.id, 'MANAGE_MESSAGES') }
  }
  const dm = dmById(world, channelId)
  if (!dm?.memberIds.includes(me.id)) refuse(404, 'not found')
  return { guild: undefined, channel: undefined, dm, moderates: false }
}

/** While a wave of strangers is on, only moderators write. */
export const isLockedDown = (guild: Guild | undefined) => !!guild?.raidLock || (guild?.raidLevel ?? 0) >= 2

/** The same, for someone who may write there now. */
export function writablePlace(world: World, me: User, channelId: string) {
  const place = openPlace(world, me, channelId)
  const { guild, channel, moderates } = place
  if (moderates) return place
  if (channel?.announce) refuse(403, 'announcement channel — mods post, everyone reads 📢')
  if (isLockedDown(guild)) refuse(403, 'raid lockdown — mods only until the wave passes 🛡️')
  if (channel?.archived) refuse(403, 'channel archived — read-only 🧊')
  return place
}

export const isModerator = (world: World, me: User, { channelId }: Message) => {
  const guild = guildChan(world, channelId)?.guild
  return !!guild && guildCan(world, guild, me.id, 'MANAGE_MESSAGES')
}

/** What someone in quarantine writes is there only for them and for moderators. */
export const isShown = (world: World, guild: Guild, userId: string, { quar, authorId }: Readonly<Message>) =>
  !quar || authorId === userId || guildCan(world, guild, userId, 'MANAGE_MESSAGES')

/** A message that the caller may read. */
export function readable(world: World, me: User, messageId: string, missing = 'not found') {
  const message = messageById(world, messageId) ?? refuse(404, missing)
  const place = guildChan(world, message.channelId)
  if (place) {
    if (!memberOf(place.guild, me.id)) refuse(403, 'not a member')
    if (!canSeeChannel(world, place.guild, me.id, place.channel)) refuse(403, 'no access')
    if (!isShown(world, place.guild, me.id, message)) refuse(404, missing)
  } else if (!dmById(world, message.channelId)?.memberIds.includes(me.id)) refuse(403, 'not a member')
  return message
}
