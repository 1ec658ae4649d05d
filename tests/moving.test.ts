/** Moving between paired worlds without logging in anew, and home again. */
import { expect, test } from 'vitest'
import { build } from '../scripts/build.js'
import { openPair, sync } from '../server/federation/test-pair.ts'
import { openPage } from './browser.ts'

test('Someone moves to a paired world with a ticket, and home with the token that waits there', async () => {
  const { here, there } = await openPair()
  const ann = await here.member('ann')
  await ann.post('/api/guilds', { name: 'Owls', template: 'friends' })
  await sync(here)

  // A page that knows these two as its worlds.
  process.env.DEFAULT_SERVERS = `${here.address},${there.address}`
  // The build takes the worlds from the environment, so it must run before the page is loaded. The
  // variable goes again even if the build fails, or a later build in this process would pick up
  // these addresses.
  await build(here.settings.appRoot).finally(() => delete process.env.DEFAULT_SERVERS)
  const page = await openPage()
  page.setDefaultTimeout(8_000)
  await page.addInitScript(
    ([token = '', address = '']) => {
      // The script runs at each load. Thanks to ?? it fills in what is missing and leaves alone
      // what the app has stored since, so a load after a move doesn't undo it.
      localStorage.setItem('bm_server_url', localStorage.getItem('bm_server_url') ?? address)
      localStorage.setItem('brimlake_token', localStorage.getItem('brimlake_token') ?? token)
    },
    [ann.token, here.address],
  )
  await page.goto(here.address)
  const owls = page.getByRole('button', { name: 'Server: Owls' })
  await owls.waitFor()

  const move = async (to: string) => {
    await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
    await page.getByRole('tab', { name: 'Instances' }).click()
    await page.locator('#instance-list li', { hasText: to }).getByRole('button', { name: 'Join' }).click()
  }
  await move(there.address)
  await page.locator('.toast', { hasText: 'Moved to Server 2 — still logged in as ann' }).waitFor()
  await owls.waitFor({ state: 'detached' })
  // The other world now has a user under the same id, whose home points back to the first.
  const copy = there.store.users.find(({ id }) => id === ann.id)
  expect(copy?.home?.url).toBe(here.address)

  // The settings are still open from the first move and would be in the way.
  await page.keyboard.press('Escape')
  await move(here.address)
  await page.locator('.toast', { hasText: 'Moved to Server 1 — still logged in as ann' }).waitFor()
  await owls.waitFor()
})
