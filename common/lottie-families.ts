/** The animations of the gallery: each family is drawn once, in the colours of its variants. */
import {
  around,
  box,
  corners,
  curve,
  filled,
  type Layer,
  layer,
  lined,
  oval,
  type Piece,
  part,
  passing,
  placed,
  star,
  stroke,
  times,
  wave,
} from './lottie-drawing.ts'

/** A main colour, a lighter one, and one for what shines or lies in shadow. */
export type Colors = readonly [string, string, string]
type Family = (colors: Colors) => Layer[]

const HEART = '0 6, -6 -1, -5 -5, -2 -5.5, 0 -3, 2 -5.5, 5 -5, 6 -1'
const heart = (colour: string, size = 1) => placed(0, 0, 0, size, filled(colour, curve(HEART)))
const spark = (colour: string, size = 1) => filled(colour, star(4, 5 * size, 1.3 * size))
const glint = (colour: string, i: number, at: readonly number[], size = 1) =>
  layer({ at, size: wave, phase: i * 5, turned: 10 * i }, spark(colour, size))

/** Where things stand that leave the face free: beside it, above it and below it. */
const SPOTS = [
  [-40, -22],
  [38, -30],
  [42, 12],
  [-42, 16],
  [-24, 40],
  [26, 38],
  [0, -44],
] as const
const spot = (i: number) => SPOTS[i % SPOTS.length] ?? SPOTS[0]

/** Things on their way up, or down, at both sides of the face. */
const drifting = (count: number, way: 1 | -1, sway: number, make: (i: number) => Piece, turns = 0) =>
  times(count, (i) => {
    const x = (i % 2 ? 1 : -1) * (32 + ((i * 7) % 14))
    const at = (moment: number) => [x + Math.sin(moment * 9 + i) * sway, way * (94 * moment - 46)]
    return layer(
      { at, seen: passing, phase: Math.round((i * 16) / count), turned: turns && i * 40, turns: turns * way },
      make(i),
    )
  })

/** Things that go round and turn over as they do. */
const orbiting = (count: number, radius: number, flip: number, make: (i: number) => Piece) =>
  times(count, (i) =>
    layer(
      {
        at: (moment) => around(moment + i / count, radius),
        size: flip ? (moment) => [Math.cos(moment * 2 * Math.PI * flip), 1] : 1,
      },
      make(i),
    ),
  )

const circling = (turns: number, ...pieces: Piece[]) => layer({ turns }, ...pieces)
const arc = (colour: string, radius: number, width: number, from: number, to: number) =>
  lined(colour, width, oval(radius * 2), part(from, to))
const ripple = (colour: string, phase: number) =>
  layer(
    { size: (moment) => 0.7 + 0.3 * moment, seen: (moment) => 90 * Math.max(0, 0.9 - moment), phase },
    lined(colour, 2, oval(94)),
  )

const petal = (colour: string) => filled(colour, curve('0 -6, 4 -1, 2 5, 0 3.5, -2 5, -4 -1'))
const flame = ([main, light]: Colors, size = 1) =>
  placed(
    0,
    0,
    0,
    size,
    filled(main, curve('0 -11, 4 -3, 4 4, 0 6, -4 4, -4 -2')),
    filled(light, curve('0 -4, 2 1, 0 4, -2 1')),
  )
const bolt = ([main, light]: Colors) =>
  placed(
    0,
    0,
    0,
    1,
    filled(main, corners('3 -13, -6 2, -1 2, -3 13, 7 -3, 1 -3')),
    filled(light, corners('1 -8, -3 1, 1 0')),
  )
const flower = ([main, light, deep]: Colors, size = 1) =>
  placed(
    0,
    0,
    0,
    size,
    ...times(5, (i) => placed(...around(i / 5, 4), i * 72, 1, filled(i % 2 ? main : light, oval(5, 7)))),
    filled(deep, oval(4)),
  )
const gem = ([main, light, deep]: Colors) =>
  placed(
    0,
    0,
    0,
    1,
    filled(main, corners('-7 -2, -4 -6, 4 -6, 7 -2, 0 8')),
    filled(light, corners('-4 -6, 0 -2, 4 -6')),
    filled(deep, corners('-2 -2, 0 8, 2 -2')),
  )
