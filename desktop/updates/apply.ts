/** Brings the page's files up to date: fetched from a default world, checked one by one, the old ones kept aside. */
import { copyFile, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Updated } from '../../common/bridge.ts'
import { clientUpdateOk, cmpBuild } from '../../common/client-files.ts'
import { type Shell, updLog, wordsOf } from '../shell.ts'
import { sourcesIn } from './check.ts'
import { placeOf, sha256 } from './files.ts'
import { isVersion, type PackedFile, readPack } from './pack.ts'
import { download, report, rest, showInTaskbar } from './progress.ts'
import { updateVersionOf } from './sources.ts'

const MOST_PATHS = 400
/**
 * These caps are in bytes: 24 MiB is 25,165,824. `MOST_BYTES` limits the download of the pack and,
 * once more, the sum of the files taken from it.
 */
const BIGGEST = 24 * 2 ** 20
const MOST_BYTES = 200 * 2 ** 20
const KEPT = 5

/** Why a file is not taken, if it isn't. */
function refusalOf(shell: Shell, { path, bytes, sha256: told }: PackedFile) {
  // The checks run in this order and the first that fails gives the reason, so the hash is worked
  // out only for files that passed the others.
  if (!bytes.length) return 'empty file — refused'
  if (!clientUpdateOk(path)) return 'outside update allowlist — refused'
  if (bytes.length > BIGGEST) return 'over 24MB single-file cap — refused'
  if (!placeOf(shell, path)) return 'outside app root — refused'
  // `sha256` gives lower-case hex, so the hash from the pack is brought to the same form.
  return sha256(bytes) === told.toLowerCase() ? '' : 'hash mismatch — refused'
}

const backupsOf = ({ runtime }: Shell) => join(runtime.folders.userData, 'backups')

/** Fails when what lies there afterwards isn't what was sent. */
async function replace(shell: Shell, { path, bytes }: PackedFile, backup: string) {
  // `refusalOf` has already turned away paths without a place, so the fallback is there for the
  // type.
  const place = placeOf(shell, path) ?? ''
  // A file that can't be read counts as new, and no backup is made of it.
  const old = await readFile(place).catch(() => undefined)
  if (old) {
    await mkdir(backup, { recursive: true })
    // Folders become part of the name, so the backup stays flat: `public/assets/a.js` is kept as
    // `public_assets_a.js`.
    await copyFile(place, join(backup, path.replace(/[\\/]/g, '_')))
  }
  await mkdir(dirname(place), { recursive: true })
  await writeFile(place, bytes)
  // The error is caught in `writeFiles`, which notes it under the file's path and goes on with the
  // next file.
  if (!bytes.equals(await readFile(place))) throw new Error('read-back mismatch')
  // The world would go on serving the old file's compressed copy.
  await rm(`${place}.br`, { force: true })
}

