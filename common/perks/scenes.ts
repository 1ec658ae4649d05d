/** Six small paintings, each as a banner and, in the right third, as a nameplate. */
import type { Perk } from './perk.ts'

/**
 * The values are spread evenly over the duration: `1;.2;1` in 2 seconds is dimmest after 1. Ending
 * on the first value makes the loop seamless; a list such as `1;0` jumps back at each restart.
 */
const loop = (attribute: string, values: string, seconds: number) =>
  `<animate attributeName='${attribute}' values='${values}' dur='${seconds}s' repeatCount='indefinite'/>`

/**
 * The gradient's id is fixed, so a drawing can hold one sky: a second would repeat the id `g`.
 * `size` is a ready piece of markup, `BANNER` or `PLATE`.
 */
const sky = (top: string, bottom: string, size: string) =>
  `<defs><linearGradient id='g' x1='0' y1='0' x2='0' y2='1'><stop offset='0' stop-color='${top}'/><stop offset='1' stop-color='${bottom}'/></linearGradient></defs><rect ${size} fill='url(#g)'/>`

/**
 * Must agree with the `0 0 400 120` view box given to `painted` below, or the sky no longer fills
 * the picture; `PLATE` is tied to `0 0 320 64` in the same way.
 */
const BANNER = "width='400' height='120'"
const PLATE = "width='320' height='64'"

/**
 * `inside` lands between the tags, so an animation passed there moves or fades this circle alone.
 */
const disc = (x: number, y: number, r: number, fill: string, inside = '') =>
  `<circle cx='${x}' cy='${y}' r='${r}' fill='${fill}'>${inside}</circle>`
const box = (x: number, y: number, width: number, height: number, fill: string, more = '') =>
  `<rect x='${x}' y='${y}' width='${width}' height='${height}' fill='${fill}' ${more}/>`

/**
 * Each row is x, y and the seconds of one twinkle; the differing times keep the stars out of step.
 * They are rendered once, and three banners reuse the string. The positions suit a banner: x 372
 * would lie outside a plate, which is 320 wide.
 */
const STARS = [
  [38, 22, 2],
  [92, 48, 2.6],
  [150, 16, 3.5],
  [236, 34, 2.3],
  [318, 18, 3],
  [372, 52, 2.8],
]
  .map(([x = 0, y = 0, seconds = 2]) => disc(x, y, 1.2, '#fff', loop('opacity', '1;.2;1', seconds)))
  .join('')

/**
 * Drawn around its own origin, so `x` is the middle of the gate and `y` its top, whatever the
 * size. It is 65 units tall: at `y` 22 and size 0.55 its feet stand at 57.75, just inside a
 * plate's 64.
 */
const gate = (x: number, y: number, size: number) =>
  `<g transform='translate(${x} ${y}) scale(${size})' fill='#c8322b'>${box(-44, 0, 88, 7, '#a3211e')}${box(-32, 7, 7, 58, '#c8322b')}${box(25, 7, 7, 58, '#c8322b')}${box(-36, 18, 72, 5, '#c8322b')}</g>`
const bird = (x: number, y: number) =>
  `<path d='M${x} ${y}q4 -5 8 0q4 -5 8 0' fill='none' stroke='#2a1030' stroke-width='1.5'/>`
/**
 * Only the inner template is repeated. Each round is a crest and, through `t`, its mirrored
 * trough, and covers a quarter of the width: at 400 that is 50 and 50, so four rounds reach the
 * right edge exactly.
 */
const water = (y: number, opacity: number, width: number) =>
  `<path d='M0 ${y}${`q${width / 16} -8 ${width / 8} 0t${width / 8} 0`.repeat(4)}' fill='none' stroke='#a9d4ff' stroke-width='2' opacity='${opacity}'/>`
const rain = (x: number, seconds: number) =>
  `<line x1='${x}' y1='30' x2='${x - 6}' y2='46' stroke='#9be7ff' opacity='.5'><animateTransform attributeName='transform' type='translate' values='0 0;8 -20' dur='${seconds}s' repeatCount='indefinite'/></line>`
/**
 * `rise` is given as a positive number and negated here, because y grows downwards: 70 from y 100
 * ends at 30. Both animations share `seconds`, so the spark has faded out when it jumps back to
 * its start.
 */
const spark = (x: number, y: number, rise: number, seconds: number) =>
  `<circle cx='${x}' cy='${y}' r='2.2' fill='#ff9a3d'><animateTransform attributeName='transform' type='translate' values='0 0;6 -${rise}' dur='${seconds}s' repeatCount='indefinite'/>${loop('opacity', '1;0', seconds)}</circle>`
/**
 * `y` is the length of the cord; the body hangs from its end, overlapping it by one unit. With 0
 * seconds the lantern glows steadily.
 */
const lantern = (x: number, y: number, fill: string, seconds: number) =>
  `<line x1='${x}' y1='0' x2='${x}' y2='${y}' stroke='#98907a'/><ellipse cx='${x}' cy='${y + 12}' rx='11' ry='13' fill='${fill}'>${seconds ? loop('opacity', '1;.6;1', seconds) : ''}</ellipse>`
const ring = (x: number, y: number, r: number, stroke: string, inside = '') =>
  `<circle cx='${x}' cy='${y}' r='${r}' fill='none' stroke='${stroke}' stroke-width='3'>${inside}</circle>`

interface Scene {
  key: string
  name: string
  banner: string
  plate: string
}

