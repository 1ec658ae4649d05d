/** The themes: what each changes of the page's variables, and what moves behind the page. */

/** Without a theme of one's own. A theme says what differs. */
export const THEME_BASE = {
  bg0: '#08090f',
  bg1: '#101320',
  bg2: '#171b2e',
  bg3: '#0c0e18',
  panel: 'rgb(20 24 42/.72)',
  'panel-solid': '#14182b',
  text: '#eef1ff',
  muted: '#9aa3c0',
  faint: '#6b7392',
  line: 'rgb(255 255 255/.08)',
  hover: 'rgb(255 255 255/.07)',
  active: 'rgb(124 138 255/.18)',
  accent: '#5865F2',
  accent2: '#EB459E',
  input: 'rgb(8 10 18/.7)',
} as const

/**
 * Keys are optional because the painter lays a theme over `THEME_BASE`. Leave a key out rather
 * than set it to undefined, which would overwrite the base value in that spread.
 */
export type ThemeColors = Partial<Record<keyof typeof THEME_BASE, string>>

/** What lies behind the page, topmost first. */
export interface Backdrop {
  /** A tile by its name, or a picture's address. */
  img?: string
  /** The tile covers the window over and over. */
  repeat?: 1
  size?: string
  /** Dots that drift, or the way in which the gradient moves. */
  anim?: string
  /**
   * CSS gradients, as layers of one background. Absent when the tile stands alone. The swatch in
   * theme.ts skips those that start with `linear`, so the way each string begins matters there.
   */
  grad?: readonly string[]
}

export interface Theme {
  /**
   * Must be unique, since lookups take the first match. Ownership is the entitlement `theme_` plus
   * this id, so a changed id no longer matches what people own. `custom` is taken: `applyTheme`
   * handles that word before any lookup.
   */
  id: string
  name: string
  /**
   * Comes from the heading above a row of the table. theme.ts compares it with `Prism`, `Holo` and
   * `Dragon` to switch on the sheen, so renaming one of those headings here switches it off.
   */
  genre: string
  /** Everybody has it. */
  free?: 1
  /**
   * Dark when absent: `applyTheme` fills that in and hands it to the browser as the page's colour
   * scheme.
   */
  scheme?: 'light'
  /** It follows what the device prefers. */
  system?: 1
  /** The name glow that goes with it. */
  glow?: string
  /**
   * Only what differs from `THEME_BASE`; an empty object shows the base itself.
   */
  v: ThemeColors
  bg?: Backdrop
}

/**
 * Gives CSS text that the browser works out, so a result can be the colour or the ground of
 * another mix. The share belongs to `color` and the rest to `ground`; with `transparent` as the
 * ground, a share of 20 leaves the colour at 20% opacity.
 */
const mix = (color: string, share: number, ground: string) => `color-mix(in oklab, ${color} ${share}%, ${ground})`

/** The quieter surfaces follow from a theme's ground, so that menus and fields belong to it. */
function dark([bg0 = '', bg1 = '', accent = '', accent2 = '', text = '', ...more]: readonly string[]): ThemeColors {
  // A sixth colour in the row wins, as with Solarized's `#93a1a1`. Otherwise it is 66% text over
  // `bg1`. Further colours are not read for dark themes.
  const [muted = mix(text, 66, bg1)] = more
  // `line` and `hover` are left out, so the base's thin whites show through, which suit any dark
  // ground. `bg2` and the panels lean a little towards the text colour and so stand out from
  // `bg1`.
  return {
    ...{ bg0, bg1, bg2: mix(bg1, 92, text), bg3: mix(bg0, 55, bg1), accent, accent2, text, muted },
    panel: mix(mix(bg1, 95, text), 72, 'transparent'),
    'panel-solid': mix(bg1, 95, text),
    faint: mix(text, 44, bg1),
    active: mix(accent, 20, 'transparent'),
    input: mix(bg0, 70, 'transparent'),
  }
}

