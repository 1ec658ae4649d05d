/** Looking back at a guild: its log, how busy it was, and whom its members praise. */
import type { AuditEntry, Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { memberOf, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { channelsSeen, guildFor, joinedGuild } from './permissions.ts'

const DAY = 24 * 60 * 60 * 1_000
/**
 * The log actions that count as leaving: going by oneself or being removed, and the end of a
 * temporary stay.
 */
const LEFT = ['MEMBER_LEAVE', 'TEMP_EXPIRE']

const managed = (world: World, me: User, id: string) => guildFor(world, me, id, 'MANAGE_GUILD', 'owner or staff only')

/** How often each key comes up, in the order in which they first did. */
function tally(keys: Iterable<string>) {
  // A Map keeps its keys in the order they were first set, and the order of equal counts in
  // highest rests on that.
  const counts = new Map<string, number>()
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1)
  return counts
}

/**
 * The sort is stable, so equal counts keep the order in which their keys first came up. The cut
 * comes last: of counts 1, 3 and 2 with a most of 2, the 3 and the 2 remain.
 */
const highest = (counts: Map<string, number>, most: number) =>
  [...counts].toSorted(([, a], [, b]) => b - a).slice(0, most)

/** The last days' messages, where the person who asks may read. Staff who are not in the guild look at all of it. */
function recentMessages(world: World, guild: Guild, me: User, days: number) {
  const seen = memberOf(guild, me.id) ? channelsSeen(world, guild, me.id) : guild.channels
  // Serves twice: its keys decide which messages count, and its values name the channels in the
  // ranking.
  const names = new Map(seen.map(({ id, name }) => [id, name]))
  const from = Date.now() - days * DAY
  const messages = world.store.messages.filter(
    ({ channelId, createdAt }) => names.has(channelId) && Date.parse(createdAt) >= from,
  )
  // Handed back as a function, so each report chooses its own length over the same messages.
  const topChannels = (most: number) =>
    highest(tally(messages.map(({ channelId }) => channelId)), most).map(([id, count]) => ({
      name: names.get(id) ?? id,
      count,
    }))
  return { messages, topChannels }
}

/**
 * Doubles the quotes inside and wraps the whole, so a "b" becomes "a ""b""". Commas and line
 * breaks can then stand inside a cell.
 */
const quoted = (value: string) => `"${value.replaceAll('"', '""')}"`

/**
 * The order of the fields must match the header line that the audit.csv route writes.
 */
const csvLine = ({ at, actorId, action, target, detail }: AuditEntry) =>
  [at, actorId, action, target, detail].map((value) => quoted(value ?? '')).join(',')

/** What members said of one another, and whom they said it of. */
function* commendsWithin(world: World, guild: Guild) {
  // Here userId is the one praised and by the one who praised. Commends are stored with the person
  // and not with the guild, so praise from people outside this guild is dropped here.
  for (const { userId } of guild.members)
    for (const { by, kind } of userById(world, userId)?.commends ?? [])
      if (memberOf(guild, by)) yield { userId, by, kind }
}

export function statistics(world: World) {
  const { http } = world
  const called = (userId: string) => userById(world, userId)?.username ?? '?'

  http.get('/api/guilds/:id/audit', ({ me, params }) => ({ log: managed(world, me, params.id).auditLog }))

  http.get('/api/guilds/:id/audit.csv', ({ me, params, reply }) => {
    const { id, auditLog } = managed(world, me, params.id)
    reply.type('text/csv').header('content-disposition', `attachment; filename="audit-${id}.csv"`)
    // Lines are joined without a final break, so an empty log gives the header line alone.
    return `at,actor,action,target,detail\n${auditLog.map(csvLine).join('\n')}`
  })

  http.get('/api/guilds/:id/insights', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    // Asks with the caller's own view, so two members of one guild can get different numbers if
    // they see different channels.
    const { messages, topChannels } = recentMessages(world, guild, me, 7)
    const posters = highest(tally(messages.map(({ authorId }) => authorId)), 5)
    return {
      members: guild.members.length,
      messages7d: messages.length,
      topPosters: posters.map(([id, count]) => ({ name: userById(world, id)?.username ?? id, count })),
      topChannels: topChannels(5),
    }
  })

  http.get('/api/guilds/:id/analytics', ({ me, params }) => {
    const guild = managed(world, me, params.id)
    const { messages, topChannels } = recentMessages(world, guild, me, 30)
    const heatHours = new Array<number>(24).fill(0)
    for (const { createdAt } of messages) {
      // Hours are those of the server's time zone, from 0 to 23, and not of the person who asks.
      const hour = new Date(createdAt).getHours()
      heatHours[hour] = (heatHours[hour] ?? 0) + 1
    }
    // An entry whose date can't be read compares as false and is left out.
    const recent = guild.auditLog.filter(({ at }) => Date.parse(at) >= Date.now() - 30 * DAY)
    const joined30d = recent.filter(({ action }) => action === 'MEMBER_JOIN').length
    const left30d = recent.filter(({ action }) => LEFT.includes(action)).length
    return {
      joined30d,
      left30d,
      net: joined30d - left30d,
      members: guild.members.length,
      heatHours,
      topChannels: topChannels(10),
    }
  })

  http.get('/api/guilds/:id/commends', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    // Starts each member with an empty list, so members nobody has praised also appear, with a
    // count of 0, if the first 20 places aren't filled.
    const kinds = new Map(guild.members.map(({ userId }) => [userId, [] as string[]]))
    for (const { userId, kind } of commendsWithin(world, guild)) kinds.get(userId)?.push(kind)
    const leaders = [...kinds].toSorted(([, a], [, b]) => b.length - a.length).slice(0, 20)
    return {
      leaders: leaders.map(([userId, own]) => ({
        userId,
        name: called(userId),
        count: own.length,
        kinds: Object.fromEntries(tally(own)),
      })),
    }
  })

  http.get('/api/guilds/:id/repgraph', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    const pairs = new Map<string, { a: string; b: string; n: number }>()
    // Starts everyone at 0 in member order, which also settles the order among givers with equal
    // counts.
    const given = new Map(guild.members.map(({ userId }) => [userId, 0]))
    for (const { userId, by } of commendsWithin(world, guild)) {
      // Sorting the two ids gives praise in both directions the same key. Two commends from one to
      // the other and one back end up in one pair with n 3.
      const key = [userId, by].sort().join('>')
      // The first commend found fixes who is a and who is b; later ones just raise n.
      const { a, b, n } = pairs.get(key) ?? { a: by, b: userId, n: 0 }
      pairs.set(key, { a, b, n: n + 1 })
      given.set(by, (given.get(by) ?? 0) + 1)
    }
    // A pair is listed from two commends on, whichever way they went. Givers are cut to 10 before
    // the zeros are dropped, which loses nobody, since zeros sort last.
    return {
      mutual: [...pairs.values()].filter(({ n }) => n >= 2).map(({ a, b, n }) => ({ a: called(a), b: called(b), n })),
      topGivers: highest(given, 10)
        .filter(([, n]) => n)
        .map(([id, n]) => ({ name: called(id), n })),
    }
  })
}
