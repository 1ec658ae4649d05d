/*
 * Takes one referral code through the HTTP API of a test world, from its first showing to the
 * reward for both sides. Bob's code is tried by people who must be refused and then redeemed by
 * dee. The refusals leave the counts alone, so the one use and the 200 earned at the end come from
 * dee's redemption.
 */
import { expect, test } from 'vitest'
import { bumpHousehold } from '../people/households.ts'
import { openTestWorld } from '../test-world.ts'

test('a code is worth something to both, once, and to nobody at home', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const [cid, dee] = [await world.member('cid'), await world.member('dee')]
  world.store.founderId = (await world.member('founder')).id
  // The shared device puts bob and cid in one household, which the refusal of cid further down
  // depends on.
  for (const { record } of [bob, cid]) record.deviceIds = ['shared']
  bumpHousehold(world)

  const { code } = (await bob.get('/api/referrals')).body
  expect(code).toMatch(/^BRM-[0-9A-Z]{6}$/)
  expect((await bob.get('/api/referrals')).body).toEqual({ code, uses: 0, earned: 0, referredBy: false })

  const redeem = (who: typeof ann, given: unknown) => who.post('/api/referrals/redeem', { code: given })
  const refused = (status: number, error: string) => ({ status, body: { error } })
  for (const odd of ['BRM-NOBODY', '', undefined, ['x'], 7])
    expect(await redeem(ann, odd)).toEqual(refused(404, 'unknown code'))
  expect(await redeem(bob, code)).toEqual(refused(400, 'that is your own code'))
  expect(await redeem(cid, code)).toEqual(refused(400, 'same household — invite a real friend instead'))

  const page = await world.listen(cid)
  await page.hear('ready')
  dee.record.entitlements.push('earn_3x')
  // Sent together, these show that one account redeems once. The first also shows that outer
  // spaces and lower case don't matter.
  const answers = await Promise.all([redeem(dee, ` ${code.toLowerCase()} `), redeem(dee, code)])
  expect(answers).toEqual([
    { status: 200, body: { ok: true, you: 800, host: 'bob' } },
    refused(400, 'you already redeemed a code'),
  ])
  // `earned` holds the host's own 200, not the 800 that dee got from the same redemption.
  expect((await bob.get('/api/referrals')).body).toEqual({ code, uses: 1, earned: 200, referredBy: false })
  expect((await dee.get('/api/referrals')).body.referredBy).toBe(true)
  const { balance, history } = (await bob.get('/api/wallet')).body
  expect([balance, history[0]]).toMatchObject([400, { amount: 200, reason: 'referral-host' }])
  expect(bob.record.refJoins).toEqual([{ id: dee.id, at: expect.any(String) }])
})
