/*
 * Checks who the guard lets in and why it refuses others: session tokens, bans, application
 * tokens, and the ending of sessions. Most tests use a small world with stub routes, so that an
 * answer shows the guard's decision and nothing else; the one about signed-in devices uses the
 * full test world. Tokens come from `sign` or are forged by hand, and time passes by moving a
 * faked Date.
 */
import { createHash } from 'node:crypto'
import { createSigner } from 'fast-jwt'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ApiApp } from '../../common/records/staff.ts'
import { add, remove } from '../core/records.ts'
import { makeWorld } from '../core/world.ts'
import { caller, openTestWorld, testSettings } from '../test-world.ts'
import { sessions, sign } from './sessions.ts'
import { ensureUserFields } from './user.ts'

const HERE = { ip: '127.0.0.1', agent: 'a browser' }

/** A world with nothing but a few guarded routes, and two people. */
async function guardedWorld() {
  // The guard is installed by `sessions`, and the stub routes are then added to the same http
  // before the world listens.
  const world = makeWorld(testSettings())
  const { http } = world
  sessions(world)
  const done = () => ({ ok: true })
  for (const path of ['/api/things', '/api/admin/things']) {
    http.get(path, done)
    http.post(path, done)
  }
  http.post('/api/appeals', done)
  // The session flag makes the guard refuse applications here, whatever their scopes.
  http.post('/api/keys', { session: true }, done)
  world.load()
  const [ann, bob] = ['ann', 'bob'].map((username) => {
    const identity = { id: `u_${username}`, username, discriminator: '1234', bot: false, email: '' }
    const rest = { avatarColor: '', bio: '', createdAt: '2026-01-01T00:00:00.000Z', customStatus: '' }
    return add(world.store.users, ensureUserFields(world, { ...identity, ...rest, status: 'online' }))
  })
  if (!ann || !bob) throw new Error('Nobody is here')
  const address = `http://127.0.0.1:${await world.listen()}`
  onTestFinished(() => world.close())
  return { world, address, ann, bob, as: (token: string) => caller(address, token) }
}

test('a token counts as long as it is true, and its session and account are there', async () => {
  const { world, address, ann, bob, as } = await guardedWorld()
  // Signs any claims with the world's own secret unless told otherwise. Passing undefined as the
  // key also takes that default, so such a row differs only in its lifetime.
  const token = (claims: object, key = world.settings.secret, expiresIn = 60_000) =>
    createSigner({ key, expiresIn })(claims)
  const mine = sign(world, ann.id, HERE)
  const [session] = world.store.sessions
  // A token that names no algorithm and has an empty signature; the verifier accepts HS256 only.
  const unsigned = `${btoa('{"alg":"none","typ":"JWT"}')}.${btoa(`{"sub":"${ann.id}"}`)}.`.replaceAll('=', '')
  // Each header with the refusal it must meet, or undefined where it is let in. The word Bearer is
  // matched with its capital. Ann's session id in a token for bob counts as revoked, because
  // sessions are looked up per account. A token without jti skips the session check, so for u_gone
  // the missing account is the reason, and for bob it passes.
  const answers: [string, string | undefined][] = [
    ['', 'no token'],
    [`bearer ${mine}`, 'no token'],
    ['Bearer ', 'no token'],
    ['Bearer nonsense', 'bad token'],
    [`Bearer ${unsigned}`, 'bad token'],
    [`Bearer ${token({ sub: ann.id }, 'another secret')}`, 'bad token'],
    [`Bearer ${token({ sub: ann.id }, undefined, -1_000)}`, 'bad token'],
    [`Bearer ${token({ sub: bob.id, jti: session?.id })}`, 'session revoked — log in again'],
    [`Bearer ${token({ sub: 'u_gone' })}`, 'account gone — log in again'],
    [`Bearer ${token({ sub: bob.id })}`, undefined],
    [`Bearer ${mine}`, undefined],
  ]
  for (const [authorization, error] of answers) {
    const answer = await caller(address, '', { authorization }).get('/api/things')
    expect(answer, authorization).toEqual(
      error ? { status: 401, body: { error } } : { status: 200, body: { ok: true } },
    )
  }
  // Thirty days is the lifetime that `sign` gives a token, so it has just run out. Only Date is
  // faked, which leaves the real timers that the HTTP calls may need.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 30 * 24 * 3_600_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect((await as(mine).get('/api/things')).body).toEqual({ error: 'bad token' })
})

test('a ban shuts everything but the appeal, and ends by itself', async () => {
  const { world, ann, as } = await guardedWorld()
  const me = as(sign(world, ann.id, HERE))
  add(world.store.globalBans, { userId: ann.id, reason: 'spam', by: 'auto', at: '', expiresAt: Date.now() + 60_000 })
  // An expiresAt of 0 means no end, so this ban must outlast the other.
  add(world.store.globalBans, { userId: 'u_other', reason: '', by: 'auto', at: '', expiresAt: 0 })
  expect(await me.get('/api/things')).toEqual({ status: 403, body: { error: 'banned: spam' } })
  // The guard lets a banned person through for a POST to this one route.
  expect((await me.post('/api/appeals')).status).toBe(200)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect((await me.get('/api/things')).status).toBe(200)
  // The ban that ended is gone from the store too, not merely ignored.
  expect(world.store.globalBans.map(({ userId }) => userId)).toEqual(['u_other'])
})

