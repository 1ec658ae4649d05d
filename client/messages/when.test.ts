/*
 * Checks how typed times become moments, against a fixed clock, so that the results don't depend
 * on when the test runs. Each case goes through `timed` with that clock and is compared as a
 * whole, together with its typed text, which names the failing case.
 */
import { expect, test, vi } from 'vitest'

// The module under test is imported only after its formatter has been replaced.
vi.mock('../page/format.ts', () => ({ dated: String }))
const { timed } = await import('./when.ts')

test('Times of commands are read as people type them', () => {
  // Months count from 0, so this is 3 March, 10:30:15 local time. That is why "daily 10:30" falls
  // on the 4th: 10:30:00 has just passed.
  const now = new Date(2026, 2, 3, 10, 30, 15)
  const at = (day: number, hour: number, minute = 0, second = 0) =>
    new Date(2026, 2, day, hour, minute, second).getTime()
  // Typed text, expected time, remaining text and daily time; an undefined time means that nothing
  // is read from it.
  const cases: [string, number | undefined, string?, string?][] = [
    ['10m call mom', at(3, 10, 40, 15), 'call mom'],
    [' 2 H  two\nlines ', at(3, 12, 30, 15), 'two\nlines'],
    ['1d party', at(4, 10, 30, 15), 'party'],
    ['daily 9:00 stand up', at(4, 9), 'stand up', '09:00'],
    ['Daily 23:05 sleep', at(3, 23, 5), 'sleep', '23:05'],
    ['daily 10:30 now', at(4, 10, 30), 'now', '10:30'],
    ['daily 24:61 overflow', at(4, 1, 1), 'overflow', '24:61'],
    ['10m', undefined],
    ['10mcall', undefined],
    ['daily 9 stand up', undefined],
    [`${'9'.repeat(20)}d never`, undefined],
  ]
  for (const [typed, time, text, daily = null] of cases)
    expect([typed, timed(typed, now.getTime())]).toEqual([typed, time && { at: time, text, daily }])
})