const paw = (colour: string) =>
  filled(
    colour,
    oval(7, 6, 0, 2),
    oval(3, 4, -4.5, -2),
    oval(3, 4, -1.6, -4.5),
    oval(3, 4, 1.6, -4.5),
    oval(3, 4, 4.5, -2),
  )
const note = (colour: string) =>
  placed(0, 0, 0, 1, filled(colour, oval(5, 4, -2, 5)), lined(colour, 1.4, stroke('0.5 5, 0.5 -6, 5 -3')))
const candy = ([main, light]: Colors) =>
  placed(
    0,
    0,
    25,
    1,
    filled(main, corners('-4 0, -10 -4, -10 4'), corners('4 0, 10 -4, 10 4')),
    filled(light, oval(10)),
    filled(main, oval(4)),
  )
const flake = (colour: string, size: number) =>
  lined(
    colour,
    1.1 * size,
    ...times(3, (i) => {
      const [x, y] = around(i / 6, 5 * size)
      return stroke(`${x} ${y}, ${-x} ${-y}`)
    }),
  )

function serpent([main, light, deep]: Colors): Piece[] {
  const body = times(22, (i) => {
    const [x, y] = around(-0.03 * i, 40 + 3 * Math.sin(i * 0.9))
    return filled(i % 3 ? main : deep, oval(11 - i * 0.4, 11 - i * 0.4, x, y))
  })
  const wing = placed(-22, -36, -30, 1, filled(light, corners('0 4, -9 -8, -4 -6, 0 -12, 4 -5, 9 -6')))
  const head = placed(
    3,
    -41,
    12,
    1,
    filled(main, curve('-6 -5, 4 -6, 11 -1, 9 3, 0 5, -6 4')),
    filled(light, corners('-5 -4, -9 -11, -1 -6'), corners('0 -5, -2 -11, 4 -5')),
    filled('#ffffff', oval(3.4, 3.4, 3, -2)),
    filled('#1b1b26', oval(1.6, 2.4, 3.6, -2)),
  )
  return [...body.toReversed(), wing, head]
}

