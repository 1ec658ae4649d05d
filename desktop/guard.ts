/** Keeps pages of this computer's world in the application's windows, and everything else out of them. */
import type { ShellWindow, WindowOptions } from './runtime/runtime.ts'
import { quietly, type Shell, updLog } from './shell.ts'

const parsed = (url: string) => (URL.canParse(url) ? new URL(url) : undefined)

/** The last one is how 127.0.0.1 is written for the newer protocol. */
const LOOPBACK = new Set(['localhost', '127.0.0.1', '::1', '::ffff:7f00:1'])

const isLoopback = ({ hostname }: URL) => LOOPBACK.has(hostname.toLowerCase().replace(/^\[|\]$/g, ''))

/** An address that the system's browser never gets to see. */
export function neverExternal(url: string) {
  const own = parsed(url)
  return !!own && isLoopback(own)
}

/** The port may be another one: it differs between installations. */
export function inAppUrl({ settings }: Pick<Shell, 'settings'>, url: string) {
  const [own, app] = [parsed(url), new URL(settings.appUrl)]
  if (!own) return false
  return own.origin === app.origin || (isLoopback(own) && isLoopback(app) && own.protocol === app.protocol)
}

/** Pages that may use the computer: those of this very world, not of whatever else listens here. */
export function mayBridge({ settings }: Pick<Shell, 'settings'>, url: string) {
  const [own, app] = [parsed(url), new URL(settings.appUrl)]
  if (!own || !/^https?:$/.test(own.protocol)) return false
  return own.origin === app.origin || (isLoopback(own) && own.protocol === app.protocol && own.port === app.port)
}

const SHOWN = 160

/** True when the system's browser must not open it. */
export function isBlocked(shell: Shell, url: string) {
  if (!neverExternal(url)) return false
  updLog(shell, `BROWSER-BLOCKED loopback (system browser denied): ${url.slice(0, SHOWN)}`)
  return true
}

/** What the system opens at a page's wish: pages and letters, never a program or a file. */
const OPENABLE = /^(https?|mailto|tel):/i

/** The one way to the system's browser. */
export function safeOpenExternal(shell: Shell, url: string) {
  if (!OPENABLE.test(url)) return updLog(shell, `open-refused ${url.slice(0, SHOWN)}`)
  return quietly(() => shell.runtime.openBrowser(url))
}

export const POPUP: WindowOptions = { width: 1100, height: 800, minWidth: 800, minHeight: 560 }

/** Attached to every window once. */
export function guardWin(shell: Shell, window: ShellWindow) {
  const log = (what: string, url: string) => updLog(shell, `${what} ${url.slice(0, SHOWN)}`)

  const mayGo = (what: string) => (url: string) => {
    if (neverExternal(url) || inAppUrl(shell, url)) return true
    log(what, url)
    safeOpenExternal(shell, url)
    return false
  }

  window.on('popup', (url) => {
    log('popup-decision', url)
    if (neverExternal(url)) log('popup-kept-in-app', url)
    else if (!inAppUrl(shell, url)) {
      log('open-external', url)
      safeOpenExternal(shell, url)
      return undefined
    }
    return POPUP
  })
  window.on('navigate', mayGo('navigate-external'))
  window.on('redirect', mayGo('redirect-external'))
  window.on('ready', () => quietly(() => window.show()))
}
