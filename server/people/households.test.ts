/*
 * Tests how accounts that share a device or an email address come to share one purse. Members are
 * tied together by signing in on the same device id or by writing to their records, and the wallet
 * route then shows the balance each of them has. The tests follow a household as it forms, grows
 * through a third person and falls apart, and one that includes the founder.
 */
import { expect, test } from 'vitest'
import { type Member, openTestWorld } from '../test-world.ts'
import { bumpHousehold, householdSizeOf } from './households.ts'

type World = Awaited<ReturnType<typeof openTestWorld>>

/** Signs someone in on a device. */
async function useDevice(world: World, member: Member, deviceId: string) {
  // Waiting for 'ready' before closing makes sure that the sign-in has gone through.
  const page = await world.listen(member, { deviceId })
  await page.hear('ready')
  page.socket.close()
}

const balance = async (member: Member) => (await member.get('/api/wallet')).body.balance
/**
 * Adds up what is stored on people's records, bots left out, not the balances that the wallet
 * shows.
 */
const wealth = ({ store }: World) =>
  store.users.filter(({ bot }) => !bot).reduce((sum, { diamonds }) => sum + diamonds, 0)

test('people who share a device or an address share a purse, also through others', async () => {
  const world = await openTestWorld()
  await world.member('founder')
  const [ann, bob, cid, dee] = [
    await world.member('ann'),
    await world.member('bob'),
    await world.member('cid'),
    await world.member('dee'),
  ]
  ann.record.diamonds = 5_000
  await useDevice(world, cid, 'tablet')
  await useDevice(world, bob, 'tablet')
  // Two purses of 200 make a shared one of 200, not 400.
  expect([await balance(bob), await balance(cid)]).toEqual([200, 200])
  // The capitals show that addresses match whatever their case. The record is changed directly, so
  // households have to be refreshed by hand.
  cid.record.email = 'ANN@example.org'
  bumpHousehold(world)
  // Ann and Bob have nothing in common themselves: Cid joins them, by address to one and by tablet
  // to the other.
  expect(await Promise.all([ann, bob, cid, dee].map(balance))).toEqual([5_000, 5_000, 5_000, 200])
  expect([ann, bob, cid, dee].map(({ id }) => householdSizeOf(world, id))).toEqual([3, 3, 3, 1])
  expect((await bob.get('/api/auth/me')).body.user.diamonds).toBe(5_000)
  // Two empty addresses are no tie. Bob still shares the tablet with Cid, but without Ann their
  // purse is back at 200.
  dee.record.email = cid.record.email = ''
  bumpHousehold(world)
  expect(await Promise.all([bob, dee].map(balance))).toEqual([200, 200])
})

test('joining and leaving a household again and again makes no diamonds and loses none', async () => {
  const world = await openTestWorld()
  await world.member('founder')
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  ann.record.diamonds = 5_000
  const before = wealth(world)
  for (const round of [1, 2]) {
    for (const member of [ann, bob]) await useDevice(world, member, `shared ${round}`)
    expect(await balance(bob)).toBe(5_000)
    // The sixth device pushes out the first, which they had in common.
    for (let n = 0; n < 5; n++) await useDevice(world, bob, `own ${round}.${n}`)
    // On parting, the 5,000 stay with Ann and Bob is back at his 200, so the second round starts
    // like the first.
    expect([await balance(ann), await balance(bob)]).toEqual([5_000, 200])
  }
  expect(wealth(world)).toBe(before)
})

test("in the founder's household, or a co-owner's, everyone keeps their own purse", async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  world.store.founderId = bob.id
  ann.record.diamonds = 200
  for (const member of [ann, bob]) await useDevice(world, member, 'shared')
  // Ann shares a device with the founder, yet sees her own 200 and not his unlimited balance.
  const own = { balance: 200, unlimited: false, hideGiftSent: false }
  expect((await ann.get('/api/wallet')).body).toMatchObject(own)
  expect((await bob.get('/api/wallet')).body).toMatchObject({
    balance: 999_999_999,
    unlimited: true,
    hideGiftSent: true,
  })
  bob.record.diamondTx = [
    { amount: -5, reason: 'gift-sent:ann', at: '' },
    { amount: 5, reason: 'daily', at: '' },
  ]
  // The sent gift is left out of the founder's history; a second entry would fail the match, as
  // lengths must agree.
  expect((await bob.get('/api/wallet')).body.history).toMatchObject([{ reason: 'daily' }])
})
