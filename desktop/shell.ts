/** What every part of the desktop application shares: its settings, its windows, and the log of what it decided. */
import { appendFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { MicState, Pushes, RomHandoff, UpdateProgress } from '../common/bridge.ts'
import type { Status } from '../common/records/user.ts'
import type { Child, Runtime, ShellWindow, Tray } from './runtime/runtime.ts'

export interface ShellSettings {
  port: number
  /** The address of this computer's world, without a slash at its end. */
  appUrl: string
  /** Holds the world's program, its page in `public/`, and the application's own files in `desktop/`. */
  appRoot: string
  /** The only worlds that updates come from, in their order. */
  updateWorlds: readonly string[]
  /** A DNS name whose text records name worlds; empty for none. */
  discoveryName: string
  autostart: boolean
  /** How long a world may take to answer, in milliseconds: one that others start, and our own. */
  patience: { outside: number; managed: number }
}

/** The windows of which there is one at most. */
export interface ShellWindows {
  splash?: ShellWindow
  main?: ShellWindow
  widget?: ShellWindow
  retro?: ShellWindow
}

export interface Shell {
  readonly settings: ShellSettings
  readonly runtime: Runtime
  readonly windows: ShellWindows
  widgetDock: string
  widgetLocked: boolean
  widgetTop: boolean
  pendingRetroRoms: RomHandoff[]
  tray?: Tray
  alertUnread: number
  micState: MicState
  videoBoost: boolean
  trayStatus: Status
  /** The world that the application started. */
  serverProc?: Child
  /** The start that is under way: another one joins it. */
  starting?: Promise<void>
  lastGame: string | null
  updateProgress: UpdateProgress
  isQuitting: boolean
}

export const openShell = (settings: ShellSettings, runtime: Runtime): Shell => ({
  settings,
  runtime,
  windows: {},
  widgetDock: 'bl',
  widgetLocked: false,
  widgetTop: true,
  pendingRetroRoms: [],
  alertUnread: 0,
  micState: { muted: false, inCall: false },
  videoBoost: false,
  trayStatus: 'online',
  lastGame: null,
  updateProgress: { phase: 'idle', done: 0, total: 0 },
  isQuitting: false,
})

const whole = (text: string | undefined) => Number.parseInt(text ?? '', 10) || undefined

const PORT_FLAG = '--port='

/** The first `--port=N` that names one counts, then the environment's. */
const portOf = (argv: readonly string[], env: Readonly<Record<string, string | undefined>>) =>
  argv
    .filter((word) => word.startsWith(PORT_FLAG))
    .map((word) => whole(word.slice(PORT_FLAG.length)))
    .find(Boolean) ??
  whole(env.PORT) ??
  2828

export function readShellSettings(
  argv: readonly string[],
  env: Readonly<Record<string, string | undefined>>,
  built: Pick<ShellSettings, 'appRoot' | 'updateWorlds' | 'discoveryName'>,
): ShellSettings {
  const port = portOf(argv, env)
  return {
    ...built,
    port,
    appUrl: `http://localhost:${port}`,
    autostart: argv.includes('--autostart') || env.BM_AUTOSTART === '1',
    patience: { outside: 30_000, managed: 45_000 },
  }
}

/** Writes a line to the log. Whether it could is nobody's concern. */
export function updLog({ runtime }: Pick<Shell, 'runtime'>, message = '') {
  try {
    const folder = join(runtime.folders.userData, 'logs')
    mkdirSync(folder, { recursive: true })
    // One decision, one line: what a page named may hold anything.
    appendFileSync(join(folder, 'updater.log'), `${new Date().toISOString()} ${message.replace(/[\r\n]+/g, ' ')}\n`)
  } catch {}
}

/** Tells a window's page something, while there is one. */
export function push<Name extends keyof Pushes>(
  window: ShellWindow | undefined,
  channel: Name,
  ...values: Pushes[Name]
) {
  if (!window?.isOpen) return
  try {
    window.push(channel, ...values)
  } catch {}
}

/** Does something with the desktop that may not work there. */
export function quietly(work: () => void) {
  try {
    work()
  } catch {}
}

export const wordsOf = (error: unknown) => (error instanceof Error && error.message) || String(error)

export function showMain({ windows }: Shell) {
  quietly(() => {
    windows.main?.show()
    windows.main?.focus()
  })
}