/** Pages ask for their parts by name, so what others point to comes first and the entry page last. */
const byNeed = (a: PackedFile, b: PackedFile) =>
  Number(a.path.endsWith('.html')) - Number(b.path.endsWith('.html')) ||
  Number(/\/(chunks|assets)\//.test(b.path)) - Number(/\/(chunks|assets)\//.test(a.path))

async function writeFiles(shell: Shell, files: readonly PackedFile[]) {
  // Colons can't stand in Windows file names. The stamp has a fixed width, so sorting by name is
  // sorting by age, which `pruneBackups` relies on. The folder itself appears only when a first
  // old file is copied.
  const backup = join(backupsOf(shell), `client-${new Date().toISOString().replace(/[:.]/g, '-')}`)
  const errors: string[] = []
  let written = 0
  let taken = 0
  report(shell, { phase: 'applying', done: 0, total: files.length })
  // `public/index.html`, `public/a.css`, `public/assets/b.js` are written as `b.js`, `a.css`,
  // `index.html`. Files of equal rank keep the order of the pack.
  for (const file of files.toSorted(byNeed)) {
    const refusal = refusalOf(shell, file)
    if (refusal) {
      errors.push(`${file.path}: ${refusal}`)
      continue
    }
    taken += file.bytes.length
    // The file that crosses the cap is not written and ends the loop. Those written before it stay
    // in place, and the run counts as partial.
    if (taken > MOST_BYTES) {
      errors.push('total cap 200MB exceeded — update in parts')
      break
    }
    try {
      await replace(shell, file, backup)
      // Counts only files that were written, so it stays below the total when some are refused.
      report(shell, { phase: 'applying', done: ++written, total: files.length })
    } catch (error) {
      errors.push(`${file.path}: ${wordsOf(error)}`)
    }
  }
  return { written, errors }
}

/** The newest stay. */
async function pruneBackups(shell: Shell) {
  const folder = backupsOf(shell)
  // Oldest first. No backup folder yet means an empty list.
  const names = (await readdir(folder).catch(() => [])).filter((name) => name.startsWith('client-')).sort()
  // With seven backups the first two go; with five or fewer the slice is empty.
  for (const name of names.slice(0, -KEPT)) {
    // One that can't be removed is left for a later run and doesn't spoil the update, which is
    // complete by now.
    const isGone = await rm(join(folder, name), { recursive: true }).then(
      () => true,
      () => false,
    )
    if (isGone) updLog(shell, `backup pruned ${name}`)
  }
}

async function applyFrom(shell: Shell, base: string, query: string): Promise<Updated> {
  // A small request first: a world without a proper version is dropped before its whole pack is
  // fetched.
  if (!isVersion((await updateVersionOf(base)).version)) throw new Error('bad update manifest')
  report(shell, { phase: 'downloading', done: 0, total: 1, from: base })
  showInTaskbar(shell, 0)
  const pack = await download(shell, base, `${base}/api/client/pack${query}`, 0, MOST_BYTES)
  if (!pack.length) throw new Error('empty update pack')
  report(shell, { phase: 'verifying', done: 0, total: 1 })
  const { version, files } = readPack(pack)
  const own = shell.runtime.version
  // An equal version passes, so files that differ can be repaired without a new release.
  if (cmpBuild(version, own) < 0)
    throw new Error(`refusing downgrade: server has v${version}, app is v${own} - update the world first`)
  const { written, errors } = await writeFiles(shell, files)
  showInTaskbar(shell, null)
  // The page's progress must not stay at `applying` when one of the two errors below ends this
  // try.
  if (!written || errors.length) report(shell, { phase: 'idle', done: 0, total: 0 })
  if (!written) throw new Error(`nothing applied${errors.length ? ` (${errors.join('; ')})` : ''}`)
  if (errors.length)
    throw new Error(`partial update — applied ${written}, failed: ${errors.join('; ')}. Restart to retry.`)
  report(shell, { phase: 'done', done: written, total: files.length })
  updLog(shell, `apply ok v${version} pack files=${written} from=${base}`)
  // Only a complete update gets here, so failed or partial tries remove no older backup.
  await pruneBackups(shell)
  return { ok: true, version, files: written, source: base }
}

/** The last of the four is the least busy. */
function inTurn({ settings }: Shell, bases: readonly string[]) {
  // Undefined with fewer than four worlds; then no base matches and the order stays. Worlds a, b,
  // c, d are tried as d, a, b, c.
  const fourth = settings.updateWorlds[3]
  return bases.toSorted((a, b) => Number(b === fourth) - Number(a === fourth))
}

/** Takes the first world whose files can all be had. `only` names the ones that differ. */
export async function applyClient(shell: Shell, sources: unknown, only?: unknown) {
  const bases = inTurn(shell, sourcesIn(shell, sources))
  updLog(shell, `apply invoked, order=${bases.join(',')}`)
  // Anything but a list counts as none given, and entries that aren't allowed paths are dropped.
  // If nothing is left, the request carries no filter.
  const given: unknown[] = Array.isArray(only) ? only : []
  const paths = given.filter((path): path is string => typeof path === 'string' && clientUpdateOk(path))
  const query = paths.length ? `?only=${encodeURIComponent(paths.slice(0, MOST_PATHS).join(','))}` : ''
  let last = ''
  for (const base of bases) {
    try {
      return await applyFrom(shell, base, query)
    } catch (error) {
      // A partial update also lands here and leads to the next world. Only the last world's reason
      // is told in the end.
      last = `${base}: ${wordsOf(error)}`
    }
  }
  rest(shell)
  throw new Error(`update failed on every world (${last.slice(0, 200)}) — try Use Installer`)
}
