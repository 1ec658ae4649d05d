/** A CHIP-8 machine: 4 KB of memory, sixteen keys, 64 by 32 points, two timers and one tone. */

export const WIDTH = 64
export const HEIGHT = 32
const MEMORY = 4_096
const START = 0x200
/** Instructions for each sixtieth of a second. */
const PACE = 14

/** The digits that every machine has, four points wide and five high. */
const DIGITS = [
  0xf0, 0x90, 0x90, 0x90, 0xf0, 0x20, 0x60, 0x20, 0x20, 0x70, 0xf0, 0x10, 0xf0, 0x80, 0xf0, 0xf0, 0x10, 0xf0, 0x10,
  0xf0, 0x90, 0x90, 0xf0, 0x10, 0x10, 0xf0, 0x80, 0xf0, 0x10, 0xf0, 0xf0, 0x80, 0xf0, 0x90, 0xf0, 0xf0, 0x10, 0x20,
  0x40, 0x40, 0xf0, 0x90, 0xf0, 0x90, 0xf0, 0xf0, 0x90, 0xf0, 0x10, 0xf0, 0xf0, 0x90, 0xf0, 0x90, 0x90, 0xe0, 0x90,
  0xe0, 0x90, 0xe0, 0xf0, 0x80, 0x80, 0x80, 0xf0, 0xe0, 0x90, 0x90, 0x90, 0xe0, 0xf0, 0x80, 0xf0, 0x80, 0xf0, 0xf0,
  0x80, 0xf0, 0x80, 0x80,
]

/** What a saved state begins with, so that nothing else is taken for one. */
const MARK = [0x50, 0x4b, 0x54, 1]
/** Mark, registers, where it is and points to, timers, the waiting key, the calls and how many, then memory and screen. */
const AT = {
  v: 4,
  pc: 20,
  i: 22,
  delay: 24,
  sound: 25,
  held: 26,
  calls: 27,
  stack: 28,
  memory: 60,
  screen: 60 + MEMORY,
}
const STATE = AT.screen + (WIDTH * HEIGHT) / 8

export class Fault extends Error {}

export function powerOn(game: Uint8Array) {
  if (!game.length || game.length > MEMORY - START) throw new Fault('This is no game for this machine.')
  const memory = new Uint8Array(MEMORY)
  memory.set(DIGITS)
  memory.set(game, START)
  return {
    memory,
    v: new Uint8Array(16),
    i: 0,
    pc: START,
    stack: [] as number[],
    delay: 0,
    sound: 0,
    screen: new Uint8Array(WIDTH * HEIGHT),
    /** The key that was pressed while the game waits for one: it goes on once the key is let go. */
    held: -1,
  }
}

export type Machine = ReturnType<typeof powerOn>

/** Draws by turning points over, and answers whether any went out. */
function draw({ memory, screen, i }: Machine, x: number, y: number, rows: number) {
  let hit = 0
  for (let row = 0; row < rows && (y % HEIGHT) + row < HEIGHT; row++) {
    const line = memory[(i + row) % MEMORY] ?? 0
    for (let column = 0; column < 8 && (x % WIDTH) + column < WIDTH; column++) {
      if (!(line & (0x80 >> column))) continue
      const at = ((y % HEIGHT) + row) * WIDTH + (x % WIDTH) + column
      hit |= screen[at] ?? 0
      screen[at] = screen[at] ? 0 : 1
    }
  }
  return hit
}

/** Two registers: the result, and what the last register tells of it. */
function reckon(kind: number, a: number, b: number): [result: number, flag?: number] {
  switch (kind) {
    case 0:
      return [b]
    case 1:
      return [a | b]
    case 2:
      return [a & b]
    case 3:
      return [a ^ b]
    case 4:
      return [a + b, a + b > 255 ? 1 : 0]
    case 5:
      return [a - b, a >= b ? 1 : 0]
    case 6:
      return [a >> 1, a & 1]
    case 7:
      return [b - a, b >= a ? 1 : 0]
    case 14:
      return [a << 1, a >> 7]
    default:
      throw new Fault('The game asked for something that this machine cannot do.')
  }
}

/** Waits until a key was pressed and let go. */
function waitForKey(machine: Machine, x: number, keys: ReadonlySet<number>) {
  if (machine.held >= 0 && !keys.has(machine.held)) {
    machine.v[x] = machine.held
    machine.held = -1
    return
  }
  if (machine.held < 0) machine.held = [...keys][0] ?? -1
  machine.pc -= 2
}

function more(machine: Machine, x: number, kind: number, keys: ReadonlySet<number>) {
  const { memory, v, i } = machine
  const value = v[x] ?? 0
  const put = (at: number, byte: number) => {
    memory[at % MEMORY] = byte
  }
  if (kind === 0x07) v[x] = machine.delay
  else if (kind === 0x0a) waitForKey(machine, x, keys)
  else if (kind === 0x15) machine.delay = value
  else if (kind === 0x18) machine.sound = value
  else if (kind === 0x1e) machine.i = (i + value) & 0xfff
  else if (kind === 0x29) machine.i = (value & 15) * 5
  else if (kind === 0x33) for (const [n, unit] of [100, 10, 1].entries()) put(i + n, Math.floor(value / unit) % 10)
  else if (kind === 0x55) for (let n = 0; n <= x; n++) put(i + n, v[n] ?? 0)
  else if (kind === 0x65) for (let n = 0; n <= x; n++) v[n] = memory[(i + n) % MEMORY] ?? 0
  else throw new Fault('The game asked for something that this machine cannot do.')
}

