/** Going places: friends and conversations, what a reload takes up again, and a rail of one's own. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld, PASSWORD } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

async function enter(world: World, { token }: Member) {
  const page = await openPage()
  // A step that fails says which one it was.
  page.setDefaultTimeout(15_000)
  // The page holds the token from then on, also when another account takes over.
  await page.addInitScript((token) => {
    // The script runs at each load, but the token is written at the first one in this tab. Without
    // the mark, a reload would put the first account's token back over that of an account signed
    // in since. The mark is in sessionStorage, which a reload keeps.
    if (!sessionStorage.getItem('came')) localStorage.setItem('brimlake_token', token)
    sessionStorage.setItem('came', 'yes')
  }, token)
  await page.goto(world.address)
  await page.locator('#you-name').waitFor()
  return page
}

const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()
/**
 * The name is matched as a part of the label, so the names in a test must not contain each other.
 */
const conversation = (page: Page, name: string) => page.getByRole('button', { name: `Open DM: ${name}` })
const choose = (page: Page, item: string) => page.locator('#ctx-menu').getByRole('menuitem', { name: item }).click()
const home = (page: Page) => page.locator('#btn-home').click()

async function write(page: Page, text: string) {
  await page.locator('#msg-input').fill(text)
  await page.keyboard.press('Enter')
}

test('Two people befriend each other, talk, bring in a third, and close what they had', async () => {
  const world = await openWorld()
  // The first account is the founder's, whose word closes a conversation at once.
  await world.member('founder')
  const [ann, bo, cy] = [await world.member('ann'), await world.member('bo'), await world.member('cy')]
  const [anns, bos, cys] = [await enter(world, ann), await enter(world, bo), await enter(world, cy)]
  // Cy stays where the app has opened, so that the count on the home button can be seen later.
  for (const page of [anns, bos]) await home(page)
  // Written with a capital, the name still finds bo, as the toast shows.
  await anns.locator('#friend-add-input').fill('Bo#1234')
  await anns.keyboard.press('Enter')
  await noticed(anns, 'Friend request sent to bo')
  await bos.locator('#friend-list li', { hasText: 'ann' }).getByRole('button', { name: 'Accept' }).click()

  // Accepting the request has given both of them a conversation, so there is nothing to create
  // here.
  await conversation(anns, 'bo').click()
  await write(anns, 'There you are')
  // Bo has not opened the conversation yet, so it counts one unread message. Opening it takes the
  // count away.
  await conversation(bos, 'ann').locator('.count', { hasText: '1' }).waitFor()
  await conversation(bos, 'ann').click()
  await bos.locator('.message', { hasText: 'There you are' }).waitFor()
  await conversation(bos, 'ann').locator('.count').waitFor({ state: 'detached' })

  await bos.getByRole('button', { name: 'New DM' }).click()
  for (const name of ['ann', 'cy']) await bos.locator('#picker-modal').getByRole('button', { name }).click()
  // The button counts the people picked. Two of them and bo make a conversation of three.
  await bos.getByRole('button', { name: 'Done (2)' }).click()
  await bos.locator('#chan-name', { hasText: 'Group DM' }).waitFor()
  // One message tests two notices: ann is named in it and gets a mention, cy gets the plain one.
  // They are awaited together, since toasts pass and the second might be gone while the first is
  // still waited for.
  await write(bos, 'All of us, @ann')
  // For cy it is the first that they hear of this conversation.
  await Promise.all([noticed(anns, 'Mention from bo: All of us'), noticed(cys, 'bo: All of us')])
  await cys.locator('#btn-home .count').waitFor()
  // The home button leads straight into the conversation with the unread message, without a choice
  // from the list.
  await home(cys)
  await cys.locator('.message', { hasText: 'All of us' }).waitFor()
  expect(await cys.locator('#member-list .member').count()).toBe(3)

  // Closing takes both sides. Ann's wish reaches bo as a notice, and the conversation goes once bo
  // closes it too. Neither of them may be the founder, or the first step would already end it.
  await conversation(anns, 'bo').click({ button: 'right' })
  await choose(anns, 'Close DM')
  await anns.locator('#confirm-yes').click()
  await noticed(bos, 'ann wants to close your DM')
  await conversation(bos, 'ann').click({ button: 'right' })
  await choose(bos, 'Close DM')
  await bos.locator('#confirm-yes').click()
  await conversation(bos, 'ann').waitFor({ state: 'detached' })
})

