/*
 * Exercises registration, the parsing of login names and password log-in, mostly through the HTTP
 * routes of a new world per test. Members made by the helper are registered and signed in; log-ins
 * then come from callers without a session, whose headers can imitate another browser or address.
 * Where a state is hard to reach by requests, such as a ban or a streak, the test writes it into
 * the store or the record. Several tests send requests at once, because limits that hold one by
 * one can fail when requests overlap.
 */
import { describe, expect, test, vi } from 'vitest'
import { dayKey } from '../../common/calendar.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import { HEADQUARTERS, removeMember } from '../guilds/members.ts'
import { caller, openTestWorld, PASSWORD } from '../test-world.ts'
import { parseLoginName } from './names.ts'

describe('registering', () => {
  test('makes an account that is signed in', async () => {
    const world = await openTestWorld()
    const ann = await world.member('  Ann  ')
    const { body } = await ann.get('/api/auth/me')
    // The spaces around the name are trimmed, and the first to register becomes the founder.
    expect(body.user).toMatchObject({ username: 'Ann', diamonds: 999_999_999, badges: ['badge_early'], founder: true })
    expect(Number(body.user.discriminator)).toBeGreaterThanOrEqual(1000)
    // Backup codes of the second factor must not leave the server with the user.
    expect(body.user).not.toHaveProperty('totpBackup')
  })

  test.each([
    [{}, 400, 'username + password (4+) required'],
    [{ username: 'bo', password: 'abc', email: 'bo@example.org' }, 400, 'username + password (4+) required'],
    [{ username: '   ', password: PASSWORD, email: 'bo@example.org' }, 400, 'username required'],
    [{ username: 'bo#1', password: PASSWORD, email: 'bo@example.org' }, 400, /numbers are assigned automatically/],
    [{ username: 'bo', password: PASSWORD, email: 'bo at example' }, 400, 'invalid email'],
    [{ username: 'bo', password: PASSWORD, email: 'ANN@example.org' }, 409, 'email already registered'],
    [{ username: 'Gone', password: PASSWORD, email: 'bo@example.org' }, 403, 'that name is permanently retired 👑'],
  ])('refuses %j', async (body, status, error) => {
    const world = await openTestWorld()
    await world.member('founder')
    await world.member('ann')
    // The retired entry has a number and small letters, yet it must stop "Gone": neither number
    // nor case counts.
    world.store.nameBlacklist = ['gone#1234']
    const answer = await world.anyone.post('/api/auth/register', body)
    expect(answer).toEqual({
      status,
      body: { error: typeof error === 'string' ? error : expect.stringMatching(error) },
    })
    // One more than the two members made here, as the world brings an account of its own. A
    // refused registration that still left its account behind would make four.
    expect(world.store.users.filter(({ bot }) => !bot)).toHaveLength(3)
  })

  test('gives an address to one of two who ask for it at once', async () => {
    const world = await openTestWorld()
    await world.member('founder')
    const ask = (username: string) =>
      world.anyone.post('/api/auth/register', { username, password: PASSWORD, email: 'same@example.org' })
    // Either may win, so the statuses are sorted before they are compared.
    const answers = await Promise.all([ask('bo'), ask('cy')])
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 409])
  })

  test('lets 50 accounts share an address of the founder’s, also when all come at once', async () => {
    const world = await openTestWorld()
    await world.member('founder')
    const ask = (username: string) =>
      world.anyone.post('/api/auth/register', { username, password: PASSWORD, email: 'founder@example.org' })
    const answers = await Promise.all(Array.from({ length: 50 }, (_, i) => ask(`alt${i}`)))
    const refused = answers.filter(({ status }) => status !== 200)
    // The founder's own account counts towards the 50: 49 of the new ones fit and the last is
    // refused.
    expect(refused).toEqual([{ status: 409, body: { error: 'alt cap reached (50 per email)' } }])
  })
})

// A number is split off at the last # only when enough digits follow and a name stands before it.
// Two digits are too few, so "ann#12" is a name as a whole, and so is "#1234", which has nothing
// in front.
test.each([
  [' Ann ', 'Ann', null],
  ['ann#1234', 'ann', '1234'],
  ['ann#12', 'ann#12', null],
  ['a#12#123456', 'a#12', '123456'],
  ['#1234', '#1234', null],
])('%j names someone', (login, name, disc) => expect(parseLoginName(login)).toEqual({ name, disc }))

