/** Channels that listen together: what plays, what waits, and who may queue. */
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import { memberOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { seenChannel } from '../guilds/channels.ts'
import { guildCan } from '../guilds/permissions.ts'

/** Whether someone may queue and skip: everyone where no role was named for it, and moderators always. */
export const djAllowed = (world: World, guild: Guild | undefined, userId: string) =>
  !guild?.djRole ||
  guildCan(world, guild, userId, 'MANAGE_MESSAGES') ||
  !!memberOf(guild, userId)?.roles.includes(guild.djRole)

export const jukeState = ({ nowPlaying: now = null, queue }: GuildChannel) => ({
  now,
  queue: Array.isArray(queue) ? queue : [],
})

export function jukebox(world: World) {
  world.http.get('/api/channels/:cid/queue', ({ me, params }) => ({
    ok: true,
    ...jukeState(seenChannel(world, me, params.cid).channel),
  }))
}
