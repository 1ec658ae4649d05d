/** Makes the lighter copies of uploaded videos in the background, one at a time. */
import { readdir, stat, statfs } from 'node:fs/promises'
import { join } from 'node:path'
import { isRendition, renditionOf } from '../../../common/media.ts'
import type { MediaJob } from '../../../common/records/store.ts'
import { EVERYONE_HERE } from '../../core/gateway.ts'
import { now, uid } from '../../core/ids.ts'
import { add, remove } from '../../core/records.ts'
import { attempt, memory, type World } from '../../core/world.ts'
import { clear } from './files.ts'
import { endPrograms, isEnding } from './programs.ts'
import { renditionize } from './renditions.ts'

const MOST_JOBS = 100
const FREE_NEEDED = 2 * 2 ** 30
const HOUR = 60 * 60 * 1_000

const urgent = memory(() => new Set<string>())

/** `first` for videos that many browsers can't play before their copies are there. */
export function enqueueMediaJob(world: World, url: string, { low = false, first = false } = {}) {
  const { mediaJobs } = world.store
  if (isRendition(url) || mediaJobs.some((job) => job.url === url)) return
  const [oldest] = mediaJobs
  if (mediaJobs.length >= MOST_JOBS) remove(mediaJobs, (job) => job === oldest)
  const job = add(mediaJobs, { id: uid('med'), url, at: now(), tries: 0, low })
  if (first) urgent(world).add(job.id)
  world.save()
}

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

/** Urgent ones first, then uploads, then what was found at start: each time the newest, whose people are still there. */
function nextJob(world: World) {
  const { mediaJobs } = world.store
  const uploads = mediaJobs.filter(({ low }) => !low)
  return uploads.findLast(({ id }) => urgent(world).has(id)) ?? uploads.at(-1) ?? mediaJobs.at(-1)
}

async function work(world: World, job: MediaJob) {
  const renditions = await renditionize(world, job.url)
  // Cut off by the world's end: it stays for the next start.
  if (isEnding(world)) return
  // The store may be another one by now, after a restore.
  remove(world.store.mediaJobs, ({ id }) => id === job.id)
  urgent(world).delete(job.id)
  world.save()
  if (renditions.length) world.emit(EVERYONE_HERE, 'renditions_ready', { url: job.url, renditions })
}

const worker = memory(() => ({ run: undefined as Promise<void> | undefined }))

/** Begins the next job unless one is under way, and doesn't wait for it: closing the world must not either. */
async function sweepMediaJobs(world: World) {
  if (!(await hasRoom(world))) return
  const state = worker(world)
  const job = nextJob(world)
  if (state.run || !job || isEnding(world)) return
  state.run = work(world, job).finally(() => {
    state.run = undefined
  })
  attempt(world, 'media', () => state.run)
}

const VIDEO = /\.(mp4|webm|mov|m4v)$/i

/** Clears away what broken encodes and uploads left, and queues videos that still lack their light copies. */
async function backfill(world: World) {
  const { uploadDir } = world.settings
  const names = await readdir(uploadDir).catch(() => [])
  const there = new Set(names)
  for (const name of names.filter((own) => own.endsWith('.part'))) {
    const file = join(uploadDir, name)
    const { mtimeMs } = await stat(file).catch(() => ({ mtimeMs: Date.now() }))
    if (Date.now() - mtimeMs > HOUR) await clear(file)
  }
  const { mediaJobs } = world.store
  const lacking = names
    .filter((name) => VIDEO.test(name) && !isRendition(name) && !name.endsWith('.norm.mp4'))
    .filter((name) => ['.240p.mp4', '.144p.mp4'].some((ending) => !there.has(renditionOf(name, ending))))
    .map((name) => `/uploads/${name}`)
    .filter((url) => !mediaJobs.some((job) => job.url === url))
    // What waits already is not pushed out for these.
    .slice(0, Math.max(0, MOST_JOBS - mediaJobs.length))
  for (const url of lacking) enqueueMediaJob(world, url, { low: true })
  if (lacking.length) console.log(`media backfill: queued ${lacking.length} videos missing 240p/144p`)
}

export function mediaWorker(world: World) {
  world.every('media', 20_000, () => sweepMediaJobs(world))
  world.after('media backfill', 30_000, () => backfill(world))
  world.http.app.addHook('preClose', async () => {
    endPrograms(world)
    await worker(world).run
  })
}
