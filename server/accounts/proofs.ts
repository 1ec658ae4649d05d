/** Proofs that someone owns a profile elsewhere: a code that they put into its public text, and the look for it. */
import { fetchPublic } from '../core/fetch-public.ts'
import type { World } from '../core/world.ts'
import { CLEAR, draw } from './secrets.ts'

const LASTS = 30 * 60_000
const LONGEST = 5_000_000
const MOST_REDIRECTS = 3

export const EXPIRED = 'challenge expired — get a fresh code first'

export const proofCode = (length: number) => `BRIMLAKE-${draw(CLEAR, length)}`
/** Whether a code that was given out then still counts. */
export const isFresh = (at: string) => Date.now() - Date.parse(at) <= LASTS

interface Read {
  headers?: Record<string, string>
  ms: number
  /** Longer pages that say so are not read. */
  most?: number
}

/** The text at a public address, or nothing. Redirects are followed within the same site. */
export async function pageText(world: World, address: string, { headers, ms, most = LONGEST }: Read) {
  const until = Date.now() + ms
  let url = new URL(address)
  try {
    for (let hop = 0; hop <= MOST_REDIRECTS; hop++) {
      const left = Math.max(1, until - Date.now())
      const answer = await fetchPublic(world, url.href, {
        headers: { 'user-agent': 'Brimlake/1.1', ...headers },
        ...{ ms: left, most: LONGEST },
      })
      const next = answer.headers.get('location')
      if (answer.ok) return Number(answer.headers.get('content-length')) > most ? undefined : await answer.text()
      if (answer.status < 300 || answer.status >= 400 || !next) return undefined
      const { origin } = url
      url = new URL(next, url)
      if (url.origin !== origin) return undefined
    }
  } catch {}
  return undefined
}
