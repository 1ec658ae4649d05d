/** A new installer replaces the application itself: announced quietly, fetched, checked, and run while the app closes. */
import { createHash } from 'node:crypto'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Installed } from '../../common/bridge.ts'
import { cmpBuild } from '../../common/client-files.ts'
import { quietly, type Shell, updLog, wordsOf } from '../shell.ts'
import { hashOf } from './files.ts'
import { download, report, rest, showInTaskbar } from './progress.ts'
import { type FileHash, getJson, updateBases, updateVersionOf } from './sources.ts'
import { armWatchdog } from './watchdog.ts'

/**
 * As a world's manifest tells it. An empty text or a 0 means that the manifest didn't say.
 */
interface Installer {
  version: string
  sha256: string
  bytes: number
}

/** The application's own program files: only an installer changes them. */
export const SHELL_FILES: readonly string[] = ['desktop/main.js', 'desktop/preload.js']

const MIB = 2 ** 20
/**
 * Larger installers are first tried in parts; smaller ones, and those of unknown size, come over
 * one connection.
 */
const IN_PARTS = 8 * MIB
const PARTS = 4
const REVIVE_AFTER = 150
/**
 * In milliseconds, from the start of the installer until the application quits.
 */
const GOODBYE = 2_500

async function installerOf(base: string): Promise<Installer> {
  const { windows }: { windows?: unknown } = await getJson(`${base}/downloads/manifest.json`)
  // `Object(undefined)` is an empty object, so a manifest without a `windows` entry yields empty
  // values instead of an error. Callers then treat it as no installer.
  const { version, sha256, bytes }: Partial<Record<keyof Installer, unknown>> = Object(windows)
  return { version: String(version ?? ''), sha256: String(sha256 ?? ''), bytes: Number(bytes) || 0 }
}

const notify = ({ runtime }: Shell, title: string, body: string, onClick?: () => void) =>
  quietly(() => runtime.notify({ title, body }, onClick))

async function installAll(shell: Shell) {
  try {
    // Goes through all the update worlds again, not just the one that was announced. An answer
    // that isn't `ok` means there is nothing newer by now, and nothing is said.
    const answer = await doFullupdate(shell, shell.settings.updateWorlds)
    if (answer.ok) updLog(shell, `update-notify installed v${answer.version || '?'}`)
  } catch (error) {
    // This runs from a click on a notice, where nobody waits for the result, so a failure has to
    // be shown here.
    notify(shell, 'Update failed', wordsOf(error).slice(0, 200))
  }
}

/** Speaks only when there is a newer one, or when it was asked for. */
export async function checkInstallerUpdate(shell: Shell, manual = false) {
  for (const base of shell.settings.updateWorlds) {
    // A world that can't be reached looks like one without a version, and the next is asked.
    const { version, bytes } = await installerOf(base).catch(() => ({ version: '', bytes: 0 }))
    if (!version || cmpBuild(version, shell.runtime.version) <= 0) continue
    // 94,371,840 bytes are shown as 90MB; an unknown size is left out.
    const size = bytes ? ` (${Math.round(bytes / MIB)}MB)` : ''
    notify(shell, 'Download desktop update', version + size, () => installAll(shell))
    updLog(shell, `update-available v${version} from=${base}`)
    return true
  }
  if (manual) notify(shell, 'Brimlake', 'You are current ✅')
  return false
}

/** Empty when a file can't be read: then nothing counts as drifted. */
async function ownHashes(shell: Shell) {
  // Each path is paired with its hash, which is empty when the file can't be read.
  const hashes = await Promise.all(SHELL_FILES.map(async (path) => [path, await hashOf(shell, path)] as const))
  return new Map(hashes.every(([, hash]) => hash) ? hashes : [])
}

/**
 * Files that the world lists but that aren't among `SHELL_FILES` are passed over.
 */
const hasDrifted = (own: ReadonlyMap<string, string>, files: readonly FileHash[]) =>
  files.some(({ path, sha256 }) => own.has(path) && own.get(path) !== sha256)

interface Offer extends Installer {
  base: string
}

/**
 * Gathers the installers worth trying, in the order of the worlds. `seen` tells whether a world
 * had an installer at all, even an older one: that lets the caller tell being current from having
 * reached nobody. `last` keeps the latest reason for a failure.
 */
async function offersOf(shell: Shell, bases: readonly string[]) {
  const own = await ownHashes(shell)
  const offers: Offer[] = []
  let seen = false
  let last = ''
  for (const base of bases) {
    try {
      const installer = await installerOf(base)
      if (!installer.sha256) {
        last = `${base}: no installer manifest`
        continue
      }
      // Set before the versions are compared, so a world with an equal or older installer counts
      // too.
      seen = true
      const newer = cmpBuild(installer.version, shell.runtime.version)
      if (newer < 0) updLog(shell, `skip older installer v${installer.version} from=${base}`)
      if (newer < 0) continue
      // Drift matters only at the same version, where the installer puts changed program files
      // back; a newer one is offered anyway. When the world's file list can't be had, nothing
      // counts as drifted.
      const drifted =
        !newer &&
        hasDrifted(
          own,
          await updateVersionOf(base).then(
            (v) => v.shell,
            () => [],
          ),
        )
      if (drifted) updLog(shell, `fullupdate forced by shell drift from=${base}`)
      if (newer || drifted) offers.push({ ...installer, base })
    } catch (error) {
      last = `${base}: ${wordsOf(error)}`
    }
  }
  return { offers, seen, last }
}