describe('logging in', () => {
  // The last parameter holds request headers, by which a log-in can seem to come from elsewhere.
  const logIn = (world: Awaited<ReturnType<typeof openTestWorld>>, username: string, password = PASSWORD, from = {}) =>
    caller(world.address, '', from).post('/api/auth/login', { username, password })

  test('takes a name, or the name with its number when there are namesakes', async () => {
    const world = await openTestWorld()
    const ann = await world.member('ann')
    // Registering left a session with the same address and browser, so this place is not new.
    expect(await logIn(world, ' ANN ')).toMatchObject({
      status: 200,
      body: { user: { id: ann.id }, newLocation: false },
    })
    const other = await world.anyone.post('/api/auth/register', {
      username: 'Ann',
      password: PASSWORD,
      email: 'b@example.org',
    })
    const bare = await logIn(world, 'ann')
    expect(bare).toMatchObject({
      status: 400,
      body: { error: expect.stringContaining(`e.g. ann#${ann.record.discriminator}`) },
    })
    // The namesake differs only in case, so the number alone decides which of the two is meant.
    const withNumber = await logIn(world, `ann#${other.body.user.discriminator}`)
    expect(withNumber.body.user.id).toBe(other.body.user.id)
  })

  test('tells a known account from a new place', async () => {
    const world = await openTestWorld()
    await world.member('ann')
    // Another browser at the same address is enough to make the place new.
    const { body } = await logIn(world, 'ann', PASSWORD, { 'user-agent': 'another browser' })
    expect(body).toMatchObject({ newLocation: true, loginIp: '127.0.0.1' })
  })

  test('locks a name for a minute after ten failures, however many come at once and however it is written', async () => {
    const world = await openTestWorld()
    await world.member('ann')
    // Half of the guesses carry a trailing space. Were the spellings counted apart, each would
    // have seven failures and no lock would follow.
    const guesses = await Promise.all(
      Array.from({ length: 14 }, (_, i) => logIn(world, i % 2 ? 'ann' : 'ann ', 'a guess')),
    )
    expect(guesses.filter(({ status }) => status === 401)).toHaveLength(10)
    // Even the right password is refused while the lock holds.
    expect(await logIn(world, 'ann')).toEqual({ status: 429, body: { error: 'Too many tries — wait 60s' } })
    // The lock binds the name together with the address, so the owner can still get in from
    // another one.
    const elsewhere = { 'x-forwarded-for': '203.0.113.9' }
    expect(await logIn(world, 'ann', PASSWORD, elsewhere)).toMatchObject({ status: 200 })
    // Moves the clock exactly to the end of the minute, where the lock must already be open.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
    expect(await logIn(world, 'ann')).toMatchObject({ status: 200 })
    vi.useRealTimers()
  })

  test('reports a ban only to who knows the password', async () => {
    const world = await openTestWorld()
    await world.member('founder')
    const { id } = await world.member('ann')
    world.store.globalBans = [{ userId: id, reason: '', by: 'auto', at: '' }]
    expect(await logIn(world, 'ann', 'a guess')).toMatchObject({ status: 401 })
    // However often they ask: it is no guess.
    for (let time = 0; time < 11; time++)
      expect(await logIn(world, 'ann')).toEqual({ status: 403, body: { error: 'banned from this instance' } })
  })

  // From a streak of 29, a log-in the day after makes 30, another on the same day leaves 29, and a
  // gap of two days starts again at 1.
  test.each([
    ['the day before', 1, 29, 30],
    ['the same day', 0, 29, 29],
    ['longer ago', 2, 29, 1],
  ])('after a log-in %s counts the days in a row', async (_when, daysAgo, before, after) => {
    const world = await openTestWorld()
    const { record } = await world.member('ann')
    record.loginStreak = { n: before, last: dayKey(Date.now() - daysAgo * 24 * 60 * 60_000) }
    const { body } = await logIn(world, 'ann')
    expect(body.user.loginStreak).toEqual({ n: after, last: dayKey() })
    // The badge comes on reaching 30 days, which only the first row does.
    expect(body.user.badges.includes('badge_supporter')).toBe(after === 30)
  })

  test('brings everyone into headquarters, but nobody who was banned there', async () => {
    const world = await openTestWorld()
    const ann = await world.member('ann')
    const guild = guildById(world, HEADQUARTERS)
    if (!guild) throw new Error('no headquarters')
    const isThere = () => !!memberOf(guild, ann.id)
    expect(isThere()).toBe(true)
    // Someone who was merely removed is brought back by the next log-in; the ban set below is what
    // keeps them out, though the log-in itself still succeeds.
    removeMember(world, guild, ann.id)
    await logIn(world, 'ann')
    expect(isThere()).toBe(true)
    removeMember(world, guild, ann.id)
    guild.bans = [{ userId: ann.id, reason: '', by: '', at: '' }]
    expect(await logIn(world, 'ann')).toMatchObject({ status: 200 })
    expect(isThere()).toBe(false)
  })
})
