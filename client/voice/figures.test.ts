/*
 * Pins down the figures of a call at the borders where a result changes.
 */
import { expect, test } from 'vitest'
import { audioKbps, chaptersOf, lasted, pathKind, sigBarsFor, targetOf } from './figures.ts'

// Both limits must hold: 10 ms alone would earn four bars, but 2% lost is no longer under 2.
test.each([
  [149, 1, 4],
  [150, 0, 3],
  [10, 2, 3],
  [699, 11, 2],
  [700, 0, 1],
  [10, -1, 0],
])('%i ms and %i %% lost make %i bars', (rtt, loss, bars) => expect(sigBarsFor(rtt, loss)).toBe(bars))

// 172.16 to 172.31 is private, so 172.32 is not.
test.each([
  ['host', '172.20.0.5', 'lan'],
  ['host', '172.32.0.5', 'direct'],
  ['host', '100.1.2.3', 'direct'],
  ['srflx', '10.0.0.1', 'stun'],
  ['relay', '', 'relay'],
  [undefined, '', 'unknown'],
])('An own address of type %s at %s is the way "%s"', (type, address, kind) =>
  expect(pathKind(type, address)).toBe(kind),
)

// Level 10 gives 64 + 4 × 10 = 104; level 200 would give 864 and is capped.
test('Sound has the rate that the guild earned, or less where the channel says so', () => {
  expect([audioKbps(0), audioKbps(10), audioKbps(10, 96), audioKbps(200), audioKbps(0, 500)]).toEqual([
    64, 104, 96, 512, 64,
  ])
})

test('A long call still counts minutes', () => expect(lasted(3_903_000)).toBe('65:03'))

// 150 seconds hold two whole minutes, hence two steps of 75.
test('long sound is marked at even steps, and its end is one of them', () => {
  expect(chaptersOf(150)).toEqual([0, 75, 150])
  expect(chaptersOf(3_600)).toHaveLength(13)
})

// 4.9 seconds count as 4.
test('whoever follows a video aims at where it is by now, and at where it was paused', () => {
  const watch = { tid: 'q_1', pos: 90, at: 10_000, playing: true }
  expect(targetOf(watch, 14_900)).toBe(94)
  expect(targetOf({ ...watch, playing: false }, 99_000)).toBe(90)
})
