/** Channels that listen together: what plays, what waits, and who may change it. */
import type { Guild, GuildChannel, JukeboxTrack } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { memberOf } from '../core/look-ups.ts'
import { fields, link, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild, seenChannel } from '../guilds/channels.ts'
import { guildCan } from '../guilds/permissions.ts'
import { tellGuild } from '../guilds/view.ts'
import { voiceStates } from './calls.ts'

/**
 * Counts those that wait, without the one that plays.
 */
const MOST_WAITING = 20

/** Whether someone may queue: everyone where no role was named for it, and moderators always. */
const djAllowed = (world: World, guild: Guild, userId: string) =>
  !guild.djRole ||
  guildCan(world, guild, userId, 'MANAGE_MESSAGES') ||
  !!memberOf(guild, userId)?.roles.includes(guild.djRole)

/**
 * The fallback is a new array that belongs to no channel, so pushing into it would be lost.
 * Changes assign channel.queue anew instead.
 */
const waitingIn = ({ queue }: GuildChannel) => (Array.isArray(queue) ? queue : [])

const jukeState = (channel: GuildChannel) => ({ now: channel.nowPlaying ?? null, queue: waitingIn(channel) })

/** Goes on to the next track; without one, it is quiet. */
function advance(channel: GuildChannel) {
  // With an empty queue, next is undefined and nowPlaying becomes null. Votes go with the track
  // they were for. Nothing is saved or told here: callers follow with changed().
  const [next, ...queue] = waitingIn(channel)
  const nowPlaying = next ? { ...next, startedAt: Date.now() } : null
  Object.assign(channel, { queue, nowPlaying, skipVotes: null })
}

function titleOf(given: unknown, url: string) {
  const [name = ''] = url.split('/').slice(-1)
  return text(given, 120) || name.slice(0, 60) || 'track'
}

/**
 * Routes that change a queue go the same way: place() finds the channel and the rights, refuse()
 * ends the request if something is amiss, and changed() saves, tells the channel and answers. The
 * checks come before the change, so a refusal leaves the queue as it was.
 */
