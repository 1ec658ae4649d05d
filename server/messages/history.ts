/** Reading a place page by page, from its newest message back. */
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import { memberOf, messagesIn } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { guildCan } from '../guilds/permissions.ts'
import { isShown, openPlace } from './places.ts'

/** The one channel that members under a mute may read. */
export const jailOf = ({ jailChannel, channels }: Guild) =>
  jailChannel || channels.find(({ name }) => name.toLowerCase().includes('rules'))?.id || null

/** Whether a mute keeps someone from reading a channel. */
export const isJailed = (world: World, guild: Guild, userId: string, channel: GuildChannel) =>
  (memberOf(guild, userId)?.mutedUntil ?? 0) > Date.now() &&
  channel.id !== jailOf(guild) &&
  !guildCan(world, guild, userId, 'MANAGE_MESSAGES')

function limitOf(value: unknown) {
  const limit = Number(value)
  return Number.isInteger(limit) && limit > 0 ? Math.min(100, limit) : 50
}

export function history(world: World) {
  world.http.get('/api/channels/:cid/messages', ({ me, params, query }) => {
    const { guild, channel } = openPlace(world, me, params.cid)
    if (guild && isJailed(world, guild, me.id, channel))
      return { messages: [], jailed: true, jailChannel: jailOf(guild) }
    const written = messagesIn(world, params.cid)
    const before = typeof query.before === 'string' ? written.findIndex(({ id }) => id === query.before) : -1
    const end = before < 0 ? written.length : before
    // Hidden messages take no room on a page: an empty one would look like the beginning.
    const shown = written.slice(0, end).filter((message) => !guild || isShown(world, guild, me.id, message))
    return { messages: shown.slice(-limitOf(query.limit)) }
  })
}
