/** What paired worlds are told: at once, and again later wherever it did not arrive. */
import type { CoOwnerSeat } from '../../common/records/staff.ts'
import type { User } from '../../common/records/user.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { now, uid } from '../core/ids.ts'
import { credentialOf, userById } from '../core/look-ups.ts'
import { type FedPeer, fedPeers, fedSelfUrl } from '../core/peers.ts'
import { add, remove } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'

/** What there is to tell. Of accounts and seats only that they changed: each peer gets them as they are by then. */
export type News =
  | { type: 'user_sync'; userId: string }
  | { type: 'user_delete'; userId: string }
  | { type: 'coowners_sync' }
  | { type: 'starters_sync'; starters: readonly unknown[] }
  | { type: 'announce'; guild: string; channel: string; author: string; content: string; mid: string; at: string }

interface FedOutboxEntry {
  id: string
  /** Names the peer and the matter: of one matter only the latest news waits. */
  key: string
  peerId: string
  activity: News
  /** Retries so far. */
  tries: number
  /** Epoch milliseconds before which it is left alone. */
  nextAt: number
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    fedOutbox?: readonly FedOutboxEntry[]
  }
}

declare module '../core/world.ts' {
  interface Announcements {
    /** A peer was told in vain so often that it is no longer tried. */
    newsDropped: { activity: News }
  }
}

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/** How long after each failed retry the next one comes; the last holds for all that follow. */
const FED_BACKOFF = [5 * MINUTE, 30 * MINUTE, 120 * MINUTE] as const
const MOST_TRIES = 8

/** What never leaves an account's world. */
export const SYNC_STRIP: readonly string[] = [
  ...['totp', 'totpBackup', 'steamApiKey', 'steamChallenge', 'passkeys', 'password', 'deviceIds', 'lastIp'],
  ...['smsUrl', 'smsEvents', 'modNotes', 'strikes', 'warnLog', 'blockNotes', 'linkChallenge', 'aiThread'],
]

export function fedOutbox({ store }: World): readonly FedOutboxEntry[] {
  store.fedOutbox ??= []
  return store.fedOutbox
}

export const waitingFor = (world: World, peerId: string) => fedOutbox(world).filter((entry) => entry.peerId === peerId)

/** The account without its secrets. Its password, as a hash, goes out from its own world only. */
function copyOf(world: World, user: User) {
  const open = Object.entries(user).filter(([field]) => !SYNC_STRIP.includes(field))
  const credHash = (!user.home && credentialOf(world, user.id)?.hash) || null
  return { type: 'user_sync', user: Object.fromEntries(open), credHash }
}

/** The news as a peer reads it; nothing when there is nothing left to tell. */
function activityOf(world: World, news: News) {
  if (news.type === 'coowners_sync') {
    const coowners: readonly CoOwnerSeat[] = world.store.coowners
    return { ...news, coowners }
  }
  if (news.type !== 'user_sync') return news
  const user = userById(world, news.userId)
  return user && copyOf(world, user)
}

const keyOf = (peerId: string, news: News) =>
  JSON.stringify([peerId, news.type, 'mid' in news ? news.mid : 'userId' in news ? news.userId : null])

/** Whether the peer took it. */
async function deliver(world: World, { id, url, secret }: FedPeer, news: News) {
  const activity = activityOf(world, news)
  if (!activity) return true
  const answer = await fetchPublic(world, `${url}/api/fed/inbox`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ from: fedSelfUrl(world), secret, activity }),
    ms: 8_000,
  }).catch(() => undefined)
  const peer = fedPeers(world).find((own) => own.id === id)
  if (peer && answer?.ok) peer.lastOk = Date.now()
  return !!answer?.ok
}

/** Notes what a peer is about to be told: it stays until it has arrived, also when this world stops in between. */
function fedQueueOut(world: World, peerId: string, activity: News) {
  const key = keyOf(peerId, activity)
  const waiting = fedOutbox(world).find((entry) => entry.key === key)
  const entry = { id: uid('fo'), key, peerId, activity, tries: 0, nextAt: Date.now() + MINUTE, at: now() }
  return waiting ? Object.assign(waiting, { activity }) : add(fedOutbox(world), entry)
}

async function fedSend(world: World, peer: FedPeer, news: News) {
  const { id } = fedQueueOut(world, peer.id, news)
  // Newer news of the same matter may have taken its place meanwhile.
  const isTold = (entry: FedOutboxEntry) => entry.id === id && entry.activity === news
  if (await deliver(world, peer, news)) remove(fedOutbox(world), isTold)
  world.save()
}

/** Tells every paired world, and keeps nobody waiting for it. */
export function fedRelay(world: World, news: News) {
  for (const peer of fedPeers(world)) attempt(world, 'tell a peer', () => fedSend(world, peer, news))
  world.save()
}

const isHopeless = ({ tries, at, activity }: FedOutboxEntry, time: number) =>
  // Who erased their account wants it gone everywhere, however long that takes.
  activity.type !== 'user_delete' && (tries >= MOST_TRIES || time - Date.parse(at) > DAY)

async function sweepFedOutbox(world: World) {
  const time = Date.now()
  const isDue = ({ nextAt }: FedOutboxEntry) => nextAt <= time
  /** Peers that just refused or did not answer: the rest of their news waits for the next round, uncounted. */
  const away = new Set<string>()
  for (const entry of fedOutbox(world).filter(isDue)) {
    const { id, peerId, activity } = entry
    const peer = fedPeers(world).find((own) => own.id === peerId)
    const drop = () => remove(fedOutbox(world), (own) => own.id === id)
    if (!peer) drop()
    else if (isHopeless(entry, time)) {
      drop()
      world.announce('newsDropped', { activity })
    } else if (away.has(peerId)) continue
    else if (await deliver(world, peer, activity)) {
      if (entry.activity === activity) drop()
    } else {
      away.add(peerId)
      entry.tries++
      entry.nextAt = time + (FED_BACKOFF[entry.tries - 1] ?? FED_BACKOFF[2])
    }
  }
  if (fedOutbox(world).length || away.size) world.save()
}

export function peerOutbox(world: World) {
  world.every('federation outbox', MINUTE, () => sweepFedOutbox(world))
  world.when('startersChanged', ({ starters }) => fedRelay(world, { type: 'starters_sync', starters }))
}
