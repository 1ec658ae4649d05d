/** Who may take part in a place's calls, how many fit in, and who looks after them. */
import { guildLevel } from '../../common/levels.ts'
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { guildCan } from '../guilds/permissions.ts'
import { mayFollow } from '../guilds/rooms.ts'

/** Whether someone may take part: in their conversations, and in the voice channels and stages that they see. */
export function voiceGate(world: World, userId: string, channelId: string) {
  const type = guildChan(world, channelId)?.channel.type ?? 'voice'
  return (type === 'voice' || type === 'stage') && mayFollow(world, userId, channelId)
}

/** Conversations have no moderators. */
export function moderatesCall(world: World, channelId: string, userId: string) {
  const guild = guildChan(world, channelId)?.guild
  return !!guild && guildCan(world, guild, userId, 'MANAGE_MESSAGES')
}

/** Whether someone has to be let in. */
export const mustWait = (world: World, channelId: string, userId: string) =>
  !!guildChan(world, channelId)?.channel.lobby && !moderatesCall(world, channelId, userId)

export const DM_SEATS = 10

export function seatsOf(guild: Guild | undefined, { userLimit, type }: GuildChannel) {
  const level = guildLevel(guild)
  const bought = guild?.boosts?.includes('boost_voice') ? 99 : Math.min(99, (userLimit || 25) + level)
  if (level >= 100) return 200
  if (level >= 50) return 150
  return type === 'stage' && level >= 20 ? 100 : bought
}

/** How many can speak on a stage at the same time. */
export const speakerSlots = (world: World, channelId: string) =>
  Math.min(50, Math.max(1, guildChan(world, channelId)?.channel.stageSlots || 8))
