/*
 * Encodes small frames and checks the bytes that come out. The round trip test goes through
 * `readFrames`, which walks the blocks of the file and gives the joined data of a frame to
 * `unpack`, which turns the codes back into palette indexes. The other tests look at header bytes,
 * at the colours that the quantizers choose, and at the brightness that dithering keeps. Noise
 * comes from a fixed seed, so a failure can be repeated.
 */
import { expect, test } from 'vitest'
import { gifDitherBayer, gifDitherFS, gifEncode, gifMapDirect, gifPopularity, gifUniformQ } from './gif-encoder.ts'

/** A reader of its own: it knows the format, and nothing of how these files are made. */
function readFrames(file: Uint8Array) {
  const frames: number[][] = []
  // The header takes 13 bytes and the palette 256 × 3 = 768.
  let at = 13 + 768
  const blocks = () => {
    const bytes: number[] = []
    // A length byte goes before each run of data, and a length of 0 ends them.
    for (let size = file[at++] ?? 0; size; size = file[at++] ?? 0) {
      bytes.push(...file.subarray(at, at + size))
      at += size
    }
    return bytes
  }
  while (file[at] !== 0x3b) {
    if (file[at] === 0x21) {
      at += 2
      blocks()
    } else if (file[at] === 0x2c) {
      // The image descriptor is ten bytes long, its 0x2c included; the code size comes next.
      at += 10
      expect(file[at++]).toBe(8)
      frames.push(unpack(blocks()))
    } else throw new Error(`odd block at ${at}`)
  }
  expect(at).toBe(file.length - 1)
  return frames
}

function unpack(bytes: readonly number[]) {
  const shown: number[] = []
  // Two empty entries hold the places of 256 and 257, so the first learned entry gets number 258.
  const fresh = () => [...Array.from({ length: 256 }, (_, i) => [i]), [], []]
  let table = fresh()
  let [width, bit] = [9, 0]
  let before: number[] | undefined
  for (;;) {
    let code = 0
    // Codes lie with their lowest bit first and may cross bytes: bit 9 is bit 1 of byte 1.
    for (let i = 0; i < width; i++, bit++) code |= (((bytes[bit >> 3] ?? 0) >> (bit & 7)) & 1) << i
    if (bit > bytes.length * 8) throw new Error('ran out of codes')
    if (code === 257) return shown
    if (code === 256) {
      table = fresh()
      width = 9
      before = undefined
      continue
    }
    // A code may be used just before the reader has learned it. For a run of 9s the codes are 9,
    // then 258: `before` is [9], so 258 must mean [9, 9].
    const known = table[code] ?? (before && [...before, before[0] ?? 0])
    if (!known) throw new Error(`unknown code ${code}`)
    for (const index of known) shown.push(index)
    if (before && table.length < 4_096) table.push([...before, known[0] ?? 0])
    // With 512 entries the next code needs 10 bits. At 12 bits the width stays until a clear code.
    if (table.length === 1 << width && width < 12) width++
    before = known
  }
}

/** The same odd numbers each time. */
function noise(length: number) {
  let seed = 7
  return Uint8Array.from({ length }, () => {
    // The product stays below 2 ** 53, so the remainder is exact.
    seed = (seed * 48_271) % 2_147_483_647
    return seed >> 8
  })
}

test('every frame reads back as it was, whatever its length and content', () => {
  // Among these lengths are those at which codes grow just before the end.
  const lengths = [1, 2, 254, 255, 256, 257, 767, 1_791, 3_839, 40_000]
  for (const length of lengths) {
    // Noise fills the code table quickly, and at 40,000 pixels forces it to be cleared; the even
    // frame makes long runs. Two frames in one file also show that nothing is carried over from
    // the first to the second.
    const frames = [noise(length), new Uint8Array(length).fill(9)]
    const read = readFrames(gifEncode(frames, length, 1, 12, gifUniformQ.palette))
    expect(read).toEqual(frames.map((frame) => [...frame]))
  }
})

test('the file repeats for ever and gives each frame its time', () => {
  const file = gifEncode([new Uint8Array(4), new Uint8Array(4)], 2, 2, 300, gifUniformQ.palette)
  const text = Buffer.from(file).toString('latin1')
  expect(text.slice(0, 13)).toBe('GIF89a\x02\x00\x02\x00\xf7\x00\x00')
  expect(text).toContain('\x21\xff\x0bNETSCAPE2.0\x03\x01\x00\x00\x00')
  // A delay of 300 is 0x012c, written as 2c 01. Three pieces mean that the sequence occurs twice,
  // once for each frame.
  expect(text.split('\x21\xf9\x04\x00\x2c\x01\x00\x00')).toHaveLength(3)
})

test('usual colours: white and black stay what they are, also when dithered', () => {
  expect(gifUniformQ.palette).toHaveLength(256)
  // White is level 5 in each channel: 36 × 5 + 6 × 5 + 5 = 215.
  expect(gifUniformQ.map(255, 255, 255)).toBe(215)
  expect(gifUniformQ.map(-20, 0, 0)).toBe(0)
  const white = new Uint8ClampedArray(4 * 64).fill(255)
  for (const mapping of [gifMapDirect, gifDitherBayer, gifDitherFS])
    expect(new Set(mapping(white, 8, 8, gifUniformQ))).toEqual(new Set([215]))
})

test('spread errors keep the brightness of an area', () => {
  const grey = new Uint8ClampedArray(4 * 4_096).fill(120)
  // Without spreading, 120 would become 102 everywhere. Mixing in 153 brings the mean back, apart
  // from errors lost at the borders.
  const shown = gifDitherFS(grey, 64, 64, gifUniformQ)
  const bright = shown.reduce((sum, index) => sum + (gifUniformQ.palette[index]?.[0] ?? 0), 0) / shown.length
  expect(Math.abs(bright - 120)).toBeLessThan(2)
})

test('own colours are the most frequent ones, and found again', () => {
  const colors = [
    [200, 30, 40],
    [10, 90, 250],
    [250, 250, 10],
  ]
  // Runs of four pixels match the encoder's sampling of every fourth. Of five runs, three show the
  // second colour, so it must come first in the palette.
  const frame = Uint8ClampedArray.from(
    { length: 4 * 240 },
    (_, i) => colors[Math.floor(i / 16) % 5 > 2 ? 1 : Math.floor(i / 16) % 5]?.[i % 4] ?? 255,
  )
  const quantizer = gifPopularity([frame])
  expect(quantizer.palette[0]).toEqual(colors[1])
  expect(quantizer.palette[255]).toEqual([0, 0, 0])
  for (const [red = 0, green = 0, blue = 0] of colors)
    expect(quantizer.palette[quantizer.map(red, green, blue)]).toEqual([red, green, blue])
})
