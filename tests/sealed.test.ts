/** Sealed conversations: what one writes reaches the other, and nobody in between. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * The token is stored by an init script, so it is there before the page's own code runs, on a
 * reload too. Waiting for exactly one gateway connection makes sure that what happens next reaches
 * this page live; a second page of the same member would make the count two and the wait fail.
 */
async function visit(world: World, { id, token }: Member, place: string) {
  const page = await openPage()
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(`${world.address}/#c=${place}`)
  await page.locator('#msg-input').waitFor()
  await expect.poll(() => world.gateway.connectionsOf(id).length).toBe(1)
  return page
}

const noticed = (page: Page, text: string) => page.locator('.toast', { hasText: text }).first().waitFor()
const shows = (page: Page, text: string) => page.locator('.message .text', { hasText: text }).first().waitFor()

async function say(page: Page, text: string) {
  await page.locator('#msg-input').fill(text)
  await page.locator('#msg-input').press('Enter')
}

/**
 * The closing Escape matters: callers go on to type in the conversation, which the settings would
 * cover.
 */
async function makeKeys(page: Page) {
  await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.locator('#settings nav').getByText('Security').click()
  await page.locator('#e2ee-setup').click()
  await noticed(page, 'E2EE keys live')
  await page.locator('#e2ee-status', { hasText: 'Keys on this device' }).waitFor()
  await page.keyboard.press('Escape')
}

test('Two people seal their conversation, and are told when keys are missing, lost or swapped', {
  timeout: 60_000,
}, async () => {
  const world = await openWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const { dm } = (await ann.post('/api/dms', { memberIds: [bob.id] })).body
  await ann.post(`/api/dms/${dm.id}/settings`, { e2ee: true })
  // This reads what the server holds, not what a page shows, so sealed messages appear here as
  // their envelopes.
  const sent = () => world.store.messages.filter(({ channelId }) => channelId === dm.id).map(({ content }) => content)
  const [annPage, bobPage] = [await visit(world, ann, dm.id), await visit(world, bob, dm.id)]

  await say(annPage, 'Bob has no keys yet')
  await noticed(annPage, 'They have no E2EE key yet — sent in the open')
  await makeKeys(bobPage)
  // Ann's page has to know of Bob's key before she writes again, or it would still find him
  // without one and send in the open.
  await expect.poll(() => annPage.evaluate(`!!S.users['${bob.id}']?.e2eePub`)).toBe(true)
  await say(annPage, 'And now I have none')
  await noticed(annPage, 'Generate your E2EE keys first')
  // A refused message goes back into the field and never reaches the store, so the count below
  // leaves it out.
  await expect.poll(() => annPage.locator('#msg-input').inputValue()).toBe('And now I have none')
  await makeKeys(annPage)
  // Longer than an envelope of one message may hold.
  const long = 'Ünsere Höhle '.repeat(290).trim()
  // The text is 13 × 290 − 1 = 3,769 characters, but 4,349 bytes in UTF-8, as each Ü and ö takes
  // two. It goes out as two envelopes, which with the open message before makes three.
  await say(annPage, long)
  await expect.poll(() => sent().length).toBe(3)
  for (const page of [annPage, bobPage]) await expect.poll(() => page.locator('.message .text').count()).toBe(3)
  expect(sent()[0]).toBe('Bob has no keys yet')
  for (const content of sent().slice(1)) {
    // Everything but the data has a fixed length, 401 characters together with the lock sign
    // counted as two. Under the limit of 4,000 that leaves 3,599 for the data.
    expect(content).toMatch(/^🔐e2ee:\{"v":1,"iv":"[^"]{16}","key":"[^"]{344}","data":"[^"]+"\}$/)
    expect(content.length).toBeLessThanOrEqual(4_000)
  }
  await shows(bobPage, 'Ünsere Höhle')

  await annPage.reload()
  // After a reload the writer can't open her own sealed messages, while Bob's page opens them by
  // itself.
  await annPage.locator('[data-e2eedecrypt]').first().click()
  await noticed(annPage, 'Could not open — sealed for a different key (rotated?)')
  await bobPage.reload()
  await shows(bobPage, 'Ünsere Höhle')

  // Someone puts a key of their own in the way.
  await bob.patch('/api/auth/me', { e2eePub: ann.record.e2eePub })
  await expect.poll(() => annPage.evaluate(`S.users['${bob.id}']?.e2eePub`)).toBe(ann.record.e2eePub)
  await say(annPage, 'The treasure is under the oak')
  await annPage.locator('#confirm-title', { hasText: 'bob has new keys' }).waitFor()
  // Escape declines the new key: the text returns to the field and the store still has three
  // messages.
  await annPage.keyboard.press('Escape')
  await expect.poll(() => annPage.locator('#msg-input').inputValue()).toBe('The treasure is under the oak')
  expect(sent()).toHaveLength(3)

  await bob.post(`/api/dms/${dm.id}/settings`, { e2ee: false })
  await annPage.reload()
  await annPage.locator('#msg-input').waitFor()
  // The reload came after sealing was switched off, so the warning shows that Ann's browser
  // remembers the conversation as sealed. Nothing may leave before she confirms.
  await say(annPage, 'Plain as day')
  await annPage.locator('#confirm-title', { hasText: 'No longer sealed' }).waitFor()
  expect(sent()).toHaveLength(3)
  await annPage.locator('#confirm-yes').click()
  await expect.poll(() => sent().at(-1)).toBe('Plain as day')
})
