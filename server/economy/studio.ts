/** The studio: a few words become an animation to wear, by what they speak of. */
import { ST_PALS } from '../../common/lottie.ts'
import { ideaHash } from '../../common/shop-ideas.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { tellProfile } from '../people/user.ts'
import { mayAnimate, mayAnimateBanner, ownerPart, storeLottie } from './lottie-files.ts'
import { type Builder, composed } from './studio-builders.ts'

/** The first row with a word that occurs decides, also within another word. */
const BUILDER_WORDS: readonly (readonly [Builder, string])[] = [
  ['petals', 'petal sakura blossom flower leaf leaves'],
  ['speed', 'speed neon bolt lightning flash shonen slash'],
  ['aura', 'fire flame ember chakra energy aura inferno magma phoenix'],
  ['rings', 'ring halo portal circle ripple nova'],
  ['hearts', 'heart love valentine cupid romance'],
  ['snow', 'snow winter frost christmas rain storm drop'],
  ['twinkle', 'star sparkle twinkle glitter shine'],
]
type Pal = keyof typeof ST_PALS
/**
 * Blue has a second row lower down, so weather words yield to a colour named above it: "green
 * storm" is mint, "storm" alone is blue.
 */
const PAL_WORDS: readonly (readonly [Pal, string])[] = [
  ['pink', 'pink rose rosy blush sakura kawaii cute bubblegum love romance heart valentine cupid'],
  ['red', 'red blood crimson'],
  ['blue', 'blue ocean sea aqua sky'],
  ['ice', 'ice frost frozen glacier white'],
  ['mint', 'green mint forest toxic slime'],
  ['blue', 'rain storm drop'],
  ['gold', 'gold yellow sun royal crown'],
  ['violet', 'purple violet void galaxy cosmic arcane'],
  ['ember', 'orange ember fire flame lava sunset'],
]

/**
 * Expects the wish in lower case, as the words are, and gives undefined when no row matches.
 */
const found = <Choice>(rows: readonly (readonly [Choice, string])[], wish: string) =>
  rows.find(([, words]) => words.split(' ').some((word) => wish.includes(word)))?.[0]

const PALS = Object.keys(ST_PALS) as Pal[]

/**
 * Shape and colours are looked up apart, so they may come from different words: "fire heart" makes
 * an aura in pink. Without a word for colour the hash of the wish picks the palette; without one
 * for shape it is twinkle.
 */
export function studioPick(prompt: string): { builder: Builder; pal: Pal } {
  const wish = prompt.toLowerCase()
  return {
    builder: found(BUILDER_WORDS, wish) ?? 'twinkle',
    pal: found(PAL_WORDS, wish) ?? PALS[ideaHash(wish) % PALS.length] ?? 'pink',
  }
}

const WORN = { avatar: 'lottie', banner: 'bannerLottie' } as const

/**
 * Does nothing for a place other than the two in WORN, or when the account is gone. The user is
 * looked up afresh by id, since storing the file was awaited in between.
 */
function wear(world: World, userId: string, place: unknown, path: string) {
  const field = place === 'avatar' || place === 'banner' ? WORN[place] : undefined
  const me = userById(world, userId)
  if (!field || !me) return
  me[field] = path
  // An avatar stamps the card and a banner the look; the other stamp is kept.
  me.pfUpd = { ...me.pfUpd, [field === 'lottie' ? 'card' : 'look']: Date.now() }
  world.save()
}

const stamps = memory(() => ({ last: 0 }))

/** A moment for a file's name: each has its own, however many are made at once. */
function moment(world: World) {
  const own = stamps(world)
  // Two calls in the same millisecond 1000 get 1000 and 1001, and a clock set back still yields a
  // higher number.
  own.last = Math.max(Date.now(), own.last + 1)
  return own.last.toString(36)
}

export function studio(world: World) {
  world.http.post('/api/lottie/studio', async ({ me, body }) => {
    const given = fields(body)
    const prompt = text(given.prompt, 140)
    if (!prompt) refuse(400, 'Describe the deco (e.g. "pink sakura storm")')
    const place = raw(given.wear, 40)
    // These two come before the general check so that the refusal speaks of the place asked for. A
    // banner has to pass both its own and the general one.
    if (place === 'avatar' && !mayAnimate(me)) refuse(402, 'Wearing needs any frame, banner, or Big Uploads perk')
    if (place === 'banner' && !mayAnimateBanner(me)) refuse(402, 'Backgrounds need any banner or Big Uploads perk')
    if (!mayAnimate(me)) refuse(402, 'Studio needs any frame, banner, or Big Uploads perk')
    const { builder, pal } = studioPick(prompt)
    const json = JSON.stringify(composed(builder, ST_PALS[pal]))
    const name = `st_${ownerPart(me)}_${moment(world)}.json`
    const kept = { json, name, day: 'studioDay', what: 'studio makes', failed: 'Could not store studio make' } as const
    // The file is stored before it is worn, so an error thrown here leaves the profile as it was.
    const path = await storeLottie(world, me.id, kept)
    wear(world, me.id, place, path)
    tellProfile(world, me.id)
    return { ok: true, path, builder, palette: pal, worn: place || null }
  })
}
