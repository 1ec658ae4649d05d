/*
 * Makes app tokens as staff, then calls the API with them to see where they are let in. A token's
 * reach depends on its scopes and its owner's rank, while some routes demand a person's own log-in
 * whatever the token holds. The end covers both ways in which a token dies.
 */
import { expect, test } from 'vitest'
import { caller } from '../test-world.ts'
import { openStaffedWorld } from './test-staff.ts'

test('a token is shown once, acts within its scopes, and ends with its owner or when staff say so', async () => {
  const { world, founder, cora, cody, ann } = await openStaffedWorld()
  const make = async (given?: object, who = cora) => (await who.post('/api/admin/apps', given)).body
  const plain = await make()
  expect(plain.app).toMatchObject({ name: 'Unnamed app', scopes: ['read'], rpm: 120 })
  expect(plain.token).toMatch(/^bma_[\w-]{32}$/)
  // Duplicates and unknown scopes are dropped and the rate is held between 10 and 1,000; if no
  // known scope is left, `read` is given.
  const scopes = ['admin', 'read', 'admin', 'root']
  const strong = await make({ name: 'Sync', scopes, rpm: 5_000 })
  expect(strong.app).toMatchObject({ name: 'Sync', scopes: ['admin', 'read'], rpm: 1_000 })
  expect((await make({ scopes: ['root'], rpm: 5 })).app).toMatchObject({ scopes: ['read'], rpm: 10 })
  expect(await make({}, ann)).toEqual({ error: 'founder + co-owners only' })

  const list = await cody.get('/api/admin/apps')
  // The comparison is exact, so a list that gave away the token would fail here. Only its first
  // eight characters may show: `bma_` and four more.
  expect(list.body.apps[0]).toEqual({
    ...plain.app,
    createdAt: expect.any(String),
    prefix: `${plain.token.slice(0, 8)}…`,
  })
  const app = (token: string) => caller(world.address, token)
  expect((await app(plain.token).get('/api/guilds')).status).toBe(200)
  expect((await app(plain.token).get('/api/admin/overview')).body).toEqual({ error: 'app lacks admin scope' })
  expect((await app(strong.token).get('/api/admin/overview')).status).toBe(200)
  // A program can't make itself more tokens, take over accounts, seat anyone, nor choose what opens the backups.
  const owners = await make({ scopes: ['admin'] }, founder)
  // Even the founder's token with the admin scope is refused. One body serves all five routes, as
  // the refusal comes before its fields matter.
  for (const path of [
    'admin/apps',
    'admin/reset-password',
    'admin/backup-key',
    'coowners',
    'coowners/requests/1/approve',
  ])
    expect(
      (await app(owners.token).post(`/api/${path}`, { userId: ann.id, passphrase: '12345678' })).body,
      path,
    ).toEqual({
      error: 'log in yourself for this',
    })

  // The app is Cora's: any co-owner may end another's.
  expect((await cody.delete(`/api/admin/apps/${plain.app.id}`)).body).toEqual({ ok: true })
  expect((await cody.delete(`/api/admin/apps/${plain.app.id}`)).status).toBe(404)
  // Only Cora's other token still worked; erasing her account ends it too, with the same answer as
  // for the deleted one.
  await founder.post(`/api/admin/users/${cora.id}/erase`)
  for (const { token } of [plain, strong])
    expect((await app(token).get('/api/guilds')).body).toEqual({ error: 'unknown app token' })
})
