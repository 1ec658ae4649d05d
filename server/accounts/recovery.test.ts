/*
 * Goes through the ways back into an account over the server's own routes: a code by mail where a
 * mailbox is set up, otherwise a temporary password in a file for the host. Recovery carries on
 * after its answer, so the tests wait for the letter or the file to appear. Tries are counted by
 * account and by asking address, which is why requests name theirs in `x-forwarded-for`.
 */
import { chmodSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openMailbox } from '../people/test-mailbox.ts'
import { caller, openTestWorld, PASSWORD } from '../test-world.ts'

type World = Awaited<ReturnType<typeof openTestWorld>>

const logIn = (world: World, username: string, password = PASSWORD) =>
  world.anyone.post('/api/auth/login', { username, password })

/** Each asks from an address of their own, unless it is given. */
function askers(world: World) {
  // The default for `from` is worked out anew on each call that leaves it out. Requests then come
  // from .1, .2 and so on, and the limit of ten for an address stays out of the way of the other
  // checks.
  let callers = 0
  return (username: string, email: string, from = `203.0.113.${++callers}`) =>
    caller(world.address, '', { 'x-forwarded-for': from }).post('/api/auth/recover', { username, email })
}

test('with mail, both the welcome and a recovery bring a code that logs in once', async () => {
  const { letters, mail } = await openMailbox()
  const world = await openTestWorld({ mail })
  const newcomer = { username: 'ann', password: PASSWORD, email: 'ann@example.org' }
  const { user, emailed } = (await world.anyone.post('/api/auth/register', newcomer)).body
  expect(emailed).toBe(true)
  const recover = askers(world)
  // The answer tells nobody whether there is such an account.
  expect(await recover('ann', 'ANN@example.org')).toEqual(await recover('nobody', 'ann@example.org'))
  // One letter is the welcome, the other the recovery. The request for 'nobody' must not add a
  // third.
  await vi.waitFor(() => expect(letters).toHaveLength(2))

  const handle = `ann#${user.discriminator}`
  expect(letters[0]?.text).toMatch(new RegExp(`^Welcome to Brimlake!\r\n\r\nUsername: ${handle}\r\nOne-time`))
  expect(letters[1]?.text).toMatch(new RegExp(`^A login was requested for ${handle}.\r\n\r\nOne-time`))
  const redeem = (code?: string) => world.anyone.post('/api/auth/code-redeem', { code })
  const codes = letters.map(({ text }) => /One-time login code: (\w{8}) \(15 min, single use\)/.exec(text)?.[1])
  // The welcome's code is redeemed after the recovery has made another, so a newer code does not
  // cancel an older one. Small letters are accepted, and the second use of each code fails.
  for (const code of codes) {
    expect(await redeem(code?.toLowerCase())).toMatchObject({ status: 200, body: { user: { id: user.id } } })
    expect(await redeem(code)).toEqual({
      status: 401,
      body: { error: 'code expired or wrong - request a fresh one' },
    })
  }
  // The old password still works.
  expect(await logIn(world, 'ann')).toMatchObject({ status: 200 })
})

