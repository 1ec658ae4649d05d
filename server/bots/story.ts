/** A story that a channel plays: the helper carries on what members write in it. */
import { refuse } from '../core/http.ts'
import { guildChan } from '../core/look-ups.ts'
import { fields } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { seenChannel } from '../guilds/channels.ts'
import { guildCan } from '../guilds/permissions.ts'
import { tellChannel } from '../guilds/view.ts'
import { brimAiWorld } from '../messages/assistant.ts'
import { HELPER } from '../messages/create.ts'
import { postAsBot, type Written } from './speaking.ts'

/**
 * Both pauses are in milliseconds: 45 seconds, or 15 for authors with the entitlement.
 */
const PAUSE = 45_000
const SHORT_PAUSE = 15_000
const LONGEST = 600

const TASK =
  'You are the dungeon master of an ongoing play-by-post adventure. Continue the story briefly (under 120 words), reacting to this: '

export async function goOnWithStory({ world, message, author, text }: Written) {
  const { channel } = guildChan(world, message.channelId) ?? {}
  if (!channel?.dungeon || author.bot || text.startsWith('/')) return
  // The writer sets the length, but the time it is measured from is the channel's. Twenty seconds
  // after a turn, a "dungeon_plus" author gets the next one while others still wait.
  const pause = author.entitlements.includes('dungeon_plus') ? SHORT_PAUSE : PAUSE
  // A channel without an earlier turn counts from 0, so its first message goes straight through.
  if (Date.now() - (channel.dungeonAt ?? 0) <= pause) return
  // Before the question: what is written while the answer comes has its turn later.
  channel.dungeonAt = Date.now()
  world.save()
  const words = await brimAiWorld(world, TASK + text.slice(0, 300), LONGEST)
  // The channel may have been deleted while the answer was on its way, so it is looked up again.
  // Without words nothing is posted, yet the pause is already spent.
  const isThere = guildChan(world, message.channelId)
  if (words && isThere) postAsBot(world, HELPER, message.channelId, `🐉 ${words}`, message.id)
}

export function storyChannels(world: World) {
  world.http.post('/api/channels/:cid/dungeon', ({ me, params, body }) => {
    const { guild, channel } = seenChannel(world, me, params.cid)
    if (!guildCan(world, guild, me.id, 'MANAGE_CHANNELS')) refuse(403, 'mods only')
    // Anything but a truthy `off` turns the story on, an empty body too.
    channel.dungeon = !fields(body).off
    world.save()
    tellChannel(world, guild, channel, 'channel_update')
    return { ok: true, dungeon: channel.dungeon }
  })
}
