/** Pairing with other worlds: staff of both enter the other's address and one secret. */
import { randomBytes } from 'node:crypto'
import type { User } from '../../common/records/user.ts'
import { isBarred } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { bareUrl, type FedPeer, fedPeerByUrl, fedPeers, fedSha } from '../core/peers.ts'
import { fields, raw, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { headquarters } from '../guilds/members.ts'
import { isStaff } from '../people/staff.ts'
import { attachFollows } from './follow-queue.ts'
import { fedOutbox, waitingFor } from './outbox.ts'

/**
 * Adds an event to the World's announcements by declaration merging; it exists for the type
 * checker alone.
 */
declare module '../core/world.ts' {
  interface Announcements {
    /** A world was paired, or paired again: it may know nothing of this one yet. */
    paired: { peer: FedPeer }
  }
}

const SHOWN_ONCE = 'PAIRING SECRET — shown once. Paste it as the secret when pairing the other side.'

/** The channels of the world's first guild that can be written in. */
export const frontChannels = (world: World) =>
  (headquarters(world) ?? world.store.guilds[0])?.channels.filter(({ type }) => type !== 'voice' && type !== 'stage') ??
  []

/**
 * An announcement channel is preferred, then the first writable one. An empty result is allowed:
 * the inbox looks for a front channel again whenever an announcement comes in.
 */
function fedDefaultInbox(world: World) {
  const channels = frontChannels(world)
  return (channels.find(({ announce }) => announce) ?? channels[0])?.id ?? ''
}

/**
 * Names what may be shown instead of what may not, so secret, secretHash and hits stay out, and a
 * field added to FedPeer later stays out until it is listed here.
 */
const shown = ({ id, url, name, pairedAt, lastOk, inboxChannelId }: FedPeer) => ({
  ...{ id, url, name, pairedAt, lastOk, inboxChannelId },
})

/**
 * Pairing again with a known address renews name and secret on the same record. Its id stays, and
 * with it the waiting news, which refers to the peer by id; pairedAt and the inbox channel stay
 * too.
 */
function pair(world: World, url: string, secret: string, inboxChannelId: string) {
  const proof = { name: URL.canParse(url) ? new URL(url).host : url, secret, secretHash: fedSha(secret) }
  const known = fedPeerByUrl(world, url)
  if (known) return Object.assign(known, proof)
  const inbox = inboxChannelId || fedDefaultInbox(world)
  const peer = { id: uid('fed'), url, ...proof, pairedAt: now(), lastOk: 0, inboxChannelId: inbox, hits: [] }
  return add(fedPeers(world), peer)
}

export function pairing(world: World) {
  const { http } = world
  const staffOnly = (me: User) => isStaff(world, me.id) || refuse(403, 'founder/co-owners only')

  // The checks for barred addresses run side by side. One that fails counts as not barred, so a
  // single bad address does not spoil the list, and the flag is left out altogether where it does
  // not apply.
  http.get('/api/admin/fed/peers', async ({ me }) => {
    staffOnly(me)
    const peers = fedPeers(world).map(async (peer) => ({
      ...{ ...shown(peer), outbox: waitingFor(world, peer.id).length },
      ...((await isBarred(world, peer.url).catch(() => false)) && { barred: true }),
    }))
    return { peers: await Promise.all(peers), outbox: fedOutbox(world).length }
  })

  http.post('/api/admin/fed/peers', { session: true }, ({ me, body }) => {
    staffOnly(me)
    const given = fields(body)
    const url = bareUrl(raw(given.url).trim()).slice(0, 300)
    if (!/^https?:\/\//i.test(url)) refuse(400, 'peer URL required (http(s)://…)')
    const pasted = raw(given.secret, 200)
    // Trimming only decides whether something was pasted; the secret itself is kept with its
    // blanks, because both worlds must hold the same characters. Blank input gives 24 random
    // bytes, written as 48 hex digits.
    const secret = pasted.trim() ? pasted : randomBytes(24).toString('hex')
    const peer = pair(world, url, secret, text(given.inboxChannelId, 64))
    const attached = attachFollows(world, peer)
    world.save()
    world.announce('paired', { peer })
    return {
      ...{ ok: true, peer: shown(peer), attached },
      ...(secret === pasted ? { note: 'paired with pasted secret' } : { secret, note: SHOWN_ONCE }),
    }
  })

  // The peer's waiting news goes with it, so the outbox counts are right at once and not only
  // after the next sweep, which would drop entries without a peer. An id that matches nothing is
  // answered with ok as well.
  http.delete('/api/admin/fed/peers/:id', ({ me, params }) => {
    staffOnly(me)
    remove(fedPeers(world), ({ id }) => id === params.id)
    remove(fedOutbox(world), ({ peerId }) => peerId === params.id)
    world.save()
    return { ok: true }
  })
}
