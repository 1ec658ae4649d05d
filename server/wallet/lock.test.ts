/*
 * Runs overlapping work under the wallet lock and records who got in, and when. The first test
 * goes through real purchases from a shared purse; the others watch the order alone, with short
 * real sleeps or with faked timers for the half minute.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { userById } from '../core/look-ups.ts'
import { bumpHousehold } from '../people/households.ts'
import { openTestWorld } from '../test-world.ts'
import { withWalletLock } from './lock.ts'
import { canAfford, chargeDiamonds } from './spending.ts'

test('a purse never goes below nothing, however many of its household spend from it at once', async () => {
  const world = await openTestWorld()
  await world.member('founder')
  const people = [await world.member('ann'), await world.member('bob')]
  for (const { record } of people) record.deviceIds = ['shared']
  bumpHousehold(world)
  /** Buys something that takes a while to make. */
  const buy = (id: string) =>
    withWalletLock(world, id, async () => {
      const user = userById(world, id)
      if (!user || !canAfford(world, user, 90)) return 'too poor'
      // Leaves time between the check and the charge. Without the lock, all four would pass the
      // check before anyone had paid.
      await sleep(5)
      chargeDiamonds(world, user, 90, 'thing')
      return 'bought'
    })
  const bought = await Promise.all([...people, ...people].map(({ id }) => buy(id)))
  // 200 - 90 - 90 leaves 20, too little for a third. The purse is ann's, so bob's own 200 stay
  // untouched.
  expect(bought).toEqual(['bought', 'bought', 'too poor', 'too poor'])
  expect(people.map(({ record }) => [record.diamonds, record.diamondTx.map(({ amount }) => amount)])).toEqual([
    [20, [-90]],
    [200, [-90]],
  ])
})

test('whoever holds a purse goes on at once, nobody waits for a stranger, and a failure frees it', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const order: string[] = []
  let late = Promise.resolve()
  const first = withWalletLock(world, ann.id, async () => {
    // Queued like a stranger, this would wait for the very work it is part of.
    await withWalletLock(world, ann.id, () => order.push('within'))
    // Begun in here, but not part of it.
    late = sleep(20).then(() => withWalletLock(world, ann.id, () => void order.push('late')))
    // The stranger below joined bob's line before this work began, since a place in line is taken
    // before the first await. So this waits for it.
    await withWalletLock(world, bob.id, () => order.push('the other as well'))
    throw new Error('broken')
  })
  const second = withWalletLock(world, ann.id, async () => {
    // Still holds the purse when the late one asks after 20 ms, which puts that one last.
    await sleep(40)
    order.push('second')
  })
  await withWalletLock(world, bob.id, () => order.push('stranger'))
  await expect(first).rejects.toThrow('broken')
  await second
  await late
  expect(order).toEqual(['within', 'stranger', 'the other as well', 'second', 'late'])
})

test('work that never ends lets the next in line go on after half a minute, and only the next', async () => {
  const world = await openTestWorld()
  const { id } = await world.member('ann')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const begun: string[] = []
  for (const name of ['first', 'second', 'third'])
    void withWalletLock(world, id, () => {
      begun.push(name)
      return new Promise(() => {})
    })
  await vi.advanceTimersByTimeAsync(29_999)
  expect(begun).toEqual(['first'])
  // The half minute runs from when a turn begins, not from when it was queued: the third gets in
  // at 60 seconds.
  await vi.advanceTimersByTimeAsync(1)
  expect(begun).toEqual(['first', 'second'])
  await vi.advanceTimersByTimeAsync(30_000)
  expect(begun).toEqual(['first', 'second', 'third'])
})
