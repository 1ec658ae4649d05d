/*
 * Runs the two-factor routes and the log-in against a fresh test world for each test. One helper
 * logs in Ann and Bob and has Ann shown a secret, but leaves the second factor off, so a test must
 * call `enable` before the log-in asks her for a code. The closures it hands back share that one
 * secret. Where time matters only `Date` is faked: the codes and expiries move, while real timers
 * go on serving the requests.
 */
import { generateSync } from 'otplib'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestWorld, PASSWORD } from '../test-world.ts'

/** Two people, of whom Ann has an authenticator. */
async function withAuthenticator() {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const { secret, otpauth } = (await ann.post('/api/auth/2fa/setup', { password: PASSWORD })).body
  // Worked out anew at each call, so the code follows a faked `Date`. The library takes seconds,
  // not milliseconds.
  const codeNow = () => generateSync({ secret, epoch: Math.floor(Date.now() / 1_000) })
  // Without arguments both halves are right; a test replaces just the half that it wants refused.
  const enable = (code = codeNow(), own = secret) => ann.post('/api/auth/2fa/enable', { secret: own, code })
  const logIn = (code?: string, username = 'ann') =>
    world.anyone.post('/api/auth/login', { username, password: PASSWORD, code })
  return { world, ann, bob, secret, otpauth, codeNow, enable, logIn }
}

test('the secret that was shown for the password turns it on, and no other', async () => {
  const { ann, secret, otpauth, codeNow, enable, logIn } = await withAuthenticator()
  expect(new URL(otpauth).searchParams.get('secret')).toBe(secret)
  const wrong = { status: 400, body: { error: 'wrong code — check the authenticator and try again' } }
  // The code sent with this secret does fit it, so the refusal can only come from the comparison
  // with the secret that was offered to Ann.
  const other = 'JBSWY3DPEHPK3PXPJBSWY3DPEHPK3PXP'
  expect(await enable(generateSync({ secret: other }), other)).toEqual(wrong)
  expect(await enable('000000')).toEqual(wrong)
  expect(await enable()).toMatchObject({ status: 200 })

  // Whoever stole the session can neither replace the secret nor turn it off.
  const on = { status: 400, body: { error: '2FA already on — disable first to re-key' } }
  expect(await enable()).toEqual(on)
  // Setup checks the password before it looks whether 2FA is on, so the right password is needed
  // to reach this answer.
  expect(await ann.post('/api/auth/2fa/setup', { password: PASSWORD })).toEqual(on)
  const unconfirmed = { status: 401, body: { error: 'confirm your password first' } }
  // `backup` answers 401 here only because 2FA is on by now; before that it refuses with 400
  // without looking at the password.
  for (const route of ['setup', 'disable', 'backup'])
    expect(await ann.post(`/api/auth/2fa/${route}`, { password: 'a guess' })).toEqual(unconfirmed)

  const required = { status: 401, body: { error: '2FA code required — authenticator or backup code' } }
  expect(await logIn()).toEqual(required)
  expect(await logIn('000000')).toEqual(required)
  // Puts a space after the third digit, as in `123 456`; `totpVerify` drops white space before it
  // compares.
  expect(await logIn(codeNow().replace(/^.../, '$& '))).toMatchObject({ status: 200 })
})

test('a secret that was never confirmed is forgotten after an hour', async () => {
  const { enable } = await withAuthenticator()
  // The offer must end later than now to count, so exactly one hour after the setup is already too
  // late.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60 * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await enable()).toMatchObject({ status: 400 })
})

test('a clock may be wrong by half a minute', async () => {
  const { codeNow, enable, logIn } = await withAuthenticator()
  await enable()
  // Rounds up to the start of a 30-second step, call it N, so that the edges below are exact. The
  // code belongs to N and passes while the clock is in N-1, N or N+1: -30 s is the first moment of
  // N-1 and 59 s falls in the last second of N+1, whereas -31 s lies in N-2 and 60 s begins N+2.
  const now = Math.ceil(Date.now() / 30_000) * 30_000
  vi.useFakeTimers({ toFake: ['Date'], now })
  onTestFinished(() => void vi.useRealTimers())
  const code = codeNow()
  const answers: Record<number, number> = {}
  for (const seconds of [-31, -30, 0, 59, 60]) {
    vi.setSystemTime(now + seconds * 1_000)
    answers[seconds] = (await logIn(code)).status
  }
  expect(answers).toEqual({ '-31': 401, '-30': 200, 0: 200, 59: 200, 60: 401 })
})

test('guesses of codes lock the log-in like guesses of passwords, also all at once; asking for the code does not', async () => {
  const { codeNow, enable, logIn } = await withAuthenticator()
  await enable()
  // Twelve is more than the ten failures that lock, so this fails as soon as a log-in without a
  // code stays counted.
  for (let time = 0; time < 12; time++) expect(await logIn()).toMatchObject({ status: 401 })
  // Each try is counted before it is checked: the tenth sets the lock, and the other four of the
  // fourteen are turned away with 429.
  const guesses = await Promise.all(Array.from({ length: 14 }, () => logIn('000000')))
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(10)
  // Even the right code has to wait. The seconds are rounded up, so the answer says 60 during the
  // first second of the lock.
  expect(await logIn(codeNow())).toEqual({ status: 429, body: { error: 'Too many tries — wait 60s' } })
})

test('backup codes open once each, for their account only, until there are new ones', async () => {
  const { world, ann, bob, enable, logIn } = await withAuthenticator()
  const issue = async () => (await ann.post('/api/auth/2fa/backup', { password: PASSWORD })).body.codes
  expect(await ann.post('/api/auth/2fa/backup', {})).toEqual({ status: 400, body: { error: 'enable 2FA first' } })
  await enable()
  const [first, second, third] = await issue()
  expect(first).toMatch(/^[A-HJKMNP-Z2-7]{4}-[A-HJKMNP-Z2-7]{4}$/)
  expect(JSON.stringify(world.store.users)).not.toContain(first)

  // Hashing ignores case, spaces and the hyphen, so a code typed carelessly still matches.
  expect(await logIn(` ${first.toLowerCase().replace('-', '')} `)).toMatchObject({ status: 200 })
  expect(await logIn(first)).toMatchObject({ status: 401 })
  // Finding and removing a code happens without a wait in between, so only one of two simultaneous
  // log-ins can spend it.
  const both = await Promise.all([logIn(second), logIn(second)])
  expect(both.map(({ status }) => status).sort()).toEqual([200, 401])
  // Eight were issued; the first and second are spent.
  expect((await ann.get('/api/auth/2fa/backup')).body).toEqual({ enabled: true, remaining: 6 })

  // Bob now holds Ann's secret and hashes, yet her code fails for him because the account's id is
  // part of what is hashed.
  Object.assign(bob.record, { totp: ann.record.totp, totpBackup: [...ann.record.totpBackup] })
  expect(await logIn(third, 'bob')).toMatchObject({ status: 401 })
  const [fresh] = await issue()
  // The third code was never spent; it fails because issuing new codes replaces the whole list.
  expect(await logIn(third)).toMatchObject({ status: 401 })
  expect(await logIn(fresh)).toMatchObject({ status: 200 })

  expect(await ann.post('/api/auth/2fa/disable', { password: PASSWORD })).toMatchObject({ status: 200 })
  expect((await ann.get('/api/auth/2fa/backup')).body).toEqual({ enabled: false, remaining: 0 })
  expect(await logIn()).toMatchObject({ status: 200 })
})
