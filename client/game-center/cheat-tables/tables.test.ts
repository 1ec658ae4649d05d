/*
 * Checks the tables as a page would meet them: the scripts run in an empty context, and what they
 * leave there is counted and compared. Sample codes for each device are pinned down beforehand,
 * since every table is built from those helpers.
 */
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { byteCode, master, patch, write } from './codes.js'
import { scriptOf, TABLES } from './tables.js'

test('codes read as the devices want them', () => {
  // Reads as 01, the value 15, then the address with its low byte first: D8 CF.
  expect(byteCode(0xcfd8, 0x15)).toBe('0115D8CF')
  expect(master(0x5f0, 'BPRE')).toBe('72BC6DFB E9CA5465 A47FB2DC 1AF3CA86')
  expect(patch(0x08092c06, 0x2000)).toBe('7881A409 E2026E0C 8E883EFF 92E9660D')
  expect(write(0x02025ee0, 0x44)).toBe('BFF956FA 2F9EC50D')
})

test('each table is a script of its own, and no code of a system is there twice', () => {
  interface Game {
    sys: string
    groups: { codes: [string, string][] }[]
  }
  const page: { BM_CHEATS?: { games: Game[] }; BM_CHEAT_FORMATS?: { sys: string }[] } = {}
  // Run backwards on purpose, to show that no script relies on another having come first.
  for (const name of Object.keys(TABLES).reverse()) runInNewContext(scriptOf(name), page)
  const games = page.BM_CHEATS?.games ?? []
  const codes = games.flatMap(({ sys, groups }) => groups.flatMap((own) => own.codes.map((code) => [sys, ...code])))
  // Adding or removing a name changes the second number, so update it along with the table.
  expect([games.length, codes.length]).toEqual([10, 2_271])
  expect(new Set(codes.map((code) => code.join('|'))).size).toBe(codes.length)
  // A bar in a label would blur the joined keys above; the other two words betray a missing name
  // or number.
  for (const [sys, label, code] of codes) expect(`${label}${code}`, `${sys} ${label}`).not.toMatch(/\||undefined|NaN/)
  const known = page.BM_CHEAT_FORMATS?.map(({ sys }) => sys)
  for (const { sys } of games) expect(known).toContain(sys)
})