/** Signs in beside the first account, which the page does without a reload. */
async function addAccount(page: Page, name: string) {
  await page.locator('#you').click()
  await page.getByRole('button', { name: 'Add Account' }).click()
  await page.locator('#auth-user').fill(name)
  await page.locator('#auth-pass').fill(PASSWORD)
  await page.locator('#auth-go').click()
  await page.locator('#you-name', { hasText: name }).waitFor()
}

/**
 * Expects the account to be known to this browser already, through addAccount or an entry in
 * bm_accounts.
 */
async function switchTo(page: Page, name: string) {
  await page.locator('#you').click()
  await page.locator('#ym-accounts').getByRole('button', { name, exact: true }).click()
  await page.locator('#you-name', { hasText: name }).waitFor()
}

test('A reload takes up the last place, and another account or world finds nothing of the one before', async () => {
  // Two worlds with stores of their own, so an id or token of one means nothing in the other.
  const [world, other] = [await openWorld(), await openWorld()]
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const abroad = await other.member('abroad')
  await ann.post('/api/guilds', { name: 'Owls', template: 'study' })
  await bo.post('/api/guilds', { name: 'Foxes', template: 'friends' })
  await abroad.post('/api/guilds', { name: 'Cranes', template: 'friends' })
  const page = await enter(world, ann)
  const guild = (name: string) => page.getByRole('button', { name: `Server: ${name}` })
  // Both have to fit, since a channel name such as welcome or general may occur in more than one
  // guild.
  const isOpen = (place: string, name: string) =>
    Promise.all([
      page.locator('#chan-name', { hasText: place }).waitFor(),
      page.locator('#guild-name', { hasText: name }).waitFor(),
    ])
  await guild('Owls').click()
  await page.locator('#channel-list').getByRole('button', { name: 'resources' }).click()
  // The channel was chosen by hand and is not where the app opens by itself, so finding it again
  // shows that the place was kept.
  await page.reload()
  await isOpen('resources', 'Owls')

  // A draft and a filter are left behind on purpose, to see whether they turn up in the next
  // account.
  await page.locator('#msg-input').fill('Half a word')
  await page.locator('#member-list input').fill('ann')
  await addAccount(page, 'bo')
  // Bo has been nowhere yet in this browser and so lands in the channel that greets newcomers, not
  // in ann's last place.
  await isOpen('welcome', 'Brimlake HQ')
  await guild('Foxes').click()
  await isOpen('general', 'Foxes')
  // The text of the page must hold no trace of ann. It doesn't include what stands in input
  // fields, so the composer is checked by itself on the next line.
  expect(await page.locator('#app').innerText()).not.toMatch(/Owls|resources|Half/)
  expect(await page.locator('#msg-input').inputValue()).toBe('')

  // And a third one, which lives in another world.
  await page.evaluate(
    ([id, token, server]) => {
      // The accounts are kept under their user ids, each with the address of its world. The new
      // one is added to those there, so that ann and bo remain. The app learns of it at the reload
      // below.
      const accounts = JSON.parse(localStorage.getItem('bm_accounts') ?? '{}')
      localStorage.setItem('bm_accounts', JSON.stringify({ ...accounts, [id]: { token, server, username: 'abroad' } }))
    },
    [abroad.id, abroad.token, other.address] as const,
  )
  await page.reload()
  await isOpen('general', 'Foxes')
  // The place is kept for each account. Abroad has none yet and gets the welcome channel, while
  // ann and bo come back to where they were, across two worlds.
  for (const [name, place, where] of [
    ['abroad', 'welcome', 'Brimlake HQ'],
    ['ann', 'resources', 'Owls'],
    ['bo', 'general', 'Foxes'],
  ] as const) {
    await switchTo(page, name)
    await isOpen(place, where)
    // Each of them is in the common guild and in one of their own. A third would be left over from
    // the account before.
    expect(await page.locator('#guild-list [data-guild-id]').count()).toBe(2)
  }
})

