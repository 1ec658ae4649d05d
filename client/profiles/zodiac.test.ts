/*
 * Tries zodiacOf on both sides of a change of sign, with one-digit months, and on texts that must
 * give none.
 */
import { expect, test } from 'vitest'
import { zodiacOf } from './zodiac.ts'

test('A birthday has its sign, and other texts have none', () => {
  const signs = { '03-21': '♈', '3-20': '♓', '01-19': '♑', '12-21': '♐', '12-22': '♑', '02-30': '♓' }
  expect(Object.fromEntries(Object.keys(signs).map((day) => [day, zodiacOf(day)]))).toEqual(signs)
  for (const odd of ['', '13-01', '0-5', '1990-03-21', '03-32']) expect(zodiacOf(odd), odd).toBe('')
})
