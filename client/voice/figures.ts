/** Figures of a call, worked out from what was measured or set. */
import type { WatchBeacon } from '../../common/records/voice.ts'

const LIMITS = [
  { bars: 4, rtt: 150, loss: 2 },
  { bars: 3, rtt: 300, loss: 5 },
  { bars: 2, rtt: 700, loss: 12 },
]

/** How many of four bars a connection deserves; 0 until both are known. Milliseconds, and percent that got lost. */
export function sigBarsFor(rtt: number, loss: number) {
  if (!(rtt >= 0 && loss >= 0)) return 0
  return LIMITS.find((limit) => rtt < limit.rtt && loss < limit.loss)?.bars ?? 1
}

const HOME_NETWORK = /^(192\.168|10|172\.(1[6-9]|2\d|3[01]))\./

/** The way that a connection found, by the address that it uses on this side. */
export function pathKind(type: string | undefined, address = '') {
  if (type === 'srflx') return 'stun'
  if (type === 'host') return HOME_NETWORK.test(address) ? 'lan' : 'direct'
  return type || 'unknown'
}

const MOST_KBPS = 512

/** Guilds of a higher level sound better; a channel may ask for less. */
export function audioKbps(levels: number, ofChannel = 0) {
  const most = Math.min(MOST_KBPS, 64 + 4 * levels)
  return ofChannel > 0 ? Math.min(ofChannel, most) : most
}

const two = (count: number) => String(count).padStart(2, '0')

/** How long a call lasts. Minutes never turn into hours. */
export function lasted(ms: number) {
  const seconds = Math.max(0, Math.floor(ms / 1_000))
  return `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`
}

const MOST_CHAPTERS = 12

/** The seconds to mark in long sound: as many parts as it has whole minutes, at most twelve, and the end. */
export function chaptersOf(duration: number) {
  const parts = Math.min(MOST_CHAPTERS, Math.floor(duration / 60))
  return Array.from({ length: parts + 1 }, (_, i) => Math.floor((duration / parts) * i))
}

/** Where everyone should be by now who watches together. */
export const targetOf = ({ pos, playing, at }: WatchBeacon, now: number) =>
  playing ? pos + Math.max(0, Math.floor((now - at) / 1_000)) : pos
