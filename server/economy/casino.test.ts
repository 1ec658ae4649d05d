/*
 * Checks the games of chance by their rules, since their results are random. The casino test
 * recomputes each payout from the reels or hands that were dealt and compares it with the balance
 * and the newest transaction. The idle test moves a fake clock through hundreds of runs by two
 * members who share a device, and checks the bonuses, the log and the shared wait.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { bumpHousehold } from '../people/households.ts'
import { openTestWorld } from '../test-world.ts'
import { casinoBj, casinoSlots } from './casino.ts'
import { idleRun } from './idle.ts'

// Also runs after a failed test, so the fake clock can't leak into the next one.
afterEach(() => void vi.useRealTimers())

async function openCasino() {
  const world = await openTestWorld()
  await world.member('founder')
  return { world, ann: await world.member('ann'), bob: await world.member('bob') }
}

test('the casino takes what was bet and pays by what was dealt', async () => {
  const { world, ann } = await openCasino()
  const seen = new Set<string>()
  // Enough rounds for the four outcomes expected below to turn up.
  for (let n = 0; n < 300; n++) {
    ann.record.diamonds = 100
    // The bet counts as 20: the fraction is dropped.
    const game = await (n % 2 ? casinoSlots : casinoBj)(world, ann.id, '20.9')
    if ('error' in game) throw new Error(game.error)
    if ('reels' in game) {
      const triple = game.reels[0] === '💎' ? 20 : 8
      // Picked by the number of different symbols: one pays as a triple, two pay double, three pay
      // nothing.
      expect(game.mult).toBe([triple, 2, 0][new Set(game.reels).size - 1])
    } else {
      const won = game.dealer > 21 || game.player > game.dealer
      expect([game.mult, game.dealer >= 17]).toEqual([won ? 2 : game.player === game.dealer ? 1 : 0, true])
    }
    // From 100, a double ends at 80 + 40 = 120 and is recorded as 20; a lost bet ends at 80 and is
    // recorded as -20.
    expect([ann.record.diamonds, ann.record.diamondTx[0]?.amount]).toEqual([80 + 20 * game.mult, 20 * game.mult - 20])
    seen.add(game.text.replace(/^.* — | _.*$/g, ''))
  }
  expect([...seen]).toEqual(expect.arrayContaining(['no luck', 'won 💎40 (×2)', 'push, bet back', 'dealer takes it']))

  ann.record.diamonds = 9
  expect(await casinoSlots(world, ann.id, '0')).toEqual({ error: 'cannot cover that bet' })
  ann.record.diamonds = 1_000
  // The first bet is played although it exceeds the 1,000 at hand. The second may find nothing
  // left, so only the balance is checked: it must not fall below zero.
  const both = await Promise.all([casinoBj(world, ann.id, '5000'), casinoBj(world, ann.id, '5000')])
  expect(both[0]).toHaveProperty('mult')
  expect(ann.record.diamonds).toBeGreaterThanOrEqual(0)
})

test('a household fishes once a minute, and what is rare is worth something within the month', async () => {
  const { world, ann, bob } = await openCasino()
  for (const { record } of [ann, bob]) record.deviceIds = ['shared']
  bumpHousehold(world)
  // Only the date is faked; real timers go on working.
  vi.useFakeTimers({ toFake: ['Date'] })
  const worth: Record<string, number> = { '🐋 WHALE!': 5, '💎 gemfish!!': 25, '💠 crystal': 10, '💎 DIAMOND!!': 40 }
  let total = 0
  for (let n = 0; n < 400; n++) {
    // Bob and Ann take turns, with two runs of fishing followed by two of mining.
    const run = idleRun(world, n % 2 ? ann.id : bob.id, n % 4 < 2 ? 'fish' : 'mine')
    if (!run || 'wait' in run) throw new Error('It has to wait')
    expect(run.bonus).toBe(worth[run.got] ?? 0)
    total += run.bonus
    vi.setSystemTime(Date.now() + 120_000)
  }
  expect(total).toBeGreaterThan(0)
  // Ann had 200 of the 400 runs, 100 of them fishing; the counter has them all, while the log
  // keeps 30.
  expect([ann.record.idleLog?.fish.length, ann.record.counters?.idle]).toEqual([30, 200])
  idleRun(world, ann.id, 'fish')
  // Ann has just fished, so Bob has to wait as well.
  expect(idleRun(world, bob.id, 'fish')).toEqual({ wait: true })
  expect(idleRun(world, 'u_nobody', 'fish')).toBeUndefined()
})
