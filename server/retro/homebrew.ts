/** Searches the public homebrew database, and finds where an author's game lies. The games never pass through here. */
import { dayKey } from '../../common/calendar.ts'
import type { User } from '../../common/records/user.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Searches of one day that were answered. */
    retroDay?: { d: string; n: number }
  }
}

const MOST_DAILY = 30
const SHOWN = 10
const AGENT = { 'user-agent': 'BrimlakeRetro/1.0' }

const RETRO_REPOS = {
  GB: 'gbdev/database',
  GBC: 'gbdev/database',
  GBA: 'gbadev-org/games',
  NES: 'nesdev-org/homebrew-db',
} as const
type Platform = keyof typeof RETRO_REPOS

const PLATFORMS = ['GB', 'GBC', 'GBA', 'NES'] as const
const platformOf = (sys: unknown): Platform => PLATFORMS.find((own) => own === raw(sys).toUpperCase()) ?? 'GB'

const searchesToday = ({ retroDay }: User) => (retroDay?.d === dayKey() ? retroDay.n : 0)

async function retroFetch(world: World, address: string) {
  const headers = { ...AGENT, accept: 'application/json' }
  const answer = await fetchPublic(world, address, { headers }).catch(() => refuse(502, 'Hub unreachable'))
  return answer.ok ? answer : refuse(502, `Hub answered ${answer.status}`)
}

const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

function entryOf(value: unknown, sys: Platform) {
  const { title, developer, gameLicense, license, slug, files, repository, baserepo } = fields(value)
  const all = list(files).map(fields)
  const file = all.find(({ playable }) => playable === true) ?? all[0]
  const dev = Array.isArray(developer) ? developer.map((name) => raw(name)).join(', ') : raw(developer)
  return {
    title: (raw(title) || 'untitled').slice(0, 60),
    dev: (dev || 'unknown').slice(0, 60),
    license: (raw(gameLicense) || raw(license) || 'see author page').slice(0, 40),
    sys,
    slug: raw(slug, 200),
    file: raw(file?.filename, 200),
    repo: (raw(repository) || raw(baserepo)).slice(0, 500),
  }
}

async function search(world: World, words: string, platform: Platform) {
  const query = new URLSearchParams({ title: words, type: 'game', platform, page_elements: String(SHOWN) })
  const answer = await retroFetch(world, `${world.settings.homebrewService}/api/search?${query}`)
  const found: unknown = await answer.json().catch(() => refuse(500, 'Hub search failed'))
  return list(fields(found).entries)
    .slice(0, SHOWN)
    .map((entry) => entryOf(entry, platform))
    .filter(({ slug, file }) => slug && file)
}

/** Steps up or in place would lead out of the author's folder. */
const isWithin = (path: string) => !path.split('/').some((step) => /^\.*$/.test(step))

export function homebrew(world: World) {
  const { http } = world

  http.get('/api/retro/search', async ({ me, query }) => {
    const before = searchesToday(me)
    if (before >= MOST_DAILY) refuse(429, `${MOST_DAILY} Hub searches/day`)
    const words = raw(query.q).trim().slice(0, 40)
    if (!/^[a-z\d][a-z\d _.'-]*$/i.test(words)) refuse(400, 'Search letters/numbers, up to 40 chars')
    // It counts before it is answered, so that several at once are not more than there may be.
    me.retroDay = { d: dayKey(), n: before + 1 }
    const counted = me.retroDay
    const entries = await search(world, words, platformOf(query.sys)).catch((error) => {
      counted.n--
      throw error
    })
    world.save()
    return { entries }
  })

  http.get('/api/retro/rom', async ({ query }) => {
    const slug = raw(query.slug, 80)
    const file = raw(query.file, 120)
    const isSound = /^[a-z\d][\w.-]*$/i.test(slug) && /^[a-z\d][\w. /-]*\.(gbc?|gba|nes)$/i.test(file)
    if (!isSound || !isWithin(file)) refuse(400, 'bad slug/file')
    for (const branch of ['master', 'main']) {
      const folder = `${world.settings.homebrewFiles}/${RETRO_REPOS[platformOf(query.sys)]}/${branch}/entries`
      const url = `${folder}/${slug}/${file}`
      const answer = await fetchPublic(world, url, { method: 'HEAD', headers: AGENT, ms: 10_000 }).catch(
        () => undefined,
      )
      if (answer?.ok) return { ok: true, url }
    }
    return refuse(404, 'ROM not found in author database (try the author repo link)')
  })
}
