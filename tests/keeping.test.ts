/** What people keep for later: reminders, snippets, messages for another time, and those they want to find again. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

const GENERAL = 'c_general'

/**
 * The token is stored before the page's scripts run, so the page starts signed in. The wait for
 * exactly one gateway connection makes sure that later events arrive live; a member with a second
 * page open would fail here.
 */
async function visit(world: World, { id, token }: Member) {
  const page = await openPage()
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(`${world.address}/#c=${GENERAL}`)
  await page.locator('#msg-input').waitFor()
  await expect.poll(() => world.gateway.connectionsOf(id).length).toBe(1)
  return page
}

const noticed = (page: Page, text: string) => page.locator('.toast', { hasText: text }).first().waitFor()

async function say(page: Page, text: string) {
  await page.locator('#msg-input').fill(text)
  await page.locator('#msg-input').press('Enter')
}

/**
 * The message is found by a part of its text, which must fit one row, since Playwright refuses to
 * click when several match. The menu item must match exactly, so a longer name that contains it
 * isn't taken.
 */
async function choose(page: Page, message: string, item: string) {
  await page.locator('.message', { hasText: message }).locator('.text').click({ button: 'right' })
  await page.locator('#ctx-menu').getByRole('menuitem', { name: item, exact: true }).click()
}

/**
 * Contents of the general channel in the order of the store. A fresh world may hold messages
 * already, so the tests compare with a list taken beforehand.
 */
const written = (world: World) =>
  world.store.messages.filter(({ channelId }) => channelId === GENERAL).map(({ content }) => content)

test('Commands stay on the device, which reminds and posts at their time, once', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  await ann.put('/api/snippets', { snippets: { brb: 'Be right **back**' } })
  const before = written(world)
  const plain = await visit(world, ann)
  await say(plain, '/remind 1m tea')
  // Without the entitlement the command isn't carried out: it goes to the channel like other
  // words.
  await expect.poll(() => written(world)).toEqual([...before, '/remind 1m tea'])
  await plain.close()

  // Added straight to the record, and the page opened afterwards works with it. The earlier page
  // is closed by then, so it can't act a second time.
  ann.record.entitlements.push('rem_t1')
  const page = await openPage()
  // The clock must be in place before the page loads, so that the page's timers run on it and a
  // minute can pass in moments. That is why visit isn't used here.
  await page.clock.install()
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), ann.token)
  await page.goto(`${world.address}/#c=${GENERAL}`)
  // Seven commands, each answered by a notice. Two of them set something, tea and Dinner!, both
  // due in one minute; the others list something or are turned down.
  const cases = [
    ['/remind 1m tea', 'Reminder set: tea'],
    ['/remind daily 9:00 tea', 'Daily repeats need Reminders Tier 2'],
    ['/unremind 7', 'No reminder #7'],
    ['/schedule 1m Dinner!', 'Scheduled: Dinner!'],
    ['/schedule soon', 'Use: /schedule 10m text'],
    ['/snips', 'Snippets: /snip brb'],
    ['/snip nope', 'No snippet “nope”'],
  ] as const
  for (const [typed, answer] of cases) {
    await say(page, typed)
    await noticed(page, answer)
  }
  // The snippet is stored as brb and asked for as BRB, so its name is found whatever the case.
  // Unlike the commands above, this one posts.
  await say(page, '/snip BRB')
  // The single /remind here comes from the first page. None of the seven commands typed on the
  // second page may show up in this list.
  const now = [...before, '/remind 1m tea', 'Be right **back**']
  await expect.poll(() => written(world)).toEqual(now)

  // Every poll moves the page's clock on by two seconds, so about 30 polls bring the minute to its
  // end. Counting the notices, and not just waiting for one, would show a double reminder.
  const reminded = async () => {
    await page.clock.runFor(2_000)
    return page.locator('.toast', { hasText: 'Reminder: tea' }).count()
  }
  await expect.poll(reminded).toBe(1)
  await expect.poll(() => written(world)).toEqual([...now, 'Dinner!'])
  // Another minute gives both timers the chance to fire again. The list must still hold Dinner!
  // once.
  await page.clock.runFor(60_000)
  expect(written(world)).toEqual([...now, 'Dinner!'])
})

test('A message waits in the world until its time, and can be taken back', async () => {
  const world = await openWorld()
  const page = await visit(world, await world.member('ann'))
  await page.locator('#msg-input').fill('See you at the pier')
  await page.locator('#btn-sched').click()
  const dialog = page.getByRole('dialog')
  // Pressed before a time is chosen, to see the refusal.
  await dialog.getByRole('button', { name: 'Schedule' }).click()
  await noticed(page, 'Pick a future time')
  // ISO text cut to 16 characters, such as 2030-01-02T03:04, is the form a date and time field
  // takes. The digits are UTC but are read as local time; that shifts the moment by 14 hours at
  // most, so with 24 hours added it stays in the future.
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString().slice(0, 16)
  await dialog.getByLabel('Send at').fill(tomorrow)
  await dialog.getByRole('button', { name: 'Schedule' }).click()
  await noticed(page, 'Scheduled — will send while you are offline too')
  // The message lies in the world's store, not on the device, which is what lets it go out while
  // the page is closed.
  expect(world.store.schedCh).toMatchObject([{ channelId: GENERAL, text: 'See you at the pier' }])
  await expect.poll(() => page.locator('#msg-input').inputValue()).toBe('')

  await page.locator('#btn-sched').click()
  // Looked for inside the list entry, so that it is the queued message that gets cancelled.
  await dialog.getByRole('listitem').getByRole('button', { name: 'Cancel' }).click()
  await dialog.getByText('Nothing queued').waitFor()
  expect(world.store.schedCh).toEqual([])
})

