/** What the world says of calls, and what follows from it for the one of this page. */
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { participants, sitsIn } from '../places/calls.ts'
import { call, settle, stageAudience, takesPart, tellSwitches, waits } from './call.ts'
import { connectAll } from './connecting.ts'
import { idsOf, keepStates, type Told } from './lists.ts'
import { voiceLog } from './log.ts'
import { setMute } from './mute.ts'
import { applyAudioOut } from './output.ts'
import { closePeer } from './peers.ts'
import { ringKind, stopRing } from './rings.ts'
import { admitted, leaveVoice, tearDown } from './session.ts'

const without = (ids: readonly string[], gone: readonly string[]) => ids.filter((id) => !gone.includes(id))

/** Another window may have taken the person into another call. Whoever is moved is listed nowhere for a moment. */
const GRACE = 1_000
const isOver = () => !!call.channel && call.listed && !sitsIn(call.channel)

export function leaveWhatIsOver() {
  if (isOver()) setTimeout(() => isOver() && tearDown(), GRACE)
}

/** Takes note that the person is in a call: this page's own, or one that another window joined. */
export function reconcileVoice(channelId: string) {
  if (!sitsIn(channelId) || call.left === channelId) return
  if (!call.channel) {
    settle(channelId)
    Object.assign(call, { began: Date.now(), elsewhere: true })
    toast('🔊 Showing your voice session (joined in another window) — 📞 Disconnect to leave')
  }
  if (call.channel !== channelId) return
  call.listed = true
  admitted(true)
}

/** Participants hear of each change as such before they hear of it like everyone else. */
let heardInside = false

/** Whoever is in the call without hearing it from inside was replaced there by another window. */
export function noteReplaced(told: Told) {
  const isReplaced = call.channel === told.channelId && call.listed && !call.elsewhere && !heardInside
  heardInside = false
  if (!isReplaced || !sitsIn(told.channelId)) return
  tearDown()
  reconcileVoice(told.channelId)
}

function logChanges(before: readonly string[], now: readonly string[]) {
  for (const id of without(now, [...before, S.user?.id ?? ''])) voiceLog(`➕ ${nameOf(id)} joined`)
  for (const id of without(before, [...now, S.user?.id ?? ''])) voiceLog(`➖ ${nameOf(id)} left`)
}

/** The list of a call that this page is in. */
export function renderVoiceState(told: Told) {
  const { channelId, states } = told
  const before = idsOf(participants(channelId))
  const now = idsOf(states)
  const waited = waits()
  heardInside = true
  keepStates(told)
  reconcileVoice(channelId)
  if (call.channel !== channelId) return
  logChanges(before, now)
  for (const id of call.peers.keys()) if (!now.includes(id)) closePeer(id)
  if (now.length > 1 && ringKind() !== 'in') stopRing()
  if (stageAudience() && !call.mute) setMute(true)
  if (waited && !waits()) {
    tellSwitches()
    connectAll()
  }
  applyAudioOut()
}

/** Ends a call from a list, also one that another window is in. */
export function leaveVoiceChannel(channelId: string) {
  if (channelId === call.channel) return leaveVoice()
  tell('voice_leave', { channelId })
  toast('📞 Disconnect sent — clearing voice joined in another window')
}

export function denied({ channelId, reason }: { channelId: string; reason: string }) {
  toast(`🚫 ${reason || 'cannot join voice'}`)
  if (channelId !== call.channel) return
  if (/server-muted/i.test(reason)) setMute(true, false)
  if (!call.listed) admitted(false)
}

export function mutedByMod({ channelId, mute }: { channelId: string; mute: boolean }) {
  if (channelId !== call.channel) return
  setMute(mute, false)
  toast(mute ? '🔇 A mod server-muted you' : '🔊 A mod unmuted you')
}

export function moved({ to }: { from: string; to: string }) {
  if (!call.channel || !to) return
  settle(to)
  if (takesPart()) {
    tellSwitches()
    connectAll()
  }
  repaint()
  toast('🌀 Moved to your personal room')
}
