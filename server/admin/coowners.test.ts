/*
 * Plays the life of co-owner seats through the routes, with the pages of those concerned
 * listening: being seated and unseated, being proposed and decided upon, and being lent the
 * founder's commands. Each test starts from openUnseatedWorld, whose seat helper posts as the
 * founder unless told otherwise. The order of the calls matters throughout, since seat numbers go
 * out lowest first and a place that falls free is given again.
 */
import { expect, test } from 'vitest'
import { remove } from '../core/records.ts'
import { openStaffedWorld } from './test-staff.ts'

/** The same people, and nobody seated yet. */
async function openUnseatedWorld() {
  // The seats are emptied in the store itself and not by the route, so the accounts keep whatever
  // else they had.
  const people = await openStaffedWorld()
  remove(people.world.store.coowners, () => true)
  const seat = (userId: string, who = people.founder) => who.post('/api/coowners', { userId })
  return { ...people, seat }
}

test('a seat brings a tag, a title, perks and the founder’s balance, and takes them along when it goes', async () => {
  const { world, founder, cora, cody, ann, bob, seat } = await openUnseatedWorld()
  // The page listens before the seat is given, or the wallet event could pass unheard.
  const page = await world.listen(cora)
  await page.hear('ready')
  expect((await seat(cora.id)).body).toEqual({ ok: true, balance: 999_999_999, count: 1 })
  expect(await page.hear('wallet')).toEqual({ balance: 999_999_999 })
  expect(cora.record).toMatchObject({ discriminator: '0002', title: 'CO-Owner' })
  expect(cora.record.entitlements).toEqual(expect.arrayContaining(['title_flair', 'badge_booster', 'appicon_crown']))
  // What is noted is the difference and not the new balance: the account had 200, and 200 +
  // 999,999,799 = 999,999,999.
  expect(cora.record.diamondTx[0]).toMatchObject({ amount: 999_999_799, reason: 'coowner-grant' })
  await seat(cody.id)
  await seat(ann.id)

  // Any co-owner may unseat another, and the lowest free number is given next.
  expect((await cora.delete(`/api/coowners/${cody.id}`)).body).toEqual({ ok: true, count: 2 })
  // The title and the crown go with the seat, but the diamonds stay.
  expect(cody.record).toMatchObject({ title: '', diamonds: 999_999_999 })
  expect(cody.record.entitlements).not.toContain('appicon_crown')
  // Seat tags end at 0010, so a number above 999 shows that an ordinary one has taken its place.
  expect(Number(cody.record.discriminator)).toBeGreaterThan(999)
  await seat(bob.id)
  // Cora, cody and ann got 2, 3 and 4. Cody's 3 fell free and went to bob, while ann's number did
  // not move up.
  expect([ann, bob].map(({ record }) => record.discriminator)).toEqual(['0004', '0003'])

  const cases: [typeof ann, string, number, string][] = [
    [cody, ann.id, 403, 'Only the founder or co-owners can grant'],
    [founder, 'd_uvirado', 404, 'user not found (bots excluded)'],
    [cora, founder.id, 403, 'The founder outranks everyone 👑'],
    [founder, ann.id, 409, 'already a co-owner'],
  ]
  // The expected error doubles as the message of the assertion, which tells the cases apart when
  // one fails.
  for (const [who, userId, status, error] of cases)
    expect(await seat(userId, who), error).toEqual({ status, body: { error } })
  expect((await cora.delete(`/api/coowners/${founder.id}`)).status).toBe(403)
  // Somebody who has no seat keeps the number they have.
  const { discriminator } = cody.record
  // Cody lost the seat above, so this second removal finds none and must leave the tag alone.
  await founder.delete(`/api/coowners/${cody.id}`)
  expect(cody.record.discriminator).toBe(discriminator)
})

