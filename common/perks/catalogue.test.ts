/*
 * Checks the finished lists as a whole, because ids, requirements and styles are plain text that
 * the compiler cannot match up.
 */
import { expect, test } from 'vitest'
import { BUNDLES } from './bundles.ts'
import { builtIn, PERKS } from './catalogue.ts'
import { styleOf } from './styles.ts'

test('Every perk is one of a kind, and what it names exists', () => {
  const ids = PERKS.map(({ id }) => id)
  // Counts different ids, so this number has to grow with each perk that is added.
  expect(new Set(ids).size).toBe(1_236)
  expect(ids.slice(-3)).toEqual(['appicon_legend', 'appicon_crown', 'appicon_owner'])
  expect(PERKS.filter(({ req }) => req && !builtIn(req))).toEqual([])
  // Collects the offenders instead of stopping at the first, so a failure names them all.
  const undrawn = PERKS.filter(({ kind, css = '' }) => {
    if (kind === 'plate' && css.startsWith('url(')) return false
    const isStyled = kind === 'deco' || kind === 'frame' || kind === 'plate' || kind === 'effect' || kind === 'layout'
    return isStyled && !styleOf(kind, css)
  })
  expect(undrawn).toEqual([])
})

test('Bundles hold several built-in perks, each once, under a sign of their own', () => {
  expect(BUNDLES.flatMap(({ items }) => items).filter((id) => !builtIn(id))).toEqual([])
  expect(BUNDLES.filter(({ items }) => items.length < 3 || new Set(items).size < items.length)).toEqual([])
  // The sum of 72 themed bundles, 100 chibi packs and 24 rigs.
  for (const part of ['id', 'glyph'] as const) expect(new Set(BUNDLES.map((bundle) => bundle[part])).size).toBe(196)
})