/**
 * The counterpart of `dark` for bright grounds. It sets `line` and `hover` as well, because the
 * base's translucent whites would hardly show on a light page.
 */
function light([bg0 = '', bg1 = '', accent = '', accent2 = '', text = '', ...more]: readonly string[]): ThemeColors {
  // The extra colours go by position: muted, `bg2`, `bg3`, faint. Kitty Milk gives all four; Cream
  // gives none, so its `bg2` is 94% `bg0` with 6% text, and its `bg3` is a step darker at 88%.
  const [muted = mix(text, 72, bg1), bg2 = mix(bg0, 94, text), bg3 = mix(bg0, 88, text), faint = mix(text, 50, bg1)] =
    more
  return {
    ...{ bg0, bg1, bg2, bg3, accent, accent2, text, muted, faint },
    ...{ panel: 'rgb(255 255 255/.8)', 'panel-solid': bg1, input: bg1 },
    line: mix(text, 10, 'transparent'),
    hover: mix(accent, 8, 'transparent'),
    active: mix(accent, 14, 'transparent'),
  }
}

/** Light from two corners. */
const glows = (accent: string, accent2: string) => [
  `radial-gradient(700px 400px at 20% 10%, ${mix(accent, 16, 'transparent')}, transparent)`,
  `radial-gradient(700px 420px at 85% 90%, ${mix(accent2, 20, 'transparent')}, transparent)`,
]
/**
 * The centre lies at 110% of the height, just below the window, so only the upper part of the
 * light is seen. It has no use for the second accent that `backdrop` passes along.
 */
const rise = (accent: string) => [
  `radial-gradient(700px 400px at 50% 110%, ${mix(accent, 28, 'transparent')}, transparent)`,
]
/**
 * Plain and opaque, from `bg0` at the top to `bg1` at the bottom. It is a list of one so that
 * `backdrop` can treat it like the others.
 */
const ground = (bg0: string, bg1: string) => [`linear-gradient(${bg0}, ${bg1})`]
/**
 * Two slanted bands: the first accent peaks at 45% and is gone by 62%, then the second grows until
 * 85% and holds to the edge.
 */
const tide = (accent: string, accent2: string) => [
  `linear-gradient(160deg, transparent 20%, ${mix(accent, 24, 'transparent')} 45%, transparent 62%, ${mix(accent2, 22, 'transparent')} 85%)`,
]
/**
 * The first colour is repeated at the end so that the sweep closes without a hard seam: five
 * colours make six stops.
 */
const foil = (colors: readonly string[]) => [
  `conic-gradient(from 40deg at 50% 30%, ${[...colors, colors[0]].join(', ')})`,
]

/**
 * Only capitals before `_TILE` match, so the lower-case words and colours beside a tile's name are
 * never taken for one.
 */
const TILE = /[A-Z]+_TILE/
/** Dots and ways to move that a row may name; the gradient under them follows from the theme's colours. */
const MOVES = /\b(stars|petals|embers|snow|matrix|aurora|waves)\b/

/**
 * Reads the fourth column of a row, where a tile, a movement, foil colours and `alone` may stand
 * together in any order. `ground` is not looked for: it merely keeps the column from being empty,
 * which gives `BOW_TILE ground` a tile over the plain gradient.
 */