const ANIME: Readonly<Record<string, Family>> = {
  sakura: ([main, light, deep]) => [
    ...drifting(9, 1, 9, (i) => petal([main, light, deep][i % 3] ?? main), 1),
    layer({ at: [-34, 33], size: (moment) => 0.9 + 0.15 * wave(moment) }, flower([main, light, deep], 1.1)),
  ],
  speed: ([main, light]) =>
    times(18, (i) =>
      layer(
        {
          turned: i * 20 + 6,
          at: [0, 0],
          seen: (moment) => 100 * wave(moment * 3),
          size: (moment) => 0.9 + 0.12 * ((moment * 3) % 1),
          phase: i * 7,
        },
        filled(i % 3 ? main : light, corners(`0 -${33 + (i % 4)}, -1.5 -50, 1.5 -50`)),
      ),
    ),
  chakra: (colors) => [
    layer({ seen: (moment) => 45 + 40 * wave(moment * 2) }, lined(colors[1], 2, oval(66))),
    ...times(14, (i) =>
      layer(
        {
          at: around(i / 14, 38),
          turned: (i * 360) / 14,
          size: (moment) => [1, 0.7 + 0.5 * wave(moment * 3)],
          phase: i * 5,
        },
        flame(colors, 0.8),
      ),
    ),
  ],
  bolt: (colors) => [
    ...times(4, (i) =>
      layer(
        { at: spot(i), turned: i * 25 - 30, seen: (moment) => ((moment * 4) % 1 < 0.5 ? 100 : 15), phase: i * 3 },
        bolt(colors),
      ),
    ),
    layer(
      { seen: (moment) => 70 * wave(moment * 4) },
      lined(
        colors[0],
        1.6,
        corners(
          '0 -36, 12 -33, 22 -30, 30 -18, 37 0, 31 17, 24 28, 8 33, 0 37, -14 32, -23 27, -33 14, -36 0, -31 -20, -21 -27, -9 -35',
        ),
      ),
    ),
  ],
  ring: ([main, light, deep]) => [
    circling(1, arc(main, 38, 4, 0, 62), arc(light, 38, 4, 68, 76)),
    circling(-1, arc(deep, 45, 2, 10, 45), arc(main, 45, 2, 55, 85)),
    circling(1, placed(0, -38, 0, 1, spark(light, 1.3))),
  ],
  slash: ([main, light]) =>
    times(3, (i) =>
      layer(
        {
          turned: i * 120 - 20,
          size: (moment) => 0.86 + 0.2 * moment,
          seen: (moment) => 100 * Math.max(0, 1 - moment * 2.4),
          phase: i * 5,
        },
        filled(main, curve('-38 -18, -16 -42, 20 -44, 44 -16, 20 -35, -14 -34')),
        filled(light, curve('-26 -28, 0 -42, 30 -32, 0 -37')),
      ),
    ),
  starburst: ([main, light, deep]) =>
    times(10, (i) =>
      layer(
        {
          at: (moment) => around(i / 10, 30 + 18 * moment),
          size: (moment) => 0.4 + 0.8 * wave(moment),
          seen: passing,
          phase: (i % 5) * 3,
          turns: 1,
        },
        filled([main, light, deep][i % 3] ?? main, star(5, 6, 2.7)),
      ),
    ),
  moon: ([main, light]) => [
    layer({ seen: (moment) => 25 + 30 * wave(moment) }, lined(light, 5, oval(74))),
    circling(1, placed(0, -40, 0, 1, filled(main, curve('3 -10, -6 -7, -9 1, -4 9, 5 9, -1 4, -3 -2, -1 -7')))),
    ...times(5, (i) => glint(light, i, spot(i + 1), 0.8)),
  ],
  flutter: ([main, light, deep]) =>
    orbiting(4, 40, 8, () =>
      placed(
        0,
        0,
        0,
        1,
        filled(main, curve('0 0, 3 -7, 9 -7, 8 -1'), curve('0 0, -3 -7, -9 -7, -8 -1')),
        filled(light, curve('0 0, 7 2, 6 7, 2 5'), curve('0 0, -7 2, -6 7, -2 5')),
        filled(deep, oval(1.6, 8)),
      ),
    ),
  rain: ([main, light]) =>
    times(14, (i) => {
      const x = -46 + ((i * 37) % 96)
      const at = (moment: number) => [x - 10 * moment, -50 + 100 * moment]
      return layer(
        { at, seen: (moment) => 0.7 * passing(moment), phase: i * 5 },
        lined(i % 3 ? main : light, 1.5, stroke('1 -5, -1 5')),
      )
    }),
  snow: ([main, light]) => drifting(10, 1, 5, (i) => flake(i % 2 ? main : light, 0.8 + (i % 3) * 0.3), 1),
  pulse: ([main, light]) => [
    ripple(light, 0),
    ripple(main, 8),
    layer(
      { at: [27, 32], size: (moment) => 1.3 + 0.35 * wave(moment * 4) },
      heart(main, 1.1),
      placed(-2.6, -3, -30, 1, filled('#ffffff', oval(2.6, 1.6))),
    ),
  ],
  drake: (colors) => [circling(1, ...serpent(colors)), ...times(3, (i) => glint(colors[1], i, spot(i * 2), 0.7))],
}

