/** The gallery of animations that come with every world: what there is, and each one's file. */

import { animation } from './lottie-drawing.ts'
import { type Colors, CURATED, drawn } from './lottie-families.ts'
import { animations } from './perks/animations.ts'
import { CHIBI_ANIMALS, CHIBI_COLORS } from './perks/decos.ts'

/** By variant: a main colour, a lighter one, and one for what shines or lies in shadow. */
const COLORS = Object.fromEntries(
  `pink ff7eb6 ffd1e6 d9488b, love ff4d6d ffb3c1 c9184a, candy ff8fd8 aef3ff ffd166, blush f7a8b8 ffe3e8 d97a8e,
  berry b5389a f3a6e0 6d1f63, rose f2557f ffc2d1 b32650, pearl f4ecff ffffff cbbfe8, flame ff6a2b ffd166 d93a0b,
  neon 39ffce f0ff6a ff3fd0, volt e8ff3a ffffff 8fd400, crimson e11d48 ff9aa8 8a0f2b, azure 2f9bff b8e1ff 0f5fc2,
  gold f5c542 fff0b8 c48a12, violet 9b5cff dcc8ff 5f27c4, frost 8fe3ff f0fcff 4aa9d9, ember ff7a2f ffcf8a c23b0e,
  fire ff5a1f ffd23f c42a0a, blaze ff8b1a fff08a e0440f, inferno d92616 ff9b3d 7a0f14, sun ffc928 fff6c2 ff8f1f,
  blood b3122d ff6b6b 5e0a1a, sunset ff7b54 ffd56b b2498a, magma e63312 ffb03a 4d1420, storm 7aa2ff e3ecff 4a58b8,
  judge ffe27a ffffff b98cff, sky 74c7ff e2f5ff 3b8fd1, ice a5ecff ffffff 5bb8dc, nova ff8ef0 fff2b0 7a5cff,
  halo ffe9a3 ffffff e0b04a, echo 8ef0d2 e6fff7 3fb393, tide 3fc1e0 c6f6ff 1f7fa8, solar ffb020 fff0a8 e8611a,
  lunar cfd6ff ffffff 8a93d6, prism ff7ad9 7affea ffe66a, void 7a3cff c9a6ff 2b1450, lime b6f23a f1ffc4 6fae12,
  aqua 4fe0d0 d4fff9 1f9f98, grape 8f4fd8 d9b8ff 5a2596, acid b8ff2e f3ffb8 5fb81a, mint 7fe8b8 e4fff1 36b383,
  kawaii ffb3da ffffff ff7fc0, lilac c9a8ff f1e6ff 9570dd, heart ff4f7d ffb8cb c91f50, ocean 2a9df4 a8e4ff 1464b0,
  jade 2fbf7f b3f5d0 14744c, shadow 6b6f9c b9bde6 2c2e4a, silver d3dae6 ffffff 8e9ab0, copper d98a5b ffd3b0 96522c,
  star ffd84a fff7cc f29a1f, bloom ff9ecb fff0a8 e0589a, geo b98a5a f0d6a8 6f4a2a, arcane a45cff 7af0ff 5423a8,
  gems 42d6c8 eafffc 2b6fe0, swirl ff6f9f ffffff 7fd6ff, coffee 8a5a3c f3e2d0 5a3521, matcha 8fbf5a eef7d8 55803a,
  cocoa 7a4a36 ffe4d0 4a281c, sakura ffb7d5 fff0f6 e8709f, peach ffbf9b fff0e4 e88a62, lemon ffe76a fffbd6 d9b020,
  cream fff0d2 ffffff e0bf8a`
    .split(',')
    .map((row): [string, Colors] => {
      const [name = '', main, light, deep] = row.trim().split(' ')
      return [name, [`#${main}`, `#${light}`, `#${deep}`]]
    }),
)

export interface GalleryItem {
  /** Below `/lottie/`. */
  file: string
  name: string
  /** `anime`, `game`, `random`, `chibi` or `curated`. */
  cat: string
  tags: readonly string[]
  layers: number
}

const CURATED_NAMES: Readonly<Record<string, string>> = {
  ua_heart: 'Heart Pop',
  ua_star: 'Star Pop',
  dog: 'Doge Bounce',
  emoji_shock: 'Shock Face',
  emoji_tongue: 'Tongue Out',
  emoji_wink: 'Wink Face',
  snowcation: 'Snowcation',
  lf_confetti: 'Confetti',
  lf_rainbow: 'Rainbow',
}

function layersOf(file: string) {
  const [, cat = '', name = ''] = /^([a-z]+)\/([a-z_-]+)\.json$/.exec(file) ?? []
  if (cat === 'curated') return CURATED[name]?.()
  const [family = '', variant = ''] = name.split('-')
  const colors = COLORS[variant]
  return colors && drawn(cat, family, colors)
}

const item = (cat: string, key: string, name: string): GalleryItem => {
  const file = `${cat}/${key}.json`
  const [family = '', variant = ''] = key.split('-')
  return {
    file,
    name,
    cat,
    tags: [family, variant, ...(COLORS[variant] ?? [])].filter(Boolean),
    layers: layersOf(file)?.length ?? 0,
  }
}

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

let items: readonly GalleryItem[] | undefined

/** Everything in the gallery, made out once. */
export function galleryIndex() {
  items ??= [
    ...animations.map(({ id, name }) => {
      const [, cat = '', family, variant] = id.split('_')
      return item(cat, `${family}-${variant}`, name)
    }),
    ...CHIBI_ANIMALS.flatMap(([animal]) =>
      CHIBI_COLORS.map((color) => item('chibi', `${animal}-${color}`, `Chibi ${capital(animal)} ${color}`)),
    ),
    ...Object.entries(CURATED_NAMES).map(([key, name]) => item('curated', key, name)),
  ]
  return { count: items.length, items }
}

/** An animation's file, as players read it; nothing when there is none of that name. */
export function galleryFile(file: string) {
  const layers = galleryIndex().items.some((own) => own.file === file) ? layersOf(file) : undefined
  return layers && animation(file.replace('.json', ''), layers)
}
