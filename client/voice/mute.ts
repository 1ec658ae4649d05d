/** The person's own microphone and hearing, switched in the call and in their corner of the page. */
import { toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { call, patchVoice, pushMicState, stageAudience, takesPart } from './call.ts'
import { applyMic, openMic } from './microphone.ts'
import { applyAudioOut } from './output.ts'

export const AUDIENCE = '🎤 Audience listens — raise your hand ✋ to speak'

/** Takes over how the microphone stands, and tells the others unless they said so themselves. */
export function setMute(mute: boolean, tells = true) {
  call.mute = mute
  applyMic()
  if (tells) patchVoice({ mute })
  pushMicState()
  repaint()
}

export async function toggleMute() {
  if (call.mute && stageAudience()) return toast(AUDIENCE)
  const hasMic = !takesPart() || !!call.localStream?.getAudioTracks().length
  if (call.mute && !hasMic && !(await openMic())) return
  setMute(!call.mute)
}

/** Whoever hears nobody isn't heard either; hearing again leaves the microphone off. */
export function toggleDeafen() {
  call.deaf = !call.deaf
  if (call.deaf && !call.mute) setMute(true)
  applyAudioOut()
  patchVoice({ deaf: call.deaf })
  repaint()
  toast(call.deaf ? '🎧 Deafened — all incoming sound off (+ mic muted)' : '🎧 Undeafened')
}
