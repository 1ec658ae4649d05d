/** How well each participant comes through: four bars for everyone, the figures behind them for those who run the world. */
import { html } from 'lit-html'
import { confirmModal } from '../page/dialogs.ts'
import { fmtSize } from '../page/format.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { isStaff } from '../places/rights.ts'
import { call, type Peer } from './call.ts'
import { sigBarsFor } from './figures.ts'
import { pathOf } from './peers.ts'
import { relay } from './relay.ts'

interface Reading {
  /** 0 until there is enough to go by. */
  bars: number
  /** Milliseconds; -1 when unknown. */
  rtt: number
  /** Percent of the sound that got lost; -1 when unknown. */
  loss: number
  /**
   * The local end's candidate type, reworded by `KINDS` where that has a word for it; empty when
   * unknown.
   */
  kind: string
}

const LOOK_EVERY = 3_000
/**
 * Loss counts from the fifth packet on; with fewer, one lost packet would weigh too much.
 */
const FEW = 4

/** They live as long as their connection. */
const readings = new WeakMap<Peer, Reading>()
const readingOf = (userId: string) => {
  const peer = call.peers.get(userId)
  return peer && readings.get(peer)
}

/**
 * Types that aren't listed here, such as `relay`, keep their own name.
 */
const KINDS: Readonly<Record<string, string>> = { srflx: 'stun', host: 'direct' }

/**
 * Takes one look at a connection and replaces its reading whole. What this look can't tell is
 * carried over from the one before, so figures don't flicker back to unknown.
 */
async function read(peer: Peer) {
  const { stats, local, rtt: seconds } = await pathOf(peer.pc)
  const before = readings.get(peer)
  let loss = before?.loss ?? -1
  for (const report of stats.values()) {
    if (report.type !== 'inbound-rtp' || report.kind !== 'audio') continue
    const { packetsLost: lost = 0, packetsReceived: received = 0 } = report
    // Both counts run from the stream's beginning, so this is the loss so far, not that of the
    // last seconds: 5 lost and 95 received make 5.
    if (lost + received > FEW) loss = Math.round((100 * lost) / (lost + received))
  }
  const rtt = seconds === undefined ? -1 : Math.round(seconds * 1_000)
  const kind = KINDS[local?.candidateType ?? ''] ?? local?.candidateType ?? before?.kind ?? ''
  // The bars go by this look's round trip, -1 if there was none, while the figure kept for display
  // falls back to the last known one.
  readings.set(peer, { bars: sigBarsFor(rtt, loss), rtt: rtt < 0 ? (before?.rtt ?? -1) : rtt, loss, kind })
}

async function look() {
  if (!call.peers.size) return
  // A connection that fails to answer keeps its old reading and doesn't hold back the others; one
  // repaint then serves them all.
  await Promise.all([...call.peers.values()].map((peer) => read(peer).catch(() => {})))
  repaint()
}

/**
 * Runs on outside calls too, where `look` returns at once for want of peers. Answers the timer's
 * id.
 */
export const followSignals = () => setInterval(look, LOOK_EVERY)

function barsOf(userId: string): [bars: number, words: string] {
  const mic = call.micBars
  // Nobody has a connection to themselves, so one's own bars show the microphone's level instead.
  if (userId === S.user?.id) return [mic, mic ? `mic level: ${mic}/4 (your mic — not network)` : 'measuring signal…']
  const reading = readingOf(userId)
  if (!reading?.bars) return [0, 'measuring signal…']
  const { bars, rtt, loss, kind } = reading
  return [bars, `signal: ${bars}/4${isStaff() ? ` · ${rtt}ms · ${loss}% lost via ${kind || '?'}` : ''}`]
}

export const sigSpan = (userId: string) => {
  const [bars, words] = barsOf(userId)
  return html`<span class="signal" data-sig=${userId} data-bars=${bars} title=${words}><i></i><i></i><i></i><i></i></span>`
}

/** The weakest of all connections, as a coloured dot for those who run the world. */
export function roomSignal() {
  // Connections not measured yet have 0 bars and are left out, or each newcomer would turn the dot
  // red.
  const bars = [...call.peers.keys()].map((userId) => readingOf(userId)?.bars ?? 0).filter(Boolean)
  if (!bars.length || !isStaff()) return ''
  // The lowest decides: 4 and 3 give yellow, 4 and 2 give red.
  return ` · ${{ 4: '🟢', 3: '🟡' }[Math.min(...bars)] ?? '🔴'}`
}

const end = (candidate: Awaited<ReturnType<typeof pathOf>>['local']) =>
  `${candidate?.candidateType} ${candidate?.address ?? candidate?.ip ?? ''}`

async function statsRow([userId, { pc }]: [string, Peer]) {
  const { stats, local, remote, rtt } = await pathOf(pc)
  const bytes = { in: 0, out: 0 }
  for (const report of stats.values()) {
    if (report.kind !== 'audio') continue
    if (report.type === 'inbound-rtp') bytes.in = report.bytesReceived
    if (report.type === 'outbound-rtp') bytes.out = report.bytesSent
  }
  const time = rtt === undefined ? '?' : `${Math.round(rtt * 1_000)}ms`
  const pair = local && remote ? `${end(local)} → ${end(remote)} · rtt ${time}` : 'no pair yet'
  return html`
    <p><b>${nameOf(userId)}</b> — ${pc.connectionState}/${pc.iceConnectionState}/${pc.signalingState}<br>
    <small>${pair} · ↓${fmtSize(bytes.in)} ↑${fmtSize(bytes.out)}</small></p>`
}

/** Why a call may be silent. */
export async function voiceStats() {
  if (!isStaff()) return
  // Asks every connection afresh instead of using the kept readings. The rows are a snapshot, and
  // stay as they are while the dialog is open.
  const rows = await Promise.all([...call.peers].map(statsRow))
  const way = relay()?.urls[0] ?? 'none (STUN-only — strict NAT fails without a relay)'
  const words = html`${rows.length ? rows : html`<small>No peers yet.</small>`}<p>Relay: ${way}</p>`
  await confirmModal('📶 Call stats', words, 'Close')
}
