/** Uploads: files come in here, are tested while they do, and are made ready to be seen. */
import { createHash, randomInt } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { dirname, extname } from 'node:path'
import { type Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import multipart from '@fastify/multipart'
import type { FastifyRequest } from 'fastify'
import { limitsOf } from '../../common/levels.ts'
import { isSafeVideo, SONG_SAFE_CONTAINER } from '../../common/media.ts'
import type { User } from '../../common/records/user.ts'
import { Refusal, refuse, type SignedIn } from '../core/http.ts'
import { guildChan, memberOf } from '../core/look-ups.ts'
import { raw } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { effectiveUploadMB } from '../people/perks.ts'
import { clear, discard, fileOf, hashFile, sizeOf } from './media/files.ts'
import { probeMedia } from './media/probe.ts'
import { renditionize } from './media/renditions.ts'
import { normalizeSongAudio, normalizeSongVideo } from './media/songs.ts'
import { enqueueMediaJob } from './media/worker.ts'

const BLOCKED = new Set(
  (
    'exe msi bat cmd com scr pif ps1 vbs vbe js jse wsf wsh jar dll so dylib sys reg lnk hta html htm apk appx dmg pkg ' +
    'deb rpm'
  ).split(' '),
)
const MB = 1_048_576
/** What a form's own lines may add to the length of its file. */
const FORM = 10_000
const A_MINUTE = 10
const RING_MB = 5
/** However much someone may send. */
const MOST_MB = 2_200

const uploadHits = memory(() => new Map<string, number[]>())

/** Counts the attempt, whatever becomes of it. */
function checkPace(world: World, userId: string) {
  const hits = uploadHits(world)
  const recent = (hits.get(userId) ?? []).filter((at) => Date.now() - at < 60_000)
  if (recent.length >= A_MINUTE) refuse(429, 'upload rate limited — 10/min')
  if (hits.size > 2_000) {
    const longest = [...hits].sort(([, [a = 0]], [, [b = 0]]) => a - b).slice(0, 400)
    for (const [id] of longest) hits.delete(id)
  }
  hits.set(userId, [...recent, Date.now()])
}

/** Megabytes that someone may send, more into those of their guilds that were boosted. */
export function uploadCapFor(world: World, user: User, channelId: string) {
  const base = effectiveUploadMB(user, world.settings.maxUploadMb)
  const guild = guildChan(world, channelId)?.guild
  if (!guild || !memberOf(guild, user.id)) return base
  return base + (guild.boosts?.includes('boost_files') ? 25 : 0) + limitsOf(guild).uploadMb
}

interface Received {
  url: string
  name: string
  size: number
  mime: string
}

/** What comes after a name's last dot, whatever case it is in: systems pass over dots and blanks at the end. */
const endingOf = (name: string) =>
  name
    .slice(-200)
    .replace(/[\s.\p{C}]+$/u, '')
    .replace(/^.*\./s, '')
    .toLowerCase()

/** What a file is called here: when it came, some chance, and its own extension. */
function storedName(name: string) {
  const extension = extname(name)
  return `${Date.now()}-${randomInt(1_000_000_001)}${/^\.[\p{L}\p{N}]{1,20}$/u.test(extension) ? extension : ''}`
}

/** Writes a file as it comes, takes its hash on the way, and stops at the cap. Of one that isn't whole nothing stays. */
async function receive(world: World, stream: Readable, url: string, cap: number) {
  const hash = createHash('sha256')
  const most = Math.min(cap, MOST_MB)
  let size = 0
  const measure = new Transform({
    transform(part: Buffer, _encoding, done) {
      size += part.length
      hash.update(part)
      done(size > most * MB ? new Refusal(413, cap > most ? OVER_ALL : overCap(cap)) : null, part)
    },
  })
  const part = `${fileOf(world, url)}.part`
  try {
    await pipeline(stream, measure, createWriteStream(part))
    await mkdir(dirname(hashFile(world, url)), { recursive: true })
    await writeFile(hashFile(world, url), hash.digest('hex'))
    await rename(part, fileOf(world, url))
  } catch (error) {
    await Promise.all([clear(part), discard(world, url)])
    throw error
  }
  return size
}

const overCap = (cap: number) => `File over ${cap}MB — upgrade Uploads tiers in the 💎 Shop for more headroom`
const OVER_ALL = 'File exceeds the server cap - split it or compress first'

/** Reads the whole form: the file, and what it is meant for, in whichever order they come. */
async function readForm(world: World, { me, query, request }: SignedIn) {
  const given = new Map<string, string>()
  const field = (name: string) => raw(query[name] ?? given.get(name), 64)
  let upload: Received | undefined
  try {
    for await (const part of request.parts({ limits: { fileSize: Number.POSITIVE_INFINITY } })) {
      if (part.type === 'field') given.set(part.fieldname, raw(part.value))
      else if (!part.filename) part.file.resume()
      else {
        const cap = uploadCapFor(world, me, field('channel'))
        if (Number(request.headers['content-length']) > cap * MB + FORM)
          refuse(413, 'File over cap - upgrade Uploads tiers in the 💎 Shop for more headroom')
        if (BLOCKED.has(endingOf(part.filename)))
          refuse(415, 'That file type cannot be uploaded (executables/scripts blocked)')
        const url = `/uploads/${storedName(part.filename)}`
        const size = await receive(world, part.file, url, cap)
        upload = { url, name: part.filename.slice(-200), size, mime: part.mimetype.slice(0, 100) }
      }
    }
  } catch (error) {
    if (upload) await discard(world, upload.url)
    throw error
  }
  return { upload: upload ?? refuse(400, 'no file'), kind: field('kind') }
}

const containerOf = ({ url }: Received) => extname(url).slice(1).toLowerCase()

async function drop(world: World, { url }: Received, status: number, text: string): Promise<never> {
  await discard(world, url)
  return refuse(status, text)
}

/** A song or an intro is converted before it is answered, so that it plays at once. */
async function song(world: World, upload: Received) {
  const converted = async (url: string, mime: string) => ({
    ...upload,
    ...{ url, mime, size: await sizeOf(fileOf(world, url)), converted: true },
  })
  if (upload.mime.startsWith('audio/')) {
    const url = await normalizeSongAudio(world, upload.url)
    return url && converted(url, 'audio/mpeg')
  }
  if (!upload.mime.startsWith('video/')) return undefined
  const url = await normalizeSongVideo(world, upload.url)
  if (url) return { ...(await converted(url, 'video/mp4')), renditions: await renditionize(world, url) }
  const container = containerOf(upload)
  if (container && !SONG_SAFE_CONTAINER.includes(container))
    return drop(
      world,
      upload,
      422,
      'That video could not be converted — export as MP4 (H.264) under 10 minutes and retry',
    )
  return { ...upload, renditions: await renditionize(world, upload.url) }
}

async function ringtone(world: World, upload: Received) {
  if (!upload.mime.startsWith('audio/')) return drop(world, upload, 415, 'ringtones must be audio files')
  if (upload.size > RING_MB * MB) return drop(world, upload, 413, 'ringtones cap at 5MB — trim it first')
  return { ...upload, ring: true }
}

/** Everything else is answered at once; videos get their lighter copies later. */
async function ordinary(world: World, upload: Received) {
  if (!upload.mime.startsWith('video/')) return { ...upload, needsProxy: false }
  const probe = await probeMedia(world, fileOf(world, upload.url))
  const needsProxy = !probe || !isSafeVideo(probe, containerOf(upload))
  enqueueMediaJob(world, upload.url, { first: needsProxy })
  return { ...upload, needsProxy }
}

async function take(world: World, call: SignedIn) {
  const { upload, kind } = await readForm(world, call)
  if (kind === 'ring') return ringtone(world, upload)
  const converted = kind === 'song' || kind === 'intro' ? await song(world, upload) : undefined
  return converted ?? ordinary(world, upload)
}

/** Refusals go on as they are, and so does what became of a caller who has gone; the rest is the world's own fault. */
function failed(world: World, request: FastifyRequest, error: unknown): never {
  // The caller may still be sending, and reads no answer before they are through.
  request.raw.unpipe().resume()
  const { message, statusCode = 500 } = error as Error & { statusCode?: number }
  if (error instanceof Refusal || statusCode < 500) throw error
  if (request.raw.destroyed && !request.raw.complete) refuse(400, 'the upload broke off')
  const id = world.srvErr('upload', error, 'POST /api/upload')
  // Without the path that the system's own messages end with.
  return refuse(500, `upload failed (#${id}): ${message.replace(/ '.*/s, '') || 'unknown'}`)
}

export function uploads(world: World) {
  const { http } = world
  http.app.register(multipart, { limits: { files: 1, fields: 10, fieldSize: 1_000 }, throwFileSizeLimit: false })

  http.post('/api/upload', async (call) => {
    checkPace(world, call.me.id)
    if (!call.request.isMultipart()) refuse(400, 'no file')
    return take(world, call).catch((error) => failed(world, call.request, error))
  })
}
