/** Animated GIFs from drawn frames: their colours, the ways to come near to them, and the file itself. */

type Color = readonly [red: number, green: number, blue: number]

/** Colours, and how to find the one that stands for another. */
export interface Quantizer {
  palette: readonly Color[]
  /** Takes any values, also those that an error has carried out of range. */
  map: (red: number, green: number, blue: number) => number
}

/** Frames with four bytes for each pixel, as a canvas gives them. */
export type Frame = Uint8ClampedArray | Uint8Array
type Mapping = (frame: Frame, width: number, height: number, quantizer: Quantizer) => Uint8Array

const COLORS = 256
const BLACK: Color = [0, 0, 0]

const gifClamp = (value: number) => Math.max(0, Math.min(255, value))

const padded = (colors: readonly Color[]) => [...colors, ...Array.from({ length: COLORS - colors.length }, () => BLACK)]

const LEVELS = [0, 51, 102, 153, 204, 255]
const level = (value: number) => Math.floor((gifClamp(value) * 6) / 256)

/** The same colours for every picture: six steps of each channel. */
export const gifUniformQ: Quantizer = {
  palette: padded(LEVELS.flatMap((red) => LEVELS.flatMap((green) => LEVELS.map((blue): Color => [red, green, blue])))),
  map: (red, green, blue) => 36 * level(red) + 6 * level(green) + level(blue),
}

/** How many pixels of each exact colour there are, asking every fourth. */
function countColors(frames: readonly Frame[]) {
  const counts = new Map<number, number>()
  for (const frame of frames) {
    for (let at = 0; at < frame.length; at += 16) {
      const color = ((frame[at] ?? 0) << 16) | ((frame[at + 1] ?? 0) << 8) | (frame[at + 2] ?? 0)
      counts.set(color, (counts.get(color) ?? 0) + 1)
    }
  }
  return counts
}

const STEPS = 32

function nearest(palette: readonly Color[], red: number, green: number, blue: number) {
  let best = 0
  let least = Number.POSITIVE_INFINITY
  for (const [i, color] of palette.entries()) {
    const distance = (color[0] - red) ** 2 + (color[1] - green) ** 2 + (color[2] - blue) ** 2
    if (distance >= least) continue
    least = distance
    best = i
  }
  return best
}

/** The colours that these frames show most. */
export function gifPopularity(frames: readonly Frame[]): Quantizer {
  const most = [...countColors(frames)].sort(([, a], [, b]) => b - a).slice(0, COLORS)
  const palette = padded(most.map(([color]): Color => [color >> 16, (color >> 8) & 255, color & 255]))
  const table = new Uint8Array(STEPS ** 3)
  const value = (step: number) => (step * 255) / (STEPS - 1)
  for (let cell = 0; cell < table.length; cell++)
    table[cell] = nearest(palette, value(cell >> 10), value((cell >> 5) & 31), value(cell & 31))
  const step = (channel: number) => Math.floor(gifClamp(channel)) >> 3
  return { palette, map: (red, green, blue) => table[(step(red) << 10) | (step(green) << 5) | step(blue)] ?? 0 }
}

export const gifMapDirect: Mapping = (frame, width, height, { map }) =>
  Uint8Array.from({ length: width * height }, (_, i) =>
    map(frame[i * 4] ?? 0, frame[i * 4 + 1] ?? 0, frame[i * 4 + 2] ?? 0),
  )

const BAYER4 = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5]

/** A fine pattern stands in for the colours between. */
export const gifDitherBayer: Mapping = (frame, width, height, { map }) =>
  Uint8Array.from({ length: width * height }, (_, i) => {
    const [x, y] = [i % width, Math.floor(i / width)]
    const offset = ((BAYER4[(y % 4) * 4 + (x % 4)] ?? 0) - 7.5) * 5
    return map((frame[i * 4] ?? 0) + offset, (frame[i * 4 + 1] ?? 0) + offset, (frame[i * 4 + 2] ?? 0) + offset)
  })

