/*
 * Takes two accounts through a month and into the next on a faked clock. Earnings go in through
 * earnAdd, and the season's route, the gift event and the records show what came of them. The
 * steps build on each other's totals, so their order matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'
import { earnAdd } from '../wallet/earning.ts'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-12-10T12:00:00Z') }))
afterEach(() => void vi.useRealTimers())

test('a season pays the highest level that someone reaches, and the next one starts anew', async () => {
  const world = await openTestWorld()
  await world.member('founder')
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const page = await world.listen(ann)
  await page.hear('ready')
  const season = async () => (await ann.get('/api/season')).body
  const first = { season: '2026-12', endsAt: '2027-01-01T00:00:00.000Z' }
  expect(await season()).toEqual({ ...first, earn: 0, level: 0, next: 1_000 })

  earnAdd(world, ann.record, 900)
  earnAdd(world, ann.record, 5_100)
  expect(await page.hear('gift')).toEqual({ from: 'Season', amount: 300, note: 'Season level 2!' })
  expect(ann.record.diamondTx).toMatchObject([{ amount: 300, reason: 'season-lv2' }])
  // The bonus counts as earned too: 900 + 5,100 + 300 = 6,300.
  expect(await season()).toEqual({ ...first, earn: 6_300, level: 2, next: 15_000 })
  earnAdd(world, ann.record, 60_000)
  expect(await season()).toMatchObject({ earn: 68_300, level: 4, next: null })

  ann.record.earnLife = bob.record.earnLife = 100_000
  bob.record.seasonEarn = 20_000
  vi.setSystemTime(Date.parse('2027-01-01T00:00:00Z'))
  expect(await season()).toMatchObject({ season: '2027-01', earn: 0, level: 0 })
  // Ann's 68,300 is above the shield of 50,000; bob's 20,000 is not, so he loses 5% of his
  // 100,000.
  expect([ann.record.earnLife, bob.record.earnLife, bob.record.seasonEarn]).toEqual([100_000, 95_000, 0])
})