test('an application acts for its owner within its scopes and its pace, and makes no credentials', async () => {
  const { world, ann, as } = await guardedWorld()
  // Adds an application owned by ann and answers a caller with its token. The number of
  // applications so far keeps tokens distinct, and the bma_ beginning is what sends them to the
  // application check. The store gets only the SHA-256 hash, made as the guard makes it for its
  // lookup.
  const appWith = (own: Partial<ApiApp> = {}) => {
    const token = `bma_${world.store.apiApps.length}`
    const tokenHash = createHash('sha256').update(token).digest('hex')
    const named = { id: token, name: '', prefix: '', createdAt: '', ownerId: ann.id }
    add(world.store.apiApps, { ...named, tokenHash, hits: [], ...own })
    return as(token)
  }
  const lacks = (scope: string) => ({ status: 403, body: { error: `app lacks ${scope} scope` } })
  const fine = { status: 200, body: { ok: true } }
  // The first has no scopes of its own, which counts as read only.
  const [reader, writer, admin] = [appWith(), appWith({ scopes: ['write'] }), appWith({ scopes: ['admin'] })]
  const ask = async (app: typeof reader) => [
    await app.get('/api/things'),
    await app.post('/api/things'),
    await app.get('/api/admin/things'),
    await app.post('/api/admin/things'),
  ]
  // The path decides before the method does: even a GET under /api/admin needs the admin scope.
  // Higher scopes include the lower ones, so the writer may read and the admin may do everything.
  expect(await ask(reader)).toEqual([fine, lacks('write'), lacks('admin'), lacks('admin')])
  expect(await ask(writer)).toEqual([fine, fine, lacks('admin'), lacks('admin')])
  expect(await ask(admin)).toEqual([fine, fine, fine, fine])
  expect((await admin.post('/api/keys')).status).toBe(403)
  expect(await as('bma_unknown').get('/api/things')).toEqual({ status: 401, body: { error: 'unknown app token' } })

  // Refused requests count as well, and each makes way a minute after it came.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  onTestFinished(() => void vi.useRealTimers())
  // Its three POSTs lack the write scope, but the guard notes a hit before it looks at scopes.
  // They come at 0, 10 and 20 seconds, and the clock then stands at 30, so the next request finds
  // the pace used up.
  const quick = appWith({ rpm: 3 })
  for (let i = 0; i < 3; i++) {
    await quick.post('/api/things')
    vi.setSystemTime(Date.now() + 10_000)
  }
  const refused = { status: 429, body: { error: 'app rate limited (120/min)' } }
  expect(await quick.get('/api/things')).toEqual(refused)
  // Now at 60 seconds, the hit from 0 is exactly a minute old and drops out. One request fits and
  // takes the free place; the second is refused.
  vi.setSystemTime(Date.now() + 30_000)
  expect([await quick.get('/api/things'), await quick.get('/api/things')]).toEqual([fine, refused])

  // A banned person may still appeal, but not through an application.
  add(world.store.globalBans, { userId: ann.id, reason: 'spam', by: 'auto', at: '' })
  expect(await admin.post('/api/appeals')).toEqual({ status: 403, body: { error: 'owner banned' } })
  // With the ban lifted, the missing account is what refuses the next request.
  remove(world.store.globalBans, () => true)
  remove(world.store.users, ({ id }) => id === ann.id)
  expect((await admin.get('/api/things')).status).toBe(401)
})

test('people see where they are signed in, and end it there', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  // A second session for ann, with an agent longer than the 200 characters that are kept.
  const laptop = caller(world.address, sign(world, ann.id, { ip: '203.0.113.9', agent: 'x'.repeat(300) }))
  const [, listed] = (await ann.get('/api/auth/sessions')).body.sessions
  // Spreading the listed session lets its id and time be anything, while the named fields must
  // match.
  expect(listed).toEqual({ ...listed, ip: '203.0.113.9', ua: 'x'.repeat(200), current: false })

  // Bob gets the same ok, yet only sessions of his own can end, so ann's laptop stays signed in.
  expect((await bob.delete(`/api/auth/sessions/${listed.id}`)).body).toEqual({ ok: true })
  expect((await laptop.get('/api/auth/me')).status).toBe(200)
  expect((await ann.delete('/api/auth/sessions/others')).body).toEqual({ ok: true, killed: 1 })
  expect((await laptop.get('/api/auth/me')).body).toEqual({ error: 'session revoked — log in again' })

  // Logging out closes the pages of all devices, whose sessions stay.
  const phone = { token: sign(world, ann.id, HERE) }
  // The page is opened with the phone's token, to show that a logout elsewhere closes it as well.
  const page = await world.listen(phone)
  await page.hear('ready')
  expect((await ann.post('/api/auth/logout')).body).toEqual({ ok: true })
  await vi.waitFor(() => expect(page.socket.connected).toBe(false))
  // Only the session that logged out has ended; the phone's token still works for requests.
  expect((await ann.get('/api/auth/me')).status).toBe(401)
  expect((await caller(world.address, phone.token).get('/api/auth/me')).status).toBe(200)
})

test('with the 26th session the oldest of that account ends', async () => {
  const { world, ann, bob, as } = await guardedWorld()
  const others = sign(world, bob.id, HERE)
  const tokens = Array.from({ length: 26 }, () => sign(world, ann.id, HERE))
  const answers = await Promise.all([others, ...tokens].map((token) => as(token).get('/api/things')))
  // Bob's session comes first and is untouched, as the limit of 25 is counted per account. Ann's
  // first token is the one refused, and her 25 later ones hold.
  expect(answers.map(({ status }) => status)).toEqual([200, 401, ...Array(25).fill(200)])
})
