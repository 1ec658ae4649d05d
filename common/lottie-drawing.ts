/** Drawing small animations: shapes in one colour each, and layers that move them once round in every loop. */
import { stHx, stK, stTr } from './lottie.ts'

type Numbers = number | readonly number[]
/** A value that stays, or what it is at each moment of the loop, from 0 to 1. */
type Course = Numbers | ((moment: number) => Numbers)
export type Piece = object

const RATE = 24
const FRAMES = 6 * RATE
const STEPS = 16

const still = (k: unknown) => ({ a: 0, k })

/** A later phase is further on in the loop. Where it begins anew things jump, so they have to be hidden there. */
const track = (course: Course, phase = 0) =>
  typeof course === 'function'
    ? {
        a: 1,
        k: stK(
          Array.from(
            { length: STEPS + 1 },
            (_none, step) => [(step * FRAMES) / STEPS, [course(((step + phase) % STEPS) / STEPS)].flat()] as const,
          ),
        ),
      }
    : still(course)

export const oval = (w: number, h = w, x = 0, y = 0): Piece => ({ ty: 'el', d: 1, s: still([w, h]), p: still([x, y]) })
export const box = (w: number, h: number, round = 0, x = 0, y = 0): Piece => ({
  ...{ ty: 'rc', d: 1, s: still([w, h]) },
  ...{ p: still([x, y]), r: still(round) },
})
export const star = (points: number, outer: number, inner: number): Piece => ({
  ...{ ty: 'sr', sy: 1, d: 1, pt: still(points), p: still([0, 0]), r: still(0) },
  ...{ ir: still(inner), is: still(0), or: still(outer), os: still(0) },
})

/** A line through points, written as `x y, x y`. */
function way(text: string, bend: number, closed: boolean): Piece {
  const points = text.split(',').map((point) => point.trim().split(' ').map(Number))
  const tangents = points.map((_point, i) => {
    const [before, after] = closed
      ? [points.at(i - 1), points[(i + 1) % points.length]]
      : [points[Math.max(0, i - 1)], points[Math.min(points.length - 1, i + 1)]]
    return [0, 1].map((axis) => ((after?.[axis] ?? 0) - (before?.[axis] ?? 0)) * bend)
  })
  const back = tangents.map((tangent) => tangent.map((part) => -part))
  return { ty: 'sh', ks: still({ c: closed, v: points, o: tangents, i: back }) }
}
export const corners = (points: string) => way(points, 0, true)
export const curve = (points: string) => way(points, 1 / 6, true)
export const stroke = (points: string) => way(points, 1 / 6, false)

/** A part of the outlines beside it, from one percentage to another. */
export const part = (from: number, to: number): Piece => ({
  ...{ ty: 'tm', s: still(from), e: still(to) },
  ...{ o: still(0), m: 1 },
})

const group = (place: object, items: readonly Piece[]): Piece => ({ ty: 'gr', it: [...items, place] })

export const filled = (colour: string, ...shapes: Piece[]): Piece =>
  group(stTr(), [...shapes, { ty: 'fl', c: still(stHx(colour)), o: still(100), r: 1 }])
export const lined = (colour: string, width: number, ...shapes: Piece[]): Piece =>
  group(stTr(), [...shapes, { ty: 'st', c: still(stHx(colour)), o: still(100), w: still(width), lc: 2, lj: 2 }])

/** Pieces somewhere else, turned, and larger or smaller. The later ones lie above the others. */
export const placed = (x: number, y: number, turned: number, size: number, ...pieces: Piece[]): Piece =>
  group({ ...stTr(x, y, turned), s: still([size * 100, size * 100]) }, pieces.toReversed())

export const times = <Made>(count: number, make: (i: number) => Made) =>
  Array.from({ length: count }, (_, i) => make(i))

/** A point of the circle, clockwise from the top. */
export function around(share: number, radius: number): [number, number] {
  const angle = share * 2 * Math.PI
  return [Math.sin(angle) * radius, -Math.cos(angle) * radius]
}

/** Seen for most of its way, and hidden where the way begins anew. */
export const passing = (moment: number) => Math.min(100, Math.max(0, 500 * Math.min(moment, 1 - 1 / STEPS - moment)))
/** Goes up and down once, between 0 and 1. */
export const wave = (moment: number) => (1 - Math.cos(moment * 2 * Math.PI)) / 2

interface Motion {
  /** From the middle of the picture. */
  at?: Course
  /** Degrees at first, and whole turns of each loop. */
  turned?: number
  turns?: number
  size?: Course
  seen?: Course
  phase?: number
}

const flat = (size: Numbers) =>
  typeof size === 'number' ? [size * 100, size * 100, 100] : [...size.map((n) => n * 100), 100]
const fromMiddle = (at: Numbers) => (typeof at === 'number' ? [50, 50, 0] : [50 + (at[0] ?? 0), 50 + (at[1] ?? 0), 0])
const through = (course: Course, read: (value: Numbers) => number[]): Course =>
  typeof course === 'function' ? (moment) => read(course(moment)) : read(course)

export function layer(motion: Motion, ...pieces: Piece[]) {
  const { at = [0, 0], turned = 0, turns = 0, size = 1, seen = 100, phase = 0 } = motion
  const r = turns
    ? { a: 1, k: stK([[0, [turned]] as const, [FRAMES, [turned + 360 * turns]] as const]) }
    : still(turned)
  const ks = {
    o: track(seen, phase),
    r,
    p: track(through(at, fromMiddle), phase),
    a: still([0, 0, 0]),
    s: track(through(size, flat), phase),
  }
  return { ddd: 0, ty: 4, sr: 1, ks, ao: 0, shapes: pieces.toReversed(), ip: 0, op: FRAMES, st: 0, bm: 0 }
}
export type Layer = ReturnType<typeof layer>

/** The animation as players read it, without digits that nobody could see. */
export const animation = (name: string, layers: readonly Layer[]) =>
  JSON.stringify(
    {
      ...{ v: '5.7.4', fr: RATE, ip: 0, op: FRAMES, w: 100, h: 100, nm: name, ddd: 0, assets: [] },
      layers: layers.toReversed().map((own, i) => ({ ind: i + 1, ...own })),
    },
    (_key, value) => (typeof value === 'number' ? Math.round(value * 1_000) / 1_000 : value),
  )
