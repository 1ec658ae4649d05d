/** A server's settings in a browser: what its host and its managers change there, and what the world keeps of it. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/** A server with its host and somebody who manages it, the world's founder being neither. */
async function openOwls() {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  // The founder joins first and is then left out of the names, so that neither Ann nor Mo holds
  // that place in the world.
  const [, ann, mo] = [await world.member('founder'), await world.member('ann'), await world.member('mo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'gaming' })).body
  await mo.post(`/api/guilds/join/${guild.invite}`)
  const path = `/api/guilds/${guild.id}`
  // Mo gets these two permissions through the role and nothing else, which is what the tests of a
  // manager's limits rest on.
  const perms = ['MANAGE_GUILD', 'MANAGE_CHANNELS']
  const { role } = (await ann.post(`${path}/roles`, { name: 'Keepers', perms })).body
  await ann.post(`${path}/members/${mo.id}/roles`, { roles: [role.id] })
  // The server is looked up anew on each call, so a test sees the state after its latest step. If
  // it has disappeared, the test fails here rather than at a later undefined.
  const now = () => world.store.guilds.find(({ id }) => id === guild.id) ?? expect.fail('the server is gone')
  return { world, ann, mo, path, role, now }
}

/**
 * The member must already belong to the server. Its button is found by part of its name, so this
 * still works once "Owls" has become "Owls by night". The clipboard permissions are for the tests
 * that copy an address or a code and read it back.
 */
async function openSettings(address: string, { token }: Member) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(address)
  await page.getByRole('button', { name: 'Server: Owls' }).click()
  await page.locator('#btn-guild-settings').click()
  await page.locator('#ss-name').waitFor()
  return page
}

/**
 * The exact match keeps a section's name from also finding a longer one that contains it.
 */
const turnTo = (page: Page, section: string) =>
  page.locator('#server-settings nav').getByRole('tab', { name: section, exact: true }).click()
const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()
/**
 * This answers one question of the page. Actions that ask twice need two calls, in the order of
 * the questions.
 */
const answer = async (page: Page, words: string) => {
  await page.locator('#input-field').fill(words)
  await page.locator('#input-ok').click()
}

test('The host sets everything; who only manages the server leaves money, look and privacy alone', async () => {
  const { world, ann, mo, now } = await openOwls()
  const page = await openSettings(world.address, ann)
  await page.locator('#ss-hosting-status', { hasText: 'trial' }).waitFor()
  await page.locator('#ss-name').fill('Owls by night')
  await page.locator('#ss-notes').fill('Be nice to mo')
  await page.locator('#ss-cohost').fill('mo')
  await page.locator('#ss-hostsplit').selectOption('half')
  await page.locator('#ss-afk-chan').selectOption({ label: 'Lobby' })
  // The minutes are emptied on purpose: the store is expected to hold 10 afterwards, not zero or
  // nothing.
  await page.locator('#ss-afk-min').fill('')
  await page.locator('#ss-raidlock').check()
  await page.locator('#ss-c-rules').check()
  await page.locator('#ss-save').click()
  await noticed(page, 'Server saved')
  // The private notes take a way of their own, a PUT that is awaited only after the server itself
  // has been saved. The watch is set up before the checks below and its result is read after them.
  const pushed = page.waitForRequest((own) => own.url().endsWith('/api/pnotes') && own.method() === 'PUT')
  // The co-host was typed as a name and is kept as an id, and the ticked raid lock is kept as
  // level 2.
  expect(now()).toMatchObject({ name: 'Owls by night', cohostId: mo.id, hostingSplit: 'half', raidLevel: 2 })
  // Only the rules were ticked, so the takeout answer stays an empty string. The archive time was
  // not touched and has to come through the save as 72.
  expect(now()).toMatchObject({ afk: { minutes: 10 }, compliance: { rules: 'yes', takeout: '' }, threadArchiveH: 72 })
  expect(Object.values((await pushed).postDataJSON().notes)).toEqual(['Be nice to mo'])

  const mos = await openSettings(world.address, mo)
  // Ann's notes are her own: Mo opens the same settings and finds the field empty.
  expect(await mos.locator('#ss-notes').inputValue()).toBe('')
  expect(await mos.locator('#ss-private').isDisabled()).toBe(true)
  // The watch starts before the click, or the request could be gone before anyone looks for it.
  const sent = mos.waitForRequest((own) => own.method() === 'PATCH')
  await mos.locator('#ss-desc').fill('Awake')
  await mos.locator('#ss-save').click()
  // The names of the fields are checked, not their values. What a manager may not change has to be
  // absent from the request, not sent along with its old value.
  const fields = Object.keys((await sent).postDataJSON())
  expect(fields).toContain('description')
  for (const own of ['private', 'themePack', 'hostingAuto', 'hostingSplit', 'cohost']) expect(fields).not.toContain(own)
  await noticed(mos, 'Server saved')

  // An emptied field takes the co-host away, and what the other one wrote meanwhile stays.
  await page.locator('#ss-cohost').fill('')
  // One refused field doesn't hold up the others: the banner is turned down, while the co-host is
  // removed by the same save. Ann's page was opened before Mo wrote "Awake", so sending her older
  // description would have undone his.
  await page.locator('#ss-bannervideo').fill('https://example.org/owl.gif')
  await page.locator('#ss-save').click()
  await noticed(page, 'The banner stays as it was')
  expect(now()).toMatchObject({ cohostId: null, description: 'Awake' })
})

test('Roles, channels, webhooks and events are arranged, and the log tells of it', async () => {
  const { world, ann, role, now } = await openOwls()
  const page = await openSettings(world.address, ann)
  await turnTo(page, 'Roles')
  // The locator is resolved again at each use, so it still finds the role after the list has been
  // drawn anew.
  const keepers = page.locator('#ss-roles li', { hasText: 'Keepers' })
  await keepers.getByRole('button', { name: 'group' }).click()
  await answer(page, 'Crew')
  await page.locator('#ss-roles li.hint', { hasText: 'Crew' }).waitFor()
  await keepers.getByRole('button', { name: 'shop' }).click()
  // A price that is no number becomes 0, and the role is put in the shop all the same.
  await answer(page, 'abc')
  await noticed(page, 'Role shop updated')
  expect(now().roleShop).toEqual([{ roleId: role.id, price: 0 }])
  await page.locator('#ss-tenure-role').selectOption('Keepers')
  await page.locator('#ss-tenure-add').click()
  // No number of days was entered, so 30 is what the form brings along.
  await page.locator('#ss-tenures', { hasText: '30d → Keepers' }).waitFor()

  await turnTo(page, 'Welcome')
  // Each line is a question and an answer divided by a bar. The answer is trimmed and put in small
  // letters, so " OWLS " becomes "owls", and the line without a bar is dropped. The field shows
  // the result only after saving, hence the polling.
  await page.locator('#ss-quiz').fill('Who hoots? | OWLS \nno bar')
  await page.locator('#ss-welcome-save').click()
  await noticed(page, 'Welcome + screening saved')
  await expect.poll(() => page.locator('#ss-quiz').inputValue()).toBe('Who hoots? | owls')

  await turnTo(page, 'Channels')
  await page.locator('#ss-ch-name').fill('nest')
  await page.keyboard.press('Enter')
  const nest = page.locator('#ss-channels li', { hasText: 'nest' })
  await nest.getByRole('button', { name: 'Delete' }).click()
  await page.locator('#confirm-yes').click()
  // Waiting for the row to go shows that the deletion has come back to the page, not merely that
  // it was asked for.
  await nest.waitFor({ state: 'detached' })

  await turnTo(page, 'Webhooks')
  await page.locator('#ss-hook-add').click()
  await page.locator('#ss-hooks').getByRole('button', { name: 'Copy URL' }).click()
  const [hook] = now().webhooks
  // The token must not stand anywhere in the markup of the settings; it leaves by the clipboard
  // alone. The pattern below is tied to the end, so the copied address has to finish with exactly
  // this token.
  expect(await page.locator('#server-settings').innerHTML()).not.toContain(hook?.token)
  const copied = () => page.evaluate(() => navigator.clipboard.readText())
  await expect.poll(copied).toMatch(new RegExp(`/api/webhooks/${hook?.id}/${hook?.token}$`))

  await turnTo(page, 'Events')
  await page.locator('#ss-ev-name').fill('Owl count')
  await page.locator('#ss-ev-repeat').selectOption('weekly')
  await page.locator('#ss-ev-add').click()
  await page.locator('#ss-events').getByRole('button', { name: 'Skip next' }).click()
  await noticed(page, 'Skipped 2')

  await turnTo(page, 'Audit log')
  // An entry names the action, who did it and what it was done to, and the search below has to
  // leave none of them.
  await page.locator('#ss-audit li', { hasText: 'EVENT_CREATE by ann: Owl count' }).waitFor()
  await page.locator('#ss-audit-q').fill('nothing like it')
  await page.getByText('No matches.').waitFor()
  // What is typed in one section is still there after a look at another.
  await turnTo(page, 'Channels')
  // The name was typed to add the channel that has since been deleted, so adding one doesn't empty
  // the field either.
  expect(await page.locator('#ss-ch-name').inputValue()).toBe('nest')
})

test('The treasury takes, gives and pays for quests', async () => {
  const { world, ann, mo, now } = await openOwls()
  const page = await openSettings(world.address, ann)
  await turnTo(page, 'Treasury')
  await page.locator('#ss-treasury-amt').fill('20')
  await page.locator('#ss-treasury-in').click()
  await page.locator('#confirm-yes').click()
  await page.locator('#ss-treasury-bal', { hasText: '💎20' }).waitFor()
  await page.locator('#ss-treasury-amt').fill('5')
  await page.locator('#ss-treasury-out').click()
  // The receiver is found whatever the case of the letters, so "MO#1" means mo. The second answer
  // is the reason.
  await answer(page, 'MO#1')
  await answer(page, 'best hoot')
  // The balance is taken after both answers but before the confirmation, as the diamonds move only
  // then.
  const before = world.store.users.find(({ id }) => id === mo.id)?.diamonds ?? 0
  await page.locator('#confirm-yes').click()
  await page.locator('#ss-treasury-bal', { hasText: '💎15' }).waitFor()
  expect(world.store.users.find(({ id }) => id === mo.id)?.diamonds).toBe(before + 5)
  // The amount is still the 5 typed for the payout. The balance thus goes 20 − 5 = 15, and after
  // this transfer 15 − 5 = 10.
  await page.locator('#ss-treasury-xfer').click()
  await answer(page, '9')
  await page.locator('#confirm-text', { hasText: '💎5 from Owls treasury to Brimlake HQ' }).waitFor()
  await page.locator('#confirm-yes').click()
  await page.locator('#ss-treasury-bal', { hasText: '💎10' }).waitFor()
  await page.locator('#ss-gq-name').fill('Hoot a lot')
  await page.locator('#ss-gq-add').click()
  // Only a name was given, so the goal of 50 and the reward of 50 come from the form.
  await page.locator('#ss-gquests', { hasText: 'chat 50 → 💎50' }).waitFor()
  expect(now().auditLog.map(({ action }) => action)).toContain('TREASURY_OUT')
})

test('Bots, their words and commands are made, shared by a code, and kept to a channel', async () => {
  const { world, ann, now } = await openOwls()
  const page = await openSettings(world.address, ann)
  await turnTo(page, 'Bots')
  await page.locator('#ss-cb-name').fill('Hooter')
  // Bars divide the pairs, and either an arrow or a ">" divides a word from its reply. The last
  // piece has neither and is dropped, which is why the bot counts 2 triggers and not 3.
  await page.locator('#ss-cb-pairs').fill('hoot→Hoo! | mice > Where? | nothing')
  await page.locator('#ss-cb-add').click()
  const hooter = page.locator('#ss-cbots li', { hasText: 'Hooter 2 triggers' })
  await hooter.getByRole('button', { name: 'This channel' }).click()
  await hooter.getByText('📍1ch').waitFor()
  await hooter.getByRole('button', { name: 'Share' }).click()
  await noticed(page, 'Share code copied: BMB-')
  const code = await page.evaluate(() => navigator.clipboard.readText())
  // The code is entered in small letters to show that its case doesn't matter.
  await page.locator('#ss-code-in').fill(code.toLowerCase())
  await page.locator('#ss-code-go').click()
  await page.locator('#confirm-yes').click()
  await noticed(page, 'Installed Hooter!')

  await page.locator('#ss-cb-gen').click()
  await answer(page, 'greets newcomers')
  // A bot made from a description is shown for approval first, and is listed only after a yes.
  await page.locator('#confirm-text', { hasText: 'Create this bot in Owls?' }).waitFor()
  await page.locator('#confirm-yes').click()
  await page.locator('#ss-cbots li', { hasText: 'GreeterBot' }).waitFor()

  await page.locator('#ss-cc-trig').fill('!Perch')
  await page.locator('#ss-cc-resp').fill('{username} sits down')
  await page.locator('#ss-cc-add').click()
  await noticed(page, '!Perch is live')
  // The notice repeats the command as it was typed, but the list keeps it in small letters.
  await page.locator('#ss-ccmds li', { hasText: '!perch → {username} sits down' }).waitFor()

  await page.locator('#ss-dir-open').click()
  const bot = (name: string) => page.locator('#bots-list .card', { hasText: name })
  // Ann can't pay the price, so the purchase ends in a notice that names what is needed.
  await bot('TriviaBot').getByRole('button', { name: 'Buy' }).click()
  await noticed(page, 'Need 600💎 for TriviaBot')
  await bot('WelcomeBot').getByRole('combobox').selectOption('Owls')
  await bot('WelcomeBot').getByRole('button', { name: 'Add' }).click()
  await noticed(page, 'WelcomeBot added!')
  // The count comes from the share code used above.
  await bot('Hooter').getByText('1 installs').waitFor()
  // The directory has to be closed before the list of installed bots behind it can be used.
  await page.locator('#bots-modal').getByRole('button', { name: 'Close' }).click()
  const installed = page.locator('#ss-bots li', { hasText: 'WelcomeBot' })
  await installed.getByRole('button', { name: 'Scopes: all' }).click()
  // Neither the "#" nor the case matters in a channel's name, and a name that no channel has is
  // left out: two entries, one channel.
  await answer(page, '#GENERAL, nowhere')
  await noticed(page, 'Scoped to 1 channel')
  await installed.getByRole('button', { name: 'Disable' }).click()
  // The button changes its name once the bot is off, so waiting for it comes before reading the
  // store.
  await installed.getByRole('button', { name: 'Enable' }).waitFor()
  expect(now().bots.find(({ kind }) => kind === 'welcome')).toMatchObject({ enabled: false })
})

test('The server speaks by itself, and has sounds of its own', async () => {
  const { world, ann, now } = await openOwls()
  const page = await openSettings(world.address, ann)
  await turnTo(page, 'Automations')
  // A feed needs a full http or https address; a bare word is refused and the field can be filled
  // again.
  await page.locator('#ss-feed-url').fill('owls')
  await page.locator('#ss-feed-add').click()
  await noticed(page, 'http(s) feed URL required')
  await page.locator('#ss-feed-url').fill('https://example.org/owls.xml')
  await page.locator('#ss-feed-add').click()
  await page.locator('#ss-feeds li', { hasText: 'example.org/owls.xml' }).getByRole('button').click()
  await page.locator('#confirm-yes').click()
  await page.locator('#ss-feeds', { hasText: 'No feeds' }).waitFor()
  await page.locator('#ss-drip-text').fill('Do you like it here?')
  await page.locator('#ss-drip-h').fill('24')
  await page.locator('#ss-drip-add').click()
  await page.locator('#ss-drips li', { hasText: '+24h: Do you like it here?' }).waitFor()
  await page.locator('#ss-qotd-chan').selectOption('#general')
  // No hour was chosen, and the question of the day is then kept for 9.
  await page.locator('#ss-qotd-save').click()
  await noticed(page, 'QOTD saved')
  expect(now()).toMatchObject({ qotd: { hour: 9 } })
  await page.locator('#ss-cron-text').fill('Hoo')
  await page.locator('#ss-cron-add').click()
  // With nothing but a text, the message repeats every 24 hours in #welcome.
  await page.locator('#ss-crons li', { hasText: 'every 24h → #welcome' }).waitFor()

  await turnTo(page, 'Sounds')
  // The file holds nothing but zeros, since only its size matters here.
  const add = async (size: number) => {
    const file = { name: 'hoot.wav', mimeType: 'audio/wav', buffer: Buffer.alloc(size) }
    await page.locator('#ss-snd-file').setInputFiles(file)
    await page.locator('#ss-snd-add').click()
  }
  await page.locator('#ss-snd-name').fill('Hoot')
  // One byte more than 1,024 × 1,024 is refused, and exactly that many are accepted. The name is
  // filled in once and survives the refusal, as the second attempt relies on it.
  await add(1_048_577)
  await noticed(page, 'Keep sounds under 1 MB')
  await add(1_048_576)
  await page.locator('#ss-sounds li', { hasText: 'Hoot' }).waitFor()
  // The first sound brings its pack into being, named after the server, and gets a glyph nobody
  // picked.
  expect(now().soundpacks?.[0]).toMatchObject({ name: 'Owls pack', sounds: [{ name: 'Hoot', glyph: '🔊' }] })
})
