/** Makes the lighter copies of uploaded videos in the background, one at a time. */
import { readdir, rm, stat, statfs } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { isRendition, renditionOf } from '../../../common/media.ts'
import { EVERYONE_HERE } from '../../core/gateway.ts'
import { now, uid } from '../../core/ids.ts'
import { add, remove } from '../../core/records.ts'
import { memory, type World } from '../../core/world.ts'
import { renditionize } from './renditions.ts'

const MOST_JOBS = 100
const FREE_NEEDED = 2 * 2 ** 30
const HOUR = 60 * 60 * 1_000

/** Where an upload lies, whatever machine the world runs on now. */
export const fileOf = (world: World, url: string) =>
  join(world.settings.uploadDir, basename(url.replace(/[?#].*$/s, '')))

/** `first` for videos that many browsers can't play before their copies are there. */
export function enqueueMediaJob(world: World, url: string, { low = false, first = false } = {}) {
  const { mediaJobs } = world.store
  if (isRendition(url) || mediaJobs.some((job) => job.url === url)) return
  if (mediaJobs.length >= MOST_JOBS) remove(mediaJobs, (job) => job === mediaJobs[0])
  const job = add(mediaJobs, { id: uid('med'), url, at: now(), tries: 0, low })
  if (first) urgent(world).add(job.id)
  world.save()
}

const urgent = memory(() => new Set<string>())
const complained = memory(() => ({ at: 0 }))

async function hasRoom(world: World) {
  const { bavail, bsize } = await statfs(world.settings.uploadDir).catch(() => ({ bavail: 1, bsize: FREE_NEEDED }))
  if (bavail * bsize >= FREE_NEEDED) return true
  const last = complained(world)
  if (Date.now() - last.at > HOUR) {
    last.at = Date.now()
    console.log('[media] disk <2GB free — transcodes paused, uploads unaffected')
  }
  return false
}

/** Urgent ones first, then uploads as they came, then what was found at start, newest first. */
function nextJob(world: World) {
  const { mediaJobs } = world.store
  const waiting = mediaJobs.filter(({ low }) => !low)
  return waiting.find(({ id }) => urgent(world).has(id)) ?? waiting[0] ?? mediaJobs.at(-1)
}

export async function sweepMediaJobs(world: World) {
  const job = nextJob(world)
  if (!job || !(await hasRoom(world))) return
  const renditions = await renditionize(fileOf(world, job.url), job.url)
  // The store may be another one by now, after a restore.
  remove(world.store.mediaJobs, ({ id }) => id === job.id)
  urgent(world).delete(job.id)
  world.save()
  if (renditions.length) world.emit(EVERYONE_HERE, 'renditions_ready', { url: job.url, renditions })
}

const VIDEO = /\.(mp4|webm|mov|m4v)$/i

/** Clears away what broken encodes left, and queues videos that still lack their light copies. */
async function backfill(world: World) {
  const { uploadDir } = world.settings
  const names = await readdir(uploadDir).catch(() => [])
  const there = new Set(names)
  for (const name of names.filter((own) => own.endsWith('.part'))) {
    const file = join(uploadDir, name)
    const { mtimeMs } = await stat(file).catch(() => ({ mtimeMs: Date.now() }))
    if (Date.now() - mtimeMs > HOUR) await rm(file, { force: true })
  }
  const lacking = names.filter(
    (name) =>
      VIDEO.test(name) &&
      !isRendition(name) &&
      !name.endsWith('.norm.mp4') &&
      ['.240p.mp4', '.144p.mp4'].some((ending) => !there.has(renditionOf(name, ending))),
  )
  for (const name of lacking.slice(0, MOST_JOBS)) enqueueMediaJob(world, `/uploads/${name}`, { low: true })
  if (lacking.length) console.log(`media backfill: queued ${lacking.length} videos missing 240p/144p`)
}

export function mediaWorker(world: World) {
  world.every('media', 20_000, () => sweepMediaJobs(world))
  world.after('media backfill', 30_000, () => backfill(world))
}
