/** Uploads: files come in here, are tested while they do, and are made ready to be seen. */
import { createHash, randomInt } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, extname } from 'node:path'
import { type Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import multipart from '@fastify/multipart'
import { guildLevel } from '../../common/levels.ts'
import { isSafeVideo, SONG_SAFE_CONTAINER } from '../../common/media.ts'
import type { User } from '../../common/records/user.ts'
import { Refusal, refuse } from '../core/http.ts'
import { guildChan } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'
import { effectiveUploadMB } from '../people/perks.ts'
import { hashFile } from './filters.ts'
import { probeMedia } from './media/probe.ts'
import { renditionize } from './media/renditions.ts'
import { normalizeSongAudio, normalizeSongVideo } from './media/songs.ts'
import { enqueueMediaJob, fileOf } from './media/worker.ts'

const BLOCKED = new Set(
  (
    'exe msi bat cmd com scr pif ps1 vbs vbe js jse wsf wsh jar dll so dylib sys reg lnk hta html htm apk appx dmg pkg ' +
    'deb rpm'
  ).split(' '),
)
const MB = 1_048_576
const A_MINUTE = 10
const RING_MB = 5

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

/** Megabytes that someone may send, more into guilds that were boosted. */
export function uploadCapFor(world: World, user: User, channelId: string) {
  const base = effectiveUploadMB(user, world.settings.maxUploadMb)
  const guild = guildChan(world, channelId)?.guild
  if (!guild) return base
  const level = guildLevel(guild)
  const boost = guild.boosts?.includes('boost_files') ? 25 : 0
  return base + boost + 2 * level + (level >= 40 ? 250 : 0) + (level >= 90 ? 500 : 0)
}

const tooBig = (cap: number) =>
  new Refusal(413, `File over ${cap}MB — upgrade Uploads tiers in the 💎 Shop for more headroom`)

/** What a file is called here: when it came, some chance, and its own extension. */
function storedName(name: string) {
  const extension = extname(name)
  return `${Date.now()}-${randomInt(1_000_000_001)}${/^\.[\p{L}\p{N}]{1,20}$/u.test(extension) ? extension : ''}`
}

/** Writes a file as it comes, takes its hash on the way, and stops at the cap. */
async function receive(world: World, stream: Readable, url: string, cap: number) {
  const hash = createHash('sha256')
  let size = 0
  const measure = new Transform({
    transform(part: Buffer, _encoding, done) {
      size += part.length
      hash.update(part)
      done(size > cap * MB ? tooBig(cap) : null, part)
    },
  })
  const file = fileOf(world, url)
  try {
    await pipeline(stream, measure, createWriteStream(file, { flags: 'wx' }))
  } catch (error) {
    await rm(file, { force: true })
    throw error
  }
  await mkdir(dirname(hashFile(world, url)), { recursive: true })
  await writeFile(hashFile(world, url), hash.digest('hex'))
  return { file, size }
}

interface Received {
  url: string
  name: string
  size: number
  mime: string
}

async function drop(world: World, { url }: Received, status: number, text: string): Promise<never> {
  await Promise.all([rm(fileOf(world, url), { force: true }), rm(hashFile(world, url), { force: true })])
  return refuse(status, text)
}

const extensionOf = (name: string) => extname(name).slice(1).toLowerCase()

/** A song or an intro is converted before it is answered, so that it plays at once. */
async function song(world: World, upload: Received) {
  const { url, name, mime } = upload
  const file = fileOf(world, url)
  if (mime.startsWith('audio/')) {
    const converted = await normalizeSongAudio(file, url)
    if (!converted) return undefined
    return {
      ...upload,
      url: converted.url,
      size: (await stat(converted.file)).size,
      mime: 'audio/mpeg',
      converted: true,
    }
  }
  if (!mime.startsWith('video/')) return undefined
  const converted = await normalizeSongVideo(file, url)
  if (converted) {
    const renditions = await renditionize(converted.file, converted.url)
    const { size } = await stat(converted.file)
    return { ...upload, url: converted.url, size, mime: 'video/mp4', converted: true, renditions }
  }
  const extension = extensionOf(name)
  if (extension && !SONG_SAFE_CONTAINER.includes(extension))
    return drop(
      world,
      upload,
      422,
      'That video could not be converted — export as MP4 (H.264) under 10 minutes and retry',
    )
  return { ...upload, renditions: await renditionize(file, url) }
}

async function ringtone(world: World, upload: Received) {
  if (!upload.mime.startsWith('audio/')) return drop(world, upload, 415, 'ringtones must be audio files')
  if (upload.size > RING_MB * MB) return drop(world, upload, 413, 'ringtones cap at 5MB — trim it first')
  return { ...upload, ring: true }
}

/** Everything else is answered at once; videos get their lighter copies later. */
async function ordinary(world: World, upload: Received) {
  if (!upload.mime.startsWith('video/')) return { ...upload, needsProxy: false }
  const probe = await probeMedia(fileOf(world, upload.url))
  const needsProxy = !probe || !isSafeVideo(probe, extensionOf(upload.name))
  enqueueMediaJob(world, upload.url, { first: needsProxy })
  return { ...upload, needsProxy }
}

export function uploads(world: World) {
  const { http } = world
  http.app.register(multipart, { limits: { files: 1, fields: 10, fieldSize: 1_000 }, throwFileSizeLimit: false })

  http.post('/api/upload', async ({ me, query, request }) => {
    checkPace(world, me.id)
    if (!request.isMultipart()) refuse(400, 'no file')
    const part = await request.file({ limits: { fileSize: Number.POSITIVE_INFINITY } })
    if (!part) return refuse(400, 'no file')
    const field = (name: string) => {
      const own = part.fields[name]
      const value = own && 'value' in own ? own.value : undefined
      return String(query[name] ?? value ?? '').slice(0, 64)
    }
    const cap = uploadCapFor(world, me, field('channel'))
    if (Number(request.headers['content-length']) > cap * MB + 10_000) throw tooBig(cap)
    const name = part.filename.slice(0, 200) || 'file'
    if (BLOCKED.has(extensionOf(name) || name.toLowerCase()))
      refuse(415, 'That file type cannot be uploaded (executables/scripts blocked)')

    const url = `/uploads/${storedName(name)}`
    const { size } = await receive(world, part.file, url, cap)
    const upload = { url, name, size, mime: part.mimetype.slice(0, 100) }
    const kind = field('kind')
    if (kind === 'ring') return ringtone(world, upload)
    const converted = kind === 'song' || kind === 'intro' ? await song(world, upload) : undefined
    return converted ?? ordinary(world, upload)
  })
}
