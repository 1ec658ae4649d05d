/** Profile effects, profile layouts, and what plays over the whole screen. */
import { artBy, type Perk, rows } from './perk.ts'

/** Ids of the older ones begin with `fx_`. */
const EFFECTS = rows(`
  fx_bubbles #a5f3fc #67e8f9 rise, fx_ember-drift #fb923c #fde047 rise, fx_stardust #fef9c3 #c4b5fd drift,
  fx_pixel-rain #4ade80 #22d3ee fall, fx_neon-waves #22d3ee #f472b6 wave, fx_confetti #f472b6 #facc15 fall,
  fx_meteor #fde68a #fb923c streak, fx_fireflies #d9f99d #fde047 drift, fx_hearts #fb7185 #f9a8d4 rise,
  fx_lightning #e0e7ff #818cf8 flash, fx_sakura #fbcfe8 #f9a8d4 fall, fx_galaxy #a78bfa #f0abfc drift,
  effect_ascendantfx Ascendant #fde68a #c4b5fd rise, effect_titanfx Titan #f59e0b #ef4444 rise,
  effect_ember-storm #f97316 #fca5a5 streak, effect_snowdrift #ffffff #bae6fd fall, effect_bloom #f9a8d4 #fef08a rise,
  effect_tidepool #2dd4bf #7dd3fc wave, effect_petal-storm #f9a8d4 #fecdd3 streak, effect_star-shower #fef9c3 #93c5fd streak,
  effect_bubble-rise #cffafe #a5b4fc rise, effect_aurora-wave #34d399 #a78bfa wave, effect_firefall #fb923c #ef4444 fall,
  effect_moonbeam #e0e7ff #c7d2fe drift`)

/**
 * Takes the prefix off, so `fx_emberdrift` and `effect_emberstorm` are drawn as `emberdrift` and
 * `emberstorm`. Both prefixes end in one set of keys, so the same word under each would leave one
 * look for two effects.
 */
const keyOf = (key: string) => key.replace(/^(fx|effect)_/, '')

export const effectArt = artBy(EFFECTS.map((row) => ({ ...row, key: keyOf(row.key) })))

/**
 * The id keeps its prefix while `css` loses it, to match `effectArt`. An id with `fx_` can still
 * be of the kind `effect`: `fx_bubbles` costs 200 by its kind, not the 150 of a screen effect.
 */
export const effects: readonly Perk[] = EFFECTS.map(({ key, name }) => {
  // A name made from the key begins with the prefix too, as in "Fx Ember Drift", which becomes
  // "Ember Drift". A name given in the table, such as "Ascendant", passes unchanged.
  const called = name.replace(/^(Fx|Effect) /, '')
  return {
    id: key,
    kind: 'effect',
    name: `${called} Effect`,
    desc: `ANIMATED ${called.toLowerCase()} over your profile`,
    css: keyOf(key),
  }
})

const LAYOUTS = rows(`
  aurora #0f766e #7c3aed, candy #db2777 #f59e0b, abyss #0c4a6e #1e1b4b, royal #4338ca #b45309, matrix #14532d #16a34a,
  sunset #be185d #ea580c, mono #52525b #a1a1aa, ocean #0369a1 #0d9488, rose #9f1239 #f472b6, tempest #334155 #6366f1,
  mint #0f766e #34d399, eclipse #27272a #c2410c`)

export const layoutArt = artBy(LAYOUTS)

export const layouts: readonly Perk[] = LAYOUTS.map(({ key, name }) => ({
  id: `layout_${key}`,
  kind: 'layout',
  name: `${name} Layout`,
  desc: `Your whole profile in ${name.toLowerCase()} colours`,
  css: key,
}))

const SCREEN_EFFECTS = `
  sparkle_gold sparkle_cyan snow_white snow_pink rain_cyan rain_violet embers_ember embers_gold bubbles_cyan bubbles_pink
  petals_pink petals_white confetti_rainbow confetti_gold fireflies_mint fireflies_gold matrix_mint stars_white stars_violet
  stars_gold petals_mint rain_white bubbles_white stardust_gold aurora_violet comet_cyan lantern_amber prism_rainbow`

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/**
 * Trimmed first, because the line break at the start would otherwise yield an empty key and a perk
 * without a name.
 */
export const screenEffects: readonly Perk[] = SCREEN_EFFECTS.trim()
  .split(/\s+/)
  .map((key) => {
    // The first part is the type and the second its palette, but the name turns them round:
    // `snow_pink` becomes "Pink Snow FX" with the style `snow:pink`. The exception below makes
    // `stardust_gold` look the same as `stars_gold`, under its own id and name.
    const [type = '', palette = ''] = key.split('_')
    return {
      id: `fx_${key}`,
      kind: 'fx',
      name: `${capital(palette)} ${capital(type)} FX`,
      desc: `ANIMATED ${palette} ${type} over your whole screen`,
      css: key === 'stardust_gold' ? 'stars:gold' : `${type}:${palette}`,
    }
  })
