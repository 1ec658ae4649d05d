/** Ways in that need the whole page, or two browsers. */
import { generateSync } from 'otplib'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openTestWorld, PASSWORD } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })

/**
 * Fills in and presses, but waits for nothing, because the callers expect different ends: signed
 * in, asked for a code, or turned away.
 */
async function signIn(page: Page, name: string) {
  await page.locator('#auth-user').fill(name)
  await page.locator('#auth-pass').fill(PASSWORD)
  await page.locator('#auth-go').click()
}

const signedIn = (page: Page, name: string) => page.locator('#you-name', { hasText: name }).waitFor()

async function openSecurity(page: Page) {
  await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('tab', { name: 'Security' }).click()
}

/**
 * Expects the settings to be open, as openSecurity leaves them. The wait for the log-in button
 * matters, since signIn would otherwise type into a form that isn't there yet.
 */
async function logOut(page: Page) {
  await page.locator('#settings').getByRole('button', { name: 'Close' }).click()
  await page.locator('#you').click()
  await page.locator('#you-menu').getByRole('button', { name: 'Log Out' }).click()
  await page.locator('#confirm-yes').click()
  await page.locator('#auth-go').waitFor()
}

test('Someone adds a second factor in their settings, and is asked for it at the next log-in', async () => {
  const world = await openWorld()
  await world.member('ann')
  const page = await openPage()
  await page.goto(world.address)
  await signIn(page, 'ann')
  await openSecurity(page)
  await page.locator('#tfa-password').fill(PASSWORD)
  await page.locator('#tfa-setup').click()
  // The secret is read from the page, as an authenticator application would take it, and the codes
  // are made from it for the current time.
  const secret = await page.locator('#tfa-secret').inputValue()
  await page.locator('#tfa-code').fill(generateSync({ secret }))
  await page.locator('#tfa-confirm').click()
  await page.locator('#tfa-status', { hasText: 'ON' }).waitFor()

  await logOut(page)
  await signIn(page, 'ann')
  const ask = page.locator('#input-field')
  // Made anew from the same secret. Within one time step this is the very code that confirmed the
  // setup, and the log-in has to take it all the same.
  await ask.fill(generateSync({ secret }))
  await ask.press('Enter')
  await signedIn(page, 'ann')
})

test('A code from one browser signs in another', async () => {
  const world = await openWorld()
  await world.member('ann')
  const old = await openPage()
  await old.goto(world.address)
  await signIn(old, 'ann')
  await openSecurity(old)
  await old.locator('#qr-make').click()
  // The code is read as text and typed in on the other side, so no camera is needed.
  const code = await old.locator('#qr-code').inputValue()

  const fresh = await openPage()
  await fresh.goto(world.address)
  await fresh.locator('#auth-qr').click()
  await fresh.locator('#input-field').fill(code)
  await fresh.locator('#input-ok').click()
  await signedIn(fresh, 'ann')
  // Changing the status shows that the second browser has a working session and not just a name on
  // display: Busy arrives in the store as dnd.
  await fresh.locator('#you').click()
  await fresh.getByRole('button', { name: 'Busy' }).click()
  await expect.poll(() => world.store.users.find(({ username }) => username === 'ann')?.status).toBe('dnd')
})

test('A device that is locked to its owner’s name lets no other name through', async () => {
  const world = await openWorld()
  await Promise.all(['ann', 'bo'].map(world.member))
  const page = await openPage()
  await page.goto(world.address)
  // Ticked before the log-in, so the lock takes the name of the person who then signs in. That
  // name is typed as Ann, while the account is ann.
  await page.locator('#auth-lock').check()
  await signIn(page, 'Ann')
  await signedIn(page, 'ann')
  await page.locator('#you').click()
  await page.getByRole('button', { name: 'Add Account' }).click()
  await page.locator('#auth-err', { hasText: 'Add another account' }).waitFor()
  // The form comes back for another account and must not keep the password of the first.
  expect(await page.locator('#auth-pass').inputValue()).toBe('')

  // Listening starts here, so the requests of ann's own log-in aren't counted. The list must hold
  // no /auth/ address: the device refuses bo by itself, without asking the server.
  const asked: string[] = []
  page.on('request', (request) => void asked.push(request.url()))
  await signIn(page, 'bo')
  await page.getByText('This device is locked to another username.').waitFor()
  expect(asked.filter((url) => url.includes('/auth/'))).toEqual([])
  // The owner's name in capitals and with its number is still the owner's name, so the lock has to
  // let it through.
  await signIn(page, `ANN#${world.store.users.find(({ username }) => username === 'ann')?.discriminator}`)
  await page.locator('#auth-screen').waitFor({ state: 'hidden' })
})
