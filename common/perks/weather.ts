/** The fourth wave: weather over the whole screen, weather over a profile, and three app icons that are only given. */
import { artBy, type Perk, rows } from './perk.ts'

/**
 * `css` is a type and a palette around one colon. Both halves go into the id, so a pair may appear
 * just once, though either half may recur.
 */
const SCREEN: readonly (readonly [css: string, desc: string, glyph: string])[] = [
  ['shower:crimson', 'Red streaking rain', '🌧️'],
  ['shower:azure', 'Blue streaking rain', '🌧️'],
  ['shower:frost', 'Icy streaking rain', '🌧️'],
  ['cascade:lime', 'Big soft green falls', '💧'],
  ['cascade:amber', 'Big soft amber falls', '💧'],
  ['cascade:rose', 'Big soft rose falls', '💧'],
  ['drift:magenta', 'Slow wandering magenta', '🌫️'],
  ['drift:mono', 'Slow wandering gray', '🌫️'],
  ['drift:ember', 'Slow wandering embers', '🌫️'],
  ['float:gold', 'Big slow golden rise', '🎈'],
  ['float:white', 'Big slow pale rise', '🎈'],
  ['float:cyan', 'Big slow cyan rise', '🎈'],
  ['pulse:violet', 'Slow breathing violet', '💜'],
  ['pulse:rose', 'Slow breathing rose', '💜'],
  ['pulse:lime', 'Slow breathing lime', '💜'],
  ['hail:frost', 'Dense icy pellets', '🧊'],
  ['hail:azure', 'Dense blue pellets', '🧊'],
  ['hail:mono', 'Dense gray pellets', '🧊'],
  ['wisp:mint', 'Tiny long mint drift', '✨'],
  ['wisp:white', 'Tiny long pale drift', '✨'],
  ['wisp:gold', 'Tiny long gold drift', '✨'],
  ['glimmer:rainbow', 'Micro rainbow twinkles', '✨'],
  ['glimmer:cyan', 'Micro cyan twinkles', '✨'],
  ['glimmer:magenta', 'Micro magenta twinkles', '✨'],
  ['shower:rainbow', 'Rainbow streaking rain', '🌈'],
]

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/**
 * `shower:crimson` becomes `fx_shower_crimson`, named `Crimson Shower FX`. The palette `rainbow`
 * is called `Prism` in the name only: its id stays `fx_shower_rainbow`, and `css` keeps the pair
 * as written.
 */
const screen = SCREEN.map(([css, desc, glyph]): Perk => {
  const [type = '', palette = ''] = css.split(':')
  const color = palette === 'rainbow' ? 'Prism' : capital(palette)
  return { id: `fx_${type}_${palette}`, kind: 'fx', name: `${color} ${capital(type)} FX`, desc, css, glyph }
})

/**
 * `style` holds a key, two colours and a word for the motion, parted by spaces. The styles are
 * joined with commas before they are parsed, so none may contain a comma; the descriptions stay
 * out of that text and may.
 */
const PROFILE: readonly (readonly [style: string, desc: string])[] = [
  ['emberfall #fb923c #fde047 rise', 'falling embers'],
  ['frostfall #e0f2fe #7dd3fc fall', 'falling frost'],
  ['rose-shower #fb7185 #fecdd3 fall', 'rose petals'],
  ['golden-drift #fde68a #fbbf24 drift', 'drifting gold'],
  ['violet-mist #a78bfa #6d28d9 wave', 'violet haze'],
  ['blue-surge #60a5fa #1d4ed8 wave', 'surging blue'],
  ['green-tide #4ade80 #0f766e wave', 'tidal green'],
  ['pink-bloom #f9a8d4 #f472b6 rise', 'blooming pink'],
  ['orange-spark #fdba74 #f97316 flash', 'snapping sparks'],
  ['teal-wave #2dd4bf #0e7490 wave', 'rolling teal'],
  ['silver-rain #e2e8f0 #94a3b8 fall', 'silver drizzle'],
  ['crimson-rise #f87171 #b91c1c rise', 'rising crimson'],
  ['azure-twinkle #7dd3fc #e0f2fe drift', 'azure shimmer'],
  ['limelight #bef264 #84cc16 flash', 'lime glow'],
  ['magenta-fall #f0abfc #d946ef fall', 'magenta rain'],
  ['amber-spin #fbbf24 #b45309 drift', 'swirling amber'],
  ['rose-rise #fda4af #e11d48 rise', 'rising roses'],
  ['gold-fall #fde047 #ca8a04 fall', 'golden rain'],
  ['violet-rise #c4b5fd #7c3aed rise', 'rising violet'],
  ['blue-bolt #bfdbfe #3b82f6 flash', 'electric blue'],
  ['green-flash #bbf7d0 #22c55e flash', 'electric green'],
  ['pink-spin #f9a8d4 #db2777 drift', 'swirling pink'],
  ['teal-fall #5eead4 #0d9488 fall', 'teal rain'],
  ['silver-drift #f1f5f9 #94a3b8 drift', 'drifting silver'],
  ['ember-bloom #fdba74 #ef4444 rise', 'blooming embers'],
  ['stormstrike #fde68a #ef4444 flash', 'lightning striking burning trees'],
  ['rainstorm #bfdbfe #64748b streak', 'driving rain + lightning'],
  ['wildfire #fb923c #dc2626 rise', 'burning forest + rising embers'],
]
/**
 * Parsed once and used twice, for the art and for the perks, so that both work from the same keys.
 */
const STYLES = rows(PROFILE.map(([style]) => style).join())

/**
 * Ends up among the effects in `styles.ts`, where `styleOf` looks drawings up by key.
 */
export const weatherArt = artBy(STYLES)

/**
 * The description is fetched from `PROFILE` by position, so the parsed rows must match it one for
 * one and in order; a row lost or moved would give those after it the wrong text. `css` holds the
 * bare key here, not a CSS value: `rose-shower` gets the id `effect_rose-shower` and the
 * description `ANIMATED rose petals`.
 */
const profile = STYLES.map(
  ({ key, name }, i): Perk => ({
    id: `effect_${key}`,
    kind: 'effect',
    name: `${name} Effect`,
    desc: `ANIMATED ${PROFILE[i]?.[1]}`,
    css: key,
  }),
)

/**
 * Like the app icons in `scenery.ts`, it carries its glyph in `css`. `hidden` sets it apart from
 * the other perks here, and it names no price.
 */
const honour = (key: string, css: string, name: string, desc: string): Perk => ({
  id: `appicon_${key}`,
  kind: 'appicon',
  name,
  desc,
  css,
  hidden: true,
})

/**
 * The screen effects and profile effects keep the order of their tables, and the three honours
 * come last.
 */
export const weather: readonly Perk[] = [
  ...screen,
  ...profile,
  honour('legend', '👑', 'Legend Icon', 'App icon for Legends - granted, never bought'),
  honour('crown', '🤴', 'Crown Icon', 'App icon for co-owners - granted, never bought'),
  honour('owner', '⚡', 'Owner Icon', 'The founder mark - never granted, never bought'),
]
