/** The stream in which a world sends the page's files: a magic line, a manifest behind its length, then their bytes. */
import type { FileHash } from './sources.ts'

export interface PackedFile extends FileHash {
  bytes: Buffer
}

const MAGIC = 'RAVADEZO1'
const LONGEST_MANIFEST = 4 * 2 ** 20
const LF = 10

export const isVersion = (version: unknown): version is string =>
  typeof version === 'string' && /^\d+\.\d+\.\d+$/.test(version)

/** What it carries, before anything of it is written. Faults end it. */
export function readPack(pack: Buffer) {
  const first = pack.indexOf(LF)
  if (pack.subarray(0, Math.max(0, first)).toString('latin1') !== MAGIC)
    throw new Error('bad pack magic — update the app')
  const second = pack.indexOf(LF, first + 1)
  if (second < 0) throw new Error('bad pack header')
  const told = pack.subarray(first + 1, second).toString('latin1')
  const length = /^\d{1,7}$/.test(told) ? Number(told) : 0
  if (length < 1 || length > LONGEST_MANIFEST) throw new Error('bad pack manifest')
  let at = second + 1 + length
  const manifest: { version?: unknown; files?: unknown } = Object(JSON.parse(pack.toString('utf8', second + 1, at)))
  const { version, files } = manifest
  if (!isVersion(version) || !Array.isArray(files) || !files.length) throw new Error('bad update manifest')
  const carried = files.map((entry: unknown): PackedFile => {
    const { path, size, sha256 }: { path?: unknown; size?: unknown; sha256?: unknown } = Object(entry)
    if (typeof path !== 'string' || !Number.isInteger(size) || Number(size) < 0) throw new Error('bad pack entry')
    const bytes = pack.subarray(at, at + Number(size))
    if (bytes.length < Number(size)) throw new Error('pack truncated — retry')
    at += bytes.length
    return { path, sha256: String(sha256 ?? ''), bytes }
  })
  return { version, files: carried }
}
