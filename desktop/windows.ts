/** The splash, the main window, and windows for other addresses. */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { POPUP } from './guard.ts'
import type { EditAction, ShellWindow, WindowOptions } from './runtime/runtime.ts'
import { quietly, type Shell, updLog } from './shell.ts'

export function appIcon({ settings }: Shell) {
  const icon = join(settings.appRoot, 'desktop', 'icon.ico')
  return existsSync(icon) ? icon : undefined
}

/** Opens a window with the application's icon. It shows itself at its first paint. */
export function openWindow(shell: Shell, options: WindowOptions) {
  const icon = appIcon(shell)
  return shell.runtime.openWindow({ ...options, ...(icon && { icon }) })
}

/** A page that can't be loaded stays as the runtime shows it. */
export const load = (window: ShellWindow, address: string) => void window.load(address).catch(() => {})

export function createSplash({ runtime, settings, windows }: Shell) {
  const splash = runtime.openWindow({
    ...{ width: 380, height: 300, fixedSize: true, frameless: true, transparent: true, background: '#00000000' },
    ...{ onTop: 'windows', centred: true },
  })
  windows.splash = splash
  splash.on('closed', () => {
    delete windows.splash
  })
  load(splash, pathToFileURL(join(settings.appRoot, 'desktop', 'splash.html')).href)
}

export const closeSplash = ({ windows }: Shell) => quietly(() => windows.splash?.close())

const EDITS: readonly (readonly EditAction[])[] = [['undo', 'redo'], ['cut', 'copy', 'paste'], ['selectAll']]

/** What the field allows, in groups with lines between them. */
export function editMenu(allowed: readonly EditAction[]) {
  const groups = EDITS.map((group) => group.filter((action) => allowed.includes(action))).filter(({ length }) => length)
  return groups.flatMap((group, at) => (at ? (['separator', ...group] as const) : group))
}

const STEP = 0.5
const FURTHEST = 3

/** The level that a key leads to; undefined when it isn't about size. */
function zoomFor(key: string, level: number) {
  if (key === '0') return 0
  if (key === '=' || key === '+') return Math.min(FURTHEST, level + STEP)
  if (key === '-') return Math.max(-FURTHEST, level - STEP)
  return undefined
}

export function createMain(shell: Shell) {
  const { runtime, settings, windows } = shell
  const main = openWindow(shell, {
    ...{ title: 'Brimlake', width: 1320, height: 860, minWidth: 900, minHeight: 600 },
    ...{ background: '#08090f', bridged: true },
  })
  windows.main = main
  runtime.removeAppMenu()

  main.on('editing', (allowed) => {
    const items = editMenu(allowed)
    if (items.length) main.showEditMenu(items)
  })
  // The world and the call go on in the tray.
  main.on('closing', () => {
    if (!shell.isQuitting) main.hide()
    return shell.isQuitting
  })
  main.on('closed', () => {
    delete windows.main
  })
  let zoom = 0
  main.on('controlKey', (key) => {
    const next = zoomFor(key, zoom)
    if (next === undefined) return false
    zoom = next
    main.setZoom(zoom)
    return true
  })
  main.on('ready', () => closeSplash(shell))
  load(main, settings.appUrl)
}

/** An address in a window of its own, whose page has no way to the computer. */
export async function openAppWindow(shell: Shell, url: string): Promise<true> {
  if (!/^https?:\/\/.{4,}/i.test(url)) throw new Error('http(s) URLs only')
  if (!URL.canParse(url)) throw new Error('bad URL')
  const { hostname } = new URL(url)
  updLog(shell, `open-appwindow ${hostname}`)
  const window = openWindow(shell, { ...POPUP })
  try {
    await window.load(url)
  } catch {
    window.close()
    throw new Error(`could not open ${hostname}`)
  }
  return true
}
