/** Effects that drift over the whole page: a kind of dot, in two colours. */
import { DRIFTS } from '../page/backdrop.ts'
import { S } from '../page/state.ts'
import { perkOf } from './perks.ts'

type Dot = (color: string, x: number, y: number, radius: number) => string

interface ScreenFxType {
  /** The sizes of the two tiles. */
  s: string
  /** How the dots move, and how long a round takes. */
  k: keyof typeof DRIFTS
  d: string
  dot: Dot
}

/** A dot so many times as wide and high as its radius, in whole pixels where it is not one radius. */
const dot =
  (wide = 1, high = 1, stops = (color: string) => `${color}, transparent`): Dot =>
  (color, x, y, radius) => {
    const edge = (times: number) => (times === 1 ? radius : Math.round(times * radius))
    return `radial-gradient(${edge(wide)}px ${edge(high)}px at ${x}% ${y}%, ${stops(color)})`
  }
const white = () => '#fff, transparent'
const ring = (color: string) => `transparent 60%, ${color} 65%, transparent 75%`
const speck =
  (stops?: typeof white): Dot =>
  (color, x, y) =>
    dot(1, 1, stops)(color, x, y, 1)

const kind = (s: string, k: ScreenFxType['k'], d: string, draw: Dot = dot()): ScreenFxType => ({ s, k, d, dot: draw })

export const FX_TYPES: Readonly<Record<string, ScreenFxType>> = {
  sparkle: kind('260px 260px, 340px 340px', 'fxTwinkle', '3s'),
  snow: kind('300px 300px, 420px 420px', 'fxFall', '8s'),
  rain: kind('120px 220px, 180px 260px', 'fxFallFast', '1.8s', dot(1, 3)),
  embers: kind('200px 240px, 280px 300px', 'fxRise', '6s'),
  bubbles: kind('220px 260px, 300px 340px', 'fxRise', '7s', dot(1, 1, ring)),
  petals: kind('240px 280px, 320px 360px', 'fxFall', '9s', dot(1, 0.7)),
  confetti: kind('160px 200px, 220px 260px', 'fxFallFast', '4s'),
  fireflies: kind('380px 380px, 460px 460px', 'fxDrift', '11s'),
  matrix: kind('90px 300px, 140px 360px', 'fxFallFast', '3s', dot(1, 4)),
  stars: kind('280px 280px, 360px 360px', 'fxTwinkle', '2.6s', dot(1, 1, white)),
  shower: kind('110px 230px, 170px 270px', 'fxFallFast', '1.5s', dot(1, 4)),
  cascade: kind('300px 340px, 420px 460px', 'fxFall', '7s', dot(2, 2)),
  drift: kind('420px 300px, 520px 360px', 'fxDrift', '14s'),
  float: kind('340px 380px, 460px 500px', 'fxRise', '9s', dot(2.5, 2.5)),
  pulse: kind('300px 300px, 400px 400px', 'fxTwinkle', '5s', dot(1.5, 1.5)),
  hail: kind('140px 180px, 200px 240px', 'fxFallFast', '2.2s'),
  wisp: kind('480px 320px, 580px 380px', 'fxDrift', '18s', speck()),
  glimmer: kind('200px 200px, 260px 260px', 'fxTwinkle', '1.6s', speck(white)),
  aurora: kind('500px 300px, 640px 360px', 'fxDrift', '16s', dot(8, 4)),
  comet: kind(
    '140px 260px, 200px 320px',
    'fxFallFast',
    '1.2s',
    dot(1, 5, (color) => `#fff, ${color}`),
  ),
  lantern: kind('240px 300px, 320px 380px', 'fxRise', '8s', dot(2, 2)),
  prism: kind('220px 220px, 300px 300px', 'fxTwinkle', '2s'),
}

const WHITE = ['#ffffff', '#dff3ff'] as const
export const FX_PALETTES: Readonly<Record<string, readonly [string, string]>> = {
  white: WHITE,
  gold: ['#ffd700', '#fff2b0'],
  cyan: ['#00e5ff', '#bff6ff'],
  pink: ['#ff5fa2', '#ffc0da'],
  mint: ['#00ff87', '#c8ffe6'],
  violet: ['#b366ff', '#e3ccff'],
  ember: ['#ff7a3d', '#ffd700'],
  rainbow: ['#ff5f5f', '#00e5ff'],
  crimson: ['#ff2a2a', '#ffb3b3'],
  azure: ['#2f7bff', '#bfe0ff'],
  lime: ['#a3e635', '#e9fec8'],
  magenta: ['#ff2fb3', '#ffc2e2'],
  amber: ['#ffab00', '#ffe6b3'],
  frost: ['#bfe9ff', '#ffffff'],
  rose: ['#fb7185', '#ffe4e6'],
  mono: ['#e8e8e8', '#888888'],
  aurora: ['#7c3aed', '#00e5ff'],
  sakura: ['#ff9ff3', '#ffe3ef'],
}

/** Where the dots stand in their tile, in percent, and their radius in pixels. */
const SEEDS = [
  [20, 25, 2],
  [65, 55, 1.5],
  [85, 15, 2.5],
  [40, 75, 1.5],
  [10, 60, 2],
] as const

function fxStyle(type: string, palette: string, count: number) {
  const look = Object.hasOwn(FX_TYPES, type) ? FX_TYPES[type] : undefined
  if (!look) return ''
  const colors = (Object.hasOwn(FX_PALETTES, palette) && FX_PALETTES[palette]) || WHITE
  const images = SEEDS.slice(0, count).map(([x, y, radius], i) => look.dot(colors[i % 2 ? 1 : 0], x, y, radius))
  const moves = look.k === 'fxTwinkle' ? look.k : 'fxMove'
  return `background-image:${images.join(',')};background-size:${look.s};--drift:${DRIFTS[look.k]};animation:${moves} ${look.d} linear infinite;`
}

/** For a small box that shows what an effect looks like. */
export const fxDemoStyle = (type = '', palette = '') => fxStyle(type, palette, 3)

/** How the chosen effect is drawn; empty without one, and until the catalogue is known. */
export function fxSettingStyle(value = S.tried.settings?.fx ?? S.settings.fx ?? '') {
  if (value === 'sparkle' || value === 'snow') return fxStyle(value, 'white', SEEDS.length)
  const css = value.startsWith('fx:') ? (perkOf(value.slice(3))?.css ?? '') : ''
  const [type = '', palette] = css.split(':')
  return palette === undefined ? '' : fxStyle(type, palette, SEEDS.length)
}
