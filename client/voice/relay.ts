/** Servers that help two browsers find each other, and the relay for those who can't reach one another at all. */
import { api } from '../page/api.ts'

interface Relay {
  urls: string[]
  username: string
  credential: string
  /** Which relay it is, for the world's count of what works. */
  box: string
  /** Epoch milliseconds. */
  exp: number
}

const FINDERS = ['stun:stun.l.google.com:19302', 'stun:stun1.l.google.com:19302', 'stun:stun.cloudflare.com:3478']
const DAY = 86_400
const MOST_URLS = 4

let held: Relay | undefined
let asking = false

export const relay = () => (held && held.exp > Date.now() ? held : undefined)

/** Has a relay at hand for the next connection. Without one, calls do with what they have. */
export async function prefetchRelay() {
  if (relay() || asking) return
  asking = true
  try {
    const answer = await api<Partial<Relay> & { ttl?: number }>('GET', '/api/voice/turn')
    const { urls, username, credential, box = '', ttl = DAY } = answer
    if (urls?.length && username && credential)
      held = { urls, username, credential, box, exp: Date.now() + ttl * 1_000 }
  } catch {
  } finally {
    asking = false
  }
}

export function iceServers(): RTCIceServer[] {
  const own = relay()
  if (!own) return [{ urls: FINDERS }]
  const { urls, username, credential } = own
  return [{ urls: FINDERS }, { urls: urls.slice(0, MOST_URLS), username, credential }]
}
