/** Imports: an animation from the web becomes one of this world's, without what could reach into the page. */
import { isFields } from '../../common/lottie-safety.ts'
import { fetchPublic, Unreached } from '../core/fetch-public.ts'
import { Refusal, refuse } from '../core/http.ts'
import { chance } from '../core/ids.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { checkDay, mayAnimate, ownerPart, storeLottie } from './lottie-files.ts'
import { lottieFault, stripLottie } from './lottie-rules.ts'

const HEADERS = { 'User-Agent': 'BrimlakeLottieImport/1.0', Accept: 'application/json' }
/**
 * The limit while fetching is higher than the one for keeping, since cleaning can make a file
 * smaller.
 */
const MOST_FETCHED = 300 * 1_024
const MOST_KEPT = 250 * 1_024
/**
 * Counts hops after the first address, so one import makes four requests at most.
 */
const MOST_REDIRECTS = 3

/**
 * Keyed by the reason that Unreached carries: the status to answer with, and the words.
 */
const REFUSALS = {
  unknown: [400, 'Import host does not resolve'],
  private: [403, 'Import host is not public'],
  'too big': [413, 'File too big (300KB cap)'],
  failed: [502, 'Import fetch failed (timeout/offline)'],
} as const

/** The text behind an address. Each redirect is tested like the address itself. */
async function lotFetchGuarded(world: World, address: string, redirects = 0): Promise<string> {
  if (!URL.canParse(address)) refuse(500, 'Import failed')
  // Tested again at every hop, so an https page can't lead on to an http one.
  if (new URL(address).protocol !== 'https:') refuse(400, 'Only https:// URLs can be imported')
  const answer = await fetchPublic(world, address, { headers: HEADERS, ms: 12_000, most: MOST_FETCHED }).catch(
    (error: unknown) => {
      // Any other error counts as a failed fetch and becomes a 502.
      const [status, words] = REFUSALS[error instanceof Unreached ? error.why : 'failed']
      return refuse(status, words)
    },
  )
  const { status, headers } = answer
  const next = headers.get('location')
  // A redirect without a location isn't followed; it ends below as an answer that isn't ok.
  if (status >= 300 && status < 400 && next) {
    if (redirects >= MOST_REDIRECTS) refuse(400, 'Too many redirects')
    // A relative target is resolved against the current address, so /b.json stays on the same
    // host. One that can't be read is passed on as it is, and the next call refuses it.
    return lotFetchGuarded(world, URL.canParse(next, address) ? new URL(next, address).href : next, redirects + 1)
  }
  if (!answer.ok) refuse(502, `Import source answered ${status}`)
  return answer.text()
}

function parsed(source: string): unknown {
  try {
    return JSON.parse(source)
  } catch {
    return refuse(400, 'URL did not return JSON')
  }
}

/** The animation as it is kept, and how much was taken out of it. */
function cleaned(document: unknown) {
  try {
    const fault = lottieFault(document)
    // lottieFault has already refused what isn't an object; the second test only tells the type
    // checker so.
    if (fault || !isFields(document)) return refuse(400, `Rejected: ${fault}`)
    // Must come before the text is made, as it changes the document itself. The count is written
    // last, over any _bmStripped that the source brought along.
    const stripped = stripLottie(document)
    return { stripped, json: JSON.stringify({ ...document, _bmStripped: stripped }) }
  } catch (error) {
    // One that is nested too deep to be walked.
    throw error instanceof Refusal ? error : new Refusal(500, 'Import failed')
  }
}

export function lottie(world: World) {
  world.http.post('/api/lottie/import', async ({ me, body }) => {
    if (!mayAnimate(me)) refuse(402, 'Importing needs any frame, banner, or Big Uploads perk')
    const url = text(fields(body).url, 500)
    // The ending may be in capitals and be followed by a query or a fragment: a.JSON?v=2 passes.
    if (!/^https:\/\/.+\.json([?#]|$)/i.test(url)) refuse(400, 'Give an https:// .json URL')
    // Saves a useless fetch when the day is used up. Nothing is counted yet; storeLottie checks
    // again and then counts.
    checkDay(me, 'lotDay', 'imports')
    const document = parsed(await lotFetchGuarded(world, url))
    const { stripped, json } = cleaned(document)
    // Measured on the text that will be stored, with the mark of what was taken out.
    if (json.length > MOST_KEPT) refuse(413, 'File too big after cleaning (250KB cap)')
    // The owner's part tells whose file it is; the time and the random end keep names apart.
    const name = `u_${ownerPart(me)}_${Date.now().toString(36)}_${chance(6)}.json`
    const kept = { json, name, day: 'lotDay', what: 'imports', failed: 'Could not store import' } as const
    return { ok: true, path: await storeLottie(world, me.id, kept), stripped }
  })
}
