/** What the desktop application offers to the page that it shows; absent in browsers. */
import type { Status } from '../../common/records/user.ts'

interface BrimlakeAlerts {
  /** A notice of the system, which also calls from the taskbar. */
  notify?(notice: { title: string; body: string }): void
  /** How much waits: the tray and the taskbar show it. */
  unread?(count: number): void
  /** The person is here: the taskbar may rest. */
  read?(): void
  mic?(state: { muted: boolean; inCall: boolean }): void
  incall?(isIn: boolean): void
  /** The keyboard's keys for music, wherever they are pressed. */
  onMedia?(run: (key: string) => void): void
  /** Whether videos start on light copies, which the tray shows and turns. */
  vboost?(on: boolean): void
  onBoost?(run: () => void): void
  /** Fetches a file and opens it with the system's own player. */
  playExternal?(url: string): Promise<unknown>
  /** Buttons of the taskbar and keys that work everywhere. */
  onThumb?(run: (action: string) => void): void
  /** The tray's menu. */
  onUi?(run: (action: string, status?: Status) => void): void
}

/** A game's file on its way to the Game Center's window. */
export interface RomHandoff {
  name: string
  dataUrl: string
}

interface BrimlakeRetro {
  /** Shows the Game Center for that world in a window of its own. */
  open(world: string): Promise<unknown>
  sendRom(rom: RomHandoff): Promise<unknown>
  /** The one that has waited longest. */
  takeRom(): Promise<RomHandoff | null>
}

/** The window over a running game, which shows the call of this page and works it. */
interface BrimlakeWidget {
  voiceState(state: {
    channelId: string | null
    channelName: string
    muted: boolean
    deafened: boolean
    inVoice: boolean
    participants: readonly { id: string; name: string; mute: boolean }[]
  }): unknown
  onVoiceCmd(run: (op: string, arg: string | null) => void): void
}

declare global {
  var brimlakeWidget: BrimlakeWidget | undefined
  var brimlakeAlerts: BrimlakeAlerts | undefined
  var brimlakeRetro: BrimlakeRetro | undefined
}

export const desktopAlerts = () => globalThis.brimlakeAlerts
