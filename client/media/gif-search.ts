/** GIFs and stickers that the world finds, and a few GIFs of its own for when it finds none. */
import { ApiError, api, path } from '../page/api.ts'
import { S } from '../page/state.ts'

export const GIF_CATS = ['all', 'party', 'funny', 'cute', 'gaming', 'reactions'] as const
export type GifCategory = (typeof GIF_CATS)[number]

interface Packed {
  name: string
  cat: Exclude<GifCategory, 'all'>
  tags: string
}

/** They lie in the world's own `gifs` folder. */
const GIF_PACK: readonly Packed[] = [
  { name: 'celebrate', cat: 'party', tags: 'party celebrate wow' },
  { name: 'laugh', cat: 'funny', tags: 'lol funny laugh' },
  { name: 'love', cat: 'cute', tags: 'love cute hello' },
  { name: 'dance', cat: 'party', tags: 'dance party music' },
  { name: 'cat', cat: 'cute', tags: 'cat lol cute' },
  { name: 'wow', cat: 'reactions', tags: 'wow shock omg' },
  { name: 'gg', cat: 'gaming', tags: 'gg win gaming' },
  { name: 'happy', cat: 'party', tags: 'happy dance' },
  { name: 'hello', cat: 'cute', tags: 'hello hi wave' },
]

/** What a service found, as the world passes it on. */
export interface FoundMedia {
  url: string
  preview: string
  source: string
  title: string
}

export interface Gif {
  url: string
  preview: string
  /** Where it is from, and what it shows. */
  note: string
}

/** The whole address, by which people of other worlds see it too. */
const packedUrl = (name: string) => `${S.apiBase || location.origin}/gifs/${name}.gif`

export const packedGifs = (q: string, category: GifCategory): Gif[] =>
  GIF_PACK.filter(({ cat }) => category === 'all' || cat === category)
    .filter(({ cat, tags }) => `${tags} ${cat}`.includes(q.trim().toLowerCase()))
    .map(({ name, cat }) => ({ url: packedUrl(name), preview: '', note: `offline pack · ${cat}` }))

const PATIENCE = 2_000

/** What the world finds; nothing when it can't. It searches for each person once in two seconds. */
export async function searchMedia(q: string, type: 'gif' | 'sticker', isLastTry = false): Promise<FoundMedia[]> {
  try {
    const { results } = await api<{ results: FoundMedia[] }>('GET', path`/api/media/search?q=${q}&type=${type}`)
    return results
  } catch (error) {
    if (isLastTry || !(error instanceof ApiError) || error.status !== 429) return []
    await new Promise((done) => setTimeout(done, PATIENCE))
    return searchMedia(q, type, true)
  }
}