test('The rail is arranged by dragging, by menu and by key, and stays so over a reload and a stay in another account', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  await world.member('bo')
  for (const name of ['Apple', 'Berry', 'Cherry', 'Date', 'Elder']) await ann.post('/api/guilds', { name })
  const page = await enter(world, ann)
  const guild = (name: string) => page.getByRole('button', { name: `Server: ${name}` })
  /** Names from top to bottom; those in a folder stand in its brackets. */
  const rail = () =>
    page.locator('#guild-list').evaluate((list) => {
      const named = (element: Element) => element.getAttribute('aria-label')?.replace('Server: ', '') ?? ''
      // Takes the direct children alone, since the guilds within a folder are read through that
      // folder and would otherwise be listed twice.
      const shown = [...list.querySelectorAll(':scope > .guild, :scope > .folder')].map((element) => {
        // In a folder the first button is the folder's own and the rest are its guilds. A guild is
        // itself the button and has none inside, so folder is undefined and its own name is taken.
        // A folder of two reads "AB(Berry,Apple)".
        const [folder, ...inside] = element.querySelectorAll('button')
        return folder ? `${folder.textContent?.trim()}(${inside.map(named)})` : named(element)
      })
      return shown.join(' ')
    })
  await expect.poll(rail).toBe('Brimlake HQ Apple Berry Cherry Date Elder')

  // A drag that aims between two guilds can't wait by itself for what still covers them.
  await page.locator('#splash').waitFor({ state: 'hidden' })
  // Three pixels above Apple's upper edge is the gap before it, so Elder is put there and not into
  // a folder with Apple. Force skips the check that the target itself would receive the pointer,
  // which can't hold in a gap.
  await guild('Elder').dragTo(guild('Apple'), { targetPosition: { x: 20, y: -3 }, force: true })
  await expect.poll(rail).toBe('Brimlake HQ Elder Apple Berry Cherry Date')
  // Dropped onto the middle of another guild, the two become a folder. The guild that was there
  // comes first, and the folder stands before the loose guilds, ahead of Elder.
  await guild('Apple').dragTo(guild('Berry'))
  await expect.poll(rail).toBe('Brimlake HQ AB(Berry,Apple) Elder Cherry Date')
  // Dropped on a guild within a folder, Cherry joins that folder at its end. The folder's name
  // stays as it was.
  await guild('Cherry').dragTo(guild('Apple'))
  await expect.poll(rail).toBe('Brimlake HQ AB(Berry,Apple,Cherry) Elder Date')
  // A guild dropped on its own lower right part leaves its folder. Berry comes out between Elder
  // and Date, the place it had in the order before there was a folder.
  await guild('Berry').dragTo(guild('Berry'), { targetPosition: { x: 30, y: 30 } })
  await expect.poll(rail).toBe('Brimlake HQ AB(Apple,Cherry) Elder Berry Date')
  await guild('Elder').press('Alt+ArrowDown')
  await expect.poll(rail).toBe('Brimlake HQ AB(Apple,Cherry) Berry Elder Date')
  // This goes to whatever has the focus, so it also shows that Elder kept the focus when it was
  // moved.
  await page.keyboard.press('Alt+ArrowUp')
  await expect.poll(rail).toBe('Brimlake HQ AB(Apple,Cherry) Elder Berry Date')
  await guild('Date').click({ button: 'right' })
  await choose(page, 'Favorite (pin to top)')
  await guild('Berry').click({ button: 'right' })
  await choose(page, 'Hide server')
  // The favorite stands before everything, even the common guild, and the hidden one is gone from
  // the rail.
  await expect.poll(rail).toBe('Date Brimlake HQ AB(Apple,Cherry) Elder')

  await guild('Elder').click({ button: 'right' })
  await choose(page, 'Change color…')
  // A value that is no hex color is refused with a notice, and the field stays open for the second
  // try.
  await page.locator('#color-hex').fill('red')
  await page.keyboard.press('Enter')
  await noticed(page, 'Not a hex color')
  await page.locator('#color-hex').fill('#abcdef')
  await page.keyboard.press('Enter')

  await page.reload()
  await expect.poll(rail).toBe('Date Brimlake HQ AB(Apple,Cherry) Elder')
  expect(await guild('Elder').getAttribute('style')).toContain('#abcdef')
  // A guild that is left goes from the arrangement; a stay in an account without any of them changes nothing.
  const { guilds } = (await ann.get('/api/guilds')).body
  const cherry = guilds.find(({ name }: { name: string }) => name === 'Cherry')
  // Leaving goes past the page, which has to hear of it from the server. The folder stays, even
  // with one guild in it.
  await ann.delete(`/api/guilds/${cherry.id}/members/@me`)
  await expect.poll(rail).toBe('Date Brimlake HQ AB(Apple) Elder')
  // Bo has none of ann's guilds. If the app tidied away unknown guilds under the wrong account,
  // ann's order would be lost, and the last line would show it.
  await addAccount(page, 'bo')
  await expect.poll(rail).toBe('Brimlake HQ')
  await switchTo(page, 'ann')
  await expect.poll(rail).toBe('Date Brimlake HQ AB(Apple) Elder')
})