export function jukebox(world: World) {
  const { http } = world

  const answer = (channel: GuildChannel) => ({ ok: true, ...jukeState(channel) })

  function changed(channel: GuildChannel) {
    world.save()
    world.emit(`channel:${channel.id}`, 'queue_update', { channelId: channel.id, ...jukeState(channel) })
    return answer(channel)
  }

  const place = (me: User, channelId: string) => {
    const { guild, channel } = seenChannel(world, me, channelId)
    const moderates = guildCan(world, guild, me.id, 'MANAGE_MESSAGES')
    // With nothing playing there is no adder to match, so only moderators pass.
    const mayChange = (track: JukeboxTrack | null | undefined) => moderates || track?.by === me.id
    const waiting = (id: unknown) => {
      // Looks only among those that wait; the track that plays is not in the queue.
      const track = waitingIn(channel).find((own) => own.id === id) ?? refuse(404, 'not in queue')
      return mayChange(track) ? track : refuse(403, 'adder or mods only')
    }
    return { guild, channel, moderates, mayChange, waiting }
  }

  http.get('/api/channels/:cid/queue', ({ me, params }) => answer(place(me, params.cid).channel))

  http.post('/api/channels/:cid/queue', ({ me, params, body }) => {
    const { guild, channel } = place(me, params.cid)
    // Only adding asks for this: the other routes work on whatever the channel still holds.
    if (!channel.jukebox) refuse(400, 'not a jukebox channel (enable in Edit Channel)')
    if (!djAllowed(world, guild, me.id)) refuse(403, 'DJ role required to queue 🎧')
    const given = fields(body)
    const url = link(given.url) || refuse(400, 'link required')
    const waiting = waitingIn(channel)
    if (waiting.length >= MOST_WAITING) refuse(422, `queue full (${MOST_WAITING})`)
    channel.queue = [...waiting, { id: uid('q'), url, title: titleOf(given.title, url), by: me.id, at: now() }]
    // Even a first track passes through the queue, so that advance() stamps its start. This also
    // keeps a rule: while anything waits, something plays.
    if (!channel.nowPlaying) advance(channel)
    return changed(channel)
  })

  http.post('/api/channels/:cid/advance', ({ me, params, body }) => {
    const { channel } = place(me, params.cid)
    // The track whose end the page reports. If two pages report A, the first makes B play; the
    // second's A no longer matches, so it gets the present state and B plays on.
    const { currentId } = fields(body)
    // Every page tells of a track's end: the first does it.
    if (!channel.nowPlaying || (currentId && currentId !== channel.nowPlaying.id)) return answer(channel)
    advance(channel)
    return changed(channel)
  })

  http.post('/api/channels/:cid/skip', ({ me, params }) => {
    const { channel, mayChange } = place(me, params.cid)
    if (!mayChange(channel.nowPlaying)) refuse(403, 'adder or mods skip')
    advance(channel)
    return changed(channel)
  })

  http.post('/api/channels/:cid/voteskip', ({ me, params }) => {
    const { channel } = place(me, params.cid)
    const { id: tid } = channel.nowPlaying ?? refuse(400, 'nothing playing')
    // Votes count only for the track they were cast on; those for an earlier one are dropped.
    const before = channel.skipVotes?.tid === tid ? channel.skipVotes.by : []
    const by = [...new Set([...before, me.id])]
    channel.skipVotes = { tid, by }
    // Half of those in the call, rounded up, but at least two. Voters need not be in the call, so
    // the count is taken as no less than the votes plus one. Seven in the call need 4 votes; with
    // nobody there, the second vote gives max(2, ceil(3 / 2)) = 2 and skips.
    const need = Math.max(2, Math.ceil(Math.max(voiceStates(world, channel.id).length, by.length + 1) / 2))
    const skipped = by.length >= need
    if (skipped) advance(channel)
    changed(channel)
    return skipped ? { ok: true, skipped } : { ok: true, votes: by.length, need }
  })

  http.delete('/api/channels/:cid/queue/:qid', ({ me, params }) => {
    const { channel, mayChange, waiting } = place(me, params.cid)
    // Taking away what plays amounts to a skip, so the next one starts.
    if (channel.nowPlaying?.id === params.qid) {
      if (!mayChange(channel.nowPlaying)) refuse(403, 'adder or mods only')
      advance(channel)
    } else {
      const gone = waiting(params.qid)
      channel.queue = waitingIn(channel).filter((track) => track !== gone)
    }
    return changed(channel)
  })

  http.post('/api/channels/:cid/queue/move', ({ me, params, body }) => {
    const { channel, waiting } = place(me, params.cid)
    const given = fields(body)
    const track = waiting(given.id)
    const queue = waitingIn(channel)
    // Any dir that is not below zero moves the track later, even a missing one. Past either end
    // there is no neighbour, and the queue is answered unchanged, with nothing saved or told.
    const to = queue.indexOf(track) + (Number(given.dir) < 0 ? -1 : 1)
    if (!queue[to]) return answer(channel)
    // The place is counted before the track is taken out, which is right for a single step: B in
    // A, B, C moved up has place 0, and put into A, C gives B, A, C.
    channel.queue = queue.filter((own) => own !== track).toSpliced(to, 0, track)
    return changed(channel)
  })

  http.post('/api/channels/:cid/queue/clear', ({ me, params }) => {
    const { channel, moderates } = place(me, params.cid)
    if (!moderates) refuse(403, 'mods only — clearing stops music for everyone')
    Object.assign(channel, { queue: [], nowPlaying: null, skipVotes: null })
    return changed(channel)
  })

  http.post('/api/guilds/:id/djrole', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const djRole = text(fields(body).roleId, 64)
    // No role at all is accepted and lifts the limit, as djAllowed then lets everyone queue.
    if (djRole && !guild.roles.some(({ id }) => id === djRole)) refuse(400, 'unknown role')
    guild.djRole = djRole
    world.save()
    tellGuild(world, guild)
    return { ok: true, djRole }
  })
}
