/** Who sits in which call, for the page's lists, and the rings that follow from it. */
import { html } from 'lit-html'
import type { VoiceState } from '../../common/records/voice.ts'
import { announce } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { participants, sitsIn, voiceStates } from '../places/calls.ts'
import { call } from './call.ts'
import { ringKind, ringsFrom, showIncomingCall, startIncomingRing, stopRing } from './rings.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** The lists changed: the person may be missing from that of their call. */
    callsListed: Record<string, never>
  }
}

export type Told = { channelId: string; states: readonly VoiceState[] }

export const idsOf = (states: readonly VoiceState[]) => states.map(({ userId }) => userId)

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

const MOMENT = 1_000

/**
 * The connection is back, and the world tells of every call that it still has. The lists that don't follow are of calls
 * that ended meanwhile. The others stay until then, so that nothing rings twice.
 */
export function dropEnded() {
  const before = Object.entries(voiceStates)
  setTimeout(() => {
    for (const [channelId, states] of before) if (voiceStates[channelId] === states) delete voiceStates[channelId]
    announce('callsListed', {})
    repaint()
  }, MOMENT)
}

/** The lists reach everyone who may see the call. */
export function keepStates({ channelId, states = [] }: Told) {
  const before = idsOf(participants(channelId))
  voiceStates[channelId] = states
  ringForDm(channelId, before, idsOf(states))
  if (!sitsIn(channelId) && call.left === channelId) call.left = null
  announce('callsListed', {})
  repaint()
  ensureUsers(idsOf(states)).then((asked) => asked && repaint())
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
