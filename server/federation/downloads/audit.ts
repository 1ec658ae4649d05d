/** Checks every hour that the installers which this world and its mirrors hand out are the released ones. */
import { createHash } from 'node:crypto'
import { createReadStream, existsSync } from 'node:fs'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { FleetBox } from '../../../common/records/fleet.ts'
import { fetchPublic } from '../../core/fetch-public.ts'
import { now } from '../../core/ids.ts'
import { memory, type World } from '../../core/world.ts'
import { DAY, fleetBoxes, tellStaff } from '../fleet/boxes.ts'
import { APPS, type App, DL_ALIAS, dlManifest, downloadsIn, entryOf } from './manifest.ts'

interface Health {
  ok: boolean
  at: string
  detail: string
}

declare module '../../../common/records/store.ts' {
  interface Store {
    /** How the last look at the world's own installers went. */
    dlHealth?: Partial<Record<App, Health>>
  }
}

type Entry = ReturnType<typeof entryOf>

async function hashFile(path: string) {
  const hash = createHash('sha256')
  await pipeline(createReadStream(path), hash)
  return hash.digest('hex')
}

/** The first of the release's files that is here and whole settles it; else what was wrong with the last one. */
async function look(world: World, { file, versioned, sha256 }: Entry) {
  let detail = 'no manifest entry'
  for (const name of [file, versioned].filter(Boolean)) {
    const path = join(downloadsIn(world), name)
    if (!existsSync(path)) {
      detail = `missing ${name}`
      continue
    }
    const found = await hashFile(path).catch(() => undefined)
    if (found && found === sha256) return { ok: true, detail: 'match' }
    detail = `${found ? 'hash mismatch' : 'read error'} ${name}`
  }
  return { ok: false, detail }
}

async function auditOwn(world: World, app: App, entry: Entry) {
  const { ok, detail } = await look(world, entry)
  const before = world.store.dlHealth?.[app]
  world.store.dlHealth = { ...world.store.dlHealth, [app]: { ok, at: now(), detail } }
  if (ok === before?.ok) return
  world.save()
  // Most worlds hand out no installers at all: that is no failure.
  const hasNone = !entry.file && !entry.versioned && !existsSync(join(downloadsIn(world), DL_ALIAS[app]))
  if (ok || hasNone) return
  tellStaff(
    world,
    `🔴 **Download audit FAILED: ${app}** (${detail}). /dl/${app} now reroutes to a bridged world until fixed. Check public/downloads on this box.`,
  )
}

const PART = 8 * 2 ** 20
const MOST_BYTES = 2 ** 29

/** The hash of what an address really hands out, fetched piece by piece; empty when it can't be had. */
async function hashAt(world: World, address: string) {
  const hash = createHash('sha256')
  for (let at = 0; at < MOST_BYTES; ) {
    const headers = { range: `bytes=${at}-${at + PART - 1}` }
    const answer = await fetchPublic(world, address, { headers, ms: 30_000, most: PART })
    const bytes = Buffer.from(await answer.arrayBuffer())
    if (!bytes.length || !(answer.status === 206 || (answer.status === 200 && !at))) return ''
    hash.update(bytes)
    at += bytes.length
    const whole = Number(/\/(\d+)$/.exec(answer.headers.get('content-range') ?? '')?.[1] ?? at)
    if (at >= whole) return hash.digest('hex')
  }
  return ''
}

/** When a mirror's file was last found to be the released one, by its address and hash. */
const proved = memory(() => new Map<string, number>())

async function servesRelease(world: World, base: string, { file, sha256 }: Entry) {
  const address = `${base}/downloads/${encodeURIComponent(file)}`
  const key = `${address} ${sha256}`
  if (Date.now() - (proved(world).get(key) ?? 0) < DAY) return true
  const isRight = (await hashAt(world, address).catch(() => '')) === sha256
  if (isRight) proved(world).set(key, Date.now())
  return isRight
}

/** A mirror's own word is not enough to send people there: the files themselves have to be right. */
async function isGood(world: World, { status, mirror, mirrorBase }: FleetBox, entries: Record<App, Entry>) {
  for (const app of APPS) {
    const [told, entry] = [mirror?.[app].toLowerCase(), entries[app]]
    if (!told || !entry.sha256) continue
    if (told !== entry.sha256) return false
    if (status === 'live' && mirrorBase && entry.file && !(await servesRelease(world, mirrorBase, entry))) return false
  }
  return true
}

async function auditMirror(world: World, box: FleetBox, entries: Record<App, Entry>) {
  const { mirror, mirrorBase } = box
  const ok = await isGood(world, box, entries)
  // What it said meanwhile is for the next audit.
  if (ok === box.mirrorOk || mirror !== box.mirror || mirrorBase !== box.mirrorBase) return
  box.mirrorOk = ok
  world.save()
  if (!ok)
    tellStaff(
      world,
      `🔴 **Fleet mirror "${box.label}" hash mismatch** — dropped from download rotation. Verify the box before resuming.`,
    )
}

async function auditDownloads(world: World) {
  const manifest = await dlManifest(world)
  const entries = { android: entryOf(manifest, 'android'), windows: entryOf(manifest, 'windows') }
  for (const app of APPS) await auditOwn(world, app, entries[app])
  const mirrors = fleetBoxes(world).filter(({ status, mirror }) => mirror && /^(live|probation)$/.test(status))
  for (const box of mirrors) await auditMirror(world, box, entries)
}

export function downloadAudit(world: World) {
  world.after('audit downloads', 30_000, () => auditDownloads(world))
  world.every('audit downloads', 60 * 60_000, () => auditDownloads(world))
}
