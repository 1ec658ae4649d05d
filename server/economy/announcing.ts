/** What a guild hears of its own games and quests. */
import type { Guild } from '../../common/records/guild.ts'
import type { World } from '../core/world.ts'
import { say } from '../messages/create.ts'
import { firstText } from '../messages/greetings.ts'

export function sayIn(world: World, guild: Guild, words: string) {
  const channelId = firstText(guild)
  if (channelId) say(world, channelId, words)
}