test('a mailed code lasts 15 minutes, and an address has ten tries an hour, also all at once', async () => {
  const { letters, mail } = await openMailbox()
  const world = await openTestWorld({ mail })
  // Each code is made at some moment between `start` and `end`. One millisecond before `start`
  // plus 15 minutes none has run out yet, and at `end` plus 15 minutes all have.
  const start = Date.now()
  for (const name of ['ann', 'bob']) await world.member(name)
  const end = Date.now()
  const [anns, bobs] = letters.map(({ text }) => /code: (\w{8})/.exec(text)?.[1])
  const redeem = (code = '', from = '203.0.113.9') =>
    caller(world.address, '', { 'x-forwarded-for': from }).post('/api/auth/code-redeem', { code })
  // All twelve are sent before any answer is awaited, so tries must be counted without a gap
  // between looking and adding. Ten are judged as wrong codes.
  const tries = await Promise.all(Array.from({ length: 12 }, () => redeem('WRONGONE')))
  expect(tries.filter(({ status }) => status === 401)).toHaveLength(10)
  // Even a right code is turned away from an address that has used up its tries; from another one
  // it works below.
  expect(await redeem(anns)).toEqual({ status: 429, body: { error: 'Too many tries - wait an hour' } })

  // Only `Date` is faked. With the timers faked too, the requests and their waits could hang.
  vi.useFakeTimers({ toFake: ['Date'], now: start + 15 * 60_000 - 1 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await redeem(anns, '203.0.113.10')).toMatchObject({ status: 200 })
  vi.setSystemTime(end + 15 * 60_000)
  expect(await redeem(bobs, '203.0.113.10')).toMatchObject({ status: 401 })
})

const pendingFile = (world: World) => join(world.settings.appRoot, 'data', 'recovery-pending.json')
/**
 * Throws while the file does not exist, which `vi.waitFor` takes as a reason to try again.
 */
const pending = (world: World) => JSON.parse(readFileSync(pendingFile(world), 'utf8'))

test('without mail, a temporary password takes over and every session ends', async () => {
  const world = await openTestWorld()
  const outdated: string[] = []
  world.when('accountChanged', ({ userId }) => void outdated.push(userId))
  await world.member('founder')
  const ann = await world.member('ann')
  const recover = askers(world)
  // The wrong address and the empty one are answered like any other, but must not end Ann's
  // session.
  await recover('ann', 'other@example.org')
  await recover('ann', '')
  expect(await ann.get('/api/auth/me')).toMatchObject({ status: 200 })

  // What a crash left of the file keeps nobody out, nor may others read the new one.
  mkdirSync(dirname(pendingFile(world)), { recursive: true })
  // Text that can't be parsed counts as an empty list, so the file later holds just the two new
  // entries.
  writeFileSync(pendingFile(world), '[{"userId":')
  // A `mode` given to `writeFileSync` only applies to a file that it creates. Writing over this
  // one would leave it readable to all; the server writes a second file and renames it into place.
  chmodSync(pendingFile(world), 0o644)
  // Two at once: the host must find the password that came last.
  await Promise.all([recover('ann', 'ANN@example.org'), recover('ann', 'ann@example.org')])
  await vi.waitFor(() => expect(pending(world)).toHaveLength(2))
  // The mask strips the bits for the kind of file and leaves the permissions.
  expect(statSync(pendingFile(world)).mode & 0o777).toBe(0o600)
  expect(await ann.get('/api/auth/me')).toEqual({
    status: 401,
    body: { error: 'session revoked — log in again' },
  })
  expect(await logIn(world, 'ann')).toMatchObject({ status: 401 })
  const { username, temp } = pending(world)[1]
  expect(temp).toMatch(/^tmp-[a-z\d]{4}\d{4}$/)
  expect(await logIn(world, username, temp)).toMatchObject({ status: 200, body: { user: { id: ann.id } } })
  // As she registered, and at each new password.
  expect(outdated.slice(1)).toEqual([ann.id, ann.id, ann.id])
})

test('namesakes are recovered by their number only', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  // Differs from 'ann' only in its capital, which is enough to make the two namesakes.
  await world.anyone.post('/api/auth/register', { username: 'Ann', password: PASSWORD, email: 'other@example.org' })
  const recover = askers(world)
  // The address is right, but the name alone fits two accounts, so nothing happens. Only the
  // request with the number leaves an entry.
  await recover('ann', 'ann@example.org')
  await recover(`ANN#${ann.record.discriminator}`, 'ann@example.org')
  await vi.waitFor(() => expect(pending(world)).toMatchObject([{ userId: ann.id }]))
})

test('an account is asked for three times an hour, however it is written, and an address asks ten times', async () => {
  const world = await openTestWorld()
  const recover = askers(world)
  const tooMany = { status: 429, body: { error: 'Too many recovery tries — wait an hour' } }
  // Name and address are trimmed and put in small letters before counting, so these three fill the
  // limit of one account. Tries count even though there is no such account.
  for (const name of ['ann', 'ANN', ' Ann '])
    expect(await recover(name, 'a@example.org')).toMatchObject({ status: 200 })
  expect(await recover('ann', 'A@example.org')).toEqual(tooMany)

  const here = '198.51.100.7'
  // Eleven different names keep the limit per account out of play, so the one refusal is due to
  // the shared address.
  const asked = await Promise.all(Array.from({ length: 11 }, (_, i) => recover(`name${i}`, '', here)))
  expect(asked.filter(({ status }) => status === 200)).toHaveLength(10)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60 * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  // An hour later the tries of both the account and the address have lapsed.
  expect(await recover('ann', 'a@example.org', here)).toMatchObject({ status: 200 })
})
