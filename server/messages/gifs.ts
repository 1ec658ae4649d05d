/** GIFs and stickers, found by services for which the world's owner has keys. */
import { giphyLimitOf } from '../../common/capacities.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { fields, link, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { throttle } from './assistant.ts'

interface MediaResult {
  url: string
  preview: string
  source: 'giphy' | 'tenor'
  title: string
}

type Kind = 'gif' | 'sticker'
type Request = Parameters<typeof fetchPublic>[2]

const gifThrottle = throttle(2_000, 'searching - wait a moment')

/** One request and its answer's fields, of which there are none when it is no JSON. */
export async function fetchJSON(world: World, url: string, request: Request = {}, ms = 20_000) {
  // `ms` stands after the spread, so it wins over one inside `request`. A failed connection still
  // rejects here; only a body that can't be parsed turns into no fields.
  const answer = await fetchPublic(world, url, { ...request, ms })
  const json = fields(await answer.json().catch(() => ({})))
  return { ok: answer.ok, status: answer.status, json }
}

/**
 * Anything but an array counts as an empty list, so the searches can map over an answer of
 * whatever shape.
 */
const list = (value: unknown) => (Array.isArray(value) ? value.map(fields) : [])

/** The address of the first of these forms that there is. */
function addressOf(forms: unknown, ...names: readonly string[]) {
  // The names stand in order of preference: a Giphy result without a usable `fixed_width` takes
  // `downsized`, and with neither its `url` is '', for which `results` drops it.
  const urls = names.map((name) => link(fields(fields(forms)[name]).url))
  return urls.find(Boolean) ?? ''
}

async function find(world: World, address: string, listed: string) {
  // A rejected request and an error status both end as an empty list, which lets the route go on
  // to Tenor when Giphy fails.
  const answer = await fetchJSON(world, address).catch(() => undefined)
  return answer?.ok ? list(answer.json[listed]) : []
}

/** What a service found, without what has no picture. */
const results = (found: readonly MediaResult[]) => found.filter(({ url }) => url)

export async function giphySearch(world: World, q: string, type: Kind, limit: number) {
  const { giphyKey, giphyService } = world.settings
  if (!giphyKey) return []
  const most = String(whole(limit, 1, 64, 16))
  // Without search words the spread adds no `q`, and the path changes too: stickers come from
  // `/v1/stickers/trending` instead of `/v1/stickers/search`.
  const query = new URLSearchParams({ api_key: giphyKey, ...(q && { q }), limit: most, rating: 'g' })
  if (q) query.set('lang', 'en')
  const where = `${giphyService}/v1/${type}s/${q ? 'search' : 'trending'}?${query}`
  return results(
    (await find(world, where, 'data')).map(({ images, title }) => ({
      url: addressOf(images, 'fixed_width', 'downsized'),
      preview: addressOf(images, 'fixed_width_small', 'preview_gif'),
      source: 'giphy',
      title: text(title, 200),
    })),
  )
}

export async function tenorServerSearch(world: World, q: string) {
  const { tenorKey, tenorService } = world.settings
  // Tenor is not asked without search words, so only Giphy can answer an empty search.
  if (!tenorKey || !q) return []
  const query = new URLSearchParams({ q, key: tenorKey, limit: '12', media_filter: 'gif' })
  return results(
    (await find(world, `${tenorService}/v2/search?${query}`, 'results')).map((found) => ({
      url: addressOf(found.media_formats, 'gif', 'tinygif'),
      preview: addressOf(found.media_formats, 'tinygif'),
      source: 'tenor',
      title: text(found.content_description, 200),
    })),
  )
}

export function gifs(world: World) {
  world.http.get('/api/media/search', async ({ me, query }) => {
    gifThrottle(world, me.id)
    const q = text(query.q, 120)
    const limit = giphyLimitOf(me)
    const found = await giphySearch(world, q, query.type === 'sticker' ? 'sticker' : 'gif', limit)
    // Tenor is asked only when Giphy leaves nothing. Its request has a fixed limit of 12, so this
    // cut holds it to the member's own: with a limit of 8, four of 12 are dropped.
    const shown = (found.length ? found : await tenorServerSearch(world, q)).slice(0, limit)
    return { results: shown, live: shown.length > 0 }
  })
}
