/** Passkeys in a real browser, with a device that signs for it. */
import { generate } from 'otplib'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { caller, openTestWorld, PASSWORD } from '../server/test-world.ts'
import { openPage } from './browser.ts'

type World = Awaited<ReturnType<typeof openTestWorld>>

/** A device that signs for whoever sits at the page. */
async function addDevice(page: Page) {
  // Playwright has no call of its own for passkey devices, so this speaks to Chromium's devtools
  // directly. The WebAuthn domain has to be enabled before a device can be added.
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('WebAuthn.enable')
  // The device keeps its passkeys itself, counts its user as verified and answers as if touched.
  // So create and sign come to an end without a prompt that nobody could confirm.
  await devtools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      ...{ protocol: 'ctap2', transport: 'internal', hasResidentKey: true, hasUserVerification: true },
      ...{ isUserVerified: true, automaticPresenceSimulation: true },
    },
  })
}

/** Someone's browser on a page of the world, and a device with their passkeys. */
async function browserAt(world: World) {
  const page = await openPage()
  // A passkey is bound to a domain name, and an IP address can't be one, so the address is
  // rewritten to a host name. The health answer is enough of a page: it gives the scripts below
  // the right origin without starting the app.
  const visit = (host: string) => page.goto(`${world.address.replace('127.0.0.1', host)}/api/health`)
  await visit('localhost')
  await addDevice(page)

  // Sends from within the page, so that the browser itself sets the origin which the server
  // checks. With a body it is a POST, without one a GET. The path is relative to the host visited
  // last, so visit has to come first.
  const call = (path: string, token = '', body?: object) =>
    page.evaluate(
      async ([path, token, body]) => {
        const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` }
        const answer = await fetch(`/api/auth/${path}`, { method: body ? 'POST' : 'GET', headers, body })
        return { status: answer.status, body: await answer.json() }
      },
      [path, token, body && JSON.stringify(body)] as const,
    )

  return {
    call,
    visit,
    // Options and credential hold binary data that doesn't pass between the test and the page as
    // it is. Both are therefore turned from and into JSON inside the page.
    create: (options: PublicKeyCredentialCreationOptionsJSON) =>
      page.evaluate(async (json) => {
        const publicKey = PublicKeyCredential.parseCreationOptionsFromJSON(json)
        const made = await navigator.credentials.create({ publicKey })
        return made instanceof PublicKeyCredential ? made.toJSON() : undefined
      }, options),
    // Rejects if the device has no fitting passkey for this host, which the test about host names
    // relies on.
    sign: (options: PublicKeyCredentialRequestOptionsJSON) =>
      page.evaluate(async (json) => {
        const publicKey = PublicKeyCredential.parseRequestOptionsFromJSON(json)
        const signed = await navigator.credentials.get({ publicKey })
        return signed instanceof PublicKeyCredential ? signed.toJSON() : undefined
      }, options),
  }
}

type Browser = Awaited<ReturnType<typeof browserAt>>

/**
 * Asks for options, lets the device answer them and sends the answer back. The server keeps the
 * challenge between the two calls, so another request for options by the same account in between
 * would spoil it.
 */
async function register({ call, create }: Browser, token: string, name = '') {
  const { body } = await call('passkey/register-options', token)
  return call('passkey/register-verify', token, { attResp: await create(body), name })
}

/** What the page would send to log in. */
async function signedLogIn({ call, sign }: Browser, username: string) {
  const { body } = await call('passkey/login-options', '', { username })
  return { userId: body.userId, authResp: await sign(body) }
}

test('a passkey logs its owner in, once for each time the device signs', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const browser = await browserAt(world)
  // The name has 60 letters and is cut to 40, as the stored passkey shows below.
  expect(await register(browser, ann.token, 'x'.repeat(60))).toEqual({ status: 200, body: { ok: true, count: 1 } })
  const [passkey] = ann.record.passkeys ?? []
  expect(passkey).toMatchObject({ name: 'x'.repeat(40), transports: ['internal'] })

  // The account is found by its name in capitals with its number behind it.
  const answer = await signedLogIn(browser, `ANN#${ann.record.discriminator}`)
  // Three tries with one signature arrive together. A challenge is spent by the first that
  // succeeds, so one gets in and two are refused; which one it is stays open, hence the sorting.
  const tries = await Promise.all([1, 2, 3].map(() => browser.call('passkey/login-verify', '', answer)))
  expect(tries.map(({ status }) => status).sort()).toEqual([200, 400, 400])
  const token = tries.find(({ status }) => status === 200)?.body.token
  expect(await caller(world.address, token).get('/api/auth/me')).toMatchObject({ body: { user: { id: ann.id } } })
  // Once the challenge is spent, a later try fails for lack of one, before any signature could
  // matter.
  expect(await browser.call('passkey/login-verify', '', answer)).toEqual({
    status: 400,
    body: { error: 'no challenge — request options first' },
  })
  // The device counts what it signs, so that a copy of it would show.
  expect(ann.record.passkeys?.[0]?.counter).toBeGreaterThan(0)
})

test('a passkey of an account with a second factor needs a code as well', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const browser = await browserAt(world)
  // The passkey is made before the second factor is switched on, and the code is asked for all the
  // same.
  await register(browser, ann.token)
  const { body: setup } = await ann.post('/api/auth/2fa/setup', { password: PASSWORD })
  const code = await generate({ secret: setup.secret })
  await ann.post('/api/auth/2fa/enable', { secret: setup.secret, code })

  const answer = await signedLogIn(browser, 'ann')
  // Without an argument the code is undefined, and JSON leaves such a field out, so the server
  // gets no code at all.
  const verify = (code?: string) => browser.call('passkey/login-verify', '', { ...answer, code })
  const refused = { status: 401, body: { error: '2FA code required — open your authenticator' } }
  expect(await verify()).toEqual(refused)
  expect(await verify('12345')).toEqual(refused)
  // The two refusals above did not use up the challenge: the same signature still works with the
  // right code. After that it is spent, and the next line gets 400.
  expect(await verify(code)).toMatchObject({ status: 200 })
  expect(await verify(code)).toMatchObject({ status: 400 })

  const again = await signedLogIn(browser, 'ann')
  // Twelve wrong codes for one fresh signature: ten are answered with 401, the other two are not.
  // From then on even the right code is met with 429, so guessing on doesn't help.
  const guesses = Array.from({ length: 12 }, () =>
    browser.call('passkey/login-verify', '', { ...again, code: '12345' }),
  )
  const statuses = (await Promise.all(guesses)).map(({ status }) => status)
  expect(statuses.filter((status) => status === 401)).toHaveLength(10)
  expect(await browser.call('passkey/login-verify', '', { ...again, code })).toMatchObject({ status: 429 })
})

