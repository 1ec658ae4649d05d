/*
 * Pins how `jparse` falls back on missing, broken or mismatched text, yet lets a stored `false`
 * through a string fallback.
 */
import { expect, test } from 'vitest'
import { jparse } from './storage.ts'

test.each([
  [null, {}, {}],
  ['{broken', [], []],
  ['[1]', {}, {}],
  ['{"a":1}', [], []],
  ['5', { a: 0 }, { a: 0 }],
  ['null', 'none', 'none'],
  ['false', 'none', false],
  ['{"a":1}', {}, { a: 1 }],
])('Stored %j with the fallback %j reads as %j', (text, fallback, value) => {
  expect(jparse<unknown>(text, fallback)).toEqual(value)
})
