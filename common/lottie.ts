/** The pieces of which the studio makes its animations, in the form that Lottie players read. */

/** The studio's palettes. Their order matters: a wish that names no colour gets one by its hash. */
export const ST_PALS = {
  pink: ['#ff5fa2', '#ff9ff3', '#f9a8d4'],
  red: ['#e11d48', '#ff6b6b', '#ffb3ab'],
  blue: ['#0ea5e9', '#9bf0ff', '#d6f4ff'],
  ice: ['#a5f3fc', '#e0fbff', '#ffffff'],
  mint: ['#12b981', '#b5ead7', '#e9fbf2'],
  gold: ['#eab308', '#fde89a', '#fff8d6'],
  violet: ['#7c3aed', '#c7b9ff', '#ece7ff'],
  ember: ['#f97316', '#ff4500', '#ffd700'],
} as const

/** A colour as its shares of red, green, blue and opacity. */
export function stHx(colour: string) {
  const hex = colour.replace('#', '')
  const share = (from: number) => Number.parseInt(hex.slice(from, from + 2), 16) / 255
  return [share(0), share(2), share(4), 1]
}

interface Keyframe<Value> {
  /** The frame at which it is reached, and what holds then. */
  t: number
  s: Value
  /** How the way to the next one eases in and out. */
  i?: { x: number; y: number }
  o?: { x: number; y: number }
}

const EASE = { i: { x: 0.833, y: 0.833 }, o: { x: 0.167, y: 0.167 } }

/** Keyframes from times and values. From the last one there is no way on. */
export const stK = <Value>(pairs: readonly (readonly [number, Value])[]): Keyframe<Value>[] =>
  pairs.map(([t, s], i) => (i < pairs.length - 1 ? { ...EASE, t, s } : { t, s }))

/** Where a group of shapes lies, and how it is turned. */
export const stTr = (x = 0, y = 0, rotation = 0) => ({
  ty: 'tr',
  p: { a: 0, k: [x, y] },
  a: { a: 0, k: [0, 0] },
  s: { a: 0, k: [100, 100] },
  r: { a: 0, k: rotation },
  o: { a: 0, k: 100 },
})
