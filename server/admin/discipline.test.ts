/*
 * Exercises the staff's means of discipline through the routes: bans from the whole world,
 * warnings that grow harsher, pardons, erasing an account, and the ledger that sums these up. Each
 * test opens a staffed world of its own, with a founder, the co-owners cora and cody, and the
 * members ann and bob. Effects are checked from several sides: the answer, the store, and the
 * events that an open page hears. Within a test the steps build on each other, as strikes and bans
 * add up.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { openStaffedWorld } from './test-staff.ts'

test('only staff discipline, the founder answers to nobody, and co-owners to the founder', async () => {
  const { world, founder, cora, cody, ann, bob } = await openStaffedWorld()
  // Short names for the last part of each route, which also type the second column of the table
  // below.
  const act = { ban: 'global-ban', warn: 'warn', pardon: 'unwarn', erase: 'erase' }
  // Who acts, what they do, to whom, and the status and error expected. A row without an error
  // expects success. Cody is warned and pardoned in the last two rows, after the refusals.
  const cases: [typeof ann, keyof typeof act, string, number, string?][] = [
    [ann, 'ban', bob.id, 403, 'admins only'],
    [ann, 'warn', bob.id, 403, 'founder + co-owners only'],
    [ann, 'erase', bob.id, 403, 'founder + co-owners only'],
    [cora, 'ban', founder.id, 403, 'cannot ban the founder 👑'],
    [cora, 'warn', founder.id, 403, 'the founder cannot be warned'],
    [founder, 'erase', founder.id, 403, 'the founder cannot be erased'],
    [cora, 'ban', cody.id, 403, 'only the founder bans co-owners 👑'],
    [cora, 'warn', cody.id, 403, 'only the founder warns co-owners'],
    [cora, 'pardon', cody.id, 403, 'only the founder pardons co-owners'],
    [cora, 'erase', cody.id, 403, 'only the founder erases co-owners'],
    [cora, 'warn', 'd_uvirado', 404, 'not found'],
    [cora, 'erase', 'd_uvirado', 400, 'bots cannot be erased'],
    [cora, 'ban', 'u_nobody', 404, 'user not found'],
    [founder, 'warn', cody.id, 200],
    [founder, 'pardon', cody.id, 200],
  ]
  for (const [who, what, userId, status, error] of cases) {
    // A ban names its target in the body and the others in the path; the body is sent along in
    // either case.
    const path = what === 'ban' ? '/api/admin/global-ban' : `/api/admin/users/${userId}/${act[what]}`
    const answer = await who.post(path, { userId })
    const seen = `${who.record.username} ${what} ${userId}`
    // For a success the error is undefined on both sides. The second argument names the row that
    // failed.
    expect([answer.status, answer.body.error], seen).toEqual([status, error])
  }
  // None of the refused bans may have left a trace.
  expect(world.store.globalBans).toEqual([])

  const page = await world.listen(bob)
  await page.hear('ready')
  // Gives the erasure one message to count.
  await bob.post('/api/channels/c_general/messages', { content: 'Hi' })
  expect((await cora.post(`/api/admin/users/${bob.id}/erase`)).body).toEqual({ ok: true, messagesDeleted: 1 })
  // An erased account's open page hears the same event as a banned one's.
  await page.hear('banned')
})

test('a ban ends every page of an account at once, and the first of two stands', async () => {
  const { world, founder, cora, ann } = await openStaffedWorld()
  const page = await world.listen(ann)
  await page.hear('ready')
  const ban = (who: typeof ann, reason: string) => who.post('/api/admin/global-ban', { userId: ann.id, reason })
  await ban(founder, 'Enough')
  await page.hear('banned')
  // The second ban must not replace the first: the reason and the founder's id below are still
  // those of the first.
  await ban(cora, 'More')
  expect((await ann.get('/api/guilds')).body).toEqual({ error: 'banned: Enough' })
  // A ban given without an end is listed with expiresAt 0.
  expect((await cora.get('/api/admin/bans')).body.bans).toEqual([
    {
      ...{ userId: ann.id, username: `ann#${ann.record.discriminator}`, reason: 'Enough', by: founder.id },
      ...{ at: expect.any(String), expiresAt: 0 },
    },
  ])
  // A co-owner can lift a ban that the founder gave.
  await cora.delete(`/api/admin/global-ban/${ann.id}`)
  expect((await ann.get('/api/guilds')).status).toBe(200)
})

test('warnings lead out of the guilds and then out of the world; a pardon takes back what they brought', async () => {
  const { world, founder, ann } = await openStaffedWorld()
  // A guild of ann's own, to show which ones she is thrown out of.
  const own = (await ann.post('/api/guilds', { name: 'Mine' })).body.guild.id
  const page = await world.listen(ann)
  await page.hear('ready')
  // The latest message of the person warned is kept with the warning, and is looked for in the log
  // below.
  await ann.post('/api/channels/c_general/messages', { content: 'Grr' })
  const warn = (reason?: string) => founder.post(`/api/admin/users/${ann.id}/warn`, { reason })
  const guilds = () => world.store.guilds.filter(({ members }) => members.some(({ userId }) => userId === ann.id))

  // The first two strikes only warn, the third and fourth lead out of the guilds, and from the
  // fifth on there is a ban of thirty days.
  for (const action of ['warned', 'warned', 'kicked-everywhere', 'kicked-everywhere', 'banned-30d', 'banned-30d'])
    expect((await warn('Be nice')).body.action).toBe(action)
  // She is out of the others but still in the guild she founded.
  expect(guilds().map(({ id }) => id)).toEqual([own])
  expect(await page.hear('member_leave')).toMatchObject({ guildId: 'g_voduro' })
  await page.hear('banned')
  // The newest entry comes first, so this is the sixth warning.
  expect(ann.record.warnLog?.[0]).toMatchObject({
    ...{ by: founder.id, reason: 'Be nice', strikes: 6 },
    msg: { text: 'Grr', where: 'Brimlake HQ' },
  })
  // The sixth strike banned her again, yet one ban stands, with the reason of the fifth.
  const [ban] = world.store.globalBans
  expect([ban?.reason, world.store.globalBans.length]).toEqual(['5 strikes: Be nice', 1])
  // Both times are turned into days before they are compared. One decimal place allows a
  // difference of 0.05 days, or 72 minutes, which covers the time the test takes.
  expect((ban?.expiresAt ?? 0) / 86_400_000 - Date.now() / 86_400_000).toBeCloseTo(30, 1)

  const pardon = () => founder.post(`/api/admin/users/${ann.id}/unwarn`)
  expect((await pardon()).body).toEqual({ ok: true, cleared: 6 })
  expect((await ann.get('/api/guilds')).status).toBe(200)
  // A ban that did not come from strikes. The pardon that follows must leave it standing, although
  // the one before lifted the ban for five strikes.
  add(world.store.globalBans, { userId: ann.id, reason: 'CHEAT: x', by: 'auto', at: '' })
  await pardon()
  expect(world.store.globalBans).toHaveLength(1)
  // Counting starts again at one after a pardon, though the log keeps its older entries.
  expect((await warn()).body.strikes).toBe(1)
  // Newest first: the warning without a reason, then both pardons, the second of which had no
  // strikes to clear.
  expect(ann.record.warnLog?.map(({ reason }) => reason).slice(0, 3)).toEqual([
    'no reason given',
    'pardoned',
    'pardoned',
  ])
})

test('the ledger lists everyone with a record, the riskiest first', async () => {
  const { founder, cora, ann, bob } = await openStaffedWorld()
  // A guild of cora's, so that ann gets a record inside a guild as well as in the whole world.
  const { id, invite } = (await cora.post('/api/guilds', { name: 'Den' })).body.guild
  await ann.post(`/api/guilds/join/${invite}`)
  const moderate = (action: string) =>
    cora.post(`/api/guilds/${id}/moderate`, { action, userId: ann.id, reason: 'rude' })
  for (const action of ['timeout', 'ban']) await moderate(action)
  await founder.post('/api/admin/global-ban', { userId: ann.id, reason: 'Enough' })
  await founder.post(`/api/admin/users/${bob.id}/warn`, { reason: 'Hm' })

  const rows = async (query = '') => (await cora.get(`/api/admin/ledger${query}`)).body.users
  // Ann comes first with a risk of 9 against bob's 2, though she has no strikes: bans and a
  // timeout weigh too. The timeout is listed among the kicks under its own action, and msg is null
  // as she wrote nothing.
  expect(await rows()).toMatchObject([
    {
      ...{ username: 'ann', strikes: 0, warns: [], risk: 9, level: 'high' },
      gbans: [{ reason: 'Enough', by: 'founder', expiresAt: 0 }],
      sbans: [{ guild: 'Den', guildId: id, reason: 'rude', by: 'cora', msg: null }],
      kicks: [{ guild: 'Den', action: 'TIMEOUT', by: 'cora', detail: 'rude' }],
    },
    { username: 'bob', strikes: 1, warns: [{ reason: 'Hm', by: 'founder', strike: 1 }], risk: 2, level: 'low' },
  ])
  // The search takes a whole id, or part of a name in either case: 'AN' finds ann and not bob.
  expect(await rows(`?q=${bob.id}`)).toHaveLength(1)
  expect(await rows('?q=AN')).toMatchObject([{ username: 'ann' }])
  await founder.post(`/api/admin/users/${bob.id}/unwarn`)
  // A pardon brings the risk down to 0, but the account stays in the ledger, since the pardon
  // itself is part of the record.
  expect((await rows('?q=bob'))[0]).toMatchObject({ pardons: 1, risk: 0, level: 'clean' })
  expect((await ann.get('/api/admin/ledger')).status).toBe(403)
})