/** One connection to a distant world is slow, so four fetch a quarter each. */
async function inParts(shell: Shell, { base, bytes: total }: Offer, { signal }: AbortController) {
  // Rounded up, so the last part may be shorter. For 10 bytes the size is 3 and the ranges are
  // 0-2, 3-5, 6-8 and 9-9.
  const size = Math.ceil(total / PARTS)
  let done = 0
  const parts = await Promise.all(
    Array.from({ length: PARTS }, async (_, at) => {
      // Both ends of an HTTP range are included, hence the 1 taken off.
      const [start, end] = [at * size, Math.min(total, (at + 1) * size) - 1]
      const answer = await fetch(`${base}/dl/windows`, { headers: { range: `bytes=${start}-${end}` }, signal })
      // Status 200 would mean the whole file in answer to each of the four requests. The body is
      // cancelled so that it isn't downloaded for nothing.
      if (answer.status !== 206) {
        await answer.body?.cancel()
        throw new Error('no range support')
      }
      const part = Buffer.from(await answer.arrayBuffer())
      if (part.length !== end - start + 1) throw new Error('short part')
      // Parts finish in any order, so progress is a running sum. `Promise.all` still returns them
      // by position, which puts the bytes together rightly.
      done += part.length
      report(shell, { phase: 'downloading', done, total, from: base })
      return part
    }),
  )
  return Buffer.concat(parts)
}

async function fetchInstaller(shell: Shell, offer: Offer) {
  const { base, bytes, sha256 } = offer
  report(shell, { phase: 'downloading', done: 0, total: 1, from: base })
  showInTaskbar(shell, 'unknown')
  const parts = new AbortController()
  // Any failure among the parts gives undefined and leads to the single download below, not to an
  // error.
  const joined = bytes > IN_PARTS ? await inParts(shell, offer, parts).catch(() => undefined) : undefined
  // When one fails, the others would only be in the way.
  if (!joined) parts.abort()
  const installer = joined ?? (await download(shell, base, `${base}/dl/windows`, bytes))
  if (!installer.length) throw new Error('empty installer')
  // Applies to both ways of fetching. A mismatch ends this offer without a second download, and
  // `doFullupdate` turns to the next one.
  if (createHash('sha256').update(installer).digest('hex') !== sha256.toLowerCase())
    throw new Error('installer hash mismatch — refused')
  return installer
}

async function install(shell: Shell, offer: Offer): Promise<Installed> {
  const { runtime } = shell
  const { base, sha256, version } = offer
  // The name is fixed, so another try writes over the file of the one before.
  const file = join(runtime.folders.temp, 'Brimlake-Setup-new.exe')
  await writeFile(file, await fetchInstaller(shell, offer), { mode: 0o700 })
  // Others can write where it lies: what runs is what was checked.
  if (
    createHash('sha256')
      .update(await readFile(file))
      .digest('hex') !== sha256.toLowerCase()
  )
    throw new Error('installer hash mismatch — refused')
  report(shell, { phase: 'done', done: 1, total: 1 })
  showInTaskbar(shell, null)
  const isArmed = armWatchdog(shell, REVIVE_AFTER)
  if (isArmed) updLog(shell, 'watchdog armed (install path)')
  // `/S` makes the installer run without questions. If it doesn't start, this throws before the
  // timer is set, so the application stays open and the next offer is tried.
  await runtime.start(file, ['/S'])
  // The delay lets the answer below reach the page before the application closes, which it must do
  // for its files to be replaced.
  setTimeout(() => runtime.quit(), GOODBYE)
  updLog(shell, `fullupdate ok v${version} from=${base} silent=true${isArmed ? ' watchdog=armed' : ''}`)
  return { ok: true, version, from: base, silent: true }
}

export async function doFullupdate(shell: Shell, sources: unknown): Promise<Installed> {
  // The sources may come from a page or from the settings; either way `updateBases` decides which
  // count.
  const bases = updateBases(shell, sources)
  if (!bases.length) throw new Error('no server selected')
  report(shell, { phase: 'downloading', done: 0, total: 1 })
  const { offers, seen, last } = await offersOf(shell, bases)
  const { version } = shell.runtime
  // Nothing to install, yet at least one world has an installer: that is being current, not a
  // failure, so it is answered and not thrown.
  if (!offers.length && seen) {
    rest(shell)
    updLog(shell, `fullupdate already-current v${version}`)
    return { ok: false, current: true, version }
  }
  // Starts with the reason from gathering the offers, so there is something to tell when no world
  // could be reached and the loop doesn't run.
  let failure = last
  for (const offer of offers) {
    try {
      // The first installer that is fetched, checked and started ends the search.
      return await install(shell, offer)
    } catch (error) {
      failure = `${offer.base}: ${wordsOf(error)}`
    }
  }
  rest(shell)
  throw new Error(`installer download failed (${failure.slice(0, 200)})`)
}
