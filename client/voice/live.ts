/** Calls as this page takes part in them: loaded with the first one. */
import { U } from '../page/address.ts'
import { when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { nameOf } from '../people/users.ts'
import { annotationHeard } from './annotation.ts'
import { call } from './call.ts'
import { stopCallRec } from './call-recording.ts'
import { closeCaptions } from './captions.ts'
import { followDevices } from './devices.ts'
import { addToDock } from './dock.ts'
import { playGreeting } from './output.ts'
import { pastimeHeard } from './pastimes.ts'
import { onSignal } from './peers.ts'
import { followTalkKey } from './push-to-talk.ts'
import { playDropSound } from './rings.ts'
import { stopClip } from './rolling-clip.ts'
import { spreadCall } from './seen.ts'
import { admitted, joinVoice, leaveVoice, moveWhenAway, tearDown } from './session.ts'
import { followSignals } from './signal-bars.ts'
import { soundHeard } from './soundboard.ts'
import { denied, leaveWhatIsOver, moved, mutedByMod, noteReplaced, renderVoiceState } from './states.ts'

export { voiceControl } from './controls.ts'
export { leaveVoiceChannel } from './states.ts'
export { voiceTray } from './tray.ts'

const AWAY_EVERY = 30_000

/** The place of the call that went with the connection. */
let dropped = ''

function connectionLost() {
  if (!call.channel || call.elsewhere) return
  dropped = call.channel
  // A join that the world never heard of begins anew with the others.
  admitted(false)
  playDropSound()
  toast('📞 Call dropped — reconnecting automatically…')
}

async function rejoin() {
  const channelId = dropped
  // It may be dropped again while it is joined.
  dropped = ''
  if (!channelId) return
  toast('📞 Rejoining your call…')
  await joinVoice(channelId).catch(() => leaveVoice(false))
}

/** Someone wants to be in that call, or to see it when they are. */
export function wanted(channelId: string) {
  if (channelId !== call.channel || call.elsewhere) {
    spreadCall(null)
    return joinVoice(channelId)
  }
  spreadCall(true)
  toast('Already in this voice channel — 📞 Disconnect to leave')
}

function followWorld() {
  hear('voice_state', renderVoiceState)
  hear('voice_state_global', noteReplaced)
  hear('signal', onSignal)
  hear('voice_denied', denied)
  hear('voice_muted', mutedByMod)
  hear('voice_move', moved)
  hear('voice_kick', ({ channelId }) => {
    if (channelId !== call.channel) return
    toast('📞 A mod disconnected you from voice')
    leaveVoice(true, true)
  })
  hear('voice_intro', ({ userId, url }) => {
    playGreeting(U(url))
    toast(`🎙️ ${nameOf(userId)} joined`)
  })
  hear('disconnect', connectionLost)
}

/** Once for the page. */
export function followCalls() {
  followWorld()
  followTalkKey()
  followDevices()
  followSignals()
  hear('message_create', addToDock)
  hear('soundboard', soundHeard)
  hear('activity', pastimeHeard)
  when('drawnInCall', annotationHeard)
  when('callsListed', leaveWhatIsOver)
  when('reconnected', () => void rejoin())
  when('callEnded', () => {
    closeCaptions()
    stopCallRec()
    stopClip()
  })
  when('entered', () => call.channel && tearDown())
  // The page may stay for a moment, but nobody is heard in it any more.
  for (const end of ['sessionEnded', 'banned'] as const) when(end, tearDown)
  hear('banned', tearDown)
  setInterval(() => void moveWhenAway().catch(() => {}), AWAY_EVERY)
}
