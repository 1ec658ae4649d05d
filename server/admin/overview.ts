/** What staff see of the whole world: how much there is, its accounts, and everything that was written. */
import type { User } from '../../common/records/user.ts'
import { each, guildChan, guildsOf, userById } from '../core/look-ups.ts'
import { raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { allReports } from '../guilds/reports.ts'
import { isBanned } from '../people/bans.ts'
import { householdSizeOf } from '../people/households.ts'
import { coownerIds } from '../people/staff.ts'
import { staffOnly } from './discipline.ts'

const MOST_ACCOUNTS = 100
const MOST_MESSAGES = 40

/**
 * Builds one account's row. The number of messages is handed in, because counting it here would
 * mean going through all messages for every row.
 */
function accountRow(world: World, user: User, msgCount: number) {
  const { id, username, discriminator, createdAt, bot, diamonds, entitlements, strikes, modNotes = [] } = user
  // Presence comes first. Without it a bot shows the status in its own record, and a person counts
  // as offline.
  return {
    ...{ id, username, discriminator, createdAt, bot, diamonds, perks: entitlements.length, strikes, msgCount },
    status: world.gateway.presence.get(id)?.status ?? (bot ? user.status : 'offline'),
    coowner: coownerIds(world).includes(id),
    banned: isBanned(world, id),
    notes: modNotes.length,
    latestNote: modNotes[0]?.text ?? '',
    email: user.email,
    lastIp: user.lastIp,
    devices: user.deviceIds.length,
    household: householdSizeOf(world, id),
    guilds: guildsOf(world, id).map(({ name }) => name),
  }
}

/**
 * Gives guild and channel for a guild's channel, such as Games / #general. For a channel that no
 * guild holds, the bare id is shown.
 */
function placeName(world: World, channelId: string) {
  const place = guildChan(world, channelId)
  return place ? `${place.guild.name} / #${place.channel.name}` : channelId
}

export function overview(world: World) {
  const { http } = world

  http.get('/api/admin/overview', ({ me }) => {
    staffOnly(world, me)
    // Appeals may be absent from the store, so they default to an empty list and count as 0.
    const { users, guilds, messages, coowners, globalBans, appeals = [] } = world.store
    // Counted anew for each request. Users include the bots, humans leave them out, and of the
    // appeals only open ones count. The uptime is turned from milliseconds into whole seconds.
    return {
      users: users.length,
      humans: users.filter(({ bot }) => !bot).length,
      guilds: guilds.length,
      messages: messages.length,
      online: world.gateway.presence.size,
      coowners: coowners.length,
      reports: allReports(world).length,
      bans: globalBans.length,
      appeals: appeals.filter(({ status }) => status === 'open').length,
      uptime: Math.round((Date.now() - world.startedAt) / 1_000),
    }
  })

  http.get('/api/admin/users', ({ me, query }) => {
    staffOnly(world, me)
    // An empty search is part of every name, so it finds all accounts.
    const wanted = raw(query.q, 100).toLowerCase()
    const found = world.store.users.filter(({ username }) => username.toLowerCase().includes(wanted))
    // One pass counts the messages of every author, and the rows then just look their number up.
    // An author without an entry has written nothing, which becomes 0 below.
    const written = new Map<string, number>()
    for (const { authorId } of world.store.messages) written.set(authorId, (written.get(authorId) ?? 0) + 1)
    // Cut to 100 before the rows are built, because each row looks through guilds, bans and
    // households.
    const shown = found.slice(0, MOST_ACCOUNTS)
    return { users: [...each(world, shown)].map((user) => accountRow(world, user, written.get(user.id) ?? 0)) }
  })

  http.get('/api/admin/messages', ({ me, query }) => {
    staffOnly(world, me)
    // The words may stand anywhere in a message and ignore case, while the author must be a
    // complete user id. An empty author sets no limit.
    const [words, author] = [raw(query.q, 200).toLowerCase(), raw(query.author, 64)]
    // Searches the full text. The cut to 300 characters comes later and affects only what is
    // shown, so a hit may lie beyond the visible part.
    const found = world.store.messages.filter(
      ({ content, authorId }) => content.toLowerCase().includes(words) && (!author || authorId === author),
    )
    // Takes the last 40 hits and turns them round, so the latest stored message comes first.
    return {
      messages: found
        .slice(-MOST_MESSAGES)
        .reverse()
        .map(({ id, channelId, authorId, content, createdAt }) => ({
          ...{ id, where: placeName(world, channelId), author: userById(world, authorId)?.username ?? '?' },
          ...{ content: content.slice(0, 300), at: createdAt },
        })),
    }
  })
}
