/*
 * Runs the CHIP-8 machine without a page, on programs assembled from text. The short programs each
 * check one rule by the registers they leave behind. The long test plays a whole game through
 * keys, a cheat and a saved state, all on one machine, so its steps depend on their order.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { assemble } from '../../../scripts/assemble.js'
import { cheat, frame, powerOn, resume, stateOf } from './machine.ts'

const none = new Set<number>()

test.each([
  ['an overflow tells of itself, also in the register that tells', 'LD VF, 200\nADD VF, VF', { 15: 1 }],
  ['a difference tells whether nothing was borrowed', 'LD V0, 5\nLD V1, 6\nSUB V0, V1', { 0: 255, 15: 0 }],
  ['a number is taken apart into its digits', 'LD V0, 254\nLD I, 1024\nLD B, V0\nLD V2, [I]', { 0: 2, 1: 5, 2: 4 }],
  ['a call comes back', 'CALL away\nLD V1, 2\nend: JP end\naway: LD V0, 1\nRET', { 0: 1, 1: 2 }],
  ['points that go out are told', 'DRW V0, V0, 1\nDRW V0, V0, 1', { 15: 1 }],
])('%s', (_, text, expected) => {
  // The endless jump catches the rest of the frame's instructions; without it the machine would
  // run on into empty memory and fault.
  const machine = powerOn(assemble(`${text}\nstop: JP stop`))
  frame(machine, none)
  for (const [register, value] of Object.entries(expected)) expect(machine.v[Number(register)]).toBe(value)
})

test('Night Boat is played, saved, taken up again, and its boat kept afloat by a cheat', () => {
  const machine = powerOn(assemble(readFileSync(`${import.meta.dirname}/night-boat.asm`, 'utf8')))
  const play = (frames: number, keys = none, code = '') => {
    for (let n = 0; n < frames; n++) {
      if (code) cheat(machine, code)
      frame(machine, keys)
    }
  }
  // The same byte that the cheat `202:03` below holds at 3.
  const lives = () => machine.memory[0x202]
  play(60)
  play(2, new Set([6]))
  play(30)
  const [boat] = [machine.v[3] ?? 0]
  play(10, new Set([9]))
  expect(machine.v[3]).toBeGreaterThan(boat)

  const state = stateOf(machine)
  play(600, new Set([7]), '202:03')
  expect(lives()).toBeGreaterThan(1)
  // After 600 more frames the machine has moved on, so equal states show that everything saved was
  // put back.
  resume(machine, state)
  expect(stateOf(machine)).toEqual(state)
  expect(() => resume(machine, new Uint8Array(100))).toThrow('another machine')
})
