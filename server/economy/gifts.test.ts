/*
 * Checks gifts and tips through the routes, looking at both purses, the transaction lists and what
 * the receiver hears live. Every test starts from the same set of members, opened afresh, and the
 * balances build up from one expectation to the next, so the order of the calls matters. Besides
 * plain payments it covers two gifts sent at once, the founder's balance as a ceiling, forged
 * amounts, and the daily cap that people with a shared device have in common.
 */
import { expect, test } from 'vitest'
import { bumpHousehold } from '../people/households.ts'
import { type Member, openTestWorld } from '../test-world.ts'

async function openPurses() {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const [ann, bob, cid] = [await world.member('ann'), await world.member('bob'), await world.member('cid')]
  // Returns a pair of gifted amount and new balance on success, or status and error as one string,
  // so both can be compared in a line. The loose type of amount lets malformed values through to
  // the server.
  const give = async (who: Member, to: Member, amount?: unknown, more = {}) => {
    const { status, body } = await who.post('/api/gift', { userId: to.id, amount, ...more })
    return status === 200 ? [body.gifted, body.balance] : `${status} ${body.error}`
  }
  return { world, founder, ann, bob, cid, give }
}

test('a gift moves what it says, once, and both sides can read of it', async () => {
  const { world, founder, ann, bob, give } = await openPurses()
  const there = await world.listen(bob)
  await there.hear('ready')
  // The amount is a string here and still counts. Both began with 200, hence 188 for ann and 212
  // for bob below.
  expect(await give(ann, bob, '12', { note: ' For you ' })).toEqual([12, 188])
  expect(await there.hear('gift')).toEqual({ from: 'ann', amount: 12, note: 'For you' })
  expect(await there.hear('wallet')).toEqual({ balance: 212 })
  expect(ann.record.diamondTx).toMatchObject([{ amount: -12, reason: 'gift-sent:bob|For you' }])
  expect(bob.record.diamondTx).toMatchObject([{ amount: 12, reason: 'gift:ann|For you' }])

  await give(ann, bob, 8, { anonymous: true })
  expect(await there.hear('gift', ({ amount }) => amount === 8)).toMatchObject({ from: '🎁 Someone anonymous' })
  // The newest entry comes first, and the one bob can read doesn't name ann.
  expect(bob.record.diamondTx[0]?.reason).toBe('gift:anonymous')

  // What nobody could have twice: the purse holds enough for one of these.
  const both = await Promise.all([give(ann, bob, 100), give(ann, bob, 100)])
  // Ann has 180 left after giving 12 and 8. The first gift leaves 80, and the second is checked
  // against that and not against 180.
  expect(both).toEqual([[100, 80], '402 You only have 80💎'])
  expect([ann.record.diamonds, bob.record.diamonds]).toEqual([80, 320])

  // Nobody may be lifted above the founder, so nothing arrives, yet ann pays the full 10.
  expect(await give(ann, founder, 10)).toEqual([0, 70])
  // The founder passes the daily cap, and the balance shown to them doesn't shrink.
  expect(await give(founder, ann, 1_000_000)).toEqual([1_000_000, 999_999_999])
  expect(ann.record.diamonds).toBe(1_000_070)
})

test('what is refused moves nothing, and who forges an amount is out', async () => {
  const { ann, bob, give, world } = await openPurses()
  for (const none of [undefined, 0, 0.5]) expect(await give(ann, bob, none)).toBe('400 gift a positive amount')
  expect(await give(ann, ann, 5)).toBe('400 that would be pointless 🎁')
  // Only the id of the receiver is sent, so a copy of bob with another id stands for an unknown
  // user.
  expect(await give(ann, { ...bob, id: 'd_uvirado' }, 5)).toBe('404 user not found (bots excluded)')
  expect([ann.record.diamonds, ann.record.giftDay.total]).toEqual([200, 0])
  // A negative amount gets a ban, unlike the zero above, which is merely refused.
  expect(await give(ann, bob, '-5')).toBe('403 banned: diamond tampering (CHEAT recorded, permanent)')
  expect(world.store.globalBans).toMatchObject([{ userId: ann.id, reason: 'CHEAT: forged gift amount "-5"' }])
})

test('a household gives and tips so much in a day', async () => {
  const { world, ann, bob, cid, give } = await openPurses()
  // One shared device makes ann and bob a household, with one purse and one daily total.
  for (const { record } of [ann, bob]) record.deviceIds = ['shared']
  bumpHousehold(world)
  ann.record.diamonds = 600_000
  expect(await give(ann, cid, 250_001)).toBe('422 max 250,000💎 per gift')
  expect(await give(ann, cid, 150_000)).toEqual([150_000, 450_000])
  expect(await give(bob, cid, 150_000)).toBe('422 daily gift cap 250,000💎 (sent 150000💎 today)')
  // Giver and receiver draw on the same purse, so the balance stays at 450,000, but the day's
  // total rises to 245,000.
  expect(await give(bob, ann, 95_000)).toEqual([95_000, 450_000])

  const { dm } = (await cid.post('/api/dms', { memberIds: [ann.id] })).body
  const { message } = (await cid.post(`/api/channels/${dm.id}/messages`, { content: 'Hello' })).body
  const tip = async (amount?: unknown, who = ann, id = message.id) =>
    (await who.post(`/api/messages/${id}/tip`, { amount })).body
  expect(await tip(10_001)).toEqual({ error: 'max 10,000💎 per tip (gifts go higher)' })
  // 245,000 and 5,001 make one too many; the 5,000 further down reaches the cap exactly and
  // passes.
  expect(await tip(5_001)).toEqual({ error: 'daily gift cap reached' })
  expect(await tip('x')).toEqual({ error: 'tip a positive amount' })
  expect(await tip(5, cid)).toEqual({ error: "tip someone else's message" })
  expect(await tip(5, ann, 'm_none')).toEqual({ error: "tip someone else's message" })
  const before = cid.record.diamonds
  expect(await tip(5_000)).toEqual({ ok: true, tipped: 5_000 })
  expect([cid.record.diamonds - before, ann.record.diamonds]).toEqual([5_000, 445_000])
  // The refused tips left no mark on the counter.
  expect([ann.record.counters?.tip, cid.record.diamondTx[0]?.reason]).toEqual([1, 'tip-from:ann'])
})
