/** Who is heard right now: it lights their tile and their row. */
import { repaint } from '../page/views.ts'
import { heard } from '../places/calls.ts'
import { call } from './call.ts'

const LOOK_EVERY = 150
/** Between two words nobody stops talking. */
const HOLD = 400
const AUDIBLE = 0.02

const until = new Map<string, number>()
let timer = 0

/** Notes that someone is heard, from now and for a moment. */
export function markTalking(userId: string) {
  until.set(userId, Date.now() + HOLD)
  if (heard.has(userId)) return
  heard.add(userId)
  repaint()
}

const isAudible = (receiver: RTCRtpReceiver) =>
  receiver.track.kind === 'audio' &&
  receiver.getSynchronizationSources().some(({ audioLevel = 0 }) => audioLevel > AUDIBLE)

function look() {
  for (const [userId, { pc }] of call.peers) if (pc.getReceivers().some(isAudible)) markTalking(userId)
  for (const userId of call.room?.talking() ?? []) markTalking(userId)
  const silent = [...heard].filter((userId) => (until.get(userId) ?? 0) < Date.now())
  for (const userId of silent) heard.delete(userId)
  if (silent.length) repaint()
}

export function watchTalking() {
  clearInterval(timer)
  timer = window.setInterval(look, LOOK_EVERY)
}

export function stopTalking() {
  clearInterval(timer)
  heard.clear()
  until.clear()
}
