/** Ringing, out and in, and the card that goes with it. */
import { html, nothing } from 'lit-html'
import { Phone } from 'lucide'
import { announce } from '../page/announce.ts'
import { icon } from '../page/icons.ts'
import { tell } from '../page/socket.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { voiceAtHome } from './call.ts'
import { callTone, type RingKind, ringClassic } from './tones.ts'

/** How often it rings before nobody is expected to answer any more. */
const BURSTS: Readonly<Record<RingKind, number>> = { out: 8, in: 10 }

interface Card {
  /** Whose face it shows; none for a call of one's own. */
  callerId?: string
  name: string
  status: string
  yes?: { words: string; run: () => void }
  no: { words: string; run: () => void }
}

let kind: RingKind | null = null
/** Which call rings here. */
let ringsFor = ''
let timer = 0
let card: Card | null = null

export const ringKind = () => kind
export const ringsFrom = (channelId: string) => kind === 'in' && ringsFor === channelId
export const isCardShown = () => !!card

export function hideCallCard() {
  card = null
  repaint()
}

/** The chosen ringtone is fetched when it first rings; without it, two tones do. */
let ringtones: Pick<typeof import('./ringtones.ts'), 'ringBurst' | 'stopRingAudio'> | undefined
const CLASSIC = { ringBurst: ringClassic, stopRingAudio() {} }

/** Counts what rang, so that a ring that was stopped before it began stays silent. */
let turn = 0

export function stopRing() {
  turn++
  clearInterval(timer)
  ringtones?.stopRingAudio()
  kind = null
  hideCallCard()
}

async function ring(next: RingKind) {
  stopRing()
  kind = next
  const own = turn
  ringtones ??= await import('./ringtones.ts').catch(() => CLASSIC)
  const { ringBurst } = ringtones
  if (own !== turn) return
  let left = BURSTS[next]
  timer = window.setInterval(() => (--left ? ringBurst(next) : stopRing()), ringBurst(next))
}

export const startRingback = () => ring('out')
export const startIncomingRing = () => ring('in')

export function playEndBlip() {
  stopRing()
  callTone(660, 0.15)
  callTone(440, 0.25, 0.18)
}

export function playDropSound() {
  stopRing()
  callTone(180, 0.5, 0, 'sawtooth', 0.05)
  callTone(140, 0.5, 0.55, 'sawtooth', 0.05)
}

export function showIncomingCall(callerId: string, channelId: string) {
  const decline = () => {
    tell('voice_decline', { channelId })
    stopRing()
  }
  const accept = () => {
    hideCallCard()
    announce('voiceWanted', { channelId })
  }
  ringsFor = channelId
  card = {
    callerId,
    name: nameOf(callerId),
    status: '● Incoming call — tap Accept to join',
    yes: { words: '📞 Accept', run: accept },
    no: { words: 'Decline', run: decline },
  }
  repaint()
}

/** Shows only where the call belongs. */
export function showCallingCard(name: string, hangUp: () => void) {
  if (!voiceAtHome()) return
  card = {
    name: name || 'Voice',
    status: '● Calling… waiting for someone to pick up',
    no: { words: 'Cancel', run: hangUp },
  }
  repaint()
}

export const callCard = () => {
  if (!card) return nothing
  const { callerId, name, status, yes, no } = card
  return html`
    <div role="group" aria-labelledby="call-name">
      <span class="calls">${callerId ? avatar(callerId) : icon(Phone)}</span>
      <p><b id="call-name" dir="auto">${name}</b><small id="call-status">${status}</small></p>
      <footer>
        <button type="button" class=${yes ? nothing : 'danger'} @click=${no.run}>${no.words}</button>
        ${yes ? html`<button type="button" class="answer" @click=${yes.run}>${label(yes.words)}</button>` : nothing}
      </footer>
    </div>`
}
