/*
 * Pins exact results of the idea helpers and the animation builders, so that a change to hashing,
 * ranking or keyframe shape fails here.
 */
import { expect, test } from 'vitest'
import { stHx, stK, stTr } from './lottie.ts'
import { ideaGlyph, ideaHash, ideaScore } from './shop-ideas.ts'

test('an idea’s text gives its item its colours and its sign', () => {
  // The emoji is one character but adds only its first UTF-16 unit, 0xd83d; 2,599,131,574 exceeds
  // 2^31, so the hash must stay unsigned.
  expect(['', 'abc', 'glowabc', 'bannerabc', '🔥'].map(ideaHash)).toEqual([
    0, 96_354, 121_699_253, 2_599_131_574, 0xd83d,
  ])
  expect(['A plain one', 'With 🔥 in it', 'I ❤ it', '⭐🔥'].map(ideaGlyph)).toEqual(['✨', '🔥', '❤', '⭐'])
})

// Funding counts up to 5,000: 3 × 10 + 5,000 + 50 = 5,080.
test.each([
  [{ votes: ['a', 'b', 'c'], funding: 7_000, priority: true }, 5_080],
  [{ votes: ['a', 'b', 'c'], funding: 40 }, 70],
  [{ votes: [] }, 0],
])('%j scores %i', (idea, score) => {
  expect(ideaScore(idea)).toBe(score)
})

test('animations are made of parts that players read', () => {
  expect(stHx('#ff0000')).toEqual([1, 0, 0, 1])
  const ease = { i: { x: 0.833, y: 0.833 }, o: { x: 0.167, y: 0.167 } }
  expect(
    stK([
      [0, [1]],
      [30, [2]],
    ]),
  ).toEqual([
    { ...ease, t: 0, s: [1] },
    { t: 30, s: [2] },
  ])
  // Compares just the fields named here; extra ones pass.
  expect(stTr(5, 6)).toMatchObject({ ty: 'tr', p: { k: [5, 6] }, r: { k: 0 }, o: { k: 100 } })
})
