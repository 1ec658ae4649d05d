/*
 * Asks the people search and the friend-code route for answers over HTTP in an open test world, as
 * ordinary members and as staff. Each test opens its own world, makes members, and changes their
 * records in the store directly where no request is needed, so the next answer must reflect the
 * store as it stands. The code image is checked by decoding it again.
 */
import jsqr from 'jsqr'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { add, remove } from '../core/records.ts'
import { openTestWorld } from '../test-world.ts'
import { ensureUserFields } from './user.ts'

test('people are found by any part of their name, with what they show', async () => {
  const world = await openTestWorld()
  const [staff, joanna, annie] = [await world.member('boss'), await world.member('Joanna'), await world.member('ANNIE')]
  await world.member('An')
  const find = async (who: typeof staff, name: string) => (await who.get(`/api/users/search?q=${name}`)).body.users
  const names = (users: { username: string }[]) => users.map(({ username }) => username)
  // Matching ignores case and position, so "ann" is found inside "joanna" and "annie", while "an"
  // is too short to contain it. The order is that of the store, not of relevance.
  expect(names(await find(joanna, 'Ann'))).toEqual(['Joanna', 'ANNIE'])
  // Without q the wanted text is empty, which every name contains.
  expect(names((await joanna.get('/api/users/search')).body.users)).toEqual(world.store.users.map((u) => u.username))
  expect(await find(joanna, 'nobody')).toEqual([])

  // The level 'odd' and the missing invites both have to come out as 'public' below.
  const own = { bio: 'Hello', privateProfile: true, status: 'dnd', privacy: { dms: 'friends', friends: 'odd' } }
  Object.assign(annie.record, own, { totp: 'secret', email: 'secret@example.org' })
  const [card] = await find(joanna, 'annie')
  const privacy = { dms: 'friends', friends: 'public', invites: 'public' }
  expect(card).toMatchObject({ id: annie.id, bio: '', status: 'dnd', privacy, coowner: false, stackSlots: 1 })
  expect(JSON.stringify(card)).not.toMatch(/secret|diamonds|entitlements/)
  // A private profile hides its bio from Joanna, but not from its owner or staff.
  for (const who of [annie, staff]) expect((await find(who, 'annie'))[0].bio).toBe('Hello')
  await (await world.listen(annie, { status: 'idle' })).hear('ready')
  // A live connection's status wins over the 'dnd' still on the record.
  expect((await find(joanna, 'annie'))[0].status).toBe('idle')
})

test('a search answers the first 500', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  for (let i = 0; i < 600; i++)
    add(world.store.users, ensureUserFields(world, { ...structuredClone(ann.record), id: `u_${i}`, username: `m${i}` }))
  // The expected last id is taken from the store, since other names there may contain an m too.
  const { users } = (await ann.get('/api/users/search?q=m')).body
  expect([users.length, users.at(-1).id]).toEqual([
    500,
    world.store.users.filter((u) => /m/i.test(u.username))[499]?.id,
  ])
})

test('a code to befriend someone is drawn for themselves, people who share a guild with them, and staff', async () => {
  const world = await openTestWorld()
  const [staff, mika, bob] = [await world.member('boss'), await world.member('Mika'), await world.member('bob')]
  mika.record.discriminator = '0420'
  const draw = (who: typeof staff, id: string) => who.get(`/api/users/${id}/qr`)
  const { qr } = (await draw(bob, mika.id)).body
  const { data, width, height } = PNG.sync.read(Buffer.from(qr.split(',')[1], 'base64'))
  expect(width).toBe(360)
  expect(jsqr(new Uint8ClampedArray(data), width, height)?.data).toBe(`BRIMLAKE-USER:${mika.id}:Mika#0420`)

  const [headquarters] = world.store.guilds
  // Without the guild they had in common, bob loses the code; mika and staff never depended on it.
  if (headquarters) remove(headquarters.members, ({ userId }) => userId === mika.id)
  expect(await draw(bob, mika.id)).toEqual({ status: 403, body: { error: 'share a server first' } })
  expect([(await draw(mika, mika.id)).status, (await draw(staff, mika.id)).status]).toEqual([200, 200])
  for (const id of ['u_gone', 'd_uvirado'])
    expect(await draw(staff, id)).toEqual({ status: 404, body: { error: 'not found' } })
})
