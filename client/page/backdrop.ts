/** What lies behind the page: a tile or a picture, dots that drift, and a gradient, on one layer. */
import { cssUrl, U } from './address.ts'
import type { Backdrop } from './themes.ts'

/**
 * Encoding the whole drawing is needed because a bare # in a colour such as #ff9ff3 would end the
 * data and begin a fragment.
 */
const svg = (width: number, height: number, content: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`)}`

/**
 * The point is the middle of the pad, and the toes lie above it. For x = 38 the two halves of the
 * pad centre on 30 and 46 and overlap, with toes at 22, 38 and 54. The fill comes from the
 * surrounding group.
 */
const paw = (x: number, y: number) => `
  <ellipse cx="${x - 8}" cy="${y}" rx="12" ry="9"/><ellipse cx="${x + 8}" cy="${y}" rx="12" ry="9"/>
  <ellipse cx="${x - 16}" cy="${y - 17}" rx="6" ry="7"/><ellipse cx="${x}" cy="${y - 22}" rx="6" ry="7"/><ellipse cx="${x + 16}" cy="${y - 17}" rx="6" ry="7"/>`

/** Signs at their places: x, y, size, opacity and the sign itself. */
const signs = (...placed: readonly (readonly [x: number, y: number, size: number, opacity: number, sign: string])[]) =>
  placed
    .map(
      ([x, y, size, opacity, sign]) =>
        `<text x="${x}" y="${y}" font-size="${size}" opacity="${opacity}">${sign}</text>`,
    )
    .join('')

/**
 * Two arcs of 32 units each span the 64 units of SCALE_TILE, so a row meets its own repetition.
 * The second row there is moved by -16 and -18, half an arc and half the tile's height, and needs
 * a third arc to reach the right edge.
 */
const arches = (y: number) => `<path d="M0 ${y}a16 18 0 0 1 32 0a16 18 0 0 1 32 0"/>`

/**
 * A theme's img is looked up here first; a value that is no key is taken as an address.
 */
export const BG_TILES: Readonly<Record<string, string>> = {
  PAW_TILE: svg(140, 140, `<g fill="#ff9ff3" fill-opacity=".14">${paw(38, 48)}${paw(100, 118)}</g>`),
  BOW_TILE: svg(
    160,
    160,
    signs([12, 44, 34, 0.2, '🎀'], [112, 36, 22, 0.2, '💗'], [100, 132, 30, 0.2, '🎀'], [22, 126, 20, 0.2, '✨']),
  ),
  STAR_TILE: svg(
    150,
    150,
    `<g fill="#fff">${signs([16, 36, 20, 0.16, '✦'], [110, 32, 14, 0.14, '✧'], [100, 122, 24, 0.16, '✦'], [26, 118, 14, 0.14, '🌟'])}</g>`,
  ),
  HEART_TILE: svg(
    150,
    150,
    `<g fill="#ff5fa2">${signs([14, 38, 24, 0.22, '♥'], [112, 34, 16, 0.18, '♥'], [98, 124, 26, 0.2, '♥'], [24, 118, 15, 0.18, '💕'])}</g>`,
  ),
  SCALE_TILE: svg(
    64,
    36,
    `<g fill="none" stroke="#fff" stroke-width="2" stroke-opacity=".1">${arches(36)}<g transform="translate(-16 -18)">${arches(36)}<path d="M64 36a16 18 0 0 1 32 0"/></g></g>`,
  ),
}

/** Where each of two series of dots has come to at the end of a round. */
export const DRIFTS = {
  fxFall: ['0 300px', '0 420px'],
  fxFallFast: ['0 220px', '0 260px'],
  fxRise: ['0 -240px', '0 -340px'],
  fxDrift: ['380px 190px', '-460px 230px'],
  fxTwinkle: ['0 0', '0 0'],
} as const

/**
 * The lists run in parallel: entry i of sizes and drift belongs to entry i of dots. Without dots,
 * the first size goes to the gradient instead.
 */
interface DotLayer {
  dots: readonly string[]
  sizes: readonly string[]
  animation: string
  drift?: readonly string[]
}

/**
 * The size holds both radii, so '3px 2px' gives a flat dot and '1.5px 5px' an upright streak.
 */
const dot = (size: string, at: string, color: string) => `radial-gradient(${size} at ${at}, ${color}, transparent)`

export const BG_DOTLAYERS: Readonly<Record<string, DotLayer>> = {
  stars: {
    dots: [dot('1.5px 1.5px', '20% 30%', '#fff'), dot('1px 1px', '70% 60%', '#ffe9a8')],
    sizes: ['340px 340px', '420px 420px'],
    animation: 'fxTwinkle 3s ease-in-out infinite alternate',
  },
  petals: {
    dots: [dot('3px 2px', '25% 5%', '#ffc0da'), dot('2px 3px', '65% 0%', '#ff9ff3')],
    sizes: ['300px 340px', '380px 400px'],
    animation: 'fxMove 9s linear infinite',
    drift: DRIFTS.fxFall,
  },
  embers: {
    dots: [dot('2.5px 2.5px', '30% 90%', '#ffb84d'), dot('2px 2px', '70% 95%', '#ff7a3d')],
    sizes: ['280px 320px', '360px 400px'],
    animation: 'fxMove 6s linear infinite',
    drift: DRIFTS.fxRise,
  },
  snow: {
    dots: [dot('2px 2px', '30% 5%', '#ffffff'), dot('1.5px 1.5px', '70% 0%', '#dff2ff')],
    sizes: ['260px 380px', '340px 460px'],
    animation: 'fxMove 11s linear infinite',
    drift: DRIFTS.fxFall,
  },
  matrix: {
    dots: [dot('1.5px 5px', '30% 10%', '#00ff87'), dot('1px 4px', '70% 5%', '#00cc6a')],
    sizes: ['140px 320px', '200px 380px'],
    animation: 'fxMove 2.5s linear infinite',
    drift: DRIFTS.fxFallFast,
  },
  aurora: { dots: [], sizes: ['220% 220%'], animation: 'layoutShift 10s ease infinite alternate' },
  waves: { dots: [], sizes: ['200% 200%'], animation: 'layoutShift 12s ease infinite alternate' },
}

/**
 * The layer is made on first use and found by its id afterwards, so repeated painting never adds a
 * second one.
 */
function layer() {
  const known = document.getElementById('theme-bg')
  if (known) return known
  const made = Object.assign(document.createElement('div'), { id: 'theme-bg', ariaHidden: 'true' })
  document.body.prepend(made)
  return made
}

/** The gradient keeps its own size and stands still while dots pass over it. */
function styleOf({ img = '', repeat, size = '150px', anim = '', grad = [] }: Backdrop): Record<string, string> {
  const tile = img && (BG_TILES[img] ?? U(img))
  const { dots = [], sizes = [], animation = '', drift = [] } = BG_DOTLAYERS[anim] ?? {}
  // The first image in CSS lies on top: the tile, then the dots, then the gradient. The sizes and
  // end positions below rely on this order.
  const images = [...(tile ? [cssUrl(tile)] : []), ...dots, ...grad]
  const tiled = !!tile && !!repeat
  const first = tile ? [tiled ? size : 'cover'] : []
  // A way to move without dots is the gradient's own: all of it takes that size.
  const rest = dots.length || tiled ? 'auto' : (sizes[0] ?? 'auto')
  // Subtracting first.length skips the tile, which has no drift. With a tile, petals and one
  // gradient, the four images end at center, 0 300px, 0 420px and center, so only the dots move.
  const ends = images.map((_, i) => drift[i - first.length] ?? (tile ? 'center' : '0 0'))
  // In that same case a repeated tile gives the sizes 150px, 300px 340px, 380px 400px and auto:
  // tile, two dots, gradient.
  return {
    'background-image': images.join(', '),
    'background-size': images.map((_, i) => [...first, ...sizes][i] ?? rest).join(', '),
    ...(tiled && { 'background-repeat': images.map((_, i) => (i ? 'no-repeat' : 'repeat')).join(', ') }),
    ...(tile && { 'background-position': 'center' }),
    ...(drift.length && { '--drift': ends.join(', ') }),
    animation,
  }
}

/**
 * Holds the last style as JSON. Even an empty style reads '{}', so the first call always gets past
 * the comparison.
 */
let painted = ''

/** A picture of one's own, what a theme brings, or nothing. What is there already goes on moving. */
export function paintThemeBg(bg?: Backdrop, customImg = '') {
  const own = layer()
  // A picture of one's own replaces the theme's whole backdrop, including its dots and movement.
  const style = customImg ? { background: `${cssUrl(U(customImg))} center / cover no-repeat` } : bg ? styleOf(bg) : {}
  const next = JSON.stringify(style)
  if (next === painted) return
  painted = next
  // Overwriting the whole text drops what the previous backdrop set, such as --drift or
  // background-repeat, which the next one may not set itself.
  own.style.cssText = 'opacity: 0.55'
  for (const [name, value] of Object.entries(style)) own.style.setProperty(name, value)
  // Words over a bright picture need calmer water.
  const bright = !!customImg || bg?.grad?.some((grad) => grad.startsWith('conic'))
  // A picture of one's own or a conic gradient gives 'bright', another theme backdrop 'dim', and
  // none an empty value.
  document.body.dataset.behind = bright ? 'bright' : bg ? 'dim' : ''
}
