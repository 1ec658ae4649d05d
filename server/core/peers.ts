/** The worlds that this one is paired with, and how each is known: by its address, and by a secret that both share. */
import { createHash, timingSafeEqual } from 'node:crypto'
import type { World } from './world.ts'

export interface FedPeer {
  id: string
  url: string
  /** Its host. */
  name: string
  /** In plain, since every call to the peer presents it. Never shown again after the pairing. */
  secret: string
  /** SHA-256 of the secret: what a caller's is compared with. */
  secretHash: string
  pairedAt: string
  /** Epoch milliseconds of the last exchange that worked, in either direction; 0 for never. */
  lastOk: number
  /** Where its announcements appear. */
  inboxChannelId: string
  /** Times of its calls of the last minute. */
  hits: number[]
}

declare module '../../common/records/store.ts' {
  interface Store {
    fedPeers?: readonly FedPeer[]
  }
}

export function fedPeers({ store }: World): readonly FedPeer[] {
  store.fedPeers ??= []
  return store.fedPeers
}

export const fedSha = (text = '') => createHash('sha256').update(text).digest('hex')

export const bareUrl = (url: string) => url.replace(/\/$/, '')
/** Whether two addresses mean the same world. */
export const isSameWorld = (url: string, other: string) => bareUrl(url).toLowerCase() === bareUrl(other).toLowerCase()

/** This world's address, as its peers know it. */
export const fedSelfUrl = ({ settings }: World) => settings.publicUrl || `http://localhost:${settings.port}`

export const fedPeerByUrl = (world: World, url: string) =>
  url ? fedPeers(world).find((peer) => isSameWorld(peer.url, url)) : undefined

/** The peer that a caller says to be, once its secret has proved it. */
export function provenPeer(world: World, url: string, secret: string) {
  const peer = fedPeerByUrl(world, url)
  if (!peer || !secret) return undefined
  const [given, known] = [Buffer.from(fedSha(secret)), Buffer.from(peer.secretHash)]
  return given.length === known.length && timingSafeEqual(given, known) ? peer : undefined
}
