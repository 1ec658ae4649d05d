/*
 * Erases accounts that share devices with others and looks at what becomes of the purse and its
 * limits.
 */
import { expect, test } from 'vitest'
import { eraseUser } from '../guilds/erasing.ts'
import { bumpHousehold } from '../people/households.ts'
import { openTestWorld } from '../test-world.ts'

test('a household outlives the account that held its purse', async () => {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const [ann, bob, cid] = [await world.member('ann'), await world.member('bob'), await world.member('cid')]
  expect((await cid.get('/api/household')).body.household).toMatchObject([{ id: cid.id, username: 'cid', main: true }])
  for (const { record } of [ann, bob]) record.deviceIds = ['shared']
  bumpHousehold(world)
  expect((await bob.get('/api/household')).body.household).toMatchObject([
    { username: 'ann', main: true },
    { username: 'bob', main: false },
  ])

  ann.record.diamonds = 5_000
  await bob.post('/api/daily')
  eraseUser(world, ann.id)
  // Ann's 5,000, the daily 10 and the 200 on bob's own record. The daily pause comes along, so
  // that erasing an account opens no second claim.
  expect((await bob.get('/api/wallet')).body).toMatchObject({ balance: 5_210, canDaily: false })

  for (const { record } of [founder, cid]) record.deviceIds = ['staff']
  bumpHousehold(world)
  eraseUser(world, founder.id)
  // Sharing a device with the founder does not hand down the founder's diamonds.
  expect(cid.record.diamonds).toBeLessThan(1_000)
})