/**
 * Within a drawing the order of the pieces is the order of painting: later ones cover earlier
 * ones, so the sky or backdrop comes first.
 */
const SCENES: readonly Scene[] = [
  {
    key: 'torii',
    name: 'Torii Sunset',
    banner: `${sky('#2a1245', '#f08a4b', BANNER)}${disc(200, 74, 34, '#ffd27a', loop('opacity', '1;.75;1', 4))}${gate(200, 44, 1)}${bird(86, 34)}${bird(108, 26)}${bird(300, 38)}${box(0, 104, 400, 16, '#140a1e', "opacity='.7'")}`,
    plate: `${sky('#2a1245', '#f08a4b', PLATE)}${disc(268, 36, 18, '#ffd27a')}${gate(268, 22, 0.55)}`,
  },
  {
    key: 'moonwave',
    name: 'Moonlit Waves',
    banner: `${sky('#050b24', '#1d3f78', BANNER)}${STARS}${disc(290, 38, 17, '#f4f1dc')}<circle cx='290' cy='38' r='24' fill='none' stroke='#f4f1dc' opacity='.25'/>${water(92, 0.8, 400)}${water(106, 0.4, 400)}`,
    plate: `${sky('#050b24', '#1d3f78', PLATE)}${disc(276, 24, 11, '#f4f1dc')}<path d='M215 50q9 -6 18 0t18 0t18 0t18 0t18 0t18 0' fill='none' stroke='#a9d4ff' stroke-width='2' opacity='.8'/>`,
  },
  {
    key: 'neonalley',
    name: 'Neon Alley',
    banner: `${box(0, 0, 400, 120, '#08080f')}${box(70, 14, 8, 84, '#22d3ee')}${box(150, 24, 8, 74, '#f472b6')}${box(246, 10, 8, 88, '#a78bfa')}${box(330, 28, 8, 70, '#4ade80')}${rain(110, 0.8)}${rain(196, 1)}${rain(290, 1.2)}${rain(370, 0.9)}${box(0, 98, 400, 22, '#12121c')}`,
    plate: `${box(0, 0, 320, 64, '#08080f')}${box(232, 10, 6, 44, '#22d3ee')}${box(264, 6, 6, 48, '#f472b6')}${box(296, 14, 6, 40, '#a78bfa')}`,
  },
  {
    key: 'starportal',
    name: 'Starfield Portal',
    banner: `${sky('#12062e', '#3a1472', BANNER)}${STARS}${ring(200, 60, 28, '#7c3aed', loop('r', '28;34;28', 3))}${ring(200, 60, 22, '#b78bff')}${disc(200, 60, 12, '#67e8f9', loop('opacity', '1;.5;1', 2))}`,
    plate: `${sky('#12062e', '#3a1472', PLATE)}${ring(268, 32, 18, '#b78bff')}${disc(268, 32, 8, '#67e8f9')}`,
  },
  {
    key: 'emberfield',
    name: 'Ember Battlefield',
    banner: `${box(0, 0, 400, 120, '#1a0606')}${box(0, 96, 400, 24, '#4a1d12')}${spark(80, 100, 70, 3)}${spark(170, 98, 60, 2.5)}${spark(260, 102, 80, 4)}${spark(340, 99, 66, 3.4)}`,
    plate: `${box(0, 0, 320, 64, '#1a0606')}${box(0, 54, 320, 10, '#4a1d12')}${spark(244, 54, 36, 2.5)}${spark(288, 56, 40, 3)}`,
  },
  {
    key: 'lanterns',
    name: 'Paper Lanterns',
    banner: `${sky('#070d28', '#24305e', BANNER)}${STARS}${lantern(110, 34, '#ffb347', 1.8)}${lantern(206, 50, '#f2603c', 2.2)}${lantern(300, 28, '#ffd75e', 2.6)}`,
    plate: `${sky('#070d28', '#24305e', PLATE)}${lantern(246, 16, '#ffb347', 2)}${lantern(290, 24, '#f2603c', 0)}`,
  },
]

/**
 * A bare `#` would start a fragment and cut the data URL short. Percent signs and double quotes
 * are not encoded, so drawings must do without both: the first would read as an escape, the second
 * would end the quoted `url("…")`.
 */
const CODES: Readonly<Record<string, string>> = { '<': '%3C', '>': '%3E', "'": '%27', '#': '%23' }

/**
 * Returns a whole CSS background value. The namespace is needed because an SVG used as an image is
 * parsed as XML. `fill='#fff'` leaves here as `fill=%27%23fff%27`. With `cover`, an element of
 * other proportions crops the edges of the picture.
 */
const painted = (viewBox: string, drawing: string) => {
  const svg = `<svg xmlns='http://www.w3.org/2000/svg' viewBox='${viewBox}'>${drawing}</svg>`
  return `url("data:image/svg+xml,${svg.replace(/[<>'#]/g, (sign) => CODES[sign] ?? sign)}") center/cover`
}

export const scenes: readonly Perk[] = SCENES.flatMap(({ key, name, banner, plate }): Perk[] => [
  {
    id: `banner_${key}`,
    kind: 'banner',
    name: `${name} Banner`,
    desc: 'Animated anime-scene profile banner',
    css: painted('0 0 400 120', banner),
    price: 400,
    anim: true,
  },
  {
    id: `plate_${key}`,
    kind: 'plate',
    name: `${name} Plate`,
    desc: 'Animated anime-scene nameplate',
    css: painted('0 0 320 64', plate),
    price: 350,
  },
])
