/** Calls: who is in one, and how they take part. */

/** Where someone is in a video that a call watches together. */
export interface WatchBeacon {
  tid: string
  pos: number
  at: number
  playing: boolean
}

/** One participant of a call. */
export interface VoiceState {
  userId: string
  mute: boolean
  deaf: boolean
  video: boolean
  screenshare: boolean
  stageRole: 'speaker' | 'audience'
  region: string
  /** They keep the call off the world's media servers. */
  e2ee: boolean
  /** A moderator has yet to let them in. */
  lobbyWait?: boolean
  /** Muted by a moderator: only one of them can undo it. */
  serverMuted?: boolean
  /** They asked to speak. */
  hand?: boolean
  talking?: boolean
  rec?: boolean
  watch?: boolean | WatchBeacon
}

/** What pages tell each other to connect: the world passes it on unread. */
export interface VoiceSignal {
  channelId: string
  kind: string
  /** For whom it is; the others leave it alone. */
  target?: string
  sdp?: unknown
  candidate?: unknown
  [more: string]: unknown
}
