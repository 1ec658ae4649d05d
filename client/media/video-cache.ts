/** Videos that come near are kept on this device: they play on after pauses, and at once when they are seen again. */
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { askFor, fetchParallel } from './ranges.ts'
import { changeSource, startOf } from './video-source.ts'

declare module '../page/state.ts' {
  interface ClientSettings {
    cacheVids?: 'on' | 'off'
    /** How much room kept videos may take, in megabytes. */
    cacheCapMB?: number
    /** Videos are fetched ahead on Wi-Fi and wired links only, unless `off`. */
    prefetchWifi?: 'on' | 'off'
  }
}

export const BMV_CACHE = 'bmvid-v1'
const MB = 2 ** 20
/** Larger ones are streamed, unless someone asks for them. */
const MOST_AHEAD = 150 * MB

const link = () => globalThis.navigator?.connection

export const bmvCacheOn = () => S.settings.cacheVids !== 'off' && !link()?.saveData

export const capOf = (megabytes: unknown) => Math.min(20_480, Math.max(128, Math.round(Number(megabytes) || 1_024)))
export const bmvCacheCap = () => capOf(S.settings.cacheCapMB) * MB

/** Pages that came over an open line have no storage for files. */
const hasStore = () => 'caches' in globalThis

const sizeOf = (kept: Response | undefined) => Number(kept?.headers.get('content-length')) || 0

/** How much is kept; -1 where nothing can be. */
export async function bmvCacheBytes() {
  if (!hasStore()) return -1
  try {
    const store = await caches.open(BMV_CACHE)
    const kept = await Promise.all((await store.keys()).map((key) => store.match(key)))
    return kept.reduce((sum, own) => sum + sizeOf(own), 0)
  } catch {
    return -1
  }
}

/** The oldest make room. */
async function makeRoom(store: Cache, size: number) {
  let used = Math.max(0, await bmvCacheBytes())
  for (const key of await store.keys()) {
    if (used + size <= bmvCacheCap()) return
    used -= sizeOf(await store.match(key))
    await store.delete(key)
  }
}

/** Keeps the file of that address, and answers it; nothing when it may not or would not fit. */
export async function bmvCachePut(url: string, most = bmvCacheCap()) {
  if (!bmvCacheOn() || !hasStore() || !url || url.startsWith('blob:')) return null
  const store = await caches.open(BMV_CACHE)
  const known = await store.match(url)
  if (known) return known
  const { ok, size } = await askFor(url)
  if (!ok) throw new Error('not ready')
  if (size > Math.min(most, bmvCacheCap())) return null
  if (size) await makeRoom(store, size)
  const film = await fetchParallel(url)
  const headers = { 'content-length': String(film.size), 'content-type': film.type || 'video/mp4' }
  await store.put(url, new Response(film, { headers }))
  return (await store.match(url)) ?? null
}

/** Addresses of kept files that players show, by those that they stand for. */
const bmBlobUrls = new Map<string, string>()

/** Lets go of those that no player shows. */
export function releaseUnplayed() {
  const played = new Set([...document.querySelectorAll('video')].map(({ src }) => src))
  for (const [url, own] of bmBlobUrls) {
    if (played.has(own)) continue
    URL.revokeObjectURL(own)
    bmBlobUrls.delete(url)
  }
}

/** Puts a player on the kept file of that address, and answers whether there was one. */
export async function playKept(video: HTMLVideoElement, key: string) {
  if (!bmvCacheOn() || !hasStore() || key.startsWith('blob:')) return false
  const before = video.getAttribute('src')
  const kept = await (await caches.open(BMV_CACHE)).match(key)
  const body = await kept?.blob()
  // It may have been given another copy meanwhile.
  if (!body || !video.isConnected || video.getAttribute('src') !== before) return false
  const own = bmBlobUrls.get(key) ?? URL.createObjectURL(body)
  bmBlobUrls.set(key, own)
  video.dataset.blobbed = '1'
  video.preload = 'auto'
  changeSource(video, own)
  return true
}

const keyOf = (video: HTMLVideoElement) => video.getAttribute('src') || video.dataset.orig || ''

/** Until it pauses or runs dry: a change in the middle of a scene would show. */
const untilStill = (video: HTMLVideoElement) =>
  video.paused ||
  new Promise((done) => {
    for (const event of ['pause', 'waiting']) video.addEventListener(event, done, { once: true })
  })

/** Puts a player on its kept copy once that disturbs nobody. */
export async function swapToBlob(video: HTMLVideoElement) {
  const key = keyOf(video)
  if (!video.isConnected || video.dataset.blobbed) return false
  await untilStill(video)
  return keyOf(video) === key && playKept(video, key)
}

/** Never where data is dear, unless the person wants it. */
export function prefetchAllowed() {
  if (!bmvCacheOn()) return false
  const type = link()?.type
  return S.settings.prefetchWifi === 'off' || !type || type === 'wifi' || type === 'ethernet'
}

/** Within a window's height of what is in view. */
function isNear(video: HTMLVideoElement) {
  const { top, bottom } = video.getBoundingClientRect()
  return bottom > -innerHeight && top < innerHeight * 2
}

async function prefetchVideo(video: HTMLVideoElement) {
  const key = keyOf(video)
  // Its turn comes again when it does.
  if (!isNear(video)) delete video.dataset.watched
  if (!video.dataset.watched) return
  if (!video.isConnected || !key || key.startsWith('blob:') || !prefetchAllowed()) return
  if (await bmvCachePut(key, MOST_AHEAD)) swapToBlob(video).catch(() => {})
}

let turn: Promise<unknown> = Promise.resolve()

/** Each is fetched once, one after another: what plays and what is written go over the same line. */
export function watchBmvVideo(video: HTMLVideoElement) {
  if (video.dataset.watched || !video.dataset.orig || video.closest('.veiled')) return
  video.dataset.watched = '1'
  turn = turn.then(() => prefetchVideo(video)).catch(() => {})
}

/** Forgets all kept videos. Players go on from the network. */
export async function bmvCacheClear() {
  try {
    if (hasStore()) await caches.delete(BMV_CACHE)
    for (const video of document.querySelectorAll<HTMLVideoElement>('video[data-blobbed]')) {
      delete video.dataset.blobbed
      changeSource(video, startOf(video.dataset.orig ?? ''))
    }
    releaseUnplayed()
    toast('💾 Video cache cleared')
  } catch {
    toast('⚠️ Cache clear failed')
  }
}
