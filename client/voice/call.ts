/** The one call that this page can be in: what it is, where it belongs, and how the person takes part. */
import type { VoiceState } from '../../common/records/voice.ts'
import { desktopAlerts } from '../page/desktop.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { participants } from '../places/calls.ts'
import { channelOf, dmNames, guildOf } from '../places/find.ts'

/** The connection to another participant. */
export interface Peer {
  pc: RTCPeerConnection
  /** When it was made, in epoch milliseconds. */
  since: number
  /** Descriptions and candidates are dealt with one after another. */
  turn: Promise<unknown>
  /** Candidates that came before there was a description to add them to. */
  early: RTCIceCandidateInit[]
  /** Something changed while an offer was on its way: another one follows. */
  again: boolean
}

/** What someone sends: their microphone and camera in one stream, and each screen by its stream's id. */
export interface RemoteMedia {
  camera: MediaStream | null
  screens: Map<string, MediaStream>
}

/** The call's room on the world's media server. */
export interface MediaRoom {
  /** Sends a track, in the place of the one that it follows or as a new one. */
  send(track: MediaStreamTrack, stream: MediaStream, before?: MediaStreamTrack): Promise<void>
  drop(tracks: readonly MediaStreamTrack[]): void
  /** What is heard and seen follows the person's switches. */
  follow(): void
  /** The ids of those who are heard right now. */
  talking(): string[]
  leave(): void
}

declare module '../page/announce.ts' {
  interface PageEvents {
    callEnded: Record<string, never>
  }
}

export const LAYOUTS = ['grid', 'focus', 'split'] as const
export const FILTERS = ['', 'soft', 'warm', 'noir', 'neon'] as const

const storedLayout = LAYOUTS.find((layout) => layout === lsGet('bm_vclayout'))

/** Switches outlast a call, everything about the call itself ends with it. */
export const call = {
  /** The channel or conversation; null without a call. */
  channel: null as string | null,
  /** Its home: a guild, or a conversation. */
  gid: null as string | null,
  dmid: null as string | null,
  /** Without one, the participants are connected with each other. */
  room: null as MediaRoom | null,
  /** By the other's user id. */
  peers: new Map<string, Peer>(),
  remote: new Map<string, RemoteMedia>(),
  /** Streams that others announced as their screen. */
  screenIds: new Map<string, string>(),
  localStream: null as MediaStream | null,
  screenStream: null as MediaStream | null,

  mute: false,
  deaf: false,
  camera: false,
  /** The microphone opens only while a key is held. */
  ptt: false,
  /** Wanted of the browser when it opens a microphone. */
  noise: true,
  echo: true,
  e2ee: lsGet('bm_e2ee') === '1',
  /** What is marked as secret on the page is blurred, until the page is loaded anew. */
  streamer: false,
  region: 'auto',
  /** Everyone else is played more softly. */
  priority: null as string | null,
  layout: storedLayout ?? 'grid',
  camFilter: '' as (typeof FILTERS)[number],

  /** When it began for this page, and when the person was last heard, in epoch milliseconds. */
  began: 0,
  lastVoiceAt: 0,
  /** The world has listed this page's person as a participant. */
  listed: false,
  /** Just left: until it has heard of it, the world still lists them there. */
  left: null as string | null,
  /** Another window is in this call: here it can only be seen and ended. */
  elsewhere: false,
  /** How loud their own microphone is, from 1 to 4; 0 without one. */
  micBars: 0,
}

export const states = () => (call.channel ? participants(call.channel) : [])
export const stateOf = (userId = S.user?.id): VoiceState | undefined => states().find((own) => own.userId === userId)
export const others = () => states().filter(({ userId }) => userId !== S.user?.id)

/** Sets the place of the call, and with it its home. */
export function settle(channelId: string) {
  const isDm = S.dms.some(({ id }) => id === channelId)
  call.channel = channelId
  call.dmid = isDm ? channelId : null
  call.gid = isDm ? null : (guildOf(channelId)?.id ?? null)
  pushMicState()
}

/** Whether the page shows the place that the call belongs to. */
export function voiceAtHome() {
  if (!call.channel) return true
  return call.dmid ? S.dmId === call.dmid : S.guildId === call.gid
}

export const stageChan = () => channelOf(call.channel)
/** What the camera is asked for: a channel may want sharper pictures than usual. */
export const cameraWanted = () => stageChan()?.videoQ !== '720p' || { width: { ideal: 1_280 }, height: { ideal: 720 } }
export const myStageRole = () => stateOf()?.stageRole ?? 'audience'
/** On a stage, those who were not asked to speak only listen. */
export const stageAudience = () => stageChan()?.type === 'stage' && myStageRole() !== 'speaker'

/** Waiting to be let in: nobody is connected to them yet. */
export const waits = () => !!stateOf()?.lobbyWait

/** What a call is called. */
export function callLabel(channelId: string) {
  const dm = S.dms.find(({ id }) => id === channelId)
  if (dm) return dmNames(dm) || 'DM call'
  const channel = channelOf(channelId)
  return channel ? `#${channel.name}` : 'Voice call'
}

/** Whether this very page is in a call. */
export const takesPart = () => !!call.channel && !call.elsewhere

/** The desktop application's tray shows whether the person can be heard. */
export function pushMicState() {
  desktopAlerts()?.incall?.(takesPart())
  desktopAlerts()?.mic?.({ muted: call.mute, inCall: takesPart() })
}

/** Tells the others of a change to how this person takes part. */
export function patchVoice(patch: Partial<VoiceState>) {
  if (call.channel && takesPart()) tell('voice_update', { channelId: call.channel, patch })
}

/** Tells the others how the person's switches stand, whatever the world took them to be. */
export const tellSwitches = () =>
  patchVoice({ mute: call.mute, deaf: call.deaf, video: call.camera, screenshare: !!call.screenStream })

/** Whether a stream shows a moving picture. */
export const hasPicture = (stream: MediaStream | null | undefined) =>
  !!stream?.getVideoTracks().some(({ readyState, enabled }) => readyState === 'live' && enabled)