/** What a pixel lacks is made up for by those around it. Rows are walked to and fro, so that no drift shows. */
export const gifDitherFS: Mapping = (frame, width, height, { palette, map }) => {
  const left = Float64Array.from(frame)
  const found = new Uint8Array(width * height)
  const spread = (x: number, y: number, share: number, red: number, green: number, blue: number) => {
    if (x < 0 || x >= width || y >= height) return
    const at = (y * width + x) * 4
    left[at] = (left[at] ?? 0) + red * share
    left[at + 1] = (left[at + 1] ?? 0) + green * share
    left[at + 2] = (left[at + 2] ?? 0) + blue * share
  }
  for (let y = 0; y < height; y++) {
    const ahead = y % 2 ? -1 : 1
    for (let step = 0; step < width; step++) {
      const x = ahead > 0 ? step : width - 1 - step
      const at = (y * width + x) * 4
      let red = left[at] ?? 0
      let green = left[at + 1] ?? 0
      let blue = left[at + 2] ?? 0
      const index = map(red, green, blue)
      const color = palette[index] ?? BLACK
      found[y * width + x] = index
      red -= color[0]
      green -= color[1]
      blue -= color[2]
      spread(x + ahead, y, 7 / 16, red, green, blue)
      spread(x - ahead, y + 1, 3 / 16, red, green, blue)
      spread(x, y + 1, 5 / 16, red, green, blue)
      spread(x + ahead, y + 1, 1 / 16, red, green, blue)
    }
  }
  return found
}

const CLEAR = 256
const END = 257
const MOST_CODES = 4_096
const BLOCK = 255

/** Codes one after the other, the lowest bit first, in blocks that tell their length. */
function codeWriter(room: number) {
  const bytes = new Uint8Array(room)
  let size = 0
  let block = 0
  let bits = 0
  let held = 0
  const byte = (value: number) => {
    if (size === block || size - block > BLOCK) {
      block = size
      size++
    }
    bytes[size++] = value
    bytes[block] = size - block - 1
  }
  return {
    write(code: number, width: number) {
      held |= code << bits
      bits += width
      for (; bits >= 8; bits -= 8) {
        byte(held & 255)
        held >>>= 8
      }
    },
    end() {
      if (bits > 0) byte(held & 255)
      return bytes.subarray(0, size)
    },
  }
}

/** Which code follows a code and an index; none is 0. */
const followers = new Uint16Array(MOST_CODES * COLORS)

function compress(indexes: Uint8Array) {
  // Not a code is longer than 12 bits, and each stands for a pixel at least.
  const writer = codeWriter(Math.ceil(indexes.length * 1.6) + 64)
  let width = 9
  let free = END + 1
  followers.fill(0)
  writer.write(CLEAR, width)
  let current = indexes[0] ?? 0
  for (let i = 1; i < indexes.length; i++) {
    const index = indexes[i] ?? 0
    const slot = current * COLORS + index
    const known = followers[slot]
    if (known) {
      current = known
      continue
    }
    writer.write(current, width)
    if (free < MOST_CODES) {
      followers[slot] = free
      if (free === 1 << width) width++
      free++
    } else {
      writer.write(CLEAR, width)
      followers.fill(0)
      width = 9
      free = END + 1
    }
    current = index
  }
  writer.write(current, width)
  // A reader has taken in one more entry by now, which may have made its codes longer.
  writer.write(END, free === 1 << width && width < 12 ? width + 1 : width)
  return writer.end()
}

const word = (value: number) => [value & 255, value >> 8]
const letters = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0))

/** Plays for ever, each frame for so many hundredths of a second. */
export function gifEncode(
  frames: readonly Uint8Array[],
  width: number,
  height: number,
  delay: number,
  palette: Quantizer['palette'],
) {
  const size = [...word(width), ...word(height)]
  const control = [0x21, 0xf9, 4, 0, ...word(delay), 0, 0]
  const place = [0x2c, 0, 0, 0, 0, ...size, 0]
  const parts: ArrayLike<number>[] = [
    [...letters('GIF89a'), ...size, 0xf7, 0, 0, ...palette.flat()],
    [0x21, 0xff, 11, ...letters('NETSCAPE2.0'), 3, 1, 0, 0, 0],
    ...frames.flatMap((indexes) => [[...control, ...place, 8], compress(indexes), [0]]),
    [0x3b],
  ]
  const file = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    file.set(part, at)
    at += part.length
  }
  return file
}
