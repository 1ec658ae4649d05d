/** How videos play: the sizes of their copies, and figures without a word on who watched what. */
import { readdir } from 'node:fs/promises'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { each } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { tellProfile } from '../people/user.ts'
import { bare, fileOf, sizeOf } from './media/files.ts'
import { renditionize } from './media/renditions.ts'
import { normalizeSongAudio } from './media/songs.ts'

/**
 * Once the list is longer than this, each new report costs the oldest one its place.
 */
const MOST_STATS = 1_000
const MEDIA = /\.(mp4|webm|mov|m4v|mp3|wav|ogg|opus|flac)$/i

/**
 * Takes one plain file name under /uploads/ and finds the stored files sharing its stem. For a.mp4
 * the stem is a, so a.small.webm would count but ab.mp4 would not, because the dot after the stem
 * is part of the comparison. Any other url gives an empty result before the folder is read.
 */
async function sizesOf(world: World, url: string) {
  const name = /^\/uploads\/([^/]+)$/.exec(bare(url))?.[1]
  if (!name || name.includes('..')) return {}
  const stem = name.replace(/\.[a-z0-9]+$/i, '')
  const names = await readdir(world.settings.uploadDir)
  const own = names.filter((other) => (other === name || other.startsWith(`${stem}.`)) && MEDIA.test(other))
  const sizes = await Promise.all(own.map(async (file) => [`/uploads/${file}`, await sizeOf(fileOf(world, file))]))
  return Object.fromEntries(sizes)
}

/**
 * An empty list would give NaN; the callers below pass groups that hold at least one report.
 */
const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

/**
 * Decides both whose track a url is and whether rename has work to do, so a further track field
 * belongs here as well as in rename.
 */
const tracksOf = ({ profileSongs, profileSong, voiceIntro }: User) => [...profileSongs, profileSong, voiceIntro]

/** A track goes by its new name with everyone who plays it: the old file is gone. */
function rename(world: World, user: User, from: string, to: string) {
  // Leaves early so that tellProfile goes out just for people whose profile really changes.
  if (!tracksOf(user).includes(from)) return
  const renamed = (track: string) => (track === from ? to : track)
  user.profileSongs = user.profileSongs.map(renamed)
  user.profileSong = renamed(user.profileSong)
  if (user.voiceIntro) user.voiceIntro = renamed(user.voiceIntro)
  tellProfile(world, user.id)
}

export function playback(world: World) {
  const { http } = world

  // A failure while reading the folder or a file size is answered with empty sizes instead of an
  // error.
  http.get('/api/media/sizes', async ({ query }) => ({
    sizes: await sizesOf(world, String(query.url ?? '')).catch(() => ({})),
  }))

  http.post('/api/media/stats', ({ body }) => {
    const given = fields(body)
    // The stem has to be present but is not stored, and the handler never looks at who is calling,
    // so the record links to neither a video nor a person.
    if (!text(given.stem, 120)) return { ok: true }
    const { mediaStats } = world.store
    add(mediaStats, {
      at: now(),
      q: text(given.q, 8) || 'orig',
      ttfbMs: whole(given.ttfbMs, 0, 120_000, 0),
      stalls: whole(given.stalls, 0, 1_000, 0),
      bytes: whole(given.bytes, 0, Number.MAX_SAFE_INTEGER, 0),
      offlineMs: whole(given.offlineMs, 0, Number.MAX_SAFE_INTEGER, 0),
    })
    // New reports go to the end, so the first is the oldest. It is matched by identity, which
    // removes that one entry even if others hold equal figures.
    const [oldest] = mediaStats
    if (mediaStats.length > MOST_STATS) remove(mediaStats, (own) => own === oldest)
    world.save()
    return { ok: true }
  })

  http.get('/api/media/stats', ({ me }) => {
    if (!isStaff(world, me.id)) refuse(403, 'staff only')
    const { mediaStats } = world.store
    // Groups come from the qualities present in the reports. Stalls are rounded to two decimals: 2
    // stalls in 3 views give 0.67.
    const byQuality = [...new Set(mediaStats.map(({ q }) => q))].map((q) => {
      const views = mediaStats.filter((own) => own.q === q)
      return {
        q,
        views: views.length,
        avgTtfbMs: Math.round(mean(views.map(({ ttfbMs }) => ttfbMs))),
        avgStalls: Math.round(mean(views.map(({ stalls }) => stalls)) * 100) / 100,
      }
    })
    return { total: mediaStats.length, byQuality }
  })

  http.post('/api/songs/compress', async ({ me, body }) => {
    const url = bare(text(fields(body).url, 500))
    if (!url.startsWith('/uploads/')) refuse(400, 'only /uploads/ tracks convert')
    if (!tracksOf(me).includes(url) && !isStaff(world, me.id)) refuse(403, 'your own tracks only')
    // What follows the prefix must be one file name: a slash, a backslash, an empty rest or
    // nothing but dots is refused before the path reaches the disk.
    if (/[/\\]|^\.*$/.test(url.slice('/uploads/'.length))) refuse(400, 'bad path')
    if (!(await sizeOf(fileOf(world, url)))) refuse(404, 'file gone')
    // Videos gain further copies and keep their own url, so this branch answers without renaming
    // anything in profiles.
    if (/\.(mp4|webm|mov|m4v)$/i.test(url)) {
      const renditions = await renditionize(world, url)
      return renditions.length
        ? { ok: true, renditions }
        : refuse(422, 'nothing to make (already small or convert failed)')
    }
    const converted = (await normalizeSongAudio(world, url)) ?? refuse(422, 'already optimal — nothing to compress')
    // Goes through all users, not just the caller, since several may play the same file. When two
    // requests convert one track together, the later pass finds no old name left and changes
    // nothing.
    for (const user of each(world, world.store.users)) rename(world, user, url, converted)
    world.save()
    return { ok: true, url: converted }
  })
}
