/*
 * Checks the choice of a span, the end of a status and the countdown against a fixed moment, not
 * the real clock.
 */
import { expect, test } from 'vitest'
import { clearAfter, statusExpCli, timeLeft } from './times.ts'

test('Times are told by what is left of them', () => {
  const now = new Date(2027, 0, 5, 20).getTime()
  const minutes = (count: number) => now + count * 60_000
  // 20 minutes go up to the half hour, 180 to four hours; 300 exceed every number.
  expect([-1, 20, 180, 300].map((left) => clearAfter(minutes(left), now))).toEqual([0, 1_800, 14_400, 'tomorrow'])
  expect(statusExpCli('tomorrow', now)).toBe(new Date(2027, 0, 6).getTime())
  expect(timeLeft(new Date(minutes(24 * 60 + 123)).toISOString(), now)).toBe('1d 2h 3m left')
  expect(timeLeft('2026-01-01', now)).toBe('LIVE NOW 🔴')
})
