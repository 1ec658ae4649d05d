/** The staff's panes: what a founder presses there happens in the world, and shows as it is. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openTestWorld, testSettings } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * What a test passes comes last and wins, `publicDir` included. Whoever spreads a whole set of
 * settings in must therefore name `publicDir` again, as the plug-in test does.
 */
const openWorld = (own = {}) => openTestWorld({ publicDir: `${inject('installation')}/public`, ...own })

async function enter(address: string, { token }: { token: string }) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => {
    // The init script runs at each load, and `??=` writes only when no token is stored, so one
    // that the page has put there itself outlives a reload.
    localStorage.brimlake_token ??= token
  }, token)
  await page.goto(address)
  await page.locator('#you-name').waitFor()
  return page
}

/**
 * Returns when the pane is visible. Checks that something is absent rely on this, since `count()`
 * does not wait.
 */
async function openTab(page: Page, name: string) {
  await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.locator(`#settings [data-tab="${name}"]`).click()
  await page.locator(`#settings [data-pane="${name}"]`).waitFor()
}

const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()

/**
 * Answers the page's input dialog, which the ban uses to ask for its reason.
 */
async function answer(page: Page, words: string) {
  await page.locator('#input-field').fill(words)
  await page.locator('#input-ok').click()
}

test('someone banned appeals from the page that tells them so, and the founder lets them in again', async () => {
  const world = await openWorld()
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  const theirs = await enter(world.address, ann)
  const page = await enter(world.address, founder)
  await openTab(page, 'admin')

  // The '#' after the name keeps out people whose names merely begin with 'ann'.
  const row = page.locator('#admin-users li', { hasText: 'ann#' })
  await row.getByRole('button', { name: 'Ban' }).click()
  await answer(page, 'took the "boat"')
  await page.locator('#confirm-text', { hasText: 'Ban ann instance-wide?' }).waitFor()
  await page.locator('#confirm-yes').click()
  await row.getByText('BANNED').waitFor()

  // Ann's page was open before the ban, so this screen has to replace what she was looking at.
  const screen = theirs.locator('.ban-screen')
  await screen.locator('textarea').fill('It was my own boat.')
  // No name is given, so the screen must hold exactly one button: a second one would make the
  // click throw.
  await screen.getByRole('button').click()
  await screen.getByText('Sent to the staff').waitFor()

  // The tab is open already, but was opened before the appeal was written. It is pressed again
  // before the appeal is looked for.
  await page.locator('#settings [data-tab="admin"]').click()
  // The label speaks of 2 votes, yet the founder's press alone is enough: the appeal and the ban
  // are both gone afterwards.
  await page.locator('#admin-appeals', { hasText: 'It was my own boat.' }).getByText('Unban (needs 2 votes)').click()
  await page.locator('#admin-appeals', { hasText: 'No open appeals.' }).waitFor()
  await page.locator('#admin-bans', { hasText: 'Ban list empty.' }).waitFor()
  // The token from before the ban works again, so Ann need not sign in anew.
  expect((await ann.get('/api/auth/me')).status).toBe(200)
})

test('seats: a co-owner proposes, the founder hears of it and approves, and sees what the co-owner does not', async () => {
  const world = await openWorld()
  const [founder, cora, ann] = [await world.member('founder'), await world.member('cora'), await world.member('ann')]
  // Cora gets her seat before either page opens. The founder's pane then says 1/10, so the founder
  // does not take one of the ten.
  await founder.post('/api/coowners', { userId: cora.id })
  const page = await enter(world.address, founder)
  await openTab(page, 'team')
  await page.locator('#team-sub', { hasText: '1/10 co-owners' }).waitFor()

  const hers = await enter(world.address, cora)
  await openTab(hers, 'team')
  // Read once, without waiting. It means something because `openTab` has already waited for the
  // pane.
  expect(await hers.getByText('Owner-level bot commands').count()).toBe(0)
  await hers.locator('#team-grant').click()
  await hers.locator('.pick').getByRole('button', { name: 'ann' }).click()
  await hers.getByRole('button', { name: 'Done (1)' }).click()
  await noticed(hers, 'Sent to the founder for approval')

  // The founder's page has been open all along, so the proposal must reach it without a reload.
  await noticed(page, 'cora wants ann as co-owner')
  await page.getByRole('button', { name: 'Approve' }).click()
  await page.locator('#team-sub', { hasText: '2/10 co-owners' }).waitFor()
  // Checked after the pane says 2/10, when the approval has taken effect on the server.
  expect(ann.record).toMatchObject({ title: 'CO-Owner', discriminator: '0003' })
})

test('plug-ins, tokens and peers are shown as they are, and members see no more than they should', async () => {
  const settings = testSettings()
  // Without `recursive` this throws if the folder exists, so the test settings must name a folder
  // but not create it. The plug-in is written before the world opens, so that the world finds it
  // at its start.
  mkdirSync(settings.pluginsDir)
  writeFileSync(join(settings.pluginsDir, 'greeter.js'), "// @description Greets\nBrimlake.on('message', () => {})")
  const world = await openWorld({ ...settings, publicDir: `${inject('installation')}/public` })
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  const page = await enter(world.address, founder)
  await openTab(page, 'admin')

  const plugin = page.locator('#admin-plugins li')
  await plugin.getByRole('button', { name: 'Disable' }).click()
  await plugin.getByText('⏸ off').waitFor()
  await plugin.getByRole('button', { name: 'Enable' }).click()
  // Enabling alone does not run the plug-in. It is marked as waiting until the reload below, and
  // only then as on.
  await plugin.getByText('starts with the next').waitFor()
  await page.locator('#plugins-reload').click()
  await plugin.getByText('✅ on').waitFor()

  await page.locator('#app-name').fill('Weather')
  await page.locator('#app-create').click()
  await page.locator('#admin-apps', { hasText: '[read] · 120/min' }).waitFor()
  const token = await page.locator('#app-token').inputValue()
  // The list gives away just the first eight characters: a token 'abcdefghij' would appear as
  // 'abcdefgh…'. The whole token is read from the field on the page.
  expect((await founder.get('/api/admin/apps')).body.apps[0].prefix).toBe(`${token.slice(0, 8)}…`)

  await page.locator('#fed-url').fill('http://192.168.0.14:2828')
  await page.locator('#fed-secret').fill('the secret of both')
  await page.locator('#fed-add').click()
  // The address lies in a private network range, and the list answers with the setting that names
  // it.
  await page.locator('#fed-peer-list', { hasText: 'PRIVATE_WORLDS=http://192.168.0.14:2828' }).waitFor()
  // The secret is gone from the form once the peer is listed.
  expect(await page.locator('#fed-secret').inputValue()).toBe('')

  const theirs = await enter(world.address, ann)
  await openTab(theirs, 'plugins')
  // This sentence shows that the list has been drawn. Only then does it count that there are no
  // buttons, and no tabs for the staff.
  await theirs.locator('#plugins-list', { hasText: 'Enable/disable is founder + co-owners only.' }).waitFor()
  expect(await theirs.locator('#plugins-list li button, [data-tab="team"], [data-tab="admin"]').count()).toBe(0)
})
