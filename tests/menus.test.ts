/** The menus of people, channels and servers: what they change is seen by others. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { caller, type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * Guests come into being one after another, and Ann creates the guild that Bo then joins by its
 * invite. The founder stays outside it. `guild` is the reply as it was at creation, while `owls()`
 * looks the guild up in the store at each call, so use `owls()` to check what a menu has changed.
 */
async function openOwls() {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const [founder, ann, bo] = [await world.member('founder'), await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'friends' })).body
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const general = guild.channels.find(({ name }: { name: string }) => name === 'general').id
  const owls = () => world.store.guilds.find(({ id }) => id === guild.id)
  return { world, founder, ann, bo, guild, general, owls }
}

async function enter(address: string, member: Member) {
  const page = await openPage()
  // Must be registered before `goto`, because it runs ahead of the page's own scripts. The token
  // is handed over as an argument since the function runs in the browser and can't see `member`.
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), member.token)
  await page.goto(address)
  await page.getByRole('button', { name: 'Server: Owls' }).click()
  await page.locator('#guild-name', { hasText: 'Owls' }).waitFor()
  return page
}

/**
 * A plain name matches any menu item that contains it, whatever the case. That lets a test give
 * just the start of a label.
 */
const item = (page: Page, name: string) => page.locator('#ctx-menu').getByRole('menuitem', { name })
const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()
/**
 * Successive prompts are answered through the same two ids, so the order of the calls decides
 * which question gets which text.
 */
const answer = async (page: Page, text: string) => {
  await page.locator('#input-field').fill(text)
  await page.locator('#input-ok').click()
}

test('A channel’s menu starts a giveaway, makes a bridge, follows announcements, and hides what needs rights', async () => {
  const { world, ann, bo, general, owls } = await openOwls()
  const page = await enter(world.address, ann)
  const open = async (own: Page, id: string, name: string) => {
    await own.locator(`#channel-list [data-channel-id="${id}"]`).click({ button: 'right' })
    await item(own, name).click()
  }
  await open(page, general, 'Start giveaway')
  // The third answer names a role that Owls doesn't have. The toast says so, and the giveaway is
  // posted all the same.
  for (const text of ['A telescope', '30', 'astronomers']) await answer(page, text)
  await noticed(page, 'No such role')
  await page.locator('.message', { hasText: 'A telescope' }).waitFor()

  await open(page, general, 'Bridges')
  await page.locator('#br-name').fill('Builds')
  await page.locator('#br-add').click()
  await noticed(page, 'Bridge created')
  // Without a bridge the token ends up undefined, and the next expectation fails instead of a
  // property access.
  const { token } = owls()?.channels.find(({ id }) => id === general)?.bridges?.[0] ?? {}
  expect(token).toMatch(/^\w{40}$/)
  // The markup is searched, not the visible text, so a token hidden in an attribute would be found
  // too.
  expect(await page.locator('#bridges-modal').innerHTML()).not.toContain(token)
  await page.keyboard.press('Escape')

  const news = owls()?.channels.find(({ id, type }) => id !== general && type === 'text')?.id ?? ''
  // The menu offers to follow a channel that makes announcements, so this is switched on before
  // the menu is opened.
  await ann.patch(`/api/guilds/${owls()?.id}/channels/${news}`, { announce: true })
  await open(page, news, 'Follow into my channel')
  await page.locator('#place-modal').getByRole('button', { name: '#general' }).last().click()
  await noticed(page, '(1 follower)')
  await open(page, news, 'Unfollow… (1)')
  await page.locator('#choice-list button').click()
  await page.locator('#confirm-yes').click()
  await noticed(page, '(0 followers left)')

  const bos = await enter(world.address, bo)
  await bos.locator(`#channel-list [data-channel-id="${general}"]`).click({ button: 'right' })
  // `count()` doesn't wait. Without a look at an item Bo does have, the zeros below would also
  // hold for a menu that isn't drawn yet.
  await item(bos, 'Copy Link').waitFor()
  for (const hidden of ['Start giveaway', 'Bridges', 'Edit Channel', 'Clear ALL', 'Delete'])
    expect(await item(bos, hidden).count()).toBe(0)
  await bos.keyboard.press('Escape')

  await bos.getByRole('button', { name: 'Channel directory' }).click()
  await bos.locator('#dir-q').fill('GENER')
  const found = bos.locator('#dir-list > .row')
  await expect.poll(() => found.count()).toBe(1)
  await found.click()
  await bos.locator('#chan-name', { hasText: 'general' }).waitFor()
})

test('A person’s menu gives a nickname and diamonds; a server’s menu locks it down and sets its sound', async () => {
  const { world, ann, bo, owls } = await openOwls()
  const page = await enter(world.address, ann)
  await world.listen(bo)
  // `exact` matters: 'Open profile: bo' would otherwise match a 'bob' as well. The label follows
  // the nickname, so after the change Bo is found as 'Bubo'.
  const person = (name: string) =>
    page.locator('#member-list').getByRole('button', { name: `Open profile: ${name}`, exact: true })
  await person('bo').click({ button: 'right' })
  await item(page, 'Set nickname').click()
  await answer(page, 'Bubo')
  await person('Bubo').click({ button: 'right' })
  await item(page, 'Gift Diamonds').click()
  // The negative amount passes both prompts and the confirmation, and is turned down only after
  // them.
  await answer(page, '-5')
  await answer(page, '')
  await page.locator('#confirm-yes').click()
  await noticed(page, 'gift a positive amount')
  await person('Bubo').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Mention', exact: true }).click()
  // A mention writes the account's name, not the nickname Bubo that the list shows.
  expect(await page.locator('#msg-input').inputValue()).toBe('@bo ')

  const choose = async (name: string) => {
    await page.locator('#guild-banner').click()
    await item(page, name).click()
  }
  await choose('RAID PANIC')
  await page.locator('#confirm-yes').click()
  await noticed(page, 'LOCKDOWN at level 3')
  expect(owls()).toMatchObject({ raidLock: true, raidLevel: 3 })
  await choose('Stand down')
  await noticed(page, 'Lockdown lifted')
  // The label carries the present choice, so opening the menu again shows whether 'default' became
  // 'chime'.
  await choose('Notification sound… (now: default)')
  await page.locator('#choice-list').getByRole('button', { name: 'Chime' }).click()
  await page.locator('#guild-banner').click()
  await item(page, 'Notification sound… (now: chime)').waitFor()
})

test('The founder sells a server’s hosting to one of its members', async () => {
  const { world, founder, bo, guild, owls } = await openOwls()
  // `enter` clicks the button of Owls, which the founder gets by joining.
  await caller(world.address, founder.token).post(`/api/guilds/join/${guild.invite}`)
  // The balance is set straight in Bo's record, before the sale that names him as the buyer.
  bo.record.diamonds = 100_000
  const page = await enter(world.address, founder)
  await page.locator('#guild-banner').click()
  await item(page, 'Sell back hosting').click()
  await answer(page, 'bo')
  await page.locator('#confirm-yes').click()
  await noticed(page, 'new host bo')
  expect(owls()?.ownerId).toBe(bo.id)
})