function backdrop(
  words: string,
  [bg0 = '', bg1 = '', accent = '', accent2 = '']: readonly string[],
): Backdrop | undefined {
  // Rows such as Forest, or Macaron with its blank column, get no backdrop at all, not even the
  // plain gradient.
  if (!words) return undefined
  const img = TILE.exec(words)?.[0]
  const anim = MOVES.exec(words)?.[0]
  // With the `g` flag this is the list of whole matches, or null when there are none, which the
  // choice of gradient below relies on.
  const colors = words.match(/#\w+/g)
  // The keys must be words that `MOVES` finds. Petals, snow and matrix have no light of their own
  // and fall back to `ground`.
  const gradients = { aurora: glows, stars: glows, waves: tide, embers: rise }
  // A tile keeps these lights away, except for embers: `SCALE_TILE embers` glows from below, while
  // `SCALE_TILE aurora` moves over the plain ground.
  const own = Object.entries(gradients).find(([name]) => name === anim && (!img || name === 'embers'))?.[1]
  const plain = own?.(accent, accent2) ?? ground(bg0, bg1)
  // The order decides: `alone` drops the gradient, then listed colours make a foil even where the
  // movement has its own light, as in Holo Foil's `aurora`.
  const grad = words.includes('alone') ? undefined : colors ? foil(colors) : plain
  // Parts that don't apply are left out instead of being set to undefined. A tile from the table
  // always repeats.
  return { ...(img && { img, repeat: 1 }), ...(anim && { anim }), ...(grad && { grad }) }
}

/** Name, colours (grounds, accents, text and, where it stands apart, muted text), what lies behind, the glow that goes with it. */
const TABLE = `
= Neon
neon       | Neon Nights   | #04070f #071426 #00e5ff #7c3aed #d9f6ff #6fd7e8 | aurora
= Warm
sunset     | Sunset Blvd   | #150a12 #26121c #ff7a45 #ff4f8b #ffeee4 | embers
= Anime
cyberpunk  | Cyberpunk     | #0a0714 #150d26 #ff2a6d #05d9e8 #f6ecff | aurora
sakura     | Sakura        | #1a0d16 #2a1624 #ff8fb8 #ffc0da #fff0f6 | petals
= Nature
ocean      | Ocean         | #03101c #071d30 #1ca7ec #4ce0d2 #e3f5ff | waves
forest     | Forest        | #08110a #101e13 #4caf6a #c5d86d #ebf7ec
= Fire
volcano    | Volcano       | #120705 #21100c #ff5a1f #ffb13b #ffeee5 | embers
= Space
galaxy     | Galaxy        | #07051a #110d2b #8b6cff #f06ad8 #efeaff | stars
= Fancy
royal      | Royal         | #0c0820 #171036 #7453f5 #f2c14e #f2edff
= Fun
candy      | Candy         | #1c0a1c #2c1230 #ff6fd0 #6fe3ff #fff0fb
= Anime
matrix     | Matrix        | #020a05 #06150b #00c46a #9dff57 #d8ffe6 | matrix
= Dark
abyss      | Abyss         | #020509 #060c14 #2a77ae #2bc4b2 #dfeaf4
= Minimal
mono       | Mono          | #0b0b0c #151517 #8b8d94 #c9cbd2 #f1f1f3
= Light
cream      | Cream         | #f6f0e3 #fffdf7 #a06234 #b84c71 #3a2c1c
= Dark
crimson    | Crimson       | #10050a #1f0a12 #e0284f #ff8a5c #ffe9ec
= Anime
akame      | Akame         | #0d0506 #1b0a0d #d81f3c #ff6b4a #ffe8e8 | embers
akamenew   | Akame Bloom   | #12060b #220d16 #e83a5f #ffa3bd #ffeaf0 | petals
= Neon
ultraviolet | Ultraviolet  | #0b0418 #170a2e #9d4dff #ff4fd8 #f3e8ff | aurora
= Fresh
mint       | Mint          | #06120f #0d201b #2fbf9a #8ee8c0 #e6fbf4
= Soft
peach      | Peach         | #1a0f0c #2a1a15 #ff9a76 #ff7aa2 #fff1ea
= Fancy
gold       | Gold          | #110c03 #1f1707 #d9a520 #ffdd7a #fff6de
= Sleek
silver     | Silver        | #0b0e13 #161b23 #7f9bbd #c8d3e2 #eef3f9
= Dark
blood      | Blood Moon    | #0c0203 #1a0608 #c4161c #ff6a3d #ffe4e1 | embers
= Winter
frost      | Frost         | #06101a #0e1d2c #5cb6e8 #b3e5ff #eaf7ff | stars
= Nature
lagoon     | Lagoon        | #031416 #082326 #16b3ac #7ae0a6 #e0faf7 | waves
= Fire
ember      | Ember         | #130a05 #22140c #f07a2b #ffcf5c #fff0e2 | embers
= Dark
storm      | Storm         | #090c13 #131924 #6c8cd5 #f0d264 #e8eefa
= Fun
grape      | Grape         | #100819 #1d1030 #9b5de5 #f15bb5 #f3eaff
= Winter
glacier    | Glacier       | #e4f1f8 #fafdff #2678a6 #5b6fd0 #12303f
= Fun
bubblegum  | Bubblegum     | #1c0b18 #2e1428 #ff78b9 #8ad8ff #fff0f8
= Minimal
onyx       | Onyx          | #000000 #08080a #6d7bff #b8bcc8 #f4f4f6
= Light
pearl      | Pearl         | #efedf2 #ffffff #7a62b5 #b84b85 #2c2638
= Nature
moss       | Moss          | #0b0f07 #161d0f #8aa83f #d8b65a #f1f5e2
= Dev
solarized  | Solarized     | #00212b #002b36 #268bd2 #d33682 #e6ecec #93a1a1
= Dark
dracula    | Dracula       | #16171f #21222c #bd93f9 #ff79c6 #f8f8f2 | aurora
= Dev
nord       | Nord          | #20252f #2b313d #88c0d0 #b48ead #eceff4
= Retro
gruvbox    | Gruvbox       | #1d2021 #282828 #d79921 #fb6c4c #fbf1c7 #bdae93
= Cozy
mocha      | Mocha         | #14100e #211a17 #c08a5e #e0a99a #f7ece4
= Light
latte      | Latte         | #ece3d8 #fbf7f2 #8f5f3a #b5526a #3b2a1e
= Dark
twilight   | Twilight      | #0d0a1c #19142f #8a7bff #ff8fa8 #f0ecff | aurora
= Fire
magma      | Magma         | #0f0403 #1e0906 #ff4a1c #ffc02e #ffeade | embers
= Girly
kittybow   | Kitty Bow     | #230a1c #3a1030 #ff69b4 #ff9ff3 #ffe9f6 #e8a4cf | BOW_TILE petals | hotpink
kittymilk  | Kitty Milk    | #fdf0f5 #ffffff #ff69b4 #b366ff #5c1f42 #a05a7e #f7dce9 #efc4d8 #c08aa5 | PAW_TILE alone | raspberry
kittystar  | Kitty Star    | #180d26 #28163c #ff8ad4 #ffe27a #fff0fb | STAR_TILE stars | candy
cutecore   | Cutecore      | #1f0f1c #311a2e #ff9ecb #a9d8ff #fff2f9 | petals | blush
dollhouse  | Dollhouse     | #210a17 #361326 #ff5fa8 #ffc46b #ffedf5 | aurora | flamingo
strawberry | Strawberry    | #1e070d #330f19 #ff4d6d #ffb3c1 #ffecef | HEART_TILE petals | raspberry
macaron    | Macaron       | #f8eef4 #fffbfd #b0518f #3e7d76 #4a2840 | | magenta
ribbon     | Ribbon        | #1f0815 #341024 #ff3d94 #ffd1e6 #ffebf4 | BOW_TILE ground | deeppink
blush      | Blush         | #1d1013 #301c20 #f58ba0 #f7c6a3 #fff1f1 | aurora | blush
cupcake    | Cupcake       | #1b0e1d #2d1a31 #ff8fc7 #8fe3d0 #fff1fa | stars | candy
pawprints  | Paw Prints    | #1a0c18 #2c1629 #ff85b3 #ffb88a #ffeff6 | PAW_TILE petals | rose
lovecore   | Lovecore      | #1c050d #300b19 #ff2f63 #ff9bb5 #ffe8ed | HEART_TILE embers | ruby
= Dragon
emberdrake | Ember Drake   | #120303 #260808 #ff4500 #ffb84d #ffe9d6 | SCALE_TILE embers | inferno
jadedrake  | Jade Drake    | #03100a #082016 #12a866 #c9f26b #e2fbee | SCALE_TILE embers | neongreen
blooddrake | Blood Drake   | #0f0204 #210609 #c8102e #ff7b6b #ffe5e5 | SCALE_TILE ground | blood
stormdrake | Storm Drake   | #050a16 #0d172a #3d8bff #ffe14d #e4efff | SCALE_TILE stars | electric
golddrake  | Gold Drake    | #120b02 #241805 #e0a100 #ff8f3a #fff4da | SCALE_TILE embers | gold
shadowdrake | Shadow Drake | #07040d #120b1d #8a4fd8 #b3123f #efe6fb | SCALE_TILE aurora | wine
= Prism
prismpop   | Prism Pop     | #0d0818 #1a112c #ff4fa3 #37d8ff #f7efff | aurora | rainbow
candystorm | Candy Storm   | #170820 #281238 #ff5cc8 #ffd447 #fff0fd | aurora | graffiti_pink
oilspill   | Oil Spill     | #06080c #10141b #3fc1a5 #b05cff #e8f1f4 | waves | ocean
sunburst   | Sunburst      | #150a03 #281507 #ff8c1a #ff3d7f #fff2e0 | embers | sunset
tidepool   | Tidepool      | #03131a #0a232c #1fb6c9 #ff8f7a #e2f8fb | waves | lagoon
nebulaswirl | Nebula Swirl | #0a0619 #160f2d #a45cff #ff6fb0 #f2eaff | STAR_TILE stars | grape
peacock    | Peacock       | #031214 #082326 #0fa3a3 #5162f0 #e0f7f5 | aurora | teal
gumball    | Gumball       | #150a1a #25142e #ff5fb0 #5fd0ff #fdf0fb | stars | magenta
wildberry  | Wildberry     | #140616 #250e29 #c43bd0 #ff5d7d #fbeafd | aurora | raspberry
citruspunch | Citrus Punch | #111003 #211e08 #f0b400 #ff6a2b #fffbe0 | embers | tangerine
cottoncandy | Cotton Candy | #f3eefb #fffdff #b0509e #3474b4 #3d2650 | | candy
inkbloom   | Ink Bloom     | #070716 #111129 #5661f2 #e86bd6 #ececff | aurora | orchid
= Glowlab
voltlab    | Volt Lab      | #050c03 #0d1a08 #4fc414 #e6ff3d #effde4 | matrix | neongreen
roselab    | Rose Lab      | #160a0d #281519 #d9637a #f2b59b #ffeeee | embers | rosewood
frostlab   | Frost Lab     | #060d16 #0f1b29 #6aaeff #d0ecff #eaf4ff | snow | comet
honeylab   | Honey Lab     | #130c02 #241907 #e8a317 #ffd98a #fff5de | embers | honey
kelplab    | Kelp Lab      | #05100c #0d1f19 #3f9f7a #b9c95a #e8f6ee | waves | kelp
perilab    | Peri Lab      | #0a0b1b #141730 #7f8cff #c4b5ff #eceeff | aurora | peri
coppershop | Copper Shop   | #120a06 #22150e #c9743c #6fc2b0 #fbeee5 | embers | copper
wispwillow | Wisp Willow   | #080d0c #121c1a #6fb8a3 #dcecc0 #ecf6f1 | stars | wisp
tidalcore  | Tidal Core    | #030c18 #09182c #2370d8 #3fe0c5 #e2efff | waves | tide
dawnpatrol | Dawn Patrol   | #120c18 #20172a #ff9478 #8fa8ff #fff0ec | aurora | dawn
= Holo
holofoil   | Holo Foil     | #0a0d14 #141a26 #ccfbf1 #f9a8d4 #eef4ff | aurora #ccfbf1 #a5b4fc #f9a8d4 #fde68a #a3e635 | opal
holopink   | Holo Pink     | #150810 #24121d #ff8fcf #c4b5fd #fff0f8 | aurora #fbcfe8 #f9a8d4 #c4b5fd #fda4af #fde68a | magenta
holofrost  | Holo Frost    | #071019 #101d2a #a5e3ff #c7d2fe #eef9ff | snow #e0f2fe #a5f3fc #c7d2fe #bae6fd #f0f9ff | comet
holovoid   | Holo Void     | #040308 #0d0a16 #a78bfa #22d3ee #efeaff | aurora #312e81 #6d28d9 #0e7490 #9d174d #1e1b4b | electric`

/**
 * `dark` must stay first: theme.ts falls back to the first theme for an unknown id or one that
 * isn't owned. `light` and `dark` must keep their ids too, since `system` is resolved to one of
 * them when it is applied.
 */
const FREE: readonly Theme[] = [
  { id: 'dark', name: 'Dark Ultra', genre: 'Core', free: 1, v: {} },
  {
    ...{ id: 'midnight', name: 'Midnight OLED', genre: 'Core', free: 1 },
    v: {
      ...{ bg0: '#000', bg1: '#050507', bg2: '#0b0b10', bg3: '#000', accent: '#7c8aff' },
      ...{ panel: 'rgb(12 12 16/.8)', 'panel-solid': '#0c0c11' },
    },
  },
  {
    ...{ id: 'light', name: 'Light', genre: 'Core', free: 1, scheme: 'light' },
    v: {
      ...{ bg0: '#eef1fb', bg1: '#ffffff', bg2: '#f2f4fc', bg3: '#e4e8f7', input: '#ffffff' },
      ...{ panel: 'rgb(255 255 255/.78)', 'panel-solid': '#ffffff', text: '#151a30', muted: '#5b6280' },
      ...{ faint: '#8b91ad', line: 'rgb(20 26 60/.1)', hover: 'rgb(88 101 242/.08)', active: 'rgb(88 101 242/.14)' },
    },
  },
  { id: 'system', name: 'System', genre: 'Core', free: 1, system: 1, v: {} },
]

/**
 * Judges by the red pair alone: Cream's `#f6f0e3` gives 246 and counts as bright, Neon's `#04070f`
 * gives 4 and doesn't. Without a colour the number is NaN, and the answer is false.
 */
const isBright = (color = '') => Number.parseInt(color.slice(1, 3), 16) > 128

/**
 * Turns the table into themes in the order of its rows. Headings yield nothing; they only set the
 * genre for what follows.
 */
function* inTable(): Generator<Theme> {
  // Carried from one line to the next, so a row belongs to the nearest heading above it. The same
  // heading may come back later, as `Dark` does.
  let genre = ''
  for (const line of TABLE.trim().split('\n')) {
    if (line.startsWith('= ')) {
      genre = line.slice(2)
      continue
    }
    // The padding that lines up the columns is trimmed away. Columns missing at the end read as
    // empty, and a missing glow stays undefined.
    const [id = '', name = '', palette = '', behind = '', glow] = line.split('|').map((part) => part.trim())
    // Colours must be one space apart. A second space would add an empty entry and shift every
    // later colour by one place, and the defaults in `dark` and `light` don't replace an empty
    // text.
    const colors = palette.split(' ')
    // The first ground settles both how the surfaces are derived and which scheme is named, so the
    // two can't disagree.
    const bright = isBright(colors[0])
    const bg = backdrop(behind, colors)
    yield {
      ...{ id, name, genre, v: bright ? light(colors) : dark(colors) },
      ...(bright && { scheme: 'light' as const }),
      ...(bg && { bg }),
      ...(glow && { glow: `glow_${glow}` }),
    }
  }
}

/**
 * Built once, when the module loads. The free themes come first, which the fallback to the first
 * entry depends on.
 */
export const THEMES: readonly Theme[] = [...FREE, ...inTable()]
