/** What the main page tells the tray and the taskbar: what waits, the microphone, and who calls. */
import type { Notice } from '../common/bridge.ts'
import { push, quietly, type Shell, showMain } from './shell.ts'
import { refreshTray } from './tray.ts'

const BADGE = '#ED4245'

/** A red circle with the count, drawn so that any count fits. */
function badgeFor(count: number) {
  const words = count > 99 ? '99+' : String(count)
  const size = words.length > 2 ? 42 : 62
  return `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128"><circle cx="64" cy="64" r="58" fill="${BADGE}"/><text x="64" y="90" text-anchor="middle" font-family="Segoe UI, sans-serif" font-weight="bold" font-size="${size}" fill="#fff">${words}</text></svg>`
}

export function paintBadge({ alertUnread, windows }: Shell) {
  quietly(() => {
    if (alertUnread) windows.main?.setBadge(badgeFor(alertUnread), `${alertUnread} unread`)
    else windows.main?.setBadge(null)
  })
}

function notify(shell: Shell, { title, body }: Partial<Record<keyof Notice, unknown>>) {
  const { runtime, windows } = shell
  const notice = { title: String(title || 'Brimlake').slice(0, 120), body: String(body ?? '').slice(0, 300) }
  quietly(() => runtime.notify(notice, () => showMain(shell)))
  quietly(() => {
    if (windows.main && !windows.main.isFocused) windows.main.flash(true)
  })
}

function showCallButtons({ windows }: Shell, isIn: boolean) {
  const button = (words: string, which: string) => ({ words, run: () => push(windows.main, 'thumb-voice', which) })
  const buttons = [button('Mute / unmute mic', 'mute'), button('Leave call', 'leave')]
  quietly(() => windows.main?.setThumbButtons(isIn ? buttons : []))
}

const isObject = (about: unknown): about is object => typeof about === 'object' && about !== null

export function workAlerts(shell: Shell, action: unknown, about?: unknown): { ok: true } {
  if (action === 'notify' && isObject(about)) notify(shell, about)
  else if (action === 'unread') {
    const count = Math.floor(Number(about))
    shell.alertUnread = Number.isFinite(count) ? Math.max(0, count) : 0
    refreshTray(shell)
    paintBadge(shell)
  } else if (action === 'read') quietly(() => shell.windows.main?.flash(false))
  else if (action === 'mic' && isObject(about)) {
    const { muted, inCall }: { muted?: unknown; inCall?: unknown } = about
    shell.micState = { muted: !!muted, inCall: !!inCall }
    refreshTray(shell)
  } else if (action === 'vboost') {
    shell.videoBoost = !!about
    refreshTray(shell)
  } else if (action === 'incall') showCallButtons(shell, !!about)
  else throw new Error('unknown alerts action')
  return { ok: true }
}
