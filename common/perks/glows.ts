/** Name glows: the colour in which a name shines. */
import { type Perk, rows } from './perk.ts'

/**
 * One value per glow: a hex colour, the word `rainbow`, or two colours joined by colons so that
 * they stay a single value. The `#` is needed, since `FFD700` alone would begin with a capital and
 * be read as the name. `ember` and `ember2` are both called "Ember Glow", and only their ids
 * differ.
 */
const GLOWS = rows(`
  gold #FFD700, neon #00E5FF, rose #FB7185, emerald #34D399, sapphire #60A5FA, violet #A78BFA, crimson #F43F5E,
  rainbow rainbow, scarlet #FF3B30, ember #FF7A3D, coral #FF7F6E, salmon #FA9A85, ruby #E0245E, sunset #FF8E53,
  lemon #FFF36D, champagne #F7E7CE, peach #FFCBA4, lime #BFFF00, mint #98FFCF, jade #00C98D, spring #7CFC9A,
  chartreuse #C6F432, neon-green #39FF14, acid #B0FF1A, teal #2DD4BF, turquoise #40E0D0, ocean #1CA3EC, sky #87CEEB,
  azure #3B9EFF, royal #4169E1, steel #8FA9C4, electric #7DF9FF, orchid #DA70D6, plum #C58AD9, magenta #FF3DF2,
  hot-pink #FF69B4, deep-pink #FF1493, white #FFFFFF, silver #C9D1DB, blush #FFB6C9, forest #3FA65A, copper #D98450,
  blood #C1121F, inferno #FF4500, pumpkin #FF7518, seafoam #9FE8C5, wisp #CFE8FF, kelp #6B9E4B, ivory #FFFFE8,
  cream #FFF4D2, lilac #D4B5F5, mauve #D8A6E0, ice-cyan #B5F5FF, powder #B8DBF2, flamingo #FC8EAC, raspberry #E3255F,
  tangerine #FF9A2E, apple #8DD13F, pine #2F8F6B, glacier #A8E4F5, lagoon #17C3B2, midnight #5468D4, candy #FF8AD8,
  grape #9B5DE5, honey #FBBF24, rust #C8553D, slate #94A3B8, rosewood #C2586C, aqua #22E6E6, peri #A5B4FC,
  moss #8DA35B, clay #C98768, frost #D9F2FF, wine #B03A5B, dusk #9A86C8, dawn #FFC3A6, tide #4CC9F0,
  ember-light #FFB27A, comet #BDE4FF, frostbite #8FD8FF, candlelight #FFD58A, meadow #93DB6E, rain #86B6E8,
  blizzard #E6F7FF, north-star #FFF9C9, quartz #F3C6D6, onyx #8A8FA3, topaz #FBBF24, jasper #D65A45, opal #CFF5EC,
  graffiti_pink graffiti:#ff2fb3:#7c3aed, graffiti_volt graffiti:#c8ff00:#00e5ff,
  graffiti_ember graffiti:#ff4500:#ffb84d, graffiti_jade graffiti:#39ff14:#00c98d,
  graffiti_ocean graffiti:#00e5ff:#4169e1, graffiti_gold graffiti:#ffd700:#ff7a00,
  garnet #B5344B, peridot #B4D84A, cobalt #3366E6, spruce #4F9A83, eggplant #8A5AA8, driftwood #B8A48C,
  terracotta #E2725B, reef #FF8B7B, sand #E8D3A2, maroon #A83250, ink #6A78B8, smoke #AEB4BF, ash #B9B4AC,
  abyssal #3D7EA6, wisteria #C3A6F0, iris #7B6CF0, mist #CAD8E0, cinder #E0785A, moonbeam #E4E8FF, sunbeam #FFE873,
  daybreak #FFAE8A, ember2 #FF5A2B, tidepool #3FD0C9, orchid2 #E58BE8, fern #6FBF73, galaxy #8F7BFF, magma #FF5722,
  arctic #C6F1FF, viper #7CE04C`)

/**
 * Gives what depends on the form of the value. The return type insists on `desc`, because a perk
 * built by spreading a mere `Partial` could lack it.
 */
const said = (name: string, css: string): Partial<Perk> & Pick<Perk, 'desc'> => {
  if (css === 'rainbow') return { desc: 'ANIMATED every colour there is, sliding over your name' }
  // Sprayed glows carry their own price, so `glow_graffiti_pink` costs 300 where a plain colour
  // costs 100. The rainbow has none here, as prices.ts lists it by id at 250.
  if (css.startsWith('graffiti:'))
    return { desc: 'ANIMATED two colours sprayed across your name', glyph: '✒️', price: 300 }
  return { desc: `Your name in ${name.toLowerCase()} light` }
}

/**
 * `css` is the value itself, not a key, so glows need no map of looks. What `said` returns is
 * spread last and would replace a field of the same name above it.
 */
export const glows: readonly Perk[] = GLOWS.map(({ key, name, values: [css = ''] }) => ({
  id: `glow_${key}`,
  kind: 'glow',
  name: `${name} Glow`,
  css,
  ...said(name, css),
}))