test('Links open the app where they point, and what another app shares waits in the composer', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'study' })).body
  const resources = guild.channels.find(({ name }: { name: string }) => name === 'resources')
  const { message } = (await ann.post(`/api/channels/${resources.id}/messages`, { content: 'The map' })).body
  const page = await enter(world, ann)
  // From here on the test can move the page's time forward, which spares it the wait for a late
  // notice at the end.
  await page.clock.install()
  const launch = async (address: string) => {
    // The same page with another fragment would not be loaded again.
    await page.goto(`${world.address}/icon.svg`)
    await page.goto(`${world.address}/${address}`)
    await page.locator('#you-name').waitFor()
  }
  // The fragment names a channel and a message in it. The app opens the channel and marks the
  // message as found.
  await launch(`#c=${resources.id}&m=${message.id}`)
  await page.locator('.message.found', { hasText: 'The map' }).waitFor()
  await page.locator('#chan-name', { hasText: 'resources' }).waitFor()

  await launch('?shortcut=dms')
  // The shortcut leads to the conversations, and as ann has none, a notice says so.
  await noticed(page, 'No DMs yet — start one from a profile')
  await launch('?title=Owls&url=https://owls.example/')
  // Title and address are joined by a space and wait in the composer without being sent.
  await expect.poll(() => page.locator('#msg-input').inputValue()).toBe('Owls https://owls.example/')
  // The query is gone from the address, so a reload doesn't bring the shared text a second time.
  expect(page.url()).toBe(`${world.address}/`)

  // Here the page is not loaded anew, as just the fragment differs. The running app has to notice
  // the change, and it says at once that there is no such channel.
  await page.goto(`${world.address}/#c=c_gone`)
  await noticed(page, 'Channel link not found')
  // Now the app starts with the bad link. It opens the last place, keeps the link in the address
  // for a while, and gives the notice when that time is over. The toast of the step before is gone
  // with its page, so it can't be taken for this one.
  await launch('#c=c_gone')
  await page.locator('#chan-name', { hasText: 'resources' }).waitFor()
  expect(page.url()).toContain('c_gone')
  await page.clock.fastForward(2_500)
  await noticed(page, 'Channel link not found')
})

test('Back closes what lies over the conversation, then returns to the place before', async () => {
  const world = await openWorld()
  const page = await enter(world, await world.member('ann'))
  // A locator is looked up anew at each use, so this is whichever channel is open at that moment.
  const open = page.locator('#channel-list [aria-current=true]')
  // Waits until the channel is marked as open, so that each choice has taken effect before the
  // next step adds to the history.
  const go = async (name: string) => {
    await page.locator('#channel-list').getByRole('button', { name, exact: true }).click()
    await page.locator('#channel-list [aria-current=true]', { hasText: name }).waitFor()
  }
  await go('general')
  await go('welcome')
  await page.locator('#btn-pins').click()
  // The first step back closes the pins and leaves the channel as it is. The second then leads
  // from welcome to general. If opening the panel added no step of its own, the first would
  // already leave the channel.
  await page.evaluate(() => history.back())
  await page.locator('#panel > *').first().waitFor({ state: 'detached' })
  expect(await open.innerText()).toContain('welcome')
  await page.evaluate(() => history.back())
  await open.filter({ hasText: 'general' }).waitFor()
})
