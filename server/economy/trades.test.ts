/*
 * Plays trades between accounts through the HTTP routes, with ann as the sender, and runs the
 * timer's job by hand. Each test opens a market of its own. The first is one long story whose
 * later steps rest on the balances and perks left by the earlier ones; the second goes through
 * refusals. Time is moved by faking the date, which is put back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

afterEach(() => void vi.useRealTimers())

async function openMarket() {
  const world = await openTestWorld()
  await world.member('founder')
  const [ann, bob, cid] = [await world.member('ann'), await world.member('bob'), await world.member('cid')]
  ann.record.entitlements.push('glow_gold', 'frame_neon', 'class_legend')
  // Sent by ann whoever receives it. Gives the error's text or else the trade's id, so it serves
  // for refusals and for offers to act on.
  const offer = async (give: unknown, wantDiamonds?: unknown, to = bob.id) => {
    const { body } = await ann.post('/api/trades', { to, give, wantDiamonds })
    return body.error ?? body.id
  }
  const act = async (who: typeof ann, id: string, what: 'accept' | 'cancel') =>
    (await who.post(`/api/trades/${id}/${what}`)).body
  const statuses = async () => (await bob.get('/api/trades')).body.trades.map((own: { status: string }) => own.status)
  // Counts from the present clock, faked or not, so a second call adds another hour to the first.
  const later = () => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  return { world, ann, bob, cid, offer, act, statuses, later }
}

test('what was offered and accepted changes hands an hour later, and nothing else does', async () => {
  const { world, ann, bob, cid, offer, act, statuses, later } = await openMarket()
  const there = await world.listen(bob)
  await there.hear('ready')
  // The fraction is dropped: 150 change hands.
  const sold = await offer(['glow_gold'], 150.9)
  expect((await there.hear('toast')).text).toBe('🔄 Trade offer from <b>ann</b> — check 💎 wallet → Trades')
  // Bob has 50 left once the first trade took its 150, so a price of 51 is one too many.
  const [ignored, dear, off] = [
    await offer(['frame_neon']),
    await offer(['frame_neon'], 51),
    await offer(['frame_neon']),
  ]
  expect(await act(cid, sold, 'accept')).toEqual({ error: 'not yours' })
  expect(await act(ann, sold, 'accept')).toEqual({ error: 'the other side accepts' })
  for (const id of [sold, dear, off]) expect(await act(bob, id, 'accept')).toEqual({ ok: true })
  expect(await act(ann, off, 'cancel')).toEqual({ ok: true })
  expect(await act(ann, off, 'cancel')).toEqual({ error: 'not pending' })
  await world.run('trades')
  expect(await statuses()).toEqual(['pending', 'pending', 'pending', 'cancelled'])

  later()
  // The two runs overlap, and the balances below show that the price was paid once.
  await Promise.all([world.run('trades'), world.run('trades')])
  // In order of offering: sold went through, the unanswered one waits on, the dear one failed and
  // the last was called off.
  expect(await statuses()).toEqual(['done', 'pending', 'failed', 'cancelled'])
  expect([ann.record.diamonds, bob.record.diamonds]).toEqual([350, 50])
  expect([ann, bob].map(({ record }) => record.entitlements.includes('glow_gold'))).toEqual([false, true])
  expect(ann.record.entitlements).toContain('frame_neon')
  expect((await there.hear('perks')).entitlements).toContain('glow_gold')

  // The perk is given away by the first; the second fails whole.
  expect(ignored).toMatch(/^tr_/)
  const again = await offer(['frame_neon'], 10)
  for (const id of [ignored, again]) await act(bob, id, 'accept')
  later()
  await world.run('trades')
  // The first trade is left out. The ignored offer could still be accepted after its hour had
  // passed.
  expect((await statuses()).slice(1)).toEqual(['done', 'failed', 'cancelled', 'failed'])
  expect([ann.record.diamonds, bob.record.diamonds]).toEqual([350, 50])
})

test('an offer is for someone else, of what can be given away', async () => {
  const { ann, offer } = await openMarket()
  expect(await offer(['glow_gold'], 0, ann.id)).toBe('pick a real trading partner')
  expect(await offer(['glow_gold'], 0, 'd_uvirado')).toBe('pick a real trading partner')
  expect(await offer('glow_gold')).toBe('offer at least one perk')
  expect(await offer(['glow_gold', 'glow_rose'])).toBe('you do not own glow_rose')
  expect(await offer(['class_legend'])).toBe('class_legend is soulbound')
  expect(await offer(['badge_early'])).toBe('badge_early is soulbound')
  // The same perk may stand in several offers, as an offer doesn't reserve it.
  for (let n = 0; n < 5; n++) await offer(['glow_gold'])
  expect(await offer(['glow_gold'])).toBe('5 pending offers max')
})
