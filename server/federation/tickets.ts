/** Moving to a paired world without a password: a ticket for one minute and one use, signed with the shared secret. */
import { createHmac, timingSafeEqual } from 'node:crypto'
import { mintLoginFor } from '../accounts/sign-in.ts'
import { type Call, Refusal, refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { bareUrl, type FedPeer, fedPeerByUrl, fedSelfUrl, isSameWorld } from '../core/peers.ts'
import { fields, raw, whole } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { isBanned } from '../people/bans.ts'
import { isStaff } from '../people/staff.ts'

const MINUTE = 60_000
const TRIES_PER_MINUTE = 20

/** Tickets that were used, by nonce, until they run out. */
const fedTicketSeen = memory(() => new Map<string, number>())
/** Times of each address's tries. */
const fedRedeemHits = memory(() => new Map<string, readonly number[]>())

/**
 * Signs the encoded text as it is sent, so the receiver can check it before decoding anything.
 */
const macOf = ({ secret }: FedPeer, payload: string) => createHmac('sha256', secret).update(payload).digest('hex')

/**
 * The claim from holds this world's own address; the receiver uses it to confirm which peer
 * signed. The expiry is 60,000 milliseconds after issue and is returned as well, so the client
 * knows it.
 */
function issue(world: World, userId: string, to: unknown) {
  const peer = fedPeerByUrl(world, raw(to, 300))
  if (!peer?.secret) return refuse(404, 'worlds not bridged — log in there directly')
  const iat = Date.now()
  const exp = iat + MINUTE
  const claims = { sub: userId, iat, exp, nonce: uid('mt'), from: fedSelfUrl(world) }
  const payload = Buffer.from(JSON.stringify(claims)).toString('base64url')
  return { ticket: `${payload}.${macOf(peer, payload)}`, to: peer.url, exp }
}

/**
 * Thins out the lists of all addresses at each call, so that addresses which stopped trying do not
 * pile up. Tries count whether or not they succeed, but refused ones are not added: the 21st
 * within a minute is turned away.
 */
function countTry(world: World, ip: string) {
  const hits = fedRedeemHits(world)
  const time = Date.now()
  for (const [address, times] of hits) {
    const recent = times.filter((hit) => time - hit < MINUTE)
    if (recent.length) hits.set(address, recent)
    else hits.delete(address)
  }
  const own = hits.get(ip) ?? []
  if (own.length >= TRIES_PER_MINUTE) refuse(429, 'too many tries — wait a minute')
  hits.set(ip, [...own, time])
}

/**
 * A correct signature does not prove that the payload is JSON, so text that can not be parsed is
 * refused like any other bad ticket.
 */
function claimsOf(payload: string) {
  try {
    return fields(JSON.parse(Buffer.from(payload, 'base64url').toString()))
  } catch {
    return refuse(403, 'bad ticket')
  }
}

/** What a ticket says, once it is known to come from that peer and to be fresh. From then on it is used. */
function redeemed(world: World, from: string, ticket: string) {
  const peer = fedPeerByUrl(world, from)
  const [payload = '', mac = '', ...more] = ticket.split('.')
  // Exactly two parts are accepted. A dot at the end already makes a third, empty one and is
  // refused.
  if (!peer?.secret || !mac || more.length) return refuse(403, 'bad ticket')
  const [given, due] = [Buffer.from(mac), Buffer.from(macOf(peer, payload))]
  // The lengths are compared first because timingSafeEqual throws on buffers of different length.
  if (given.length !== due.length || !timingSafeEqual(given, due)) refuse(403, 'bad ticket')
  const claims = claimsOf(payload)
  // The address in the request only chose which secret to check with. The signed one has to lead
  // to the same peer record.
  if (fedPeerByUrl(world, raw(claims.from)) !== peer) refuse(403, 'bad ticket')

  const [sub, nonce, exp] = [raw(claims.sub), raw(claims.nonce), whole(claims.exp, 0, Number.MAX_SAFE_INTEGER, 0)]
  if (exp < Date.now() || !sub || !nonce) refuse(403, 'ticket expired — request a fresh move')
  const seen = fedTicketSeen(world)
  // Nonces can be forgotten once they expire, because the check above already refuses such
  // tickets.
  for (const [own, until] of seen) if (until < Date.now()) seen.delete(own)
  if (seen.has(nonce)) refuse(403, 'ticket already used')
  // Nothing is awaited between the check and this line, so two requests at once can not both use a
  // ticket. It is spent from here on, even if arrive then refuses the account.
  seen.set(nonce, exp)
  return { peer, sub }
}

/**
 * The try is counted before the ticket is read, so malformed tickets count too. The account is
 * judged only after the signature has been proven, and a bot is answered as if it did not exist.
 */
function arrive(world: World, call: Call) {
  countTry(world, call.ip)
  const { from, ticket } = fields(call.body)
  const { peer, sub } = redeemed(world, bareUrl(raw(from, 300)), raw(ticket, 4_000))
  const user = userById(world, sub)
  if (!user || user.bot) return refuse(404, 'account not on this world yet — register here first, then move freely')
  if (isBanned(world, sub)) refuse(403, 'banned')
  // Otherwise a peer could sign itself in as anybody.
  if (!user.home || !isSameWorld(user.home.url, peer.url) || isStaff(world, sub))
    refuse(403, 'only your account’s own world can send you here — log in directly')
  const { token, user: self } = mintLoginFor(world, user, call)
  return { token, user: self }
}

export function migrateTickets(world: World) {
  const { http } = world

  http.post('/api/migrate-ticket', { session: true }, ({ me, body }) => issue(world, me.id, fields(body).to))

  http.post('/api/migrate-redeem', { open: true }, (call) => {
    try {
      return arrive(world, call)
    } catch (error) {
      // Refusals carry their own status and message and pass through. Anything else is logged
      // here, and the caller learns only that the request was bad.
      if (error instanceof Refusal) throw error
      world.srvErr('moving in', error)
      return refuse(400, 'bad request')
    }
  })
}
