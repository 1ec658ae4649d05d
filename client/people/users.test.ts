/*
 * Checks how people are named, how their records are merged and fetched, and which title their age
 * gives. The globals are stubbed first, then the modules are imported, and all tests share the one
 * state object S that beforeAll fills. Tests that change the account put it back, and afterAll
 * clears the rest.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

// Static imports would run before these stubs, so the modules under test are imported further down
// with await. The stubbed requestAnimationFrame never calls back, so nothing scheduled through it
// runs.
vi.stubGlobal('CLIENT_BUILD', 'test')
vi.stubGlobal('DEFAULT_SERVERS', [])
vi.stubGlobal('location', { protocol: 'https:', origin: 'https://lake.example' })
vi.stubGlobal('requestAnimationFrame', () => 1)
afterAll(() => {
  // Other tests use the same state.
  Object.assign(S, { user: null, guilds: [], users: {} })
  keepAliases({})
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
const { S } = await import('../page/state.ts')
const { ensureUsers, keepAliases, mergeUser, nameOf, readAliases } = await import('./users.ts')
const { ageTierOf } = await import('./age-titles.ts')

beforeAll(() => {
  // Each member settles one question of precedence: nick against snick, an empty nick, and an
  // alias against a nick.
  const members = [
    { userId: 'u_nick', roles: [], joinedAt: '', nick: 'Nick', snick: 'Other' },
    { userId: 'u_server', roles: [], joinedAt: '', nick: '', snick: 'Here' },
    { userId: 'u_alias', roles: [], joinedAt: '', nick: 'Hidden' },
  ]
  Object.assign(S, {
    user: { id: 'u_me', username: 'me' },
    guilds: [{ id: 'g', members }],
    users: { u_nick: { id: 'u_nick', username: 'bo' }, u_server: { id: 'u_server', username: 'cy' } },
  })
  keepAliases({ u_alias: 'My name for them', u_me: 'Never used' })
})

// An alias wins over nick, nick over snick, and an empty nick counts as none. Without a guild the
// username is used, and one's own alias is ignored. Someone unknown is called by the last six
// characters of their id.
test.each([
  ['u_nick', 'g', 'Nick'],
  ['u_nick', undefined, 'bo'],
  ['u_server', 'g', 'Here'],
  ['u_alias', 'g', 'My name for them'],
  ['u_me', 'g', 'me'],
  ['u_0123456789', 'g', 'user-456789'],
])('%s is called in %s: %s', (id, guild, name) => {
  expect(nameOf(id, guild)).toBe(name)
})

test('Names that someone gave to others are not for the next account of the browser', () => {
  const { user } = S
  const stored = new Map([['bm_aliases', '{"u_old":"From before"}']])
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  }
  vi.stubGlobal('window', { localStorage })
  // The order matters, as all three rounds share one storage. The first account to read the old
  // names gets them, the second sees none, and the first finds them again on its return.
  const names = ['u_me', 'u_next', 'u_me'].map((id) => {
    Object.assign(S, { user: { ...user, id } })
    readAliases()
    return nameOf('u_old')
  })
  expect(names).toEqual(['From before', 'user-u_old', 'From before'])
  Object.assign(S, { user })
})

test('An older answer never takes back what a profile section holds since', () => {
  const known = { id: 'u', username: 'old', bio: 'kept', title: 'kept', pfUpd: { bio: 200, look: 50 } }
  const answer = { id: 'u', username: 'new', bio: 'stale', title: 'fresh', pfUpd: { bio: 100, look: 60 } }
  // Each section is judged by its own time. For bio 200 beats 100, so the held text stays; for
  // look 60 beats 50, so the new title is taken. A section without a time on either side becomes
  // 0, and the username follows the answer.
  expect(mergeUser(known, answer)).toEqual({
    ...{ id: 'u', username: 'new', bio: 'kept', title: 'fresh' },
    pfUpd: { songs: 0, bio: 200, look: 60 },
  })
})

test('Unknown people are fetched fifty at a time, and those who are gone not again for five minutes', async () => {
  vi.useFakeTimers()
  // One call is made for each person, so the number of calls is the number of people asked for.
  const fetched = vi.fn(async () => Response.json({ error: 'not found' }, { status: 404 }))
  vi.stubGlobal('fetch', fetched)
  const ids = Array.from({ length: 60 }, (_, i) => `u_gone${i}`)
  const ask = async () => {
    const before = fetched.mock.calls.length
    // The elements are evaluated in order, so the calls are counted after ensureUsers has
    // finished.
    return [await ensureUsers(ids), fetched.mock.calls.length - before]
  }
  // Of 60 ids the first round takes 50 and the second the other 10. The third has nobody left to
  // ask for and answers false.
  expect([await ask(), await ask(), await ask()]).toEqual([
    [true, 50],
    [true, 10],
    [false, 0],
  ])
  // One millisecond past the five minutes, so all 60 may be asked for again and the first 50 are.
  vi.advanceTimersByTime(300_001)
  expect(await ask()).toEqual([true, 50])
})

// The edges and one step into the second year. 9000 days would be month 296 and are held at 120.
test.each([
  [0, 1, 'Seed'],
  [400, 14, 'Vine'],
  [9_000, 120, 'Origin'],
])('After %i days someone is in month %i: %s', (days, month, name) => {
  const now = Date.parse('2030-01-01')
  const createdAt = new Date(now - days * 86_400_000).toISOString()
  expect(ageTierOf({ createdAt }, now)).toMatchObject({ month, name })
})
