/** What other worlds tell this one. Each is known by its secret, and none is believed more than it may say. */
import { createHash } from 'node:crypto'
import type { StarterSlot } from '../../common/records/store.ts'
import { refuse } from '../core/http.ts'
import { guildChan, messageById, userById } from '../core/look-ups.ts'
import { bareUrl, type FedPeer, provenPeer } from '../core/peers.ts'
import { fields, link, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { createMessage, HELPER } from '../messages/create.ts'
import { tell } from '../messages/tell.ts'
import { MOST_SEATS, proposeCoowner } from '../people/seats.ts'
import { coownerIds, coownerName, founderId, isStaff } from '../people/staff.ts'
import { applyUserDelete, applyUserSync } from './copies.ts'
import { frontChannels } from './pairing.ts'

/**
 * The values are still unknown here: each handler converts or checks what it takes from them with
 * raw, text, fields or Array.isArray.
 */
type Activity = ReturnType<typeof fields>

const PER_MINUTE = 30
const MOST_STARTERS = 24

/**
 * The times of the last minute are kept on the peer itself and thinned out at each call. A refused
 * call is not noted, so a peer that hit the limit gets through again as soon as the oldest of its
 * 30 noted calls is a minute old.
 */
function countCall(peer: FedPeer) {
  const time = Date.now()
  const hits = (peer.hits ?? []).filter((hit) => time - hit < 60_000)
  if (hits.length >= PER_MINUTE) refuse(429, 'peer rate limited (30/min)')
  peer.hits = [...hits, time]
}

/**
 * Null stands for a slot that is empty or malformed. An address is kept if it is a path under
 * /roms/ or passes link(); otherwise the slot stays, with an empty address.
 */
function starterOf(value: unknown): StarterSlot | null {
  const { n, s, u } = fields(value)
  if (typeof n !== 'string' || typeof s !== 'string') return null
  return { n: n.slice(0, 80), s: s.slice(0, 24), u: /^\/roms\//.test(raw(u)) ? raw(u, 500) : (link(u) ?? '') }
}

/**
 * Replaces the whole list. Nulls stay in their places so that the other slots do not move up: one
 * valid, one malformed and one valid entry are stored as three, and the count answered is 2.
 */
function takeStarters(world: World, starters: readonly unknown[]) {
  world.store.retroStarters = starters.slice(0, MOST_STARTERS).map(starterOf)
  return { ok: true, count: world.store.retroStarters.filter(Boolean).length }
}

/** Seats of another world are proposals here, whoever is said to have given them: only the founder seats anyone. */
function proposeSeats(world: World, seats: readonly unknown[]) {
  for (const seat of seats.slice(0, MOST_SEATS).map(fields)) {
    const user = userById(world, raw(seat.userId))
    const requestedBy = raw(seat.grantedBy)
    // Read anew for each seat, because proposals made earlier in this loop count towards the limit
    // below.
    const asked = world.store.coownerRequests ?? []
    // The limit covers the pending proposals of all peers together. Once it is reached no further
    // seat can be taken, hence break and not continue.
    if (asked.filter((own) => own.via && own.status === 'pending').length >= MOST_SEATS) break
    // What the founder turned down does not come back with the next round.
    const isAsked = asked.some((own) => own.userId === user?.id && (own.via || own.status === 'pending'))
    // The supposed giver has to be staff in this world too, or the proposal is passed over without
    // an error.
    if (!user || user.bot || isStaff(world, user.id) || !isStaff(world, requestedBy) || isAsked) continue
    const { id } = proposeCoowner(world, { userId: user.id, requestedBy, via: 'federation' })
    const told = { id, userId: user.id, username: user.username, requestedBy: coownerName(world, requestedBy) }
    world.emit(`user:${founderId(world)}`, 'coowner_request', told)
  }
  return { ok: true, count: coownerIds(world).length }
}

/** The same announcement keeps its id, so that one which arrives again is known for as long as it is there. */
function idOf({ id }: FedPeer, { mid, at }: Activity) {
  // The peer's id is hashed along, so two worlds that use the same mid do not collide. The time is
  // part of it as well: a retry carries the same one and gets the same id, while publishing again
  // carries a new one.
  const hash = createHash('sha256').update(JSON.stringify([id, raw(mid, 64), raw(at, 40)]))
  return raw(mid) ? `m_${hash.digest('hex').slice(0, 24)}` : undefined
}

/**
 * Folds line breaks and runs of blanks into one blank, so that a name or channel from outside
 * stays within the heading's single line.
 */
const line = (value: unknown, max: number) => text(raw(value, 1_000).replace(/\s+/g, ' '), max)

function postAnnouncement(world: World, peer: FedPeer, activity: Activity) {
  const id = idOf(peer, activity)
  // A repeat is answered like a success, because the sender keeps an announcement in its outbox
  // until it gets an ok.
  if (id && messageById(world, id)) return { ok: true, id }
  // The chosen channel may have been deleted since the pairing; then the first writable front
  // channel takes its place.
  const channelId = guildChan(world, peer.inboxChannelId)?.channel.id ?? frontChannels(world)[0]?.id
  if (!channelId) refuse(422, 'no inbox channel')
  const from = `${line(activity.author, 40) || 'someone'}@${peer.name} in #${line(activity.channel, 30) || '?'}`
  const content = `🌐 **remote** ${from}:\n${raw(activity.content, 2_000)}`
  const { message, rule } = createMessage(world, HELPER, channelId, { content }, id)
  if (!message) refuse(422, `blocked: ${rule.name}`)
  tell(world, 'message_create', message)
  return { ok: true, id: message.id }
}

function apply(world: World, peer: FedPeer, activity: Activity) {
  const { type, starters, coowners } = activity
  if (type === 'user_sync') {
    applyUserSync(world, peer, activity.user, activity.credHash)
    return { ok: true, synced: fields(activity.user).id }
  }
  if (type === 'user_delete') {
    applyUserDelete(world, peer, raw(activity.userId))
    return { ok: true, deleted: activity.userId }
  }
  if (type === 'starters_sync' && Array.isArray(starters)) return takeStarters(world, starters)
  if (type === 'coowners_sync' && Array.isArray(coowners)) return proposeSeats(world, coowners)
  if (type === 'announce' && raw(activity.content).trim()) return postAnnouncement(world, peer, activity)
  return refuse(400, 'activity.announce + content required')
}

/**
 * The peer is proven before the call is counted, so calls with a wrong secret use up nothing of
 * its allowance. lastOk moves only when apply did not refuse, since a refusal leaves the handler
 * at once.
 */
export function peerInbox(world: World) {
  world.http.post('/api/fed/inbox', { open: true }, ({ body }) => {
    const { from, secret, activity } = fields(body)
    // Cut to 300 characters just as pairing does before it stores an address, so that both sides
    // of the comparison are shortened alike.
    const peer = provenPeer(world, bareUrl(raw(from)).slice(0, 300), raw(secret)) ?? refuse(403, 'unknown peer')
    countCall(peer)
    const answer = apply(world, peer, fields(activity))
    peer.lastOk = Date.now()
    world.save()
    return answer
  })
}
