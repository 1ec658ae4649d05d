/** The runtime without a screen, in plain Node: everything real but what people see, which is kept to be looked at. */
import { execFile, spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type {
  Asker,
  Download,
  EditAction,
  MenuItem,
  Runtime,
  ShellWindow,
  ThumbButton,
  WindowEvents,
  WindowOptions,
} from './runtime.ts'

/** What shows a window's pages. Without a screen they are only fetched. */
export interface PageHost {
  load(address: string): Promise<void>
  push(channel: string, values: readonly unknown[]): void
  close(): void
}

/** A window, and what was done with it. */
export interface HeadlessWindow extends ShellWindow {
  isFocused: boolean
  isShown: boolean
  address: string
  readonly pushed: (readonly [channel: string, ...values: unknown[]])[]
  loads: number
  place: { left: number; top: number }
  level: 'windows' | 'games' | null
  passesClicks: boolean
  zoom: number
  flashes: boolean
  badge: { drawing: string; words: string } | null
  progress: number | 'unknown' | null
  buttons: readonly ThumbButton[]
  editMenu: readonly (EditAction | 'separator')[]
  /** Asks the listeners, as the page or the person would. */
  ask<Name extends keyof WindowEvents>(name: Name, ...about: Parameters<WindowEvents[Name]>): unknown[]
  /** The page opens another window: answers it when it stayed in the app. */
  openPopup(url: string): HeadlessWindow | undefined
}

export interface HeadlessOptions
  extends Partial<Pick<Runtime, 'platform' | 'version' | 'locale' | 'program' | 'run' | 'start'>> {
  folder: string
  host?: (window: HeadlessWindow) => PageHost
  /** What it writes down; nothing by default. */
  tell?: (line: string) => void
}

const fetchOnly: PageHost = {
  async load(address) {
    if (!/^https?:/.test(address)) return
    const answer = await fetch(address)
    await answer.body?.cancel()
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  },
  push() {},
  close() {},
}

const runFile = promisify(execFile)

const runProgram: Runtime['run'] = async (program, words, timeout) => {
  const { stdout } = await runFile(program, [...words], { timeout, windowsHide: true, maxBuffer: 2 ** 26 })
  return stdout
}

const startProgram: Runtime['start'] = (program, words, cwd) =>
  new Promise((started, failed) => {
    const child = spawn(program, [...words], { cwd, detached: true, stdio: 'ignore', windowsHide: true })
    child.once('error', failed)
    child.once('spawn', () => {
      child.unref()
      started()
    })
  })

/** How long a world may take to write what it holds. */
const GOODBYE = 10_000

const startServer: Runtime['startServer'] = (file, words, environment) => {
  const env = { ...process.env, ...environment }
  const stdio = ['ignore', 'ignore', 'ignore', 'ipc'] as const
  const child = spawn(process.execPath, [file, ...words], { env, stdio: [...stdio], windowsHide: true })
  // The channel says when the world is to end, and keeps nobody alive.
  child.channel?.unref()
  let isEnding = false
  // One that does not start has ended with a fault, which whoever waits for it finds out.
  let failed = false
  child.on('error', () => {
    failed = true
  })
  return {
    get pid() {
      return child.pid
    },
    get exitCode() {
      return failed ? 1 : (child.exitCode ?? (child.signalCode ? 1 : null))
    },
    get killed() {
      return isEnding
    },
    kill() {
      isEnding = true
      // Windows would end it in the middle of its writing, so there it is told in another way.
      if (process.platform !== 'win32') return void child.kill()
      if (child.connected) child.disconnect()
      setTimeout(() => child.kill(), GOODBYE).unref()
    },
  }
}

/**
 * The system frees such a name when the process ends, however it ends. Whoever finds it taken knocks and goes.
 * Answers how to give it back; undefined when someone else has it.
 */
const claimName = (folder: string, onKnock: () => void) =>
  new Promise<(() => void) | undefined>((answer) => {
    const id = `brimlake-desktop-${createHash('sha256').update(folder).digest('hex')}`
    const name = process.platform === 'win32' ? `\\\\.\\pipe\\${id}` : `\0${id}`
    const server = createServer((knock) => {
      knock.on('error', () => {}).destroy()
      onKnock()
    })
    server.on('listening', () => answer(() => void server.close()))
    server.on('error', (error) => {
      // Where there are no such names, nobody is known to be there.
      if (!('code' in error) || error.code !== 'EADDRINUSE') return answer(() => {})
      const knock = connect(name).on('error', () => {})
      return void knock.on('close', () => answer(undefined))
    })
    server.listen(name).unref()
  })

export type Headless = ReturnType<typeof openHeadless>

export function openHeadless({ folder, host = () => fetchOnly, tell = () => {}, ...given }: HeadlessOptions) {
  const folders = { userData: join(folder, 'user'), downloads: join(folder, 'downloads'), temp: join(folder, 'temp') }
  for (const each of Object.values(folders)) mkdirSync(each, { recursive: true })

  const answers = new Map<string, (asker: Asker, ...values: unknown[]) => unknown>()
  const shortcuts = new Map<string, () => void>()
  const quits: (() => void)[] = []
  const followers: ((window: ShellWindow) => void)[] = []
  const allClosed: (() => void)[] = []
  let mayBridge = (_address: string) => true
  let isBlocked = (_url: string) => false
  let downloads: ((download: Download) => void)[] = []
  let atLogin = false
  let count = 0

  /** What people would have seen, and what went to other programs. */
  const seen = {
    windows: [] as HeadlessWindow[],
    notices: [] as { title: string; body: string; click: () => void }[],
    errors: [] as { title: string; text: string }[],
    questions: [] as string[],
    browsed: [] as string[],
    opened: [] as string[],
    revealed: [] as string[],
    copied: '',
    tray: undefined as { tip: string; items: readonly MenuItem[]; doubleClick: () => void } | undefined,
    spelling: undefined as string | undefined,
    /** What the person says when asked. */
    agrees: true,
    hasQuit: false,
  }

  function openWindow(options: WindowOptions): HeadlessWindow {
    const events: { [Name in keyof WindowEvents]?: WindowEvents[Name][] } = {}
    let isOpen = true
    let isPainted = false
    const ask: HeadlessWindow['ask'] = (name, ...about) =>
      (events[name] ?? []).map((run) => Reflect.apply(run, undefined, about))
    const window: HeadlessWindow = {
      id: ++count,
      options,
      get isOpen() {
        return isOpen
      },
      isFocused: false,
      isShown: false,
      address: '',
      pushed: [],
      loads: 0,
      place: { left: 0, top: 0 },
      level: options.onTop ?? null,
      passesClicks: false,
      zoom: 0,
      flashes: false,
      badge: null,
      progress: null,
      buttons: [],
      editMenu: [],
      ask,
      on(name, run) {
        const known: WindowEvents[typeof name][] = events[name] ?? []
        known.push(run)
        Object.assign(events, { [name]: known })
      },
      async load(address) {
        window.address = address
        window.loads++
        await page.load(address)
        tell(`window ${window.id}: ${address}`)
        if (isOpen && !isPainted) {
          isPainted = true
          ask('ready')
        }
      },
      reload() {
        window.load(window.address).catch(() => {})
      },
      show() {
        window.isShown = true
      },
      focus() {
        for (const other of seen.windows) other.isFocused = other === window
      },
      hide() {
        window.isShown = false
        window.isFocused = false
      },
      close() {
        if (!isOpen || ask('closing').includes(false)) return
        isOpen = false
        seen.windows = seen.windows.filter((other) => other !== window)
        page.close()
        ask('closed')
        if (!seen.windows.length) for (const run of allClosed) run()
      },
      push(channel, ...values) {
        window.pushed.push([channel, ...values])
        page.push(channel, values)
      },
      size: () => options,
      moveTo(left, top) {
        window.place = { left, top }
      },
      setOnTop(level) {
        window.level = level
      },
      passClicks(on) {
        window.passesClicks = on
      },
      setZoom(level) {
        window.zoom = level
      },
      flash(on) {
        window.flashes = on
      },
      setBadge(drawing, words = '') {
        window.badge = drawing === null ? null : { drawing, words }
      },
      setProgress(progress) {
        window.progress = progress
      },
      setThumbButtons(buttons) {
        window.buttons = buttons
      },
      showEditMenu(items) {
        window.editMenu = items
      },
      openPopup(url) {
        const verdicts = ask('popup', url)
        const allowed = verdicts.find((verdict): verdict is WindowOptions => typeof verdict === 'object')
        if (!allowed || verdicts.includes(undefined)) return undefined
        const popup = openWindow({ ...allowed, bridged: options.bridged ?? false })
        popup.load(url).catch(() => {})
        return popup
      },
    }
    const page = host(window)
    seen.windows.push(window)
    for (const run of followers) run(window)
    return window
  }

  const runtime: Runtime = {
    platform: given.platform ?? process.platform,
    version: given.version ?? '1.0.0',
    locale: given.locale ?? 'en-US',
    components: [{ name: 'Node', version: process.versions.node }],
    folders,
    program: given.program ?? process.execPath,
    identify() {},
    keepPagesAwake() {},
    claim: async (onSecond) => {
      const release = await claimName(folder, onSecond)
      if (release) quits.push(release)
      return !!release
    },
    whenReady: async () => {},
    checkSpelling(language) {
      seen.spelling = language ?? 'any'
    },
    onEveryWindow: (run) => void followers.push(run),
    openWindow,
    removeAppMenu() {},
    bridgeOnly(test) {
      mayBridge = test
    },
    answer: (channel, run) => void answers.set(channel, run),
    addTray() {
      const tray = { tip: '', items: [] as readonly MenuItem[], doubleClick() {} }
      seen.tray = tray
      return {
        setTip(words) {
          if (words !== tray.tip) tell(words)
          tray.tip = words
        },
        setMenu(items) {
          tray.items = items
        },
        onDoubleClick(run) {
          tray.doubleClick = run
        },
        remove() {
          seen.tray = undefined
        },
      }
    },
    addShortcut: (keys, run) => void shortcuts.set(keys, run),
    dropShortcuts: () => shortcuts.clear(),
    notify({ title, body }, click = () => {}) {
      seen.notices.push({ title, body, click })
      tell(`${title}: ${body}`)
    },
    showError(title, text) {
      seen.errors.push({ title, text })
      tell(`${title}: ${text}`)
    },
    async ask(title, text) {
      seen.questions.push(`${title}: ${text}`)
      return seen.agrees
    },
    blockBrowser(test) {
      isBlocked = test
    },
    openBrowser(url) {
      if (!isBlocked(url)) seen.browsed.push(url)
    },
    async openFile(path) {
      seen.opened.push(path)
      return ''
    },
    revealFile: (path) => void seen.revealed.push(path),
    copyText(text) {
      seen.copied = text
    },
    opensAtLogin: () => atLogin,
    setOpensAtLogin(on) {
      atLogin = on
    },
    onDownload(run) {
      downloads = [...downloads, run]
    },
    captureSources: async () => [],
    workArea: () => ({ x: 0, y: 0, width: 1920, height: 1040 }),
    onAllClosed: (run) => void allClosed.push(run),
    onQuit: (run) => void quits.push(run),
    quit() {
      if (seen.hasQuit) return
      seen.hasQuit = true
      for (const run of quits) run()
      for (const window of seen.windows) window.close()
    },
    run: given.run ?? runProgram,
    start: given.start ?? startProgram,
    startServer,
  }

  return {
    runtime,
    seen,
    shortcuts,
    /** A page asks over the bridge. */
    async ask(window: HeadlessWindow, channel: string, ...values: unknown[]) {
      const answer = answers.get(channel)
      if (!answer || !window.options.bridged || !mayBridge(window.address)) throw new Error('no bridge here')
      return answer({ window, address: window.address }, ...values)
    },
    mayBridge: (address: string) => mayBridge(address),
    download: (download: Download) => {
      for (const run of downloads) run(download)
    },
  }
}

export const ownFolder = () => join(tmpdir(), 'brimlake-desktop')
