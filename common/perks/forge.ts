/** The forge sets: frames, effects and plates that move, and six painted scenes. */
import { artBy, type Perk, rows } from './perk.ts'

/**
 * The key serves twice, as the end of the id and as the style in `css`. It is written without
 * hyphens because `rows` would drop them from the tables of looks below.
 */
type Entry = readonly [key: string, name: string, desc: string]

const RINGS: readonly Entry[] = [
  ['seraph', 'Seraph Halo', 'Twin gold-white halo rings, slow orbiting spark'],
  ['thornveil', 'Thornveil', 'Dark violet jagged thorn ring'],
  ['tidecaller', 'Tidecaller Ring', 'Cyan counter-rotating wave bands'],
  ['circuit', 'Circuit Crown', 'Neon-green tech dashes, fast spin'],
  ['portalborn', 'Portalborn', 'Magenta/cyan portal glow ring'],
  ['emberhoop', 'Emberhoop', 'Flickering orange ember ring'],
]
const EFFECTS: readonly Entry[] = [
  ['novadrift', 'Nova Drift', 'Rotating nebula swirl across your profile'],
  ['voidmist', 'Void Mist', 'Slow violet fog banks rolling by'],
  ['emberfall', 'Emberfall', 'Rising ember sparks that never land'],
  ['starshower', 'Starshower', 'Diagonal meteor streaks'],
  ['prismtide', 'Prism Tide', 'Hue-cycling tidal bands'],
  ['ghostlight', 'Ghostlight', 'Soft drifting spirit orbs'],
]
const PLATES: readonly Entry[] = [
  ['current', 'Infinite Current', 'Endless cyan current nameplate'],
  ['nightmarket', 'Night Market', 'Magenta lantern-glow nameplate'],
  ['deepfield', 'Deepfield', 'Deep-space starfield nameplate'],
  ['bloombind', 'Bloombind', 'Petal-pink bloom nameplate'],
  ['paperglow', 'Paper Glow', 'Warm paper-lantern nameplate'],
  ['stormcall', 'Stormcall', 'Violet storm nameplate with sheen'],
]

/**
 * Keys here must equal those in `RINGS`, as the perk's `css` is what leads to its look. Colours,
 * style and sign are told apart by their form, so the sparkle of `seraph` may follow its style.
 */
export const forgeFrameArt = artBy(
  rows(`seraph #fff8dc #f2c14e turn ✨, thornveil #7c3aed #1e1033 dashes, tidecaller #67e8f9 #0e7490 turn,
  circuit #4ade80 #052e16 dashes, portalborn #e879f9 #22d3ee turn, emberhoop #fb923c #7f1d1d pulse`),
)
export const forgeEffectArt = artBy(
  rows(`novadrift #f0abfc #818cf8 drift, voidmist #7c3aed #4c1d95 wave, emberfall #fb923c #fde047 rise,
  prismtide #f472b6 #22d3ee wave, ghostlight #e0f2fe #c4b5fd drift`),
)
/**
 * Keyed like `PLATES`, with two colours and the way that they move.
 */
export const forgePlateArt = artBy(
  rows(`current #0e7490 #22a6c9 flow, nightmarket #4a044e #d0368a flow, deepfield #0b1030 #4338ca flow,
  bloombind #9d3a6d #eba0c0 flow, paperglow #8a4b14 #dba04c flow, stormcall #2e1065 #7c6ad9 sheen`),
)

/**
 * Turns the entries of one set into perks at one price. The prefix is separate from the kind
 * because they differ for effects: `novadrift` becomes `fx_novadrift` of the kind `effect`.
 */
const set = (kind: 'frame' | 'effect' | 'plate', prefix: string, price: number, entries: readonly Entry[]) =>
  entries.map(([css, name, desc]): Perk => ({ id: `${prefix}_${css}`, kind, name, desc, css, price }))

/**
 * These prices go on the perks themselves and so win over those by kind: a forge frame costs 300
 * where a plain one costs 80. Their ids share prefixes with the ordinary frames, effects and
 * plates, so a new key must be free there too.
 */
export const forge: readonly Perk[] = [
  ...set('frame', 'frame', 300, RINGS),
  ...set('effect', 'fx', 500, EFFECTS),
  ...set('plate', 'plate', 350, PLATES),
]
