/** Calls: what the world tells of them, and where they show. */
import { U } from '../page/address.ts'
import { when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { view } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { voiceStates } from '../places/calls.ts'
import { closeDrawers } from '../places/open.ts'
import { call, voiceAtHome } from './call.ts'
import { followDevices } from './devices.ts'
import { addToDock } from './dock.ts'
import { followOutput, playGreeting } from './output.ts'
import { onSignal } from './peers.ts'
import { followTalkKey } from './push-to-talk.ts'
import { callCard, hideCallCard, playDropSound, ringKind } from './rings.ts'
import { admitted, joinVoice, leaveVoice, moveWhenAway, tearDown } from './session.ts'
import { ownSwitches } from './sidebar.ts'
import {
  declined,
  denied,
  dropEnded,
  followLists,
  invited,
  moved,
  mutedByMod,
  renderVoiceState,
  ringForWaiting,
} from './states.ts'
import { spreadCall, voiceTray } from './tray.ts'

declare module '../../common/gateway.ts' {
  interface ServerEvents {
    /** Of the transport itself: the connection is lost, and why. */
    disconnect: string
  }
}
declare module '../page/state.ts' {
  interface ClientSettings {
    /** Those who run the world see how the last connection found its way. */
    showVoicePath?: boolean
  }
}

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

function wanted(channelId: string) {
  closeDrawers()
  if (channelId !== call.channel || call.elsewhere) {
    spreadCall(null)
    return joinVoice(channelId)
  }
  spreadCall(true)
  toast('Already in this voice channel — 📞 Disconnect to leave')
}

function followWorld() {
  hear('voice_state', renderVoiceState)
  hear('voice_state_global', followLists)
  hear('signal', onSignal)
  hear('voice_invited', invited)
  hear('voice_declined', declined)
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
  hear('message_create', addToDock)
  hear('disconnect', connectionLost)
  hear('ready', dropEnded)
}

export function startVoice() {
  const paintTray = view('#voice-tray', voiceTray)
  view('#call-card', callCard)
  view('#own-switches', ownSwitches)
  followWorld()
  followOutput()
  followDevices()
  followTalkKey()
  when('voiceWanted', ({ channelId }) => void wanted(channelId))
  when('reconnected', () => void rejoin())
  when('placesKnown', ringForWaiting)
  // Who opens a conversation wants to read it.
  when('placeOpened', () => {
    spreadCall(call.channel ? false : null)
    if (!voiceAtHome() && ringKind() !== 'in') hideCallCard()
  })
  when('entered', () => {
    if (call.channel) tearDown()
    for (const id of Object.keys(voiceStates)) delete voiceStates[id]
  })
  // The page may stay for a moment, but nobody is heard in it any more.
  for (const end of ['sessionEnded', 'banned'] as const) when(end, tearDown)
  hear('banned', tearDown)
  setInterval(() => call.channel && paintTray(), 1_000)
  setInterval(() => void moveWhenAway().catch(() => {}), AWAY_EVERY)
}
