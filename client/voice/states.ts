/** What the world says of calls, and what follows from it for the one of this page. */
import { html } from 'lit-html'
import type { VoiceState } from '../../common/records/voice.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { participants, sitsIn, voiceStates } from '../places/calls.ts'
import { call, settle, stageAudience, takesPart, tellSwitches, waits } from './call.ts'
import { connectAll } from './connecting.ts'
import { voiceLog } from './log.ts'
import { setMute } from './mute.ts'
import { applyAudioOut } from './output.ts'
import { closePeer } from './peers.ts'
import { ringKind, ringsFrom, showIncomingCall, startIncomingRing, stopRing } from './rings.ts'
import { admitted, leaveVoice, tearDown } from './session.ts'

type Told = { channelId: string; states: readonly VoiceState[] }

const idsOf = (states: readonly VoiceState[]) => states.map(({ userId }) => userId)
const without = (ids: readonly string[], gone: readonly string[]) => ids.filter((id) => !gone.includes(id))

/** A conversation rings when someone begins a call in it, and until it is answered or over. */
function ringForDm(channelId: string, before: readonly string[], now: readonly string[]) {
  const me = S.user?.id ?? ''
  if (ringsFrom(channelId) && (!now.length || now.includes(me))) stopRing()
  const [caller] = now
  const begins = !before.length && now.length === 1 && caller
  if (!begins || caller === me || S.blocks.includes(caller) || ringKind() === 'in') return
  if (call.channel === channelId || !S.dms.some(({ id }) => id === channelId)) return
  startIncomingRing()
  showIncomingCall(caller, channelId)
}

/** Someone may have been calling since before this page was opened. */
export function ringForWaiting() {
  for (const { id } of S.dms) ringForDm(id, [], idsOf(participants(id)))
}

/** Another window may have taken the person into another call. Whoever is moved is listed nowhere for a moment. */
const GRACE = 1_000
function leaveWhatIsOver() {
  if (call.channel && call.listed && !sitsIn(call.channel)) tearDown()
}

/**
 * The connection is back, and the world tells of every call that it still has. The lists that don't follow are of calls
 * that ended meanwhile. The others stay until then, so that nothing rings twice.
 */
export function dropEnded() {
  const before = Object.entries(voiceStates)
  setTimeout(() => {
    for (const [channelId, states] of before) if (voiceStates[channelId] === states) delete voiceStates[channelId]
    leaveWhatIsOver()
    repaint()
  }, GRACE)
}

/** The lists reach everyone who may see the call. */
export function keepStates({ channelId, states = [] }: Told) {
  const before = idsOf(participants(channelId))
  voiceStates[channelId] = states
  ringForDm(channelId, before, idsOf(states))
  if (!sitsIn(channelId)) {
    if (call.left === channelId) call.left = null
    if (call.channel === channelId) setTimeout(leaveWhatIsOver, GRACE)
  }
  repaint()
  ensureUsers(idsOf(states)).then((asked) => asked && repaint())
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
export function followLists(told: Told) {
  const isReplaced = call.channel === told.channelId && call.listed && !call.elsewhere && !heardInside
  heardInside = false
  keepStates(told)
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

export function declined({ by }: { by: string }) {
  if (ringKind() !== 'out') return
  stopRing()
  toast(html`📞 <b>${nameOf(by)}</b> declined the call`)
}

export function invited({ channelId, from }: { channelId: string; from: string }) {
  if (!channelId || !from || from === S.user?.id || channelId === call.channel) return
  startIncomingRing()
  showIncomingCall(from, channelId)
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
