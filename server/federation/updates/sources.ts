/** The worlds that this one takes updates from: chosen by staff, and nobody else is ever asked. */
import { cmpBuild } from '../../../common/client-files.ts'
import { fetchPublic, isBarred } from '../../core/fetch-public.ts'
import { refuse } from '../../core/http.ts'
import { now } from '../../core/ids.ts'
import { fields, raw, text } from '../../core/read.ts'
import type { World } from '../../core/world.ts'

export interface UpdateSource {
  url: string
  /** What the source knows this world by, and what its bundles are signed with. Never shown. */
  token: string
  addedBy: string
  addedAt: string
}

declare module '../../../common/records/store.ts' {
  interface Store {
    updateSources?: UpdateSource[]
  }
}

export function updateSources({ store }: World): UpdateSource[] {
  if (!Array.isArray(store.updateSources)) store.updateSources = []
  return store.updateSources
}

/** Whether only people on the same machine or network get there. */
export const isNear = (host: string) =>
  /^(localhost|\[.*\]|(127|10)(\.\d+){3}|192\.168(\.\d+){2}|172\.(1[6-9]|2\d|3[01])(\.\d+){2})$|\.(local|lan)$/i.test(
    host,
  )

/** Without encryption, others on the way could read the token. */
function sourceUrl(value: unknown) {
  const url = raw(value).trim().replace(/\/$/, '').slice(0, 200)
  const { protocol, hostname } = URL.canParse(url) ? new URL(url) : { protocol: '', hostname: '' }
  const isFit = /^https:\/\/.{4}/.test(url) ? protocol === 'https:' : protocol === 'http:' && isNear(hostname)
  return isFit ? url : refuse(400, 'source must be https (http only for localhost/LAN)')
}

export function addSource(world: World, userId: string, body: unknown) {
  const given = fields(body)
  const url = sourceUrl(given.url)
  const token = raw(given.token, 1_000)
  const sources = updateSources(world)
  const known = sources.find((source) => source.url === url)
  if (known) known.token = token
  else sources.push({ url, token, addedBy: userId, addedAt: now() })
  world.save()
}

export function dropSource(world: World, url: unknown) {
  world.store.updateSources = updateSources(world).filter((source) => source.url !== url)
  world.save()
}

/** `barred` ones lie in the server's own network, which is closed until its owner opens it. */
export const shownSources = (world: World) =>
  Promise.all(
    updateSources(world).map(async ({ url, addedAt }) => {
      const barred = await isBarred(world, url).catch(() => false)
      return { url, addedAt, ...(barred && { barred }) }
    }),
  )

/** Tries before a release, such as 1.2.3-beta, count as that release. */
const plain = (version: string) => version.replace(/-[^.]*/g, '')
export const cmpVersions = (a: string, b: string) => cmpBuild(plain(a), plain(b))

async function versionAt(world: World, url: string) {
  const answer = await fetchPublic(world, `${url}/api/version`, { ms: 8_000 }).catch(() => undefined)
  const told: unknown = answer?.ok ? await answer.json().catch(() => undefined) : undefined
  return text(fields(told).version, 40) || null
}

/** What the sources run, and whether one of them is ahead. */
export async function pollUpdateSources(world: World) {
  const current = world.settings.version
  const sources: { url: string; version: string | null; ok: boolean }[] = []
  for (const { url } of [...updateSources(world)]) {
    const version = await versionAt(world, url)
    sources.push({ url, version, ok: !!version })
  }
  const seen = sources.flatMap(({ version }) => version ?? [])
  const latest = seen.reduce((best, version) => (cmpVersions(version, best) > 0 ? version : best), seen[0] ?? current)
  return { current, sources, latest, updateAvailable: cmpVersions(latest, current) > 0 }
}
