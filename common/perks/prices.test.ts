/*
 * Looks perks up in the catalogue by id and checks what `priceAt` asks for them, first without a
 * sale and then around the end of one.
 */
import { expect, test } from 'vitest'
import { builtIn } from './catalogue.ts'
import { priceAt } from './prices.ts'

test.each([
  ['badge_early', 0],
  ['badge_vaultkey', 0],
  ['badge_plus', 3_000],
  ['appicon_wave', 50],
  ['frame_neon', 80],
  ['frame_wolf', 200],
  ['glow_gold', 100],
  ['glow_graffiti_pink', 300],
  ['banner_nebula', 150],
  ['banner_nebula2', 250],
  ['fx_confetti_rainbow', 200],
  ['fx_bubbles', 200],
  ['deco_hat_magic', 150],
  ['theme_cyberpunk', 200],
  ['upload_t5', 240_000],
  ['earn_10x', 480_000],
  ['song_t5', 300_000],
  ['bio_plus', 1_000],
  ['msglen_t5', 38_400],
  ['poll_plus', 250],
  ['poll_t3', 3_000],
  ['star_t1', 500],
  ['class_legend', 1_000_000],
  ['class_titan', 100],
])('%s costs %i', (id, price) => {
  // Checked first because `priceAt` gives 0 for an unknown perk, so a misspelt id would pass in
  // the rows that expect 0.
  const perk = builtIn(id)
  expect(perk).toBeDefined()
  expect(priceAt(perk, undefined, 0)).toBe(price)
})

test('A sale takes its share off what it lists, until it ends', () => {
  const chibi = builtIn('deco_lot_chibi_cat_pink')
  const sale = { perkIds: ['deco_lot_chibi_cat_pink', 'frame_bee', 'upload_t2'], pct: 20, until: 1_000 }
  // A fifth off 400, 120 and 12,000, the last being 600 × 10 × 2 for `upload_t2`.
  expect([chibi, builtIn('frame_bee'), builtIn('upload_t2')].map((perk) => priceAt(perk, sale, 999))).toEqual([
    320, 96, 9_600,
  ])
  expect([priceAt(chibi, sale, 1_000), priceAt(builtIn('frame_cat'), sale, 999)]).toEqual([400, 80])
})
