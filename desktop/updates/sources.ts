/** Where updates come from: the default worlds and nobody else. */
import { type Shell, updLog, wordsOf } from '../shell.ts'

export interface FileHash {
  path: string
  sha256: string
}

/** What a world tells of its page's files, and of the application's own. */
export interface VersionIndex {
  version: string
  clientBuild: string
  files?: readonly FileHash[]
  shell: readonly FileHash[]
}

const PATIENCE = 8_000
const LOOPBACK = /^(https?:\/\/)?(localhost|127\.|0\.0\.0\.0|\[::1\])/i

export const bare = (url: string) => url.replace(/\/$/, '')

/** Those of the given addresses that updates may come from, in their order. */
export function updateBases(shell: Shell, sources: unknown) {
  const { updateWorlds } = shell.settings
  const given = (Array.isArray(sources) ? sources : [sources]).map((source) => bare(String(source ?? '')))
  for (const stranger of given) {
    if (!updateWorlds.includes(stranger) && LOOPBACK.test(stranger))
      updLog(shell, `update source REFUSED (loopback): ${stranger}`)
  }
  return updateWorlds.filter((world) => given.includes(world))
}

/** Says what went wrong as the world tells it. */
export async function refused(answer: Response) {
  const told: unknown = await answer.json().catch(() => undefined)
  const { error }: { error?: unknown } = Object(told)
  return new Error(error ? String(error) : `HTTP ${answer.status}`)
}

export async function getJson(url: string, patience = PATIENCE): Promise<object> {
  const answer = await fetch(url, { signal: AbortSignal.timeout(patience) })
  if (!answer.ok) throw await refused(answer)
  return Object(await answer.json().catch(() => ({})))
}

const hashesIn = (list: unknown): FileHash[] | undefined => {
  if (!Array.isArray(list)) return undefined
  return list.flatMap((entry: unknown) => {
    const { path, sha256 }: { path?: unknown; sha256?: unknown } = Object(entry)
    return typeof path === 'string' ? [{ path, sha256: String(sha256 ?? '') }] : []
  })
}

export async function updateVersionOf(base: string, patience = PATIENCE): Promise<VersionIndex> {
  const told: Partial<Record<keyof VersionIndex, unknown>> = await getJson(`${base}/api/client/version`, patience)
  const files = hashesIn(told.files)
  return {
    version: String(told.version ?? '?'),
    clientBuild: String(told.clientBuild ?? ''),
    ...(files && { files }),
    shell: hashesIn(told.shell) ?? [],
  }
}

/** The first world in their order that tells its files. */
export async function pickFirstWorld(bases: readonly string[]) {
  const failures: string[] = []
  for (const base of bases) {
    try {
      const { files, ...index } = await updateVersionOf(base)
      if (files) return { base, v: { ...index, files } }
      failures.push(`${base}: bad version index`)
    } catch (error) {
      failures.push(`${base}: ${wordsOf(error)}`)
    }
  }
  throw new Error(`no world answered (${failures.join('; ').slice(0, 200)})`)
}