test('an answer to another challenge, origin or account is refused', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const bo = await world.member('bo')
  const browser = await browserAt(world)
  const { call, create, sign } = browser

  const first = await call('passkey/register-options', ann.token)
  // The second request replaces the challenge of the first, which is the one the device answers
  // next.
  await call('passkey/register-options', ann.token)
  const attResp = await create(first.body)
  const wrongChallenge = { status: 400, body: { error: expect.stringMatching(/^verification failed: .*challenge/) } }
  expect(await call('passkey/register-verify', ann.token, { attResp })).toEqual(wrongChallenge)
  // Bo has asked for no options, so there is no challenge that this answer could fit.
  expect(await call('passkey/register-verify', bo.token, { attResp })).toMatchObject({ status: 400 })
  expect(ann.record.passkeys).toBeUndefined()

  await register(browser, ann.token)
  await register(browser, bo.token)
  // This is signed for a challenge that the next line replaces.
  const older = await signedLogIn(browser, 'ann')
  const { body: options } = await call('passkey/login-options', '', { username: 'ann' })
  expect(await call('passkey/login-verify', '', older)).toEqual(wrongChallenge)
  const answer = { userId: ann.id, authResp: await sign(options) }
  // Bo gets a challenge too. Otherwise the refusal below would come from a missing challenge and
  // say nothing about whose passkey it is.
  await call('passkey/login-options', '', { username: 'bo' })
  expect(await call('passkey/login-verify', '', { ...answer, userId: bo.id })).toEqual({
    status: 400,
    body: { error: 'unknown passkey' },
  })
  // A page can't choose its own Origin header, so this request is sent from outside the browser.
  const elsewhere = caller(world.address, '', { origin: 'https://phishing.example' })
  expect(await elsewhere.post('/api/auth/passkey/login-verify', answer)).toEqual({
    status: 400,
    body: { error: expect.stringMatching(/^verification failed: .*origin/) },
  })
  // The very answer that was refused with another account and another origin gets in once both are
  // right, so those refusals left ann's challenge in place.
  expect(await call('passkey/login-verify', '', answer)).toMatchObject({ status: 200 })
})

test('a passkey belongs to the host name at which it was made', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const browser = await browserAt(world)
  await browser.visit('chat.localhost')
  await register(browser, ann.token)
  // The server names the host of the request as the one the passkey must belong to. The short
  // timeout keeps the failing attempt below from waiting for long.
  const optionsAt = async (host: string) => {
    await browser.visit(host)
    const { body } = await browser.call('passkey/login-options', '', { username: 'ann' })
    expect(body.rpId).toBe(host)
    return { ...body, timeout: 500 }
  }
  // The passkey was made at chat.localhost. The plain localhost above it is another host, so the
  // device finds nothing to sign with.
  await expect(browser.sign(await optionsAt('localhost'))).rejects.toThrow('NotAllowedError')
  expect(await browser.sign(await optionsAt('chat.localhost'))).toMatchObject({ type: 'public-key' })
})

test('Someone adds a passkey in their settings, logs out, and comes back with it', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  await world.member('ann')
  const page = await openPage()
  await page.goto(world.address.replace('127.0.0.1', 'localhost'))
  // The device belongs to the page, not to the account, so it is still there after the log-out and
  // can sign ann in.
  await addDevice(page)
  await page.locator('#auth-user').fill('ann')
  await page.locator('#auth-pass').fill(PASSWORD)
  await page.keyboard.press('Enter')
  await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('tab', { name: 'Security' }).click()
  await page.locator('#pk-name').fill('My laptop')
  await page.locator('#pk-add').click()
  await page.locator('#pk-list', { hasText: 'My laptop' }).waitFor()

  await page.locator('#settings').getByRole('button', { name: 'Close' }).click()
  await page.locator('#you').click()
  await page.locator('#you-menu').getByRole('button', { name: 'Log Out' }).click()
  await page.locator('#confirm-yes').click()
  await page.locator('#auth-user').fill('ann')
  // No password is filled in this time: the name and the device are enough.
  await page.locator('#auth-passkey').click()
  await page.locator('#you-name', { hasText: 'ann' }).waitFor()
})
