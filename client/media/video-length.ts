/** How long a video may play behind things, by the tier that someone owns. */
import { U } from '../page/address.ts'
import { ent } from '../page/state.ts'
import { ytId } from './youtube.ts'

/** The longest first. */
const TIERS = [
  ['amb_t5', 360, 'Ambient 6 Hours (T5)'],
  ['amb_t4', 240, 'Ambient 4 Hours (T4)'],
  ['amb_t3', 120, 'Ambient 2 Hours (T3)'],
  ['amb_t2', 60, 'Ambient 1 Hour (T2)'],
  ['amb_t1', 30, 'Ambient 30min (T1)'],
  ['', 10, 'free (10 min)'],
] as const

const PATIENCE = 8_000

const ambLimitCli = () => TIERS.find(([id]) => !id || ent().includes(id))?.[1] ?? 10

/** The smallest tier that is enough for so many minutes. */
export const ambTierName = (minutes: number) => (TIERS.findLast(([, most]) => minutes <= most) ?? TIERS[0])[2]

/** A video's length in minutes; undefined when it can't be learned. */
function mediaMinutes(address: string) {
  const probe = Object.assign(document.createElement('video'), { preload: 'metadata', muted: true })
  return new Promise<number | undefined>((done) => {
    const end = () => {
      const { duration } = probe
      probe.removeAttribute('src')
      done(Number.isFinite(duration) && duration ? duration / 60 : undefined)
    }
    probe.onloadedmetadata = end
    probe.onerror = end
    setTimeout(end, PATIENCE)
    probe.src = U(address)
  })
}

/** Public services that know how long a video of YouTube is. */
const LENGTHS = ['https://pipedapi.kavin.rocks', 'https://api.piped.private.coffee']
const LENGTH_PATIENCE = 7_000
/** A video whose length nobody tells counts as the longest that there may be. */
const LONGEST = 360

async function ytMinutes(id: string) {
  for (const service of LENGTHS) {
    const signal = AbortSignal.timeout(LENGTH_PATIENCE)
    const answer = await fetch(`${service}/streams/${id}`, { signal })
      .then((found): Promise<{ duration?: unknown }> => found.json())
      .catch(() => undefined)
    const seconds = Number(answer?.duration)
    if (seconds > 0) return Math.ceil(seconds / 60)
  }
  return LONGEST
}

/** Whether an ambient video is short enough for the person. A file whose length is unknown passes. */
export async function ambCheck(address: string) {
  const id = ytId(address)
  const minutes = id ? await ytMinutes(id) : (address && (await mediaMinutes(address))) || 0
  const haveMin = ambLimitCli()
  return { ok: minutes <= haveMin, needMin: Math.ceil(minutes), haveMin }
}

/** Whether a file plays no longer than so many minutes. One whose length is unknown passes. */
export const checkMediaMinutes = async (address: string, most: number) => ((await mediaMinutes(address)) ?? 0) <= most
