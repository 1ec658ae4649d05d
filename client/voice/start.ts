/** Calls: what the world tells of them, and where they show. */
import { nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { when } from '../page/announce.ts'
import { quietErr, toast } from '../page/notices.ts'
import { screen } from '../page/screens.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint, view } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { voiceStates } from '../places/calls.ts'
import { closeDrawers } from '../places/open.ts'
import { call, voiceAtHome } from './call.ts'
import { followOutput, playGreeting } from './output.ts'
import { onSignal } from './peers.ts'
import { followTalkKey } from './push-to-talk.ts'
import { callCard, hideCallCard, playDropSound, ringKind } from './rings.ts'
import { callInView, spreadCall } from './seen.ts'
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
  hear('disconnect', connectionLost)
  hear('ready', dropEnded)
}

/** The call's own view comes with the first call. */
let tray: typeof import('./tray.ts') | undefined

async function bringTray() {
  if (tray) return
  tray = await import('./tray.ts')
  tray.followCalls()
  repaint()
}

const trayOrNothing = () => {
  // The sheet takes the members' room as well.
  document.body.classList.toggle('call-wide', !!callInView())
  return tray?.voiceTray() ?? nothing
}

/** The jukebox comes with the first channel that has one. */
let hasJukebox = false

async function bringJukebox() {
  if (hasJukebox || !S.activeChannel?.jukebox) return
  hasJukebox = true
  const { followJukebox } = await import('./jukebox.ts')
  followJukebox()
}

/** Long sound is easier to find one's way in with marks. */
async function markChapters({ target }: Event) {
  if (!(target instanceof HTMLAudioElement) || target.dataset.chapters === undefined || !(target.duration >= 150))
    return
  const { showChapters } = await import('./chapters.ts')
  showChapters(target)
}

function bringScreens() {
  screen('call-control', async () => (await import('./controls.ts')).voiceControl)
  screen('whiteboard', async () => (await import('./whiteboard.ts')).openWhiteboard)
}

export function startVoice() {
  const paintTray = view('#voice-tray', trayOrNothing)
  bringScreens()
  when('callBegan', () => void bringTray().catch((error) => quietErr('call', error)))
  view('#call-card', callCard)
  view('#own-switches', ownSwitches)
  followWorld()
  followOutput()
  document.addEventListener('loadedmetadata', (event) => void markChapters(event), true)
  followTalkKey()
  when('voiceWanted', ({ channelId }) => void wanted(channelId))
  when('reconnected', () => void rejoin())
  when('placesKnown', ringForWaiting)
  for (const change of ['placeOpened', 'placesKnown'] as const) when(change, () => void bringJukebox())
  hear('channel_update', () => void bringJukebox())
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
