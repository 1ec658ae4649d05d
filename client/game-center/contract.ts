/**
 * What the Game Center and an emulator package agree on. A package lies in a folder under /vendor/ with its `loader.js`
 * and a `version.json`. The loader reads `EMULATOR.settings` when it is added to the page, builds itself inside the
 * player's element, fetches the game and starts it; it publishes `EMULATOR.game` and tells `EMULATOR.saved` of each save.
 */

/** What the package knows a control by: 0 to 9 as the touch layout has them, 10 and 11 the shoulders, then functions. */
export type Slot = number

export interface Binding {
  /** A key by its name, such as `enter` or `up arrow`. */
  key: string
  /** A gamepad's button, such as `BUTTON_1` or `DPAD_UP`. */
  button?: string
}

interface Place {
  location: 'left' | 'center' | 'right'
  /** In the layout's units: pixels when it is a number. */
  left?: number | string
  right?: number | string
  top?: number
}

/** One control of the gamepad that is drawn for fingers. */
export type TouchControl = Place &
  (
    | { type: 'dpad'; joystick: boolean; slots: readonly [up: Slot, down: Slot, left: Slot, right: Slot] }
    | { type: 'button'; id: string; text: string; slot: Slot; bold?: boolean; block?: boolean; fontSize?: number }
  )

export interface EmulatorSettings {
  /** The selector of the element that it plays in. */
  player: string | null
  core: string
  /** The package's own folder, as a path that ends in a slash. */
  dataPath: string
  gameUrl: string | null
  gameName: string | null
  /** Whoever plays a game of the same id meets in the same lobby. */
  gameId: number
  /** What each cheat does, and its code. All begin switched off. */
  cheats: readonly (readonly [description: string, code: string])[]
  biosUrl?: string
  /** A state of the game to begin in. */
  loadStateUrl?: string
  netplayServer: string
  iceServers: readonly RTCIceServer[]
  threads: boolean
  language: string
  autoLanguage: boolean
  accent: string
  background: string
  startWhenLoaded: boolean
  /** For each player. */
  controls: readonly Readonly<Record<Slot, Binding>>[]
  touch: readonly TouchControl[]
}

export interface Emulator {
  settings?: EmulatorSettings
  /** The running game: `pause` stops it and its sound. */
  game?: { pause?(): void }
  /** The page's own: called with the state's bytes whenever someone saves from the package's menu. */
  saved?(save: { state?: Uint8Array }): void
}

declare global {
  var EMULATOR: Emulator | undefined
}

/** Both sides begin with the same record, whichever comes first. */
export function emulator() {
  globalThis.EMULATOR ??= {}
  return globalThis.EMULATOR
}
