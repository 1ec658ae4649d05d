/** Calls: what the world tells of them, and where they show. */
import { nothing } from 'lit-html'
import { when } from '../page/announce.ts'
import { quietErr } from '../page/notices.ts'
import { screen } from '../page/screens.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { voiceStates } from '../places/calls.ts'
import { closeDrawers } from '../places/open.ts'
import { call, voiceAtHome } from './call.ts'
import { declined, dropEnded, invited, keepStates, ringForWaiting } from './lists.ts'
import { followOutput } from './output.ts'
import { callCard, hideCallCard, ringKind } from './rings.ts'
import { callInView, spreadCall } from './seen.ts'
import { ownSwitches } from './sidebar.ts'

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

/** What calls are made of comes with the first one. */
let live: typeof import('./live.ts') | undefined

async function bringCalls() {
  const own = await import('./live.ts')
  if (!live) own.followCalls()
  live = own
  return own
}

const trayOrNothing = () => {
  // The sheet takes the members' room as well.
  document.body.classList.toggle('call-wide', !!callInView())
  return live?.voiceTray() ?? nothing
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
  screen('call-control', async () => (await bringCalls()).voiceControl)
  screen('call-leave', async () => (await bringCalls()).leaveVoiceChannel)
  screen('whiteboard', async () => (await import('./whiteboard.ts')).openWhiteboard)
}

export function startVoice() {
  if (globalThis.brimlakeWidget) import('./widget.ts').then(({ followWidget }) => followWidget())
  const paintTray = view('#voice-tray', trayOrNothing)
  bringScreens()
  view('#call-card', callCard)
  view('#own-switches', ownSwitches)
  hear('voice_state_global', keepStates)
  hear('voice_invited', invited)
  hear('voice_declined', declined)
  hear('ready', dropEnded)
  followOutput()
  document.addEventListener('loadedmetadata', (event) => void markChapters(event), true)
  when('voiceWanted', ({ channelId }) => {
    closeDrawers()
    bringCalls().then(
      ({ wanted }) => wanted(channelId),
      (error) => quietErr('call', error),
    )
  })
  when('placesKnown', ringForWaiting)
  for (const change of ['placeOpened', 'placesKnown'] as const) when(change, () => void bringJukebox())
  hear('channel_update', () => void bringJukebox())
  // Who opens a conversation wants to read it.
  when('placeOpened', () => {
    spreadCall(call.channel ? false : null)
    if (!voiceAtHome() && ringKind() !== 'in') hideCallCard()
  })
  when('entered', () => {
    for (const id of Object.keys(voiceStates)) delete voiceStates[id]
  })
  setInterval(() => call.channel && paintTray(), 1_000)
}
