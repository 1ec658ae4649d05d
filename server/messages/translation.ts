/** Texts in another language, for those who own a translator. */
import { isRefusal, withoutLinks } from '../../common/translation.ts'
import { refuse } from '../core/http.ts'
import { fields, text } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { throttle, write } from './assistant.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** The language that the person last had something translated into. */
    transLang?: string
  }
}

const TRANSLATORS = ['translate_t1', 'translate_t2', 'translate_t3']
const KEPT = 500

const transCache = memory(() => new Map<string, string>())
const transThrottle = throttle(3_000, 'translating — wait a moment')

/** The translation, or nothing when there is none to be had. */
async function translate(world: World, words: string, target: string) {
  const task = `Translate the following text to ${target}. Reply with ONLY the translation, nothing else:`
  const answer = await write(world, `${task}\n\n${words.slice(0, 500)}`)
  // White space goes first, so that quotation marks stand at the very ends. One is then taken from
  // each end: "Hallo" becomes Hallo.
  const translation = answer
    .trim()
    .replace(/^["']|["']$/g, '')
    .slice(0, 1_500)
  // The caller turns the empty result into a 502 before it reaches the cache, so a refusal is not
  // kept and the next try asks afresh.
  return isRefusal(translation) ? '' : translation
}

export function translation(world: World) {
  world.http.post('/api/translate', async ({ me, body }) => {
    if (!TRANSLATORS.some((perk) => me.entitlements.includes(perk)))
      refuse(402, 'Translator lives in 💎 Shop → Upgrades')
    const given = fields(body)
    const typed = text(given.text, 1_000) || refuse(400, 'empty text')
    const words = withoutLinks(typed) || refuse(400, 'links are not translated — paste the text itself')
    // The language asked for comes first, then the one used last, then English.
    const target = text(given.target, 40) || me.transLang || 'English'
    me.transLang = target
    // The throttle stands before the look into the cache, so known translations are held back as
    // well.
    transThrottle(world, me.id)
    const known = transCache(world)
    // Case matters in the text but not in the language: "german|Good morning" serves German and
    // german alike, whoever asks.
    const key = `${target.toLowerCase()}|${words}`
    const cached = known.get(key)
    if (cached) return { translation: cached, cached: true }
    const translated = (await translate(world, words, target)) || refuse(502, 'translation unavailable — try again')
    known.set(key, translated)
    // A Map lists its keys in the order they were added, so the first is the oldest. The 501st
    // entry pushes it out, however often it was read.
    const [oldest] = known.keys()
    if (known.size > KEPT && oldest) known.delete(oldest)
    return { translation: translated }
  })
}