const GAME: Readonly<Record<string, Family>> = {
  coin: ([main, light, deep]) =>
    orbiting(5, 40, 3, () =>
      placed(0, 0, 0, 1, filled(deep, oval(14)), filled(main, oval(11.5)), filled(light, star(5, 3.8, 1.8))),
    ),
  power: ([main, light, deep]) => [
    ...drifting(8, -1, 0, (i) => lined(i % 3 ? main : light, 2.4, corners('-5 3, 0 -3, 5 3, 0 -2'))),
    layer(
      { at: [0, -40], size: (moment) => 1 + 0.25 * wave(moment * 2) },
      filled(deep, star(5, 10, 4.8)),
      filled(light, star(5, 7, 3.3)),
    ),
  ],
  boom: ([main, light, deep]) =>
    times(4, (i) =>
      layer(
        {
          at: spot(i),
          size: (moment) => Math.min(1.25, moment * 4),
          seen: (moment) => 100 * Math.min(1, Math.max(0, 2 - moment * 2.6)),
          phase: i * 4,
        },
        filled(main, star(9, 13, 7)),
        filled(light, star(9, 9, 5)),
        filled(deep, oval(5)),
      ),
    ),
  portal: ([main, light, deep]) => [
    layer({ seen: (moment) => 50 + 40 * wave(moment) }, lined(deep, 7, oval(74))),
    ...times(3, (i) =>
      layer(
        { turns: 2 - i || -1, turned: i * 70 },
        arc([main, light, main][i] ?? main, 34 + i * 5, 3.4 - i * 0.7, 0, 38),
        arc(light, 34 + i * 5, 2, 50, 78),
      ),
    ),
    ...orbiting(6, 44, 0, (i) => filled(i % 2 ? main : light, oval(3))),
  ],
  loot: (colors) => [
    ...times(4, (i) =>
      layer({ at: (moment) => [spot(i + 2)[0], spot(i + 2)[1] - 4 * wave(moment * 2)], phase: i * 4 }, gem(colors)),
    ),
    ...times(6, (i) => glint(colors[1], i, around(i / 6 + 0.08, 43), 0.9)),
  ],
  potion: ([main, light, deep]) => [
    ...times(6, (i) =>
      layer(
        { at: (moment) => [30 + Math.sin(moment * 8 + i) * 5, 20 - 62 * moment], seen: passing, phase: i * 3 },
        lined(light, 1.2, oval(3 + (i % 3) * 2)),
      ),
    ),
    layer(
      { at: [30, 31], turned: 10, size: (moment) => 1 + 0.05 * wave(moment * 2) },
      filled('#e8f1f5', curve('-3 -12, 3 -12, 3 -4, 10 6, 6 13, -6 13, -10 6, -3 -4')),
      filled(main, curve('-7 3, 0 1, 7 3, 8 7, 5 11, -5 11, -8 7')),
      filled(light, oval(3, 3, -2, 7)),
      filled(deep, box(8, 4, 1, 0, -13)),
    ),
  ],
  trophy: ([main, light, deep]) => [
    layer(
      { at: [0, 36], size: (moment) => 1 + 0.08 * wave(moment * 2) },
      lined(main, 2, oval(20, 9, 0, -5)),
      filled(main, curve('-8 -11, 8 -11, 7 -1, 2 4, -2 4, -7 -1')),
      filled(deep, box(3, 5, 0, 0, 6), box(12, 4, 1, 0, 10)),
      placed(0, -5, 0, 1, filled(light, star(5, 4, 1.9))),
    ),
    ...times(6, (i) => glint(light, i, around((i + 0.5) / 6, 42))),
  ],
}

const ghostOf = ([main, light]: Colors) =>
  placed(
    0,
    0,
    0,
    1,
    filled(main, curve('0 -11, 8 -6, 9 5, 9 11, 5 8, 2 11, -1 8, -4 11, -8 9, -9 4, -8 -6')),
    filled(light, oval(3, 2, -5, 1), oval(3, 2, 5, 1)),
    filled('#20212c', oval(2.6, 4, -3, -3), oval(2.6, 4, 3, -3), oval(2, 2.6, 0, 2)),
  )

