/** How worlds are doing: a short question to each, remembered for a moment. */
import { announce } from './announce.ts'
import { S } from './state.ts'
import { bare, bmOracleList, bmOracleOnly, isWeb, ownOrigin } from './worlds.ts'

declare const DEFAULT_SERVERS: readonly string[]

declare module './announce.ts' {
  interface PageEvents {
    /** A world told which build of the page it has. */
    buildSeen: { world: string; build: string }
  }
}

/** What a world says of itself. */
interface Health {
  users?: number
  online?: number
  cap?: number
  loadPct?: number
  version?: string
  clientBuild?: string
}

export interface WorldProbe {
  url: string
  at: number
  ok: boolean
  users?: number | '?'
  online?: number | null
  cap?: number | null
  loadPct?: number | null
  version?: string
  ms?: number
}

const FRESH = 15_000
const PATIENCE = 3_500
const cache = new Map<string, WorldProbe>()

/** Asks a world how it is; throws when it does not answer in time, or not well. */
export async function askHealth(url: string) {
  const began = performance.now()
  const response = await fetch(`${url}/api/health`, { signal: AbortSignal.timeout(PATIENCE), cache: 'no-store' })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const health: Promise<Health> = response.json()
  const tell = ({ clientBuild }: Health) => clientBuild && announce('buildSeen', { world: url, build: clientBuild })
  health.then(tell, () => {})
  return { ms: Math.round(performance.now() - began), health }
}

export async function probeServer(address: string): Promise<WorldProbe> {
  const url = bare(address)
  const known = cache.get(url)
  if (known && Date.now() - known.at < FRESH) return known
  const at = Date.now()
  let probe: WorldProbe = { url, at, ok: false }
  try {
    const { ms, health } = await askHealth(url)
    const { users = '?', online = null, cap = null, loadPct, version = '' } = await health
    probe = { url, at, ok: true, users, online, cap, loadPct: loadPct ?? null, version, ms }
  } catch {}
  cache.set(url, probe)
  return probe
}

/** The servers to fall back to, in order. */
export function serverPool() {
  if (bmOracleOnly()) return bmOracleList().slice(0, 10)
  const all = [...S.instances, ...S.worldServers, ...DEFAULT_SERVERS, ownOrigin()].map(bare)
  return [...new Set(all.filter(isWeb))].slice(0, 10)
}

/** The worlds that are offered before log-in. */
export const offeredWorlds = () => DEFAULT_SERVERS.map(bare).filter((url) => serverPool().includes(url))
