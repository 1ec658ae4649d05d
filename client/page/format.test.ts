/*
 * Checks the wording of sizes, durations and times at the values where a unit or phrase changes.
 */
import { afterAll, expect, test, vi } from 'vitest'

// Static imports would run before these stubs, so the modules are imported dynamically below, once
// the globals exist.
vi.stubGlobal('CLIENT_BUILD', 'test')
vi.stubGlobal('DEFAULT_SERVERS', [])
afterAll(() => vi.unstubAllGlobals())
const { ago, fmtDurCli, fmtSize, tfmt } = await import('./format.ts')
const { S } = await import('./state.ts')

const MINUTE = 60_000
const HOUR = 60 * MINUTE

test('Sizes change their unit at steps of 1024', () => {
  expect([Number.NaN, 1_023, 1_024, 1_048_576, 1_610_612_736].map(fmtSize)).toEqual([
    ...['0 B', '1023 B', '1.0 KB'],
    ...['1.0 MB', '1.50 GB'],
  ])
})

test('Durations name two units at most, and days only from the second on', () => {
  // At 50 hours and a minute, days and hours already fill both units, so the minute is dropped.
  expect([-5, 59 * MINUTE, HOUR, 47 * HOUR + MINUTE, 48 * HOUR, 50 * HOUR + MINUTE].map(fmtDurCli)).toEqual([
    ...['0m', '59m', '1h'],
    ...['47h 1m', '2d', '2d 2h'],
  ])
})

test('What was a moment ago, or lies ahead, is now', () => {
  const times = [-5_000, 59_000, MINUTE, 61 * MINUTE, 24 * HOUR, 71 * HOUR].map((past) => ago(Date.now() - past))
  expect(times).toEqual(['just now', 'just now', '1m ago', '1h ago', '1d ago', '2d ago'])
})

test('The first hour of the day is 12 or 00, as the device was set', () => {
  const midnight = new Date(2026, 0, 1, 0, 5).getTime()
  // Some locale data puts a narrow no-break space before AM, which `\s` also matches.
  expect(tfmt(midnight)).toMatch(/^12:05\sAM$/)
  // `tfmt` reads this same `S` at each call, so the change works at once.
  S.settings = { timefmt: '24' }
  expect(tfmt(midnight)).toBe('00:05')
  S.settings = {}
  expect(tfmt('no time')).toBe('')
})
