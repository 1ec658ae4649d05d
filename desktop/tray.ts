/** The tray: whether the world runs, whether a call is on, what waits, and the ways back to the windows. */
import type { ServerStatus } from '../common/bridge.ts'
import type { Status } from '../common/records/user.ts'
import { copyBuildInfo } from './build-info.ts'
import { reloadMain, restartServer, serverStatus, startServer, stopServer } from './local-server.ts'
import type { MenuItem } from './runtime/runtime.ts'
import { push, quietly, type Shell, showMain, wordsOf } from './shell.ts'
import { checkInstallerUpdate } from './updates/installer.ts'
import { closeWidget, openWidget } from './widget.ts'
import { appIcon } from './windows.ts'

/**
 * In milliseconds. The timer catches changes that nobody reports to the tray, such as a world that
 * was started or ended from outside.
 */
const REFRESH = 15_000
const STATUSES: readonly Status[] = ['online', 'idle', 'dnd', 'invisible']
const LINE: MenuItem = { kind: 'separator' }

function versionPart({ version, build }: ServerStatus) {
  if (!version) return ''
  return ` (v${version}${build ? ` · build ${build.split('.').at(-1)}` : ''})`
}

/**
 * While the server is stopped, the call is mentioned without saying whether the microphone is
 * muted.
 */
function callPart({ micState: { inCall, muted } }: Shell, running: boolean) {
  if (!inCall) return ''
  if (!running) return ' · 🎙️ in call'
  return muted ? ' · 🔇 muted in call' : ' · 🎙️ live in call'
}

function tipFor(shell: Shell, status: ServerStatus) {
  const { running } = status
  const unread = shell.alertUnread ? ` · 📬 ${shell.alertUnread} unread` : ''
  const server = running ? `server running${versionPart(status)}` : 'server stopped'
  return `Brimlake — ${server}${callPart(shell, running)}${unread}`
}

/** Does it, tells when it failed, and has page and tray show how things are. */
async function control(shell: Shell, what: string, work: () => Promise<unknown>) {
  try {
    await work()
  } catch (error) {
    shell.runtime.showError('Brimlake', `${what} failed:\n${wordsOf(error)}`)
  }
  // Reached after a failure as well, since the error ends in the message above. A launch that
  // failed halfway is therefore shown as it really stands.
  reloadMain(shell)
  return refreshTray(shell)
}

const action = (words: string, run: () => unknown): MenuItem => ({ kind: 'action', words, run })

function serverItems(shell: Shell, status: ServerStatus): MenuItem[] {
  const { running, managed } = status
  if (!running)
    return [
      { kind: 'label', words: 'Server: Stopped' },
      action('Launch Server', () => control(shell, 'Launch', () => startServer(shell))),
    ]
  // Stopping doesn't go through `control`: the page is not reloaded, and only the tray is drawn
  // again.
  const stop = () => {
    stopServer(shell)
    return refreshTray(shell)
  }
  // A world that the application didn't start can be restarted from here, but it gets no Stop item
  // and is marked as external.
  return [
    { kind: 'label', words: `Server: Running${versionPart(status)}${managed ? '' : ' (external)'}` },
    action('Restart Server', () => control(shell, 'Restart', () => restartServer(shell))),
    ...(managed ? [action('Stop Server', stop)] : []),
  ]
}

function statusItem(shell: Shell, status: Status): MenuItem {
  return {
    kind: 'radio',
    words: status.charAt(0).toUpperCase() + status.slice(1),
    checked: status === shell.trayStatus,
    // The choice is kept in the shell first, so it holds even when there is no main window and
    // `push` does nothing. Drawing the menu again moves the radio mark.
    run() {
      shell.trayStatus = status
      push(shell.windows.main, 'brimlake-ui', 'set-status', status)
      return refreshTray(shell)
    },
  }
}

/**
 * Words and check marks are fixed when the menu is built and last until the next refresh.
 * `windows` is the shell's own object, so its members are looked up at the click and a window
 * opened since then is found.
 */
function trayMenu(shell: Shell, status: ServerStatus): MenuItem[] {
  const { alertUnread, runtime, windows } = shell
  const openSettings = () => {
    showMain(shell)
    push(windows.main, 'brimlake-ui', 'open-settings')
  }
  const unread = `📬 ${alertUnread} unread — open Brimlake to catch up`
  return [
    {
      kind: 'check',
      words: '🎬 Video boost (fast 360p)',
      checked: shell.videoBoost,
      // Only tells the page. The mark follows `shell.videoBoost`, which this item leaves alone.
      run: () => push(windows.main, 'video-boost'),
    },
    LINE,
    action('Show Brimlake', () => showMain(shell)),
    action('Open settings', openSettings),
    { kind: 'menu', words: 'Status', items: STATUSES.map((own) => statusItem(shell, own)) },
    action('Check for updates', () => checkInstallerUpdate(shell, true)),
    action('Copy build info', () => copyBuildInfo(shell)),
    LINE,
    action('🎮 Game chat overlay', () => (windows.widget?.isOpen ? closeWidget(shell) : openWidget(shell))),
    LINE,
    ...serverItems(shell, status),
    LINE,
    ...(alertUnread ? [{ kind: 'label', words: unread } as const] : []),
    {
      kind: 'check',
      words: 'Start with Windows',
      checked: runtime.opensAtLogin(),
      // The value isn't stored in the shell: the next menu asks the runtime again, so a setting
      // that was refused shows unchecked again.
      run: (on) => quietly(() => runtime.setOpensAtLogin(on)),
    },
    action('Quit Brimlake', () => runtime.quit()),
  ]
}

/** Draws the whole tray anew from how things are by now. */
export async function refreshTray(shell: Shell) {
  // Other parts may call this at any time, also before `setupTray` has run.
  if (!shell.tray) return
  const status = await serverStatus(shell)
  // The tray is looked up anew after the wait, because it may have gone in the meantime. A desktop
  // that refuses a tip or a menu doesn't make the refresh fail.
  quietly(() => {
    shell.tray?.setTip(tipFor(shell, status))
    shell.tray?.setMenu(trayMenu(shell, status))
  })
}

export function setupTray(shell: Shell) {
  const tray = shell.runtime.addTray(appIcon(shell))
  // Must come before the first `refreshTray`, which does nothing while the shell has no tray.
  shell.tray = tray
  // Stands until the first answer about the server has come.
  tray.setTip('Brimlake')
  tray.onDoubleClick(() => showMain(shell))
  refreshTray(shell)
  const timer = setInterval(() => refreshTray(shell), REFRESH)
  // Without this, the timer would go on asking for the server's status while the application
  // closes.
  shell.runtime.onQuit(() => clearInterval(timer))
}