const RANDOM: Readonly<Record<string, Family>> = {
  paws: ([main, light]) =>
    times(8, (i) =>
      layer(
        {
          at: around(i / 8, 40 + (i % 2 ? 3 : -2)),
          turned: 90 + i * 45,
          seen: (moment) => 100 * Math.max(0, Math.min(1, 3 - moment * 4)),
          phase: 16 - i * 2,
        },
        paw(i % 2 ? main : light),
      ),
    ),
  hearts: ([main, light, deep]) =>
    drifting(9, -1, 5, (i) => heart([main, light, deep][i % 3] ?? main, 0.7 + (i % 3) * 0.25)),
  bubbles: ([main, light]) =>
    drifting(10, -1, 4, (i) =>
      placed(0, 0, 0, 0.7 + (i % 3) * 0.35, lined(main, 1.2, oval(9)), filled(light, oval(2.4, 2.4, -2, -2))),
    ),
  notes: ([main, light, deep]) =>
    drifting(8, -1, 6, (i) => placed(0, 0, i % 2 ? 12 : -12, 1.1, note([main, light, deep][i % 3] ?? main))),
  candy: (colors) =>
    orbiting(5, 40, 0, (i) => placed(0, 0, i * 50, 0.9, candy(i % 2 ? colors : [colors[1], colors[2], colors[0]]))),
  ghost: (colors) => [
    layer(
      { at: (moment) => [32 + 3 * Math.sin(moment * 2 * Math.PI), 24 - 6 * wave(moment * 2)], size: 1.1 },
      ghostOf(colors),
    ),
    layer({ at: (moment) => [-36, -22 + 5 * wave(moment * 2)], size: 0.6, seen: 75 }, ghostOf(colors)),
  ],
  crown: ([main, light, deep]) => [
    layer(
      { at: (moment) => [0, -37 - 3 * wave(moment * 2)] },
      filled(main, corners('-17 8, -19 -7, -9 1, 0 -11, 9 1, 19 -7, 17 8')),
      filled(deep, box(34, 4, 1, 0, 8)),
      filled(light, oval(4, 4, -19, -8), oval(4.6, 4.6, 0, -12), oval(4, 4, 19, -8), oval(3, 3, 0, 3)),
    ),
    ...times(4, (i) => glint(light, i, spot(i + 2), 0.8)),
  ],
  balloon: ([main, light, deep]) =>
    times(4, (i) =>
      layer(
        {
          at: (moment) => [(i % 2 ? 1 : -1) * (34 + (i > 1 ? 8 : 0)), (i > 1 ? 4 : -18) - 7 * wave(moment)],
          phase: i * 4,
        },
        lined(light, 0.7, stroke('0 9, 1.5 15, -1 21, 0 27')),
        filled([main, deep, light, main][i] ?? main, oval(13, 16), corners('0 7, -2 10.5, 2 10.5')),
        placed(-3, -4, 25, 1, filled('#ffffff', oval(2, 4))),
      ),
    ),
  steam: ([main, light, deep]) => [
    ...times(3, (i) =>
      layer(
        { at: (moment) => [21 + i * 7, 22 - 26 * moment], seen: (moment) => 0.8 * passing(moment), phase: i * 5 },
        lined(light, 1.8, stroke('0 7, -2.5 3, 2 -2, 0 -7')),
      ),
    ),
    layer(
      { at: [28, 36] },
      lined(deep, 2, oval(8, 7, 10, -1)),
      filled(main, curve('-11 -6, 11 -6, 9 5, 4 8, -4 8, -9 5')),
      filled(deep, oval(19, 3.4, 0, -5.4)),
    ),
  ],
  bloom: (colors) =>
    times(8, (i) =>
      layer(
        {
          at: around(i / 8, 40),
          size: (moment) => Math.min(1, 0.15 + 1.6 * wave(moment)),
          phase: i * 2,
          turned: i * 20,
        },
        flower(colors),
      ),
    ),
  dice: ([main, light]) =>
    [-1, 1].map((way) =>
      layer(
        { at: (moment) => [way * 33, 29 - 13 * wave(moment * 2)], turns: way, phase: way * 2 + 2 },
        filled(main, box(17, 17, 4)),
        filled(
          light,
          ...[-4, 0, 4].map((at) => oval(3, 3, at, at * way)),
          ...(way > 0 ? [oval(3, 3, -4, 4), oval(3, 3, 4, -4)] : []),
        ),
      ),
    ),
}

