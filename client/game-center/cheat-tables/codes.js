// How the devices write their codes: what to put where in a game's memory.

const hex = (number, digits = 8) => number.toString(16).toUpperCase().padStart(digits, '0')

/** A byte in the older handhelds' memory. */
export const byteCode = (address, value) => `01${hex(value, 2)}${hex(address & 0xff, 2)}${hex(address >> 8, 2)}`

const KEYS = [0x7aa9648f, 0x7fae6994, 0xc0efaad5, 0x42712c57]
const STEP = 0x9e3779b9

/** The later devices scramble both halves of a line. */
function line(first, second) {
  let [a, b, sum] = [first, second, 0]
  const mix = (word, low, high) => ((word << 4) + low) ^ (word + sum) ^ ((word >>> 5) + high)
  for (let round = 0; round < 32; round++) {
    sum = (sum + STEP) >>> 0
    a = (a + mix(b, KEYS[0], KEYS[1])) >>> 0
    b = (b + mix(a, KEYS[2], KEYS[3])) >>> 0
  }
  return `${hex(a)} ${hex(b)}`
}

const WIDTHS = { 1: 0, 2: 0x02000000, 4: 0x04000000 }

/** A value of one, two or four bytes in the later handheld's memory. */
export const write = (address, value, bytes = 2) =>
  line(WIDTHS[bytes] | ((address >>> 4) & 0xf00000) | (address & 0xfffff), value)

/** An instruction of the game itself. */
export const patch = (address, instruction) =>
  `${line(0, 0x18000000 | ((address & 0x1ffffff) >> 1))} ${line(instruction, 0)}`

/** Where the device steps in, and in which game: it must be on before all others. */
export const master = (place, game) =>
  `${line(0xc4000000 | place, 0x8401)} ${line(
    [...game].reduceRight((word, letter) => word * 256 + letter.charCodeAt(0), 0),
    0x1dc0de,
  )}`
