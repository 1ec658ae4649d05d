/** A still picture brought to life: a moving camera or falling signs, and words over it. */
import { writeOver } from './film.ts'

/**
 * A sign that is repeated is drawn more often: 🌸 is three of the five petals.
 */
const SIGNS = {
  petals: ['🌸', '🌸', '💮', '🏵', '🌸'],
  embers: ['🔥', '✨', '🔥', '💥'],
  snow: ['❄', '❄', '🌨', '❄'],
  sparkle: ['✨', '⭐', '✨', '💫'],
} as const

export const MOTIONS = [
  ['kenburns', 'Ken Burns zoom'],
  ['drift', 'Slow drift'],
  ['petals', 'Petal fall 🌸'],
  ['embers', 'Ember rise 🔥'],
  ['snow', 'Snowfall ❄'],
  ['sparkle', 'Sparkle ✨'],
] as const

/**
 * Taken from the list above, so a new motion needs an entry there. One that falls also needs its
 * signs in `SIGNS`, as `isFalling` decides by those keys.
 */
export type Motion = (typeof MOTIONS)[number][0]
type Falling = keyof typeof SIGNS

interface Particle {
  sign: string
  x: number
  y: number
  /** Pixels per frame. */
  vx: number
  vy: number
  size: number
  turn: number
  turning: number
  sway: number
  /** Of a sparkle: from 1 down to 0. */
  life: number
}

/**
 * The caller owns the scene and sets `t`; drawing only reads it. Drawing does replace `parts`, so
 * a scene goes on from one frame to the next.
 */
export interface Scene {
  img?: HTMLImageElement
  motion: Motion
  caption: string
  /** The scene's own time, in seconds. */
  t: number
  parts: readonly Particle[]
}

const MOST = 70
const GROUND = '#14172a'

const isFalling = (motion: Motion): motion is Falling => motion in SIGNS
const between = (least: number, most: number) => least + (most - least) * Math.random()

/**
 * Embers start below the lower edge and rise, petals and snow start above the upper one, and
 * sparkles appear anywhere and stay put. The starts of 20 and 24 pixels outside lie within the
 * margins that `drawGifFrame` keeps.
 */
function gifSpawn(width: number, height: number, motion: Falling): Particle {
  const signs = SIGNS[motion]
  const sign = signs[Math.floor(Math.random() * signs.length)] ?? signs[0]
  const resting = { sign, x: between(0, width), vx: 0, vy: 0, turn: 0, turning: 0, sway: 0, life: 1 }
  if (motion === 'sparkle') return { ...resting, y: between(0, height), size: between(12, 30) }
  // 6.28 is about a full turn in radians.
  const turning = { ...resting, turn: between(0, 6.28) }
  if (motion === 'embers')
    return {
      ...turning,
      y: height + 20,
      vx: between(-0.5, 0.5),
      vy: between(-3.2, -1),
      size: between(14, 30),
      turning: between(-0.05, 0.05),
    }
  return {
    ...turning,
    y: -24,
    vy: between(0.8, 2.6),
    size: between(16, 32),
    turning: between(-0.04, 0.04),
    sway: between(0, 6.28),
  }
}

function moved(part: Particle, t: number, next: () => Particle): Particle {
  // A sparkle that has faded out is replaced in its own place in the list, so the count holds.
  if (part.life <= 0) return next()
  return {
    ...part,
    x: part.x + part.vx + (part.sway ? 0.6 * Math.sin(2 * t + part.sway) : 0),
    y: part.y + part.vy,
    turn: part.turn + part.turning,
  }
}

/**
 * Moving and turning the pen adds up, so it is saved and restored around each sign.
 */
