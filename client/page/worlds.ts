/** Which worlds this page may talk to, and which one it starts with. */
import { lsGet, lsSet } from './storage.ts'

declare const DEFAULT_SERVERS: readonly string[]

declare global {
  /** Set by the phone application's own script: it talks to these worlds only. */
  var BM_ORACLE_ONLY: boolean | undefined
  var BM_ORACLE_URLS: readonly string[] | undefined
}

export const bare = (url: string) => url.trim().replace(/\/$/, '')
export const isWeb = (url: string) => /^https?:\/\/\S+$/i.test(url)

/** The page's own server, when it came from one. */
export const ownOrigin = () => (/^https?:$/.test(location.protocol) ? location.origin : '')

export const bmOracleOnly = () => globalThis.BM_ORACLE_ONLY === true
export function bmOracleList() {
  const given = globalThis.BM_ORACLE_URLS
  const urls = Array.isArray(given) && given.length ? given.map(String) : DEFAULT_SERVERS
  return [...new Set(urls.map(bare).filter(Boolean))]
}
export const bmAllowed = (url: string) => bmOracleList().includes(bare(url))

let picked: string | undefined

/** Fresh pages take the default worlds in turn. Without any, they stay on the page's own server. */
export function defaultWorld() {
  if (picked !== undefined) return picked
  const worlds = bmOracleOnly() ? bmOracleList() : DEFAULT_SERVERS
  const turn = Number(lsGet('bm_world_rot')) || 0
  picked = worlds[turn % worlds.length] ?? worlds[0] ?? ''
  if (worlds.length) lsSet('bm_world_rot', String((turn + 1) % worlds.length))
  return picked
}

/** Where the page starts: the saved choice, else a default world. Empty means the page's own server. */
export function resolveServer() {
  const saved = bare(lsGet('bm_server_url') ?? '')
  if (!saved || (bmOracleOnly() && !bmAllowed(saved))) return defaultWorld()
  return saved
}

/** "Server 1" and so on for the default worlds, which are paired: people move between them without logging in anew. */
export function worldName(url: string) {
  const at = DEFAULT_SERVERS.map(bare).indexOf(bare(url))
  return at < 0 ? null : `Server ${at + 1}`
}
export const isBridgedWorld = (url: string) => worldName(url) !== null

function parsed(url: string) {
  try {
    return new URL(url)
  } catch {
    return undefined
  }
}

export const shortHost = (url: string) => parsed(url)?.host ?? url.slice(0, 40)

const isPrivate = (host: string) => /^(localhost|127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.)/.test(host)

/** What a server is called in lists. */
export function serverLabel(url: string) {
  const host = parsed(url)?.hostname
  if (!host) return url.slice(0, 40)
  const name = worldName(url)
  if (name) return `🌍 ${name} · Brimlake`
  if (bmOracleOnly() && bmAllowed(url)) return '🌍 Open World · Brimlake'
  return isPrivate(host) ? '🏠 Private · Brimlake' : `🌐 ${host}`
}
