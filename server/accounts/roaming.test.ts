/*
 * Drives the import of an account between two test worlds: accounts are made on the first, `bring`
 * posts to the second, and the tests read the reply or the second world's store. One test puts a
 * plain HTTP server in the place of the origin, so that it can answer with anything. Tries are
 * counted per address, so `bring` counts up a forwarded address for each call that doesn't name
 * one.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { caller, openTestWorld, PASSWORD } from '../test-world.ts'

/** Two worlds, of which the second takes accounts over from the first. */
async function twoWorlds(own = {}) {
  const there = await openTestWorld()
  await there.member('founder')
  // Whatever a test passes wins over the default, since `own` is spread last. A `privateWorlds` of
  // its own therefore replaces the first world as a known origin.
  const here = await openTestWorld({ privateWorlds: [there.address], ...own })
  await here.member('keeper')
  let callers = 0
  /** Each from an address of their own, unless it is given. */
  const bring = (account: object, from = `203.0.113.${++callers}`) =>
    caller(here.address, '', { 'x-forwarded-for': from }).post('/api/auth/roam-start', {
      ...{ origin: there.address, username: 'ann', password: PASSWORD, newPassword: 'a new one' },
      ...account,
    })
  return { there, here, bring }
}

test('the copy has the name, number and looks of the account, and its own password and wallet', async () => {
  const { there, here, bring } = await twoWorlds()
  const ann = await there.member('Ann')
  Object.assign(ann.record, { bio: 'hello', avatarColor: '#123abc', diamonds: 70_000 })
  // The input is untidy on purpose: the slash is cut from the origin, and ` ann #77` loses
  // everything from the `#` on and then its spaces, leaving `ann`. The copy takes this spelling,
  // not the `Ann` of the origin.
  const { status, body } = await bring({ origin: `${there.address}/`, username: ' ann #77', deviceId: 'device' })
  expect(status).toBe(200)
  const { discriminator, email } = ann.record
  expect(body).toMatchObject({ roamed: true, discriminator, user: { username: 'ann', discriminator, email } })
  // Diamonds are not among the copied fields, so the 70,000 stay behind and the copy starts with
  // 200.
  expect(body.user).toMatchObject({ bio: 'hello', avatarColor: '#123abc', diamonds: 200, roamedFrom: there.address })
  expect(body.user.deviceIds).toEqual(['device'])
  expect((await caller(here.address, body.token).get('/api/auth/me')).body.user.id).toBe(body.user.id)
  const logIn = (password: string) => here.anyone.post('/api/auth/login', { username: 'ann', password })
  expect([(await logIn('a new one')).status, (await logIn(PASSWORD)).status]).toEqual([200, 401])
})

test('a number that is taken here is changed, an address that is taken refuses', async () => {
  const { there, here, bring } = await twoWorlds()
  const ann = await there.member('ann')
  const namesake = await here.member('Ann')
  // Both accounts now share a number, which forces the import to draw another one.
  namesake.record.discriminator = ann.record.discriminator
  expect(await bring({})).toEqual({ status: 409, body: { error: 'that email already holds an account here' } })
  // Without an address both checks on it are skipped, so the same account can be brought over
  // twice.
  ann.record.email = ''
  // Both calls wait for the origin and for the hash, but look up the number and add the account
  // without a pause. The second therefore sees what the first one took, and the set below holds
  // three different numbers.
  const copies = await Promise.all([bring({}), bring({})])
  const numbers = copies.map(({ body }) => body.discriminator)
  expect(new Set([...numbers, ann.record.discriminator]).size).toBe(3)
  expect(copies[0]?.body.user).toMatchObject({ discriminator: numbers[0], email: '' })
})

// Each row changes one field of a request that would otherwise pass, so the error names the check
// that stopped it.
test.each([
  [{ origin: 'http://127.0.0.1:1' }, 400, 'unknown origin world'],
  [{ origin: '' }, 400, 'unknown origin world'],
  [{ origin: 'https://this.example/' }, 400, 'that IS this world - just log in'],
  [{ username: ' #1234' }, 400, 'origin username + password required'],
  [{ password: '' }, 400, 'origin username + password required'],
  [{ newPassword: 'abc' }, 400, 'new password (4+) required'],
  [{ password: 'a guess' }, 401, 'origin rejected those credentials'],
  [{ username: 'gone' }, 403, 'that name is permanently retired'],
  // Staff take updates from it, but only the owner can open the own network.
  [{ origin: 'http://192.168.1.9' }, 502, 'origin world unreachable - try again'],
])('%j is refused', async (account, status, error) => {
  // The world has to list its own address here. The check for unknown origins runs first, and
  // would otherwise answer before the one for this very world.
  const { there, here, bring } = await twoWorlds({
    publicUrl: 'https://this.example',
    defaultWorlds: ['https://this.example'],
  })
  await there.member('ann')
  // This account must exist at the origin, because a retired name is only looked up after the
  // login there has worked.
  await there.member('gone')
  here.store.nameBlacklist = ['gone#1234']
  Object.assign(here.store, { updateSources: [{ url: 'http://192.168.1.9' }] })
  expect(await bring(account)).toEqual({ status, body: { error } })
  // A refused import leaves no half-made account behind.
  expect(here.store.users.filter(({ bot }) => !bot)).toHaveLength(2)
})

// The last row gets through because names are compared without regard to case. Its five-digit
// number is replaced by a free one, `red` is no hex colour and is dropped, and a bio that is no
// text becomes empty.
test.each([
  ['nothing to read', 'not JSON', 401],
  ['someone else', { user: { id: 'u_1', username: 'bo' } }, 401],
  ['an odd address', { user: { id: 'u_1', username: 'ann', email: 'ann at home' } }, 400],
  ['odd fields', { user: { id: 'u_1', username: 'ANN', discriminator: '12345', avatarColor: 'red', bio: {} } }, 200],
])('a world that answers with %s', async (_what, answer, status) => {
  const server = createServer((_request, response) => response.end(JSON.stringify(answer)))
  // Port 0 lets the system choose, so the port can be read only once the server listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => void server.close())
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const { bring } = await twoWorlds({ privateWorlds: [origin] })
  const { body, ...rest } = await bring({ origin })
  expect(rest).toEqual({ status })
  if (status === 200)
    expect(body.user).toMatchObject({
      discriminator: expect.stringMatching(/^\d{4}$/),
      avatarColor: expect.stringMatching(/^#\w{6}$/),
      bio: '',
    })
})

test('an address may try five times an hour, whatever comes of it', async () => {
  const { there, bring } = await twoWorlds()
  await there.member('ann')
  // The count happens before the first wait of a request, so even seven at once can't slip past
  // it: five reach the origin and get 401, two get 429.
  const tries = await Promise.all(Array.from({ length: 7 }, () => bring({ password: 'a guess' }, '203.0.113.200')))
  expect(tries.map(({ status }) => status).sort()).toEqual([401, 401, 401, 401, 401, 429, 429])
  expect(await bring({}, '203.0.113.200')).toEqual({ status: 429, body: { error: 'Too many imports - wait an hour' } })
  // Only the date is faked, so the network's timers keep running. A try is forgotten as soon as it
  // is a full hour old, so moving on by exactly that much is enough.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60 * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await bring({}, '203.0.113.200')).toMatchObject({ status: 200 })
})
