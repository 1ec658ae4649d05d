/** What the shell needs of the desktop that it runs on: windows, tray, notices, programs. Each runtime has an adapter. */

export interface WindowOptions {
  title?: string
  width: number
  height: number
  minWidth?: number
  minHeight?: number
  /** Without a frame, the page draws everything itself. */
  frameless?: boolean
  transparent?: boolean
  fixedSize?: boolean
  background?: string
  /** Path of a picture. */
  icon?: string
  /** Above other windows, or above games and the taskbar as well. */
  onTop?: 'windows' | 'games'
  centred?: boolean
  /** Not shown in the taskbar. */
  unlisted?: boolean
  /**
   * Its pages get the bridge objects before their own scripts run, apart from them, sandboxed,
   * and only at addresses that the shell's `mayBridge` lets through. In-app popups follow their opener.
   */
  bridged?: boolean
}

/** What can be done with the text under the pointer. */
export type EditAction = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll'

/** Questions are answered by the listener; all listeners of a window are asked. */
export interface WindowEvents {
  /** The page wants another window, which shows that address in the app if this is answered with options. */
  popup(url: string): WindowOptions | undefined
  /** The page itself, or a redirect, leads to another address: whether it may. */
  navigate(url: string): boolean
  redirect(url: string): boolean
  /** The first paint can be seen. */
  ready(): void
  /** The person closes it: whether it goes. */
  closing(): boolean
  closed(): void
  /** A key with Control or Command held: whether the shell took it. */
  controlKey(key: string): boolean
  /** A right click in a field that can be edited. */
  editing(allowed: readonly EditAction[]): void
}

export interface ThumbButton {
  words: string
  run(): void
}

export interface ShellWindow {
  readonly id: number
  readonly options: WindowOptions
  readonly isOpen: boolean
  readonly isFocused: boolean
  /** Where its page is now. */
  readonly address: string
  on<Name extends keyof WindowEvents>(name: Name, run: WindowEvents[Name]): void
  /** Fails when the page can't be loaded. */
  load(address: string): Promise<void>
  reload(): void
  /** Brings it up, also from the taskbar. */
  show(): void
  focus(): void
  hide(): void
  /** Asks its listeners first. */
  close(): void
  /** Tells its page something over a channel of the bridge. */
  push(channel: string, ...values: unknown[]): void
  size(): { width: number; height: number }
  moveTo(left: number, top: number): void
  setOnTop(level: 'windows' | 'games' | null): void
  /** Clicks go to what lies beneath; the page still hears the pointer move. */
  passClicks(on: boolean): void
  setZoom(level: number): void
  flash(on: boolean): void
  /** A picture over its button in the taskbar, as a vector drawing; null takes it away. */
  setBadge(drawing: string | null, words?: string): void
  /** From 0 to 1, without a known end, or none. */
  setProgress(progress: number | 'unknown' | null): void
  setThumbButtons(buttons: readonly ThumbButton[]): void
  /** Opens a native menu that edits the field under the pointer. */
  showEditMenu(items: readonly (EditAction | 'separator')[]): void
}

export type MenuItem =
  | { kind: 'separator' }
  | { kind: 'label'; words: string }
  | { kind: 'action'; words: string; run(): unknown }
  | { kind: 'check' | 'radio'; words: string; checked: boolean; run(checked: boolean): unknown }
  | { kind: 'menu'; words: string; items: readonly MenuItem[] }

export interface Tray {
  setTip(words: string): void
  setMenu(items: readonly MenuItem[]): void
  onDoubleClick(run: () => void): void
  remove(): void
}

export interface Download {
  /** What the page suggests to call it. */
  name: string
  saveAs(path: string): void
  /** `completed`, or how else it ended. */
  onEnd(run: (state: string) => void): void
}

/** A page that asks over the bridge. */
export interface Asker {
  window: ShellWindow
  address: string
}

export interface Child {
  readonly pid: number | undefined
  /** Null while it runs. */
  readonly exitCode: number | null
  readonly killed: boolean
  kill(): void
}

export interface Runtime {
  readonly platform: string
  /** The installed application's version. */
  readonly version: string
  readonly locale: string
  /** The parts that it is made of, for fault reports. */
  readonly components: readonly { name: string; version: string }[]
  readonly folders: { userData: string; downloads: string; temp: string }
  /** The application's own program, to start it again. */
  readonly program: string

  identify(name: string, id: string): void
  /** Pages in hidden windows run on at full speed, and sound needs no click before it plays. */
  keepPagesAwake(): void
  /** False when another instance runs already; that one is told. */
  claim(onSecond: () => void): Promise<boolean>
  whenReady(): Promise<void>
  /** On `windows`, the words are checked in that language alone. */
  checkSpelling(language?: string): void
  onEveryWindow(run: (window: ShellWindow) => void): void
  /** The windows start hidden. */
  openWindow(options: WindowOptions): ShellWindow
  removeAppMenu(): void
  /** Which addresses may see the bridge objects. */
  bridgeOnly(mayBridge: (address: string) => boolean): void
  answer(channel: string, run: (asker: Asker, ...values: unknown[]) => unknown): void
  addTray(icon: string | undefined): Tray
  /** Fails when the accelerator can't be had. */
  addShortcut(keys: string, run: () => void): void
  dropShortcuts(): void
  notify(notice: { title: string; body: string }, onClick?: () => void): void
  showError(title: string, text: string): void
  /** Whether the person agrees. */
  ask(title: string, text: string, yes: string): Promise<boolean>
  /** What goes to the system's browser passes the test first, whoever sends it. */
  blockBrowser(isBlocked: (url: string) => boolean): void
  openBrowser(url: string): void
  /** With the system's program for it; answers what went wrong, or nothing. */
  openFile(path: string): Promise<string>
  revealFile(path: string): void
  copyText(text: string): void
  opensAtLogin(): boolean
  setOpensAtLogin(on: boolean): void
  onDownload(run: (download: Download) => void): void
  captureSources(size: {
    width: number
    height: number
  }): Promise<readonly { id: string; name: string; thumb: string }[]>
  /** The main screen without the taskbar. */
  workArea(): { x: number; y: number; width: number; height: number }
  onAllClosed(run: () => void): void
  onQuit(run: () => void): void
  quit(): void

  /** Runs a program of the system without a window and answers what it wrote. */
  run(program: string, words: readonly string[], patience: number): Promise<string>
  /** Starts a program that outlives the shell; fails when it does not start. */
  start(program: string, words: readonly string[], folder?: string): Promise<void>
  /** Starts a server program of ours as a child, without a window, its words thrown away. */
  startServer(file: string, words: readonly string[], environment: Readonly<Record<string, string | undefined>>): Child
}
