/** Lending a machine, as its owner and the staff see it. */
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

test('a member lends a machine, and the founder lets it in', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  // Sets the age of ann's account back in the world's own record, so that she doesn't count as a
  // member who joined a moment ago.
  ann.record.createdAt = '2024-01-01T00:00:00.000Z'
  const openTab = async (token: string, name: string) => {
    const page = await openPage()
    // The script runs on every load, and ??= keeps a token that is already stored.
    await page.addInitScript((own) => {
      localStorage.brimlake_token ??= own
    }, token)
    await page.goto(world.address)
    await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
    await page.locator(`#settings [data-tab="${name}"]`).click()
    return page
  }

  const theirs = await openTab(ann.token, 'fleet')
  await theirs.locator('#fleet-list', { hasText: 'No boxes yet' }).waitFor()
  await theirs.locator('#fleet-add').click()
  await theirs.locator('#fleet-consent').check()
  // The label looks like markup on purpose. The founder's row is later found by this exact text,
  // which works only if it is shown as written and not turned into an element.
  await theirs.locator('#fleet-label').fill('Garage <b>')
  await theirs.locator('#fleet-host').fill('203.0.113.9')
  await theirs.locator('#fleet-submit').click()
  // A rented server could never call this computer.
  await theirs.locator('.toast', { hasText: 'local/private world' }).waitFor()
  // Only the kind is changed before sending again, so the refused form must have kept its label,
  // address and consent.
  await theirs.locator('#fleet-kind-lan').click()
  await theirs.locator('#fleet-submit').click()
  const code = await theirs.locator('.fleet-code').innerText()
  expect(await theirs.locator('#fleet-result code').innerText()).toContain(
    `PAIR_CODE=${code} HOME_WORLD=${world.address}`,
  )
  expect((await fetch(`${world.address}/install-contrib.sh`)).status).toBe(200)
  // Plays the part of the machine, which sends nothing but the code its owner was shown.
  expect((await world.anyone.post('/api/fleet/pair', { code })).status).toBe(200)

  // Opened only after the pairing, so the machine is already in the list and waiting for approval.
  const page = await openTab(founder.token, 'admin')
  const row = page.locator('#admin-fleet li', { hasText: 'Garage <b>' })
  await row.getByRole('button', { name: 'Approve' }).click()
  await row.getByText('probation (relay-only)').waitFor()
  await row.getByText('owner ann').waitFor()
  // The approval also reaches the owner, whose record now holds the badge.
  expect(ann.record.badges).toContain('badge_fleet')
})
