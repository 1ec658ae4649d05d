/** Staying up to date: the page tells when its world has a newer one. */
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

test('A newer page is announced once, and waits in the header', async () => {
  // A build dated 2099 is ahead of the page's own, so the page finds itself outdated.
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public`, clientBuild: '2099-01-01.1' })
  const { token } = await world.member('ann')
  const page = await openPage()
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(world.address)
  const banner = page.getByText('New app version ready — tap here to reload')
  await banner.waitFor()
  // Listening for the load starts before the click; the other way round, a quick reload could be
  // missed.
  await Promise.all([page.waitForEvent('load'), banner.click()])
  await page.locator('#update-pill').waitFor()
  // After the reload the world still names the later build, but only the pill says so. Waiting for
  // the pill first gives the banner its chance to appear wrongly.
  expect(await banner.count()).toBe(0)

  await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.locator('[data-tab=about]').click()
  await page.locator('#client-update-check').click()
  await expect.poll(() => page.locator('#client-update-status').textContent()).toContain('You’re current ✅')
  expect(await page.locator('#client-ver-line').textContent()).toMatch(/^Server v.+ · page build 20/)
})
