/** Reading a place page by page, from its newest message back. */
import type { Guild } from '../../common/records/guild.ts'
import { memberOf, messagesIn } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { openPlace } from './places.ts'

/** The one channel that members under a mute may read. */
export const jailOf = ({ jailChannel, channels }: Guild) =>
  jailChannel || channels.find(({ name }) => name.toLowerCase().includes('rules'))?.id || null

function limitOf(value: unknown) {
  const limit = Number(value)
  return Number.isInteger(limit) && limit > 0 ? Math.min(100, limit) : 50
}

export function history(world: World) {
  world.http.get('/api/channels/:cid/messages', ({ me, params, query }) => {
    const { guild, moderates } = openPlace(world, me, params.cid)
    if (guild && !moderates && (memberOf(guild, me.id)?.mutedUntil ?? 0) > Date.now()) {
      const jailChannel = jailOf(guild)
      if (params.cid !== jailChannel) return { messages: [], jailed: true, jailChannel }
    }
    const written = messagesIn(world, params.cid)
    const before = typeof query.before === 'string' ? written.findIndex(({ id }) => id === query.before) : -1
    const end = before < 0 ? written.length : before
    const page = written.slice(Math.max(0, end - limitOf(query.limit)), end)
    const sees = guild && !moderates ? page.filter(({ quar, authorId }) => !quar || authorId === me.id) : page
    return { messages: sees }
  })
}
