/** A picture that is changed before it is sent: its turn, its colours and its stamps, put together as one. */
export interface Stamp {
  t: 'emoji' | 'text'
  s: string
  /** Its middle, in parts of the picture's width and height. */
  x: number
  y: number
  /** Of its letters, in parts of the picture's height. */
  size: number
}

export interface Picture {
  /** Quarter turns, clockwise. */
  turns: number
  filter: string
  /** Later ones lie above. */
  marks: readonly Stamp[]
}

export const STAGE_FILTERS: Readonly<Record<string, { words: string; css: string }>> = {
  none: { words: 'No filter', css: 'none' },
  bw: { words: 'B&W', css: 'grayscale(1)' },
  sepia: { words: 'Sepia', css: 'sepia(1)' },
  warm: { words: 'Warm', css: 'sepia(.5) saturate(1.4)' },
  cool: { words: 'Cool', css: 'saturate(.8) hue-rotate(-20deg)' },
  invert: { words: 'Invert', css: 'invert(1)' },
}
export const cssOf = (filter: string) => STAGE_FILTERS[filter]?.css ?? 'none'

export async function read(url: string) {
  const image = new Image()
  image.src = url
  await image.decode()
  return image
}

/** Draws a picture upright as it was turned; `most` keeps its longer side to so many pixels. */
export function drawTurned(
  canvas: HTMLCanvasElement,
  picture: HTMLImageElement,
  turns: number,
  { filter = 'none', most = Number.POSITIVE_INFINITY } = {},
) {
  const { naturalWidth, naturalHeight } = picture
  const scale = Math.min(1, most / Math.max(naturalWidth, naturalHeight))
  const [width, height] = [Math.round(naturalWidth * scale), Math.round(naturalHeight * scale)]
  canvas.width = turns % 2 ? height : width
  canvas.height = turns % 2 ? width : height
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('This picture can’t be drawn here')
  pen.save()
  pen.filter = cssOf(filter)
  pen.translate(canvas.width / 2, canvas.height / 2)
  pen.rotate((turns * Math.PI) / 2)
  pen.drawImage(picture, -width / 2, -height / 2, width, height)
  pen.restore()
  return pen
}

function drawStamp(pen: CanvasRenderingContext2D, { s, x, y, size }: Stamp) {
  const { width, height } = pen.canvas
  const px = Math.max(8, Math.round(height * size))
  Object.assign(pen, {
    font: `${px}px serif`,
    textAlign: 'center',
    textBaseline: 'middle',
    lineJoin: 'round',
    lineWidth: Math.max(2, Math.round(px / 12)),
    strokeStyle: 'rgb(0 0 0 / 0.7)',
    fillStyle: 'white',
  })
  pen.strokeText(s, x * width, y * height)
  pen.fillText(s, x * width, y * height)
}

/** The whole picture in its full size, as a PNG. */
export async function flattened(picture: HTMLImageElement, { turns, filter, marks }: Picture) {
  const canvas = document.createElement('canvas')
  const pen = drawTurned(canvas, picture, turns, { filter })
  for (const mark of marks) drawStamp(pen, mark)
  const made = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  if (!made) throw new Error('send failed')
  return made
}