function step(machine: Machine, keys: ReadonlySet<number>) {
  const { memory, v, stack } = machine
  const code = ((memory[machine.pc] ?? 0) << 8) | (memory[machine.pc + 1] ?? 0)
  const [x, y, n, byte, address] = [(code >> 8) & 15, (code >> 4) & 15, code & 15, code & 255, code & 0xfff]
  const [a, b] = [v[x] ?? 0, v[y] ?? 0]
  const skipIf = (so: boolean) => {
    if (so) machine.pc += 2
  }
  machine.pc = (machine.pc + 2) & 0xfff
  switch (code >> 12) {
    case 0:
      if (code === 0x00e0) machine.screen.fill(0)
      else if (code === 0x00ee && stack.length) machine.pc = stack.pop() ?? START
      else throw new Fault('The game lost its way.')
      break
    case 1:
      machine.pc = address
      break
    case 2:
      if (stack.length > 15) throw new Fault('The game lost its way.')
      stack.push(machine.pc)
      machine.pc = address
      break
    case 3:
      skipIf(a === byte)
      break
    case 4:
      skipIf(a !== byte)
      break
    case 5:
      skipIf(a === b)
      break
    case 6:
      v[x] = byte
      break
    case 7:
      v[x] = a + byte
      break
    case 8: {
      const [result, flag] = reckon(n, a, b)
      v[x] = result
      if (flag !== undefined) v[15] = flag
      break
    }
    case 9:
      skipIf(a !== b)
      break
    case 10:
      machine.i = address
      break
    case 11:
      machine.pc = (address + (v[0] ?? 0)) & 0xfff
      break
    case 12:
      v[x] = Math.floor(Math.random() * 256) & byte
      break
    case 13:
      v[15] = draw(machine, a, b, n)
      break
    case 14:
      skipIf(keys.has(a & 15) === (byte === 0x9e))
      break
    default:
      more(machine, x, byte, keys)
  }
}

/** A sixtieth of a second. */
export function frame(machine: Machine, keys: ReadonlySet<number>) {
  for (let n = 0; n < PACE; n++) step(machine, keys)
  machine.delay = Math.max(0, machine.delay - 1)
  machine.sound = Math.max(0, machine.sound - 1)
}

const CODE = /^(?:V([0-9A-F])|([0-9A-F]{3})):([0-9A-F]{2})$/i

/** Holds what a cheat names at its value: `202:09` a place in memory, `V7:06` a register, several with blanks between. */
export function cheat({ v, memory }: Machine, code: string) {
  for (const each of code.trim().split(/\s+/)) {
    const [, register, place, value = '0'] = CODE.exec(each) ?? []
    if (register) v[Number.parseInt(register, 16)] = Number.parseInt(value, 16)
    else if (place) memory[Number.parseInt(place, 16)] = Number.parseInt(value, 16)
  }
}

export function stateOf({ memory, v, i, pc, stack, delay, sound, screen, held }: Machine) {
  const state = new Uint8Array(STATE)
  const view = new DataView(state.buffer)
  state.set(MARK)
  state.set(v, AT.v)
  view.setUint16(AT.pc, pc)
  view.setUint16(AT.i, i)
  state.set([delay, sound, held & 255, stack.length], AT.delay)
  for (const [n, from] of stack.entries()) view.setUint16(AT.stack + 2 * n, from)
  state.set(memory, AT.memory)
  for (const [at, lit] of screen.entries()) if (lit) state[AT.screen + (at >> 3)]! |= 0x80 >> (at & 7)
  return state
}

/** Takes up a saved state; a fault when it is none of this machine's. */
export function resume(machine: Machine, state: Uint8Array) {
  if (state.length !== STATE || MARK.some((byte, n) => state[n] !== byte))
    throw new Fault('This save belongs to another machine.')
  const view = new DataView(state.buffer, state.byteOffset)
  const byte = (at: number) => view.getUint8(at)
  machine.v.set(state.subarray(AT.v, AT.pc))
  machine.memory.set(state.subarray(AT.memory, AT.screen))
  machine.screen.forEach((_, at) => {
    machine.screen[at] = byte(AT.screen + (at >> 3)) & (0x80 >> (at & 7)) ? 1 : 0
  })
  Object.assign(machine, {
    pc: view.getUint16(AT.pc) & 0xfff,
    i: view.getUint16(AT.i) & 0xfff,
    delay: byte(AT.delay),
    sound: byte(AT.sound),
    held: byte(AT.held) === 255 ? -1 : byte(AT.held),
    stack: Array.from({ length: Math.min(16, byte(AT.calls)) }, (_, n) => view.getUint16(AT.stack + 2 * n) & 0xfff),
  })
}