const EARS: Readonly<Record<string, (colors: Colors) => Piece[]>> = {
  cat: ([main, , deep]) => [
    filled(main, corners('-12 -3, -12 -16, -3 -9'), corners('12 -3, 12 -16, 3 -9')),
    filled(deep, corners('-10 -6, -10 -12, -6 -9'), corners('10 -6, 10 -12, 6 -9')),
  ],
  fox: ([main, , deep]) => [
    filled(main, corners('-14 -1, -13 -18, -2 -9'), corners('14 -1, 13 -18, 2 -9')),
    filled(deep, corners('-13 -13, -13 -18, -9 -14'), corners('13 -13, 13 -18, 9 -14')),
  ],
  bunny: ([main, , deep]) => [
    filled(main, oval(7, 20, -5, -16), oval(7, 20, 5, -16)),
    filled(deep, oval(3, 14, -5, -16), oval(3, 14, 5, -16)),
  ],
  bear: ([main, , deep]) => [
    filled(main, oval(9, 9, -9, -9), oval(9, 9, 9, -9)),
    filled(deep, oval(5, 5, -9, -9), oval(5, 5, 9, -9)),
  ],
  panda: () => [filled('#2b2c3a', oval(9, 9, -9, -9), oval(9, 9, 9, -9))],
  hamster: ([main, , deep]) => [
    filled(main, oval(6, 6, -8, -10), oval(6, 6, 8, -10)),
    filled(deep, oval(3, 3, -8, -10), oval(3, 3, 8, -10)),
  ],
  frog: ([main]) => [
    filled(main, oval(10, 10, -7, -9), oval(10, 10, 7, -9)),
    filled('#ffffff', oval(6, 6, -7, -10), oval(6, 6, 7, -10)),
  ],
  dog: ([, , deep]) => [filled(deep, curve('-10 -9, -16 -4, -15 6, -10 3'), curve('10 -9, 16 -4, 15 6, 10 3'))],
}
const MARKS: Readonly<Record<string, (colors: Colors) => Piece[]>> = {
  panda: () => [
    filled('#2b2c3a', oval(7, 8, -5, 0), oval(7, 8, 5, 0)),
    filled('#ffffff', oval(4.8, 5.6, -5, 0), oval(4.8, 5.6, 5, 0)),
  ],
  penguin: ([, light]) => [
    filled(light, oval(11, 14, -4, 3), oval(11, 14, 4, 3)),
    filled('#f6a623', corners('-3 3, 3 3, 0 7')),
  ],
  fox: ([, light]) => [filled(light, curve('-12 3, -4 3, 0 8, -7 9'), curve('12 3, 4 3, 0 8, 7 9'))],
  hamster: ([, light]) => [filled(light, oval(9, 7, -7, 5), oval(9, 7, 7, 5))],
  ghost: ([main]) => [filled(main, curve('-11 4, 11 4, 12 14, 7 11, 3 14, 0 11, -3 14, -7 11, -12 14'))],
}

/** A little friend who looks over the edge. */
function chibi(animal: string, colors: Colors): Layer[] {
  const [main, light, deep] = colors
  const eyes = animal === 'frog' ? [-7, 7, -10] : [-5, 5, 0]
  const [left = 0, right = 0, height = 0] = eyes
  const head = [
    ...(EARS[animal]?.(colors) ?? []),
    filled(main, oval(27, 23)),
    ...(MARKS[animal]?.(colors) ?? []),
    filled('#ff8fa8', oval(4, 2.4, -9, 5), oval(4, 2.4, 9, 5)),
  ]
  const mouth = animal === 'penguin' ? [] : [lined('#2b2c3a', 1, stroke('-2.4 4.5, -1.2 6, 0 4.8, 1.2 6, 2.4 4.5'))]
  const bob = (moment: number) => [26, 30 - 3 * wave(moment * 2)]
  const blink = (moment: number) => [1, moment === 0.5 ? 0.1 : 1]
  return [
    layer({ at: bob, turned: 8 }, ...head, ...mouth),
    layer(
      { at: (moment) => [26 - 0.14 * height, (bob(moment)[1] ?? 0) + height], turned: 8, size: blink },
      filled('#2b2c3a', oval(2.8, 3.8, left), oval(2.8, 3.8, right)),
      filled('#ffffff', oval(1, 1, left + 0.6, -0.8), oval(1, 1, right + 0.6, -0.8)),
    ),
    ...times(3, (i) =>
      layer(
        { at: (moment) => [-36 + i * 4 + 3 * Math.sin(moment * 7 + i), 34 - 66 * moment], seen: passing, phase: i * 5 },
        heart([deep, light, main][i] ?? main, 0.7),
      ),
    ),
  ]
}

