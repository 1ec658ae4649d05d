/** Seven ways in which small shapes fly, fall and shine: what the studio composes its animations of. */
import { type ST_PALS, stHx, stK, stTr } from '../../common/lottie.ts'

type Palette = (typeof ST_PALS)[keyof typeof ST_PALS]
type Pairs<Value> = readonly (readonly [number, Value])[]
type Place = readonly [number, number, number]

const FRAMES = 60

/**
 * In Lottie the flag a tells whether k is one value or a list of keyframes.
 */
const still = <Value>(k: Value) => ({ a: 0, k })
const moving = <Value>(pairs: Pairs<Value>) => ({ a: 1, k: stK(pairs) })

/**
 * Opacity, rotation, position and scale of a layer. Position must be given; the others fall back
 * to opaque, unturned and full size.
 */
interface Motion {
  o?: object
  r?: object
  p: object
  s?: object
}

/**
 * Wraps the shapes in one group of a shape layer that lasts the whole loop. A Lottie group ends
 * with its transform, so callers put one last in the list.
 */
function stLayer(name: string, i: number, { o = still(100), r = still(0), p, s }: Motion, it: readonly object[]) {
  const ks = { o, r, p, a: still([0, 0, 0]), s: s ?? still([100, 100, 100]) }
  const times = { sr: 1, ks, ao: 0, shapes: [{ ty: 'gr', it }], ip: 0, op: FRAMES, st: 0, bm: 0 }
  return { ddd: 0, ind: i + 1, ty: 4, nm: `${name}${i}`, ...times }
}

const ellipse = (w: number, h: number) => ({ d: 1, ty: 'el', s: still([w, h]), p: still([0, 0]) })
const fill = (colour: string) => ({ ty: 'fl', c: still(stHx(colour)), o: still(100) })
const stroke = (colour: string, w: number) => ({
  ...{ ty: 'st', c: still(stHx(colour)), o: still(100), w: still(w) },
  ...{ lc: 2, lj: 2 },
})

/** A layer with one ellipse. */
const stEl = (name: string, i: number, motion: Motion, size: readonly [number, number], paint: object, at = stTr()) =>
  stLayer(name, i, motion, [ellipse(...size), paint, at])

/**
 * Turns a recipe for one layer into a builder of count layers. Colours go round in threes, and
 * where the palette has none at that place its first is used.
 */
const each =
  (count: number, layer: (i: number, colour: string) => object) =>
  (palette: Palette): object[] =>
    Array.from({ length: count }, (_none, i) => layer(i, palette[i % 3] ?? palette[0]))

const at = (x: number, y: number): Place => [x, y, 0]
const size = (x: number, y = x): Place => [x, y, 100]
/**
 * Keeps a late shape's end within the loop: the fifth ring starts at 48 and would end at 74, so it
 * ends at 60.
 */
const last = (frame: number) => Math.min(FRAMES, frame)
const side = (i: number, way: number) => (i % 2 ? way : -way)

const APPEARS: Pairs<number> = [
  [0, 0],
  [60, 95],
]

