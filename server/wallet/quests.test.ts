/*
 * Checks how activity becomes quest progress, what the ladder looks like, and how fast claims may
 * come. Progress is made through real messages or questTick, then read from the pushed quests
 * event or straight from the record. Months and the claim pace depend on Date, which those tests
 * fake.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ladderReward } from '../../common/quests.ts'
import { openTestWorld } from '../test-world.ts'
import { claimPaced, LADDERS, questClaimable, questState, questTick } from './quests.ts'

afterEach(() => void vi.useRealTimers())

test('there are ten thousand rungs, each worth between 2 and 5,000', () => {
  expect([LADDERS.length, new Set(LADDERS.map(({ id }) => id)).size]).toEqual([10_000, 10_000])
  // 0.5 and 1.5 come out as the least reward of 2, 2.5 is rounded to 3, and 7,650 is cut to 5,000.
  const rewards = [1, 3, 5, 15_300].map((target) => ladderReward({ rate: 0.5 }, target))
  expect([...rewards, ladderReward({ rate: 30 }, 12)]).toEqual([2, 2, 3, 5_000, 360])
  expect(LADDERS.findLast(({ event }) => event === 'poll')).toMatchObject({
    id: 'l_poll_790',
    name: 'Poll Votes · 790',
  })
})

test('what someone does counts towards their quests, and each can be claimed anew every month', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-01-31T23:30:00Z') })
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const page = await world.listen(ann)
  const { dm } = (await ann.post('/api/dms', { memberIds: [bob.id] })).body
  const say = (content: string) => ann.post(`/api/channels/${dm.id}/messages`, { content })
  await say('one')
  await say('two')
  const { base, counters } = await page.hear('quests', (data) => data.counters.chat === 2)
  expect(counters).toEqual({ chat: 2 })
  const find = (id: string) => questState(ann.record).find((quest) => quest.id === id)
  expect(base.slice(0, 2)).toMatchObject([
    { id: 'q_first', count: 1, claimed: false, ready: true },
    { id: 'q_chatter', count: 2, claimed: false, ready: false },
  ])

  // Stands for a claim made in January, without the diamonds.
  ann.record.quests = { ...ann.record.quests, q_first: { count: 1, claimed: true, month: '2026-01' } }
  expect(find('q_first')).toMatchObject({ claimed: true, ready: false })
  vi.setSystemTime(Date.parse('2026-02-01T00:00:00Z'))
  // Nothing rewrote the record: a claim with another month's key no longer counts, while the
  // progress stays, so the quest is ready at once.
  expect(find('q_first')).toMatchObject({ claimed: false, ready: true })
  const rungs = LADDERS.filter(({ event }) => event === 'chat').slice(0, 3)
  // Two messages reach the first two rungs and not the third.
  expect(rungs.map((rung) => questClaimable(ann.record, rung).ok)).toEqual([true, true, false])
})

test('whoever does much at once hears of it once', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const page = await world.listen(ann)
  // The page has to be listening before the ticks, or it could miss what they send.
  await page.hear('ready')
  for (let i = 0; i < 5; i++) questTick(world, ann.id, 'react')
  await page.hear('quests', ({ counters }) => counters.react === 5)
  // Five ticks in a row go out as one message that already says 5.
  expect(page.all('quests').filter(({ counters }) => counters.react)).toHaveLength(1)
})

test('sixty claims in ten minutes, and a refused one does not lengthen the wait', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const world = await openTestWorld()
  const start = Date.now()
  const claim = (after: number) => {
    vi.setSystemTime(start + after)
    return claimPaced(world, 'u_1')
  }
  expect(Array.from({ length: 61 }, (_, n) => claim(n * 1_000)).filter(Boolean)).toHaveLength(60)
  // At 600,000 the claim made at 0 drops out and frees one place, which is taken at once; the next
  // frees up at 601,000. Had the refused claims counted, the second of these would be refused too.
  expect([claim(599_999), claim(600_000), claim(600_001)]).toEqual([false, true, false])
})
