/** What the makers draw, from a few words, colours and a picture. */

type Pen = CanvasRenderingContext2D
/**
 * Draws the pictures of the three makers with a canvas pen, each from what it is handed, and keeps
 * no state of its own. Sizes are fixed in the code: 256 for an avatar, 128 for an emoji and 480
 * for a meme, so the canvas must have that size. Only the gradient measures the canvas. The avatar
 * and the meme change clip, font or alignment and therefore save and restore the pen, as the same
 * canvas is drawn on again and again.
 */
type Picture = CanvasImageSource & { naturalWidth: number; naturalHeight: number }

function gradient(pen: Pen, [from, to]: readonly [string, string]) {
  const { width, height } = pen.canvas
  const fill = pen.createLinearGradient(0, 0, width, height)
  fill.addColorStop(0, from)
  fill.addColorStop(1, to)
  return fill
}

/**
 * These only lay a path within the 256 square; drawAvatar begins, closes and fills it. The square
 * keeps a margin of 8 on each side, as 8 + 240 = 248.
 */
const SHAPES = {
  circle: (pen: Pen) => pen.arc(128, 128, 128, 0, 2 * Math.PI),
  square: (pen: Pen) => pen.roundRect(8, 8, 240, 240, 48),
  blob(pen: Pen) {
    pen.moveTo(128, 8)
    pen.bezierCurveTo(220, 8, 248, 90, 248, 128)
    pen.bezierCurveTo(248, 220, 180, 248, 128, 248)
    pen.bezierCurveTo(60, 248, 8, 200, 8, 128)
    pen.bezierCurveTo(8, 70, 60, 8, 128, 8)
  },
} as const
type Shape = keyof typeof SHAPES
export const isShape = (name: string): name is Shape => name in SHAPES

interface AvatarWish {
  colors: readonly [string, string]
  shape: Shape
  letters: string
  picture: Picture | undefined
}

export function drawAvatar(pen: Pen, { colors, shape, letters, picture }: AvatarWish) {
  pen.save()
  pen.clearRect(0, 0, 256, 256)
  pen.fillStyle = gradient(pen, colors)
  pen.beginPath()
  SHAPES[shape](pen)
  pen.closePath()
  pen.fill()
  // The fill comes first, so the colours show through where a picture is transparent. The clip
  // lasts until the pen is restored; without that, the next clearing would reach only the inside
  // of the old shape.
  pen.clip()
  // The whole picture is scaled to the square, so one that is not square is distorted; drawEmoji
  // crops instead.
  if (picture) pen.drawImage(picture, 0, 0, 256, 256)
  else {
    pen.fillStyle = 'white'
    pen.font = 'bold 120px system-ui'
    pen.textAlign = 'center'
    pen.textBaseline = 'middle'
    // Spreading splits by code points, so the cut to two does not halve an emoji's surrogate pair.
    // Blank letters become a question mark.
    pen.fillText([...letters].slice(0, 2).join('').toUpperCase() || '?', 128, 138)
  }
  pen.restore()
}

/** The largest square in the middle of a picture: where it begins, and its side. */
export function middleOf({
  naturalWidth: width,
  naturalHeight: height,
}: Pick<Picture, 'naturalWidth' | 'naturalHeight'>) {
  // A picture of 300 × 200 gives a side of 200 that begins at 50, 0. The four numbers are in the
  // order in which drawImage takes its source.
  const side = Math.min(width, height)
  return [(width - side) / 2, (height - side) / 2, side, side] as const
}

export function drawEmoji(pen: Pen, picture: Picture) {
  pen.clearRect(0, 0, 128, 128)
  pen.drawImage(picture, ...middleOf(picture), 0, 0, 128, 128)
}

export interface Backdrop {
  words: string
  colors: readonly [string, string]
}

export const MEME_BACKDROPS = {
  space: { words: '🌌 Space', colors: ['#0b1026', '#7597de'] },
  fire: { words: '🔥 Fire', colors: ['#3d0c02', '#ff512f'] },
  ocean: { words: '🌊 Ocean', colors: ['#0f2027', '#2c5364'] },
  gold: { words: '🪙 Gold', colors: ['#3a2b00', '#ffd700'] },
} as const satisfies Record<string, Backdrop>

interface MemeWish {
  backdrop: string
  top: string
  bottom: string
  picture: Picture | undefined
}

/**
 * Centred on x = 240, which relies on drawMeme having set the alignment to center before.
 */
function caption(pen: Pen, words: string, y: number) {
  pen.font = 'bold 44px system-ui'
  pen.lineWidth = 6
  pen.lineJoin = 'round'
  pen.strokeStyle = 'black'
  pen.fillStyle = 'white'
  // Long words become narrower instead of leaving the picture.
  pen.strokeText(words.toUpperCase(), 240, y, 460)
  // The filling goes over the outline, so of its width of 6 only the outer 3 stay visible and the
  // letters keep their thickness.
  pen.fillText(words.toUpperCase(), 240, y, 460)
}

export function drawMeme(pen: Pen, { backdrop, top, bottom, picture }: MemeWish) {
  pen.save()
  pen.textAlign = 'center'
  if (backdrop === 'upload' && picture) pen.drawImage(picture, 0, 0, 480, 480)
  else {
    // An upload without a picture lands here too; no backdrop has that name, so it gets space, as
    // does an unknown one.
    const own = Object.entries(MEME_BACKDROPS).find(([name]) => name === backdrop)?.[1] ?? MEME_BACKDROPS.space
    pen.fillStyle = gradient(pen, own.colors)
    pen.fillRect(0, 0, 480, 480)
    pen.globalAlpha = 0.25
    pen.font = 'bold 200px system-ui'
    pen.fillText('🖼️', 240, 300)
    // Back to full strength before the captions, which would otherwise be as faint as the sign
    // behind them.
    pen.globalAlpha = 1
  }
  if (top) caption(pen, top, 70)
  if (bottom) caption(pen, bottom, 440)
  pen.restore()
}