test('a co-owner proposes, the founder decides, and a full house keeps the proposal waiting', async () => {
  const { world, founder, cora, cody, ann, bob, seat } = await openUnseatedWorld()
  await seat(cora.id)
  await seat(cody.id)
  const page = await world.listen(founder)
  await page.hear('ready')
  const pending = { ok: true, pending: true, message: 'Sent to the founder for approval 👑' }
  expect((await seat(ann.id, cora)).body).toEqual(pending)
  const { id } = await page.hear('coowner_request', ({ userId }) => userId === ann.id)
  // One open proposal per person, whoever makes it: cody can't add to cora's.
  expect((await seat(ann.id, cody)).body).toEqual({ error: 'already awaiting founder approval' })

  const decide = (who: typeof ann, word: string, request = id) => who.post(`/api/coowners/requests/${request}/${word}`)
  expect((await decide(cora, 'approve')).body).toEqual({ error: 'founder only 👑' })
  expect((await decide(cody, 'reject')).body).toEqual({ error: 'founder only 👑' })
  // Eight friends, who with cora and cody fill all ten seats.
  const others = await Promise.all([...'abcdefgh'].map((name) => world.member(`friend${name}`)))
  for (const other of others) await seat(other.id)
  // The numbers 2 to 10 serve nine seats, so the tenth gets 0.
  expect(others.at(-1)?.record.discriminator).toBe('0000')
  // The approval is refused for want of a seat, and the proposal stays open; the list read by cody
  // below still shows it.
  expect((await decide(founder, 'approve')).body.error).toMatch('limit reached (10 max)')
  expect((await bob.get('/api/coowners')).body).toMatchObject({ requests: [], canGrant: false, founder: 'founder' })
  const seen = (await cody.get('/api/coowners')).body
  expect(seen.requests).toMatchObject([{ id, username: 'ann', requestedBy: 'cora' }])
  expect(seen.coowners[0]).toMatchObject({ username: 'cora', grantedBy: 'founder' })

  // Makes room for ann, so that the same proposal can now be approved.
  await founder.delete(`/api/coowners/${cody.id}`)
  // What a proposer has spent is no loss of those they propose.
  cora.record.diamonds = 50
  // Ann had 200 and the proposer has 50. A seat never lowers a balance, so she keeps 200.
  expect((await decide(founder, 'approve')).body).toEqual({ ok: true, balance: 200, count: 10, approved: true })
  // A decided request is no longer found, so it can't be approved twice.
  expect((await decide(founder, 'approve')).body).toEqual({ error: 'request not found' })
  await seat(bob.id, cora)
  const withdrawn = await page.hear('coowner_request', ({ userId }) => userId === bob.id)
  // Someone who is not the founder may still reject a proposal of their own, which withdraws it.
  expect((await decide(cora, 'reject', withdrawn.id)).body).toEqual({ ok: true, rejected: true })
})

test('the founder lets single co-owners use the founder’s commands, for as long as they have a seat', async () => {
  const { founder, cora, ann, seat } = await openUnseatedWorld()
  await seat(cora.id)
  const allow = (userId: string, cmd: string, who = founder) => who.post('/api/coowners/l1', { userId, cmd })
  expect((await allow(cora.id, '/purge', cora)).status).toBe(403)
  // Ann has no seat, and commands are lent to co-owners alone.
  expect((await allow(ann.id, '/purge')).status).toBe(422)
  expect((await allow(cora.id, '/help')).body).toEqual({ error: 'not an Owner-level command' })
  // Lending '/purge' twice counts once: taking it away a single time leaves just '/slowmode'.
  for (const cmd of ['/purge', '/purge', '/slowmode']) await allow(cora.id, cmd)
  const take = (cmd?: string) => founder.delete('/api/coowners/l1/grant', { userId: cora.id, cmd })
  expect((await take('/purge')).body).toEqual({ ok: true, grants: ['/slowmode'] })
  const grants = async () => (await founder.get('/api/coowners/l1')).body.grants
  expect(await grants()).toEqual({ [cora.id]: ['/slowmode'] })
  await founder.delete(`/api/coowners/${cora.id}`)
  // Nothing is left under cora's id, not even an empty list.
  expect(await grants()).toEqual({})
})