const INK = '#3a2a12'
/** A round face in a mood. */
const emoji = (...mood: Piece[]) => [
  layer(
    { at: (moment) => [27, 28 - 5 * wave(moment * 2)], size: (moment) => 1 + 0.08 * wave(moment * 4) },
    filled('#e39a1c', oval(31)),
    filled('#ffd04a', oval(28)),
    ...mood,
  ),
]
const EYES = filled(INK, oval(3.4, 4.6, -5, -3), oval(3.4, 4.6, 5, -3))
const SMILE = lined(INK, 1.8, stroke('-7 3, -4 7, 0 8, 4 7, 7 3'))

const popping = (make: (i: number) => Piece) =>
  times(6, (i) =>
    layer({ at: around(i / 6, 40), size: (moment) => 0.5 + 0.8 * wave(moment * 2), phase: (i % 3) * 3 }, make(i)),
  )

const RAINBOW = ['#ff5d6c', '#ff9d4a', '#ffd84a', '#4fd18b', '#4aa8ff', '#a078ff']

export const CURATED: Readonly<Record<string, () => Layer[]>> = {
  ua_heart: () => popping((i) => heart(i % 2 ? '#ffd54a' : '#4aa8ff', 1.2)),
  ua_star: () => popping((i) => filled(i % 2 ? '#4aa8ff' : '#ffd54a', star(5, 8, 3.8))),
  dog: () => chibi('dog', ['#e8b26b', '#fff1d8', '#a8703a']),
  emoji_shock: () =>
    emoji(
      EYES,
      filled(INK, oval(7, 9, 0, 7)),
      lined(INK, 1.2, stroke('-8 -9, -5 -10, -3 -9'), stroke('8 -9, 5 -10, 3 -9')),
    ),
  emoji_tongue: () => emoji(EYES, filled('#ef5a78', curve('-3.6 6, 3.6 6, 3 13, -3 13')), SMILE),
  emoji_wink: () => emoji(filled(INK, oval(3.4, 4.6, -5, -3)), lined(INK, 1.8, stroke('2.4 -2, 5 -4, 8 -2')), SMILE),
  lf_confetti: () => drifting(16, 1, 6, (i) => lined(RAINBOW[i % RAINBOW.length] ?? INK, 3.4, stroke('-3 0, 3 0')), 2),
  lf_rainbow: () => [
    layer(
      { turned: -90, size: (moment) => 1 + 0.05 * Math.sin(moment * 2 * Math.PI) },
      ...RAINBOW.map((colour, i) => arc(colour, 46 - i * 4.4, 4.6, 0, 50)),
    ),
    ...drifting(6, -1, 3, () => spark('#ffffff', 0.8)),
  ],
  snowcation: () => [
    ...drifting(8, 1, 4, (i) => flake(i % 2 ? '#ffffff' : '#bfe6ff', 0.9), 1),
    layer(
      { at: (moment) => [10 * Math.sin(moment * 2 * Math.PI), 36], turned: -6 },
      lined('#ef5a78', 3, stroke('-15 9, -11 11, 11 11, 15 9')),
      placed(
        0,
        0,
        0,
        0.8,
        filled('#33415c', oval(22, 24)),
        ...(MARKS.penguin?.(['#33415c', '#ffffff', '#33415c']) ?? []),
        filled('#33415c', oval(2.4, 3, -4, -1), oval(2.4, 3, 4, -1)),
      ),
    ),
  ],
}

const DRAWN: Readonly<Record<string, Readonly<Record<string, Family>>>> = { anime: ANIME, game: GAME, random: RANDOM }

export const drawn = (category: string, family: string, colors: Colors) =>
  category === 'chibi' ? chibi(family, colors) : DRAWN[category]?.[family]?.(colors)