test('Messages are found again: pinned for oneself, in a folder, left unread, by a search', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('Bo')]
  // One message with a link and two without, and an author written with a capital: the search
  // further down depends on both.
  for (const content of ['The map: https://map.example/', 'The list', 'Bo is here'])
    await bo.post(`/api/channels/${GENERAL}/messages`, { content })
  const page = await visit(world, ann)
  const inbox = page.locator('#panel')

  await choose(page, 'The map', 'Pin for me')
  await choose(page, 'The list', 'Bookmark')
  await choose(page, 'Bo is here', 'Bookmark')
  await choose(page, 'The list', 'Move to folder…')
  await page.locator('#input-field').fill('Trip')
  await page.keyboard.press('Enter')
  await noticed(page, 'Filed under Trip')
  await page.locator('#btn-inbox').click()
  await page.getByRole('tab', { name: 'Bookmarks' }).click()
  // Both bookmarks must show before the folder is chosen. Otherwise the single hit below could
  // come from a list that never held more.
  await inbox.getByText('Bo is here').waitFor()
  await inbox.getByLabel('Folder').selectOption('Trip')
  await expect.poll(() => inbox.locator('.hit p').allInnerTexts()).toEqual(['The list'])

  await choose(page, 'The list', 'Mark Unread')
  await page.getByRole('tab', { name: 'Unreads' }).click()
  // Opening the entry reads the channel, so the entry has to leave the list.
  await inbox.getByRole('button', { name: '#general 1' }).click()
  await inbox.getByRole('button', { name: '#general 1' }).waitFor({ state: 'detached' })

  // Another channel is opened first, so the search and the jump to the pin have to lead back to
  // general by themselves.
  await page.locator('[data-channel-id="c_welcome"]').click()
  await page.locator('#btn-search').click()
  // Three filters narrow the search together. The name is typed as BO for a member called Bo, so
  // case must not matter, and of Bo's three messages just the map has a link.
  await page.locator('#search-input').fill('from:@BO has:links in:#general')
  await page.keyboard.press('Enter')
  await expect.poll(() => inbox.locator('.hit .text').allInnerTexts()).toEqual(['The map: https://map.example/'])
  await page.locator('#search-pins').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Bo — The map' }).click()
  // The jump marks the row it lands on as found, which tells it from a row that merely happens to
  // be in view.
  await page.locator('.message.found', { hasText: 'The map' }).waitFor()
})

test('Members collect roles from a menu that names its roles by the line', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls' })).body
  const { role } = (await ann.post(`/api/guilds/${guild.id}/roles`, { name: 'Night Owl', perms: [] })).body
  // Bo has to be a member before he can react and be given a role.
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const channel = guild.channels[0].id
  const { message } = (await ann.post(`/api/channels/${channel}/messages`, { content: 'Who stays up?' })).body
  const page = await visit(world, ann)
  await page.getByRole('button', { name: 'Server: Owls' }).click()
  // A locator is looked up at each use, so it can be named before the dialog exists, and it serves
  // for both dialogs.
  const lines = page.getByRole('dialog').getByRole('textbox')
  await choose(page, 'Who stays up?', 'Role menu…')
  // An emoji with a role the server doesn't have: no line is left over, so no menu is made.
  await lines.fill('🦉 Nobody')
  await page.getByRole('button', { name: 'OK' }).click()
  await noticed(page, 'No line names an emoji and a role of this server')
  // Of these four lines one counts: the owl, whose role is found although it is typed in small
  // letters. An emoji without a role, an empty line and an unknown role are passed over, hence the
  // (1) in the notice.
  await lines.fill('🦉 night owl\n🎉\n\n👑 Nobody')
  await page.getByRole('button', { name: 'OK' }).click()
  await noticed(page, 'Role menu live — react to collect (1)')
  // The reaction comes from bo through the API, and the role is then read from the member list as
  // bo gets it, so the world gives it and not ann's page.
  await bo.post(`/api/messages/${message.id}/reactions`, { emoji: '🦉' })
  const { guilds } = (await bo.get('/api/guilds')).body
  const { members } = guilds.find(({ id }: { id: string }) => id === guild.id)
  expect(members.find(({ userId }: { userId: string }) => userId === bo.id).roles).toContain(role.id)
})
