/** The servers that anyone may find: searched, joined, lifted by gifts, and left again. */
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

// Ann owns Owls, which carries the tag. The founder owns Moles, with ann as its second member, and
// is the one whose page is used throughout.
test('A server is found by its tag, rises with a gift, and is gone once its last member left', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const founder = await world.member('founder')
  const ann = await world.member('ann')
  const { guild: owls } = (await ann.post('/api/guilds', { name: 'Owls', template: 'blank' })).body
  await ann.patch(`/api/guilds/${owls.id}`, { tags: ['birding'] })
  const { guild: moles } = (await founder.post('/api/guilds', { name: 'Moles', template: 'blank' })).body
  await ann.post(`/api/guilds/join/${moles.invite}`)

  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), founder.token)
  await page.goto(world.address)
  await page.locator('#btn-discovery').click()
  const results = page.locator('#disc-results .card')
  // A locator is looked up again at each use, so this means whichever card is on top at that
  // moment, also after the list is sorted anew.
  const first = results.first()
  await first.getByText('Brimlake HQ').waitFor()
  await page.locator('#disc-q').fill('bird')
  // 'bird' is part of the tag 'birding' but not of the name Owls. Waiting for a single result
  // makes sure that the gift goes to that card.
  await expect.poll(() => results.count()).toBe(1)
  const donate = async (amount: string) => {
    await first.getByRole('button', { name: 'Donate' }).click()
    await page.locator('#input-field').fill(amount)
    await page.locator('#input-ok').click()
  }
  // A negative gift must change nothing: if it counted, the total below would be 2 and not 7.
  await donate('-5')
  await donate('7')
  await first.getByText('🏆 #1 in birding · 💎7 donated').waitFor()
  await page.locator('#disc-q').fill('')
  // With the search cleared, the gift has lifted Owls to the top, where Brimlake HQ stood before.
  await first.getByText('Owls 👑').waitFor()

  await first.getByRole('button', { name: 'Zero' }).click()
  // Zeroing asks for a reason and then for a confirmation. Afterwards Brimlake HQ is on top again.
  await page.locator('#input-field').fill('Bought by mice')
  await page.locator('#input-ok').click()
  await page.locator('#confirm-yes').click()
  await page.locator('.toast', { hasText: 'Donations zeroed' }).waitFor()
  await first.getByText('Brimlake HQ').waitFor()

  // Ann has to leave first, so that the founder is the last member and leaving deletes the server.
  await ann.delete(`/api/guilds/${moles.id}/members/@me`)
  const own = results.filter({ hasText: 'Moles' })
  await own.getByRole('button', { name: 'Leave' }).click()
  await page.locator('#confirm-yes').click()
  await page.locator('.toast', { hasText: 'Server deleted (you owned it)' }).waitFor()
  await own.waitFor({ state: 'detached' })
})
