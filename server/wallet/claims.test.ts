/*
 * Claims quests and ladder rungs through the HTTP routes, first one by one, then in bulk. The
 * first test leans on its order: founding a guild turns the refused quest into a claimable one,
 * and the later balances build on what was paid before.
 */
import { expect, test } from 'vitest'
import { LADDER_FAMS } from '../../common/quests.ts'
import { openTestWorld } from '../test-world.ts'

test('A quest is claimed once in a month, when it is done', async () => {
  const world = await openTestWorld()
  await world.member('first')
  const ann = await world.member('ann')
  const claim = (id: string) => ann.post('/api/quests/claim', { id })
  expect(await claim('q_founder')).toMatchObject({ status: 422, body: { error: 'Not done yet (0/1)' } })
  expect(await claim('q_nothing')).toMatchObject({ status: 404 })

  await ann.post('/api/guilds', { name: 'Lake' })
  // Read after the guild is made, so that the difference is the claim alone.
  const before = (await ann.get('/api/wallet')).body.balance
  expect(await claim('q_founder')).toMatchObject({ status: 200, body: { balance: before + 150 } })
  expect(await claim('q_founder')).toMatchObject({ status: 409 })

  // Two requests at once pay once.
  const both = await Promise.all([ann.post('/api/quests/claim-all', {}), ann.post('/api/quests/claim-all', {})])
  const paid = both.map(({ body }) => body.total)
  // The later request still succeeds, but finds nothing ready and answers a total of 0, which the
  // filter drops.
  expect(paid.filter(Boolean)).toHaveLength(1)
  expect((await ann.get('/api/wallet')).body.balance).toBe(before + 150 + Math.max(...paid))
  const { quests, claimedLadder } = (await ann.get('/api/quests')).body
  expect(quests.some(({ ready }: { ready: boolean }) => ready)).toBe(false)
  expect(claimedLadder).toContain('l_guild_create_1')
})

test('Whoever claims every rung at once keeps nobody waiting for long', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  // 20,000 reaches the highest rung of each family, so one request has the whole ladder to mark
  // and credit.
  ann.record.counters = Object.fromEntries(LADDER_FAMS.map(({ event }) => [event, 20_000]))
  const started = performance.now()
  const { claimed } = (await ann.post('/api/quests/claim-all', {})).body
  expect(claimed).toHaveLength(10_000)
  expect(performance.now() - started).toBeLessThan(2_000)
})
