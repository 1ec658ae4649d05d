/** What the desktop application offers to the pages in its windows, and what passes between them. */
import type { Status } from './records/user.ts'

/** The world that runs on this computer. */
export interface ServerStatus {
  running: boolean
  url: string
  version: string | null
  /** Which state of the page it has. */
  build: string | null
  /** The application started it, and it has not ended. */
  managed: boolean
}

/** The conversation that the window over a game shows. */
export interface WidgetContext {
  cid: string
  name: string
}

/** The call of the main window, as the window over a game shows it. */
export interface WidgetVoiceState {
  channelId: string | null
  channelName: string
  muted: boolean
  deafened: boolean
  inVoice: boolean
  participants: readonly { id: string; name: string; mute: boolean }[]
}

/** A game's file on its way to the Game Center's window. */
export interface RomHandoff {
  name: string
  dataUrl: string
}

/** A window or screen that can be shown to others. */
export interface CaptureSource {
  id: string
  name: string
  /** A small picture of it; empty when there is none. */
  thumb: string
}

/** Bytes while something is on its way, files while they are put in place. */
export interface UpdateProgress {
  phase: 'idle' | 'downloading' | 'verifying' | 'applying' | 'done'
  done: number
  total: number
  /** The world that it comes from. */
  from?: string
}

export interface UpdateCheck {
  version: string
  different: boolean
  /** Files of the page that are not as the world has them. */
  differing: readonly string[]
  /** The same for the application's own, which only an installer changes. */
  shellDrift: readonly string[]
  source: string
}

export interface Updated {
  ok: true
  version: string
  /** How many were written. */
  files: number
  source: string
}

export type Installed =
  { ok: true; version: string; from: string; silent: true } | { ok: false; current: true; version: string }

export interface MicState {
  muted: boolean
  inCall: boolean
}

export interface Notice {
  title: string
  body: string
}

/** What a page asks of the application, and what it is answered. */
export interface Answers {
  'brimlake-server': ServerStatus
  'brimlake-launch-native': { ok: true; launched: true }
  'brimlake-widget': boolean
  'brimlake-voice-cmd': true
  'brimlake-voice-state': true
  'brimlake-capture-sources': readonly CaptureSource[]
  'brimlake-alerts': { ok: true }
  'brimlake-media-external': { ok: true }
  'brimlake-client-update': Updated
  'brimlake-client-check': UpdateCheck
  'brimlake-client-progress': UpdateProgress
  'brimlake-client-fullupdate': Installed
  'brimlake-retro': boolean | RomHandoff | null
  'brimlake-open-window': true
}

/** What the application tells a page. */
export interface Pushes {
  'world-servers': [urls: readonly string[]]
  'game-detected': [name: string | null]
  'widget-ctx': [context: WidgetContext]
  'voice-cmd': [op: string, arg: string | null]
  'voice-state': [state: WidgetVoiceState | null]
  'video-boost': []
  'media-key': [key: string]
  'brimlake-ui': [action: string, status?: Status]
  'thumb-voice': [which: string]
}

type Hear<Name extends keyof Pushes> = (run: (...values: Pushes[Name]) => unknown) => void
type Answer<Name extends keyof Answers> = Promise<Answers[Name]>

/** The objects that a page finds, by their names. */
export interface Bridge {
  brimlakeDesktop: { version: string; platform: 'desktop' }
  /** Worlds that the application found by itself. */
  brimlakeWorld: { onUpdate: Hear<'world-servers'> }
  brimlakeServer: { control(action: string): Answer<'brimlake-server'> }
  /** The game that runs on this computer, or null once none does. */
  brimlakeGames: { onGame: Hear<'game-detected'> }
  /** Starts a game in an emulator of this computer. */
  brimlakeNative: {
    launch(
      base: string,
      pack: string,
      rom: string | { name: string; data: Uint8Array },
    ): Answer<'brimlake-launch-native'>
  }
  /** The window over a running game, which shows the call of the main page and works it. */
  brimlakeWidget: {
    open(context?: WidgetContext | null): Answer<'brimlake-widget'>
    close(): Answer<'brimlake-widget'>
    isOpen(): Answer<'brimlake-widget'>
    dock(spot: string): Answer<'brimlake-widget'>
    lock(on?: boolean): Answer<'brimlake-widget'>
    top(on?: boolean): Answer<'brimlake-widget'>
    onCtx: Hear<'widget-ctx'>
    voiceCmd(op: string, arg?: string | null): Answer<'brimlake-voice-cmd'>
    voiceState(state?: WidgetVoiceState | null): Answer<'brimlake-voice-state'>
    onVoice: Hear<'voice-state'>
    onVoiceCmd: Hear<'voice-cmd'>
  }
  brimlakeCapture: { sources(): Answer<'brimlake-capture-sources'> }
  brimlakeAlerts: {
    /** A notice of the system, which also calls from the taskbar. */
    notify(notice?: Notice): Answer<'brimlake-alerts'>
    /** How much waits: the tray and the taskbar show it. */
    unread(count?: number): Answer<'brimlake-alerts'>
    /** The person is here: the taskbar may rest. */
    read(): Answer<'brimlake-alerts'>
    incall(isIn?: boolean): Answer<'brimlake-alerts'>
    /** Whether videos start on light copies, which the tray shows and turns. */
    vboost(on?: boolean): Answer<'brimlake-alerts'>
    mic(state?: MicState): Answer<'brimlake-alerts'>
    /** Fetches a file and opens it with the system's own player. */
    playExternal(url?: string): Answer<'brimlake-media-external'>
    onBoost: Hear<'video-boost'>
    /** The keyboard's keys for music, wherever they are pressed. */
    onMedia: Hear<'media-key'>
    /** The tray's menu. */
    onUi: Hear<'brimlake-ui'>
    /** Buttons of the taskbar and keys that work everywhere. */
    onThumb: Hear<'thumb-voice'>
  }
  brimlakeClientUpdate: {
    apply(sources: readonly string[], only?: readonly string[]): Answer<'brimlake-client-update'>
    check(sources: readonly string[]): Answer<'brimlake-client-check'>
    progress(): Answer<'brimlake-client-progress'>
    fullupdate(sources: readonly string[]): Answer<'brimlake-client-fullupdate'>
  }
  brimlakeRetro: {
    /** Shows the Game Center for that world in a window of its own. */
    open(api?: string): Answer<'brimlake-retro'>
    close(): Answer<'brimlake-retro'>
    isOpen(): Answer<'brimlake-retro'>
    sendRom(rom: RomHandoff): Answer<'brimlake-retro'>
    /** The one that has waited longest. */
    takeRom(): Promise<RomHandoff | null>
  }
  brimlakeOpenWindow: { open(url?: string): Answer<'brimlake-open-window'> }
}