function drawPart(pen: CanvasRenderingContext2D, { sign, x, y, size, turn, life }: Particle) {
  pen.save()
  pen.translate(x, y)
  pen.rotate(turn)
  // Life can fall slightly below 0, and a canvas ignores a negative alpha and would keep the
  // former one.
  Object.assign(pen, { globalAlpha: Math.max(0, life), font: `${size}px serif`, textAlign: 'center' })
  Object.assign(pen, { textBaseline: 'middle', fillStyle: '#fff' })
  pen.fillText(sign, 0, 0)
  pen.restore()
}

/** What moves in the picture, one frame on. */
function nextParts({ img, motion, parts, t }: Scene, width: number, height: number) {
  // An empty list also drops the leftovers when the picture goes or the motion becomes a camera
  // move.
  if (!img || !isFalling(motion)) return []
  const fresh = () => gifSpawn(width, height, motion)
  // At most two join in a frame, so the picture fills gradually: 70 take at least 35 frames.
  const more = Array.from({ length: Math.min(2, MOST - parts.length) }, fresh)
  return [...parts, ...more].map((part) => {
    const own = moved(part, t, fresh)
    // From 1 down in steps of 0.02, a sparkle lasts about 50 frames.
    return motion === 'sparkle' ? { ...own, life: own.life - 0.02 } : own
  })
}

/** How near the camera is, and how far it has wandered. */
function camera(motion: Motion, t: number) {
  // The zoom swings between 1 and 1.14, once in about 12.6 seconds.
  if (motion === 'kenburns') return { zoom: 1 + 0.14 * (0.5 + 0.5 * Math.sin(0.5 * t)), x: 0, y: 0 }
  // At 1.18 the picture overhangs by 9 percent on each side. That covers the 22 and 16 pixels of
  // drift on surfaces at least 245 wide and 178 high.
  if (motion === 'drift') return { zoom: 1.18, x: 22 * Math.sin(0.4 * t), y: 16 * Math.cos(0.3 * t) }
  return { zoom: 1.08, x: 0, y: 0 }
}

/** Draws the scene as it is now, and moves what falls in it. */
export function drawGifFrame(pen: CanvasRenderingContext2D, scene: Scene) {
  const { width, height } = pen.canvas
  const { img, motion, t } = scene
  if (img) {
    const { zoom, x, y } = camera(motion, t)
    // The larger ratio covers the whole surface and crops the rest: 400 × 200 on 200 × 200 gives
    // max(0.5, 1) = 1, so 100 pixels are cut at either side. The picture must have loaded, since
    // its natural size is divided by.
    const scale = Math.max(width / img.naturalWidth, height / img.naturalHeight) * zoom
    const [wide, high] = [img.naturalWidth * scale, img.naturalHeight * scale]
    pen.drawImage(img, (width - wide) / 2 + x, (height - high) / 2 + y, wide, high)
  } else {
    pen.fillStyle = GROUND
    pen.fillRect(0, 0, width, height)
  }
  const parts = nextParts(scene, width, height)
  for (const part of parts) drawPart(pen, part)
  // The margins must stay wider than the starting places, or new signs would be dropped before
  // they are seen.
  scene.parts = parts.filter(({ y }) => y <= height + 40 && y >= -60)
  const font = `bold ${Math.round(0.07 * width)}px sans-serif`
  const edge = Math.max(2, Math.round(0.012 * width))
  // Written last, so that the words lie over the falling signs.
  writeOver(pen, scene.caption.trim(), [width / 2, height - Math.round(0.06 * width)], { font, edge, shade: 0.7 })
}

/** Words in place of a picture. */
export function drawNote(pen: CanvasRenderingContext2D, ...lines: readonly string[]) {
  const { width, height } = pen.canvas
  Object.assign(pen, { fillStyle: GROUND, font: '15px sans-serif', textAlign: 'center' })
  pen.fillRect(0, 0, width, height)
  pen.fillStyle = '#9aa3c0'
  // Lines are 22 pixels apart; two of them stand 10 above and 12 below the middle.
  for (const [i, line] of lines.entries()) pen.fillText(line, width / 2, height / 2 - 10 + 22 * i)
}