export const ST_BUILDERS = {
  petals: each(7, (i, colour) => {
    // The sixth petal, i = 5, has x = 76 and sway = 12: it falls from (76, -8) by (88, 50) to (70,
    // 108). Both ends lie beyond the canvas of 100, so the jump back to the start is out of sight.
    const [x, sway, wide] = [8 + 12 * i + 4 * (i % 3), 8 + 4 * (i % 4), 5 + 2.5 * (i % 3)]
    const way: Pairs<Place> = [
      [0, at(x, -8)],
      [30, at(x + sway, 50)],
      [60, at(x - sway / 2, 108)],
    ]
    const turn: Pairs<number> = [
      [0, 40 * i],
      [60, 40 * i + 380],
    ]
    const motion = { o: moving(APPEARS), p: moving(way), r: moving(turn) }
    return stEl('p', i, motion, [wide, 0.75 * wide], fill(colour))
  }),
  speed: each(12, (i, colour) => {
    const angle = 30 * i + 8
    // Six starts, 5 frames apart, are each used twice. The latest streak ends at 25 + 22 = 47,
    // well before the loop does.
    const start = (5 * i) % 30
    const end = last(start + 22)
    const [x, y] = [Math.cos, Math.sin].map((part) => 26 * part((angle * Math.PI) / 180))
    const light: Pairs<number> = [
      [0, 0],
      [start, 100],
      [end, 0],
      [60, 0],
    ]
    const length: Pairs<Place> = [
      [0, size(8, 100)],
      [start, size(8, 100)],
      [end, size(135, 100)],
      [60, size(135, 100)],
    ]
    const motion = { o: moving(light), r: still(angle), p: still(at(50, 50)), s: moving(length) }
    return stEl('s', i, motion, [34, 2.4], fill(colour), stTr(x, y))
  }),
  aura: each(7, (i, colour) => {
    const [x, wide] = [30 + 7 * i, 11 + 5 * (i % 3)]
    const light: Pairs<number> = [
      [0, 0],
      [12, 90],
      [60, 0],
    ]
    const way: Pairs<Place> = [
      [0, at(x, 96)],
      [60, at(x + side(i, 8), 4)],
    ]
    const growth: Pairs<Place> = [
      [0, size(60)],
      [60, size(130)],
    ]
    const motion = { o: moving(light), p: moving(way), s: moving(growth) }
    return stEl('a', i, motion, [wide, 1.4 * wide], fill(colour))
  }),
  rings: each(5, (i, colour) => {
    const start = 12 * i
    const end = last(start + 26)
    const light: Pairs<number> = [
      [0, 0],
      [start, 0],
      [start + 6, 95],
      [end, 0],
      [60, 0],
    ]
    // A circle 10 wide grows from 2 to 42 units, and stays small and unseen until its start.
    const growth: Pairs<Place> = [
      [0, size(20)],
      [start, size(20)],
      [end, size(420)],
      [60, size(420)],
    ]
    const motion = { o: moving(light), p: still(at(50, 50)), s: moving(growth) }
    return stEl('r', i, motion, [10, 10], stroke(colour, 2.5))
  }),
  twinkle: each(10, (i, colour) => {
    // The latest start is 42, so its 18 frames end right at 60 and need no clamp.
    const start = (6 * i) % 44
    const light: Pairs<number> = [
      [0, 0],
      [start, 0],
      [start + 8, 95],
      [start + 18, 0],
      [60, 0],
    ]
    // Remainders of multiples of 37 and 53 scatter the stars without chance, so each build places
    // them alike: i = 3 lands at (41, 83).
    const place = at(10 + ((37 * i) % 80), 8 + ((53 * i) % 84))
    return stEl('t', i, { o: moving(light), p: still(place) }, [7, 2], fill(colour))
  }),
  hearts: each(7, (i, colour) => {
    const x = 15 + 12 * i
    const start = (8 * i) % 40
    const end = last(start + 34)
    const light: Pairs<number> = [
      [0, 0],
      [start, 0],
      [start + 8, 100],
      [end, 0],
      [60, 0],
    ]
    // A heart moves from frame 0 but is unseen before its start, so later ones come into view part
    // of the way up. The step back to x after the end is hidden too.
    const way: Pairs<Place> = [
      [0, at(x, 104)],
      [end, at(x + side(i, 6), 6)],
      [60, at(x, 6)],
    ]
    const square = { ty: 'rc', d: 1, s: still([12, 12]), p: still([0, 0]), r: still(2) }
    const part = (shape: object, place: object) => ({ ty: 'gr', it: [shape, fill(colour), place] })
    // Two circles side by side above one square make the heart. Each part is a group with its own
    // place, and the layer moves them as one.
    const heart = [
      part(ellipse(9, 9), stTr(-4.5, -3)),
      part(ellipse(9, 9), stTr(4.5, -3)),
      part(square, stTr(0, 3, 45)),
    ]
    return stLayer('h', i, { o: moving(light), p: moving(way) }, [...heart, stTr()])
  }),
  snow: each(12, (i, colour) => {
    const [x, wide] = [5 + ((41 * i) % 90), 2.5 + (i % 4)]
    const way: Pairs<Place> = [
      [0, at(x, -5)],
      [30, at(x + 7, 50)],
      [60, at(x - 3, 105)],
    ]
    return stEl('n', i, { o: moving(APPEARS), p: moving(way) }, [wide, wide], fill(colour))
  }),
} as const

export type Builder = keyof typeof ST_BUILDERS

/** The whole animation: a loop of two seconds. */
export const composed = (builder: Builder, palette: Palette) => ({
  ...{ v: '5.7.4', fr: 30, ip: 0, op: FRAMES, w: 100, h: 100, nm: `studio-${builder}`, ddd: 0, assets: [] },
  layers: ST_BUILDERS[builder](palette),
})
