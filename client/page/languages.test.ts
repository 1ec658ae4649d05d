/*
 * Holds each language pack against the English texts: the same keys in the same order, no text
 * empty, and the same leading emoji or none.
 */
import { expect, test } from 'vitest'
import { ENGLISH, packOf } from './english.ts'
import { LANGS } from './language-packs.ts'

/**
 * Gives undefined for a text without a leading emoji, so two plain texts match as well.
 */
const sign = (text = '') => /^\p{Extended_Pictographic}/u.exec(text)?.[0]

test('every language has every text, with the sign that begins it', () => {
  expect(Object.keys(LANGS)).toHaveLength(32)
  for (const [code, texts] of Object.entries(LANGS)) {
    const pack = packOf(texts)
    expect(Object.keys(pack), code).toEqual(Object.keys(ENGLISH))
    for (const [key, text] of Object.entries(ENGLISH)) {
      expect(pack[key], `${code} ${key}`).toBeTruthy()
      expect(sign(pack[key]), `${code} ${key}`).toBe(sign(text))
    }
    expect(pack.enter, code).toMatch(/Brimlake.* [→←]$/)
  }
})
