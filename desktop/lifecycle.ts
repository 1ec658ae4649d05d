/** The application from its start to its end: what it sets up, in which order, and what it leaves behind. */
import { existsSync } from 'node:fs'
import { basename, join, parse } from 'node:path'
import { answerPages } from './channels.ts'
import { publishWorldServers } from './discovery.ts'
import { startGameWatch } from './games.ts'
import { guardWin, isBlocked } from './guard.ts'
import { ensureServer, stopServer } from './local-server.ts'
import type { Download, Runtime } from './runtime/runtime.ts'
import { openShell, push, quietly, type Shell, type ShellSettings, showMain, wordsOf } from './shell.ts'
import { setupTray } from './tray.ts'
import { checkInstallerUpdate } from './updates/installer.ts'
import { setWidgetLock } from './widget.ts'
import { closeSplash, createMain, createSplash } from './windows.ts'

const FIRST_CHECK = 60_000
const CHECK_EVERY = 6 * 3_600_000

/** They work while other programs have the focus. */
function addShortcuts(shell: Shell) {
  const { runtime, windows } = shell
  const tell = (channel: 'thumb-voice' | 'media-key', what: string) => () => push(windows.main, channel, what)
  const toggleLock = () => {
    if (windows.widget?.isOpen) setWidgetLock(shell, !shell.widgetLocked)
  }
  const keys: readonly (readonly [keys: string, run: () => void])[] = [
    ['CommandOrControl+Shift+F', toggleLock],
    ['CommandOrControl+Alt+M', tell('thumb-voice', 'mute')],
    ['CommandOrControl+Alt+D', tell('thumb-voice', 'deafen')],
    ['MediaPlayPause', tell('media-key', 'playpause')],
    ['MediaNextTrack', tell('media-key', 'next')],
    ['MediaPreviousTrack', tell('media-key', 'prev')],
  ]
  for (const [accelerator, run] of keys) quietly(() => runtime.addShortcut(accelerator, run))
}

/** A name of its own beside a file that is there already. */
export function freePlace(folder: string, suggested: string) {
  // A page suggests the name: it names a file, never a way to another folder.
  const named = basename(suggested.replaceAll('\\', '/'))
  const { name, ext } = parse(/^\.*$/.test(named) ? 'download' : named)
  let place = join(folder, name + ext)
  for (let n = 1; existsSync(place); n++) place = join(folder, `${name} (${n})${ext}`)
  return place
}

function takeDownload({ runtime }: Shell, download: Download) {
  const place = freePlace(runtime.folders.downloads, download.name)
  download.saveAs(place)
  download.onEnd((state) => {
    if (state === 'completed') quietly(() => runtime.revealFile(place))
    else runtime.showError('Brimlake download', `Download ${state}: ${basename(place)}`)
  })
}

function scheduleChecks(shell: Shell) {
  const check = () => checkInstallerUpdate(shell)
  const [first, next] = [setTimeout(check, FIRST_CHECK), setInterval(check, CHECK_EVERY)]
  shell.runtime.onQuit(() => {
    clearTimeout(first)
    clearInterval(next)
  })
}

function openAtLogin({ runtime, settings }: Shell) {
  if (settings.autostart && !runtime.opensAtLogin()) runtime.setOpensAtLogin(true)
}

/** Whether the application is up; otherwise it said why not, and quits. */
async function ready(shell: Shell) {
  const { runtime } = shell
  quietly(() => openAtLogin(shell))
  quietly(() => runtime.checkSpelling(runtime.platform === 'win32' ? 'en-US' : undefined))
  createSplash(shell)
  try {
    await ensureServer(shell)
  } catch (error) {
    if (shell.isQuitting) return false
    closeSplash(shell)
    runtime.showError('Brimlake', `Could not start the Brimlake server:\n${wordsOf(error)}`)
    runtime.quit()
    return false
  }
  // It may have been told to quit while it waited.
  if (shell.isQuitting) return false
  setupTray(shell)
  scheduleChecks(shell)
  addShortcuts(shell)
  runtime.onDownload((download) => takeDownload(shell, download))
  createMain(shell)
  publishWorldServers(shell)
  return true
}

function leave(shell: Shell) {
  shell.isQuitting = true
  quietly(() => shell.runtime.dropShortcuts())
  stopServer(shell)
  quietly(() => shell.tray?.remove())
  delete shell.tray
}

/** Answers the running application, or undefined when another one runs already or no world could be had. */
export async function startDesktop(settings: ShellSettings, runtime: Runtime) {
  const shell = openShell(settings, runtime)
  runtime.blockBrowser((url) => isBlocked(shell, url))
  runtime.identify('Brimlake', 'app.brimlake.desktop')
  runtime.keepPagesAwake()
  if (!(await runtime.claim(() => showMain(shell)))) {
    runtime.quit()
    return undefined
  }
  runtime.onEveryWindow((window) => guardWin(shell, window))
  answerPages(shell)
  startGameWatch(shell)
  runtime.onAllClosed(() => runtime.quit())
  runtime.onQuit(() => leave(shell))
  await runtime.whenReady()
  return (await ready(shell)) ? shell : undefined
}
