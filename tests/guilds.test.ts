/** A guild among people, each in a browser of their own: made, joined, arranged, and left. */
import { execFileSync } from 'node:child_process'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * The token is written at every load, so a reload stays signed in. The address can be an invite
 * link instead of the front page.
 */
async function enter(world: World, { token }: Member, address = world.address) {
  const page = await openPage()
  // A step that fails says which one it was.
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(address)
  await page.locator('#you-name').waitFor()
  return page
}

/**
 * The exact name keeps a channel apart from others whose names contain it.
 */
const channel = (page: Page, name: string) => page.locator('#channel-list').getByRole('button', { name, exact: true })
const open = (page: Page) => page.locator('#chan-name').innerText()
/**
 * Works only while a context menu is open, so a right click has to come first.
 */
const choose = async (page: Page, item: string) =>
  page.locator('#ctx-menu').getByRole('menuitem', { name: item }).click()

test('A guild from a template fills with people and channels, and everyone sees it happen', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const anns = await enter(world, ann)
  await anns.locator('#btn-add-guild').click()
  await anns.getByRole('button', { name: 'Study Group' }).click()
  await anns.locator('#new-guild-name').fill('Owls')
  await anns.getByRole('button', { name: 'Create Server →' }).click()
  await anns.locator('#guild-name', { hasText: 'Owls' }).waitFor()

  await anns.locator('#btn-invite').click()
  const link = await anns.locator('#invite-link').inputValue()
  await anns.getByRole('button', { name: 'Done' }).click()
  // Bo opens the link itself, so it has to lead to this world and offer the guild after he is
  // signed in.
  const bos = await enter(world, bo, link)
  await bos.locator('#confirm-yes', { hasText: 'Join Server' }).click()
  await bos.locator('#guild-name', { hasText: 'Owls' }).waitFor()
  // A locator looks again at each use. The same one finds the section while bo is in it and, at
  // the end, sees it gone.
  const here = anns.locator('#member-list section', { hasText: 'everyone' })
  await here.getByRole('button', { name: 'Open profile: bo' }).waitFor()
  expect(await anns.locator('#guild-counts').innerText()).toMatch(/2 online · 2 members/)

  await anns.getByRole('button', { name: 'Add channel to' }).first().click()
  // The name comes out as late-shift: in lower case, with the two spaces turned into one hyphen.
  await anns.locator('#ch-new-name').fill('Late  Shift')
  await anns.getByRole('button', { name: 'Advanced options' }).click()
  await anns.locator('#ch-topic').fill('After midnight')
  // Each line is one template, with its name before the bar and its text after it. The second line
  // has no bar and must not count as one.
  await anns.locator('#ch-posttpl').fill('Hello | Still up?\nNo bar, no template')
  await anns.locator('#ch-create-go').click()
  // Bo's page has not been reloaded, so the new channel must have reached him over his connection.
  await channel(bos, 'late-shift').click()
  await bos.locator('#chan-topic', { hasText: 'After midnight' }).waitFor()
  await channel(bos, 'late-shift').click({ button: 'right' })
  await choose(bos, 'Post from template…')
  await bos.locator('#choice-list').getByRole('button', { name: 'Hello' }).click()
  // Choosing Hello only fills the field, with a line break after the text. Nothing is sent yet.
  await expect.poll(() => bos.locator('#msg-input').inputValue()).toBe('Still up?\n')
  await anns.locator('#msg-input').fill('Who is awake?')
  await anns.keyboard.press('Enter')
  await bos.locator('.message', { hasText: 'Who is awake?' }).waitFor()

  // Closing his browser ends his connection. He was the only one listed in that section, so it has
  // to vanish as a whole and not stay behind empty.
  await bos.context().close()
  await anns.locator('#guild-counts', { hasText: '1 online' }).waitFor()
  await here.waitFor({ state: 'detached' })
})

test('Whoever loses sight of a channel loses it everywhere, and is taken somewhere else', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'friends' })).body
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  for (const page of [anns, bos]) await page.getByRole('button', { name: 'Server: Owls' }).click()
  // Takes any item of the channel's menu, so it serves for deleting as well as for hiding and
  // showing.
  const toggle = async (name: string, words: string) => {
    await channel(anns, name).click({ button: 'right' })
    await choose(anns, words)
  }
  // Looks in the channel list and among the tabs at once, and without exact, so a button whose
  // name says more than the channel's is found too.
  const placesOf = (name: string) => bos.locator('#channel-list, #chan-tabs').getByRole('button', { name })

  // One is open, the other has news in it.
  await channel(bos, 'media').click()
  await ann.post(
    `/api/channels/${guild.channels.find(({ name }: { name: string }) => name === 'events').id}/messages`,
    {
      content: '@everyone dinner at eight',
    },
  )
  await expect.poll(() => bos.title()).toBe('(2) ⚡ Brimlake')
  await toggle('events', 'Make Private')
  await placesOf('events').waitFor({ state: 'detached' })
  // The news goes with the channel. A number left in the title would point to something that bo
  // can no longer open.
  await expect.poll(() => bos.title()).toBe('⚡ Brimlake')
  await toggle('media', 'Make Private')
  // Media was the open channel, so losing it also has to move him. The wait for general comes
  // first, because the count below is read only once.
  await bos.locator('#chan-name', { hasText: 'general' }).waitFor()
  expect(await placesOf('media').count()).toBe(0)

  // Public again, so that bo can open it and the deletion meets him inside the channel.
  await toggle('media', 'Make Public')
  await channel(bos, 'media').click()
  await toggle('media', 'Delete Channel')
  // Deleting asks for a confirmation, which the two switches before it did not.
  await anns.locator('#confirm-yes').click()
  await bos.locator('#chan-name', { hasText: 'general' }).waitFor()

  // From another device of his.
  await bo.delete(`/api/guilds/${guild.id}/members/@me`)
  await bos.getByRole('button', { name: 'Server: Owls' }).waitFor({ state: 'detached' })
  await bos.locator('#dm-section').waitFor()
  expect(await open(bos)).toBe('Direct Messages')
})

test('Channels and categories are dragged into an order that everyone sees', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'blank' })).body
  const make = (name: string, category: string) => ann.post(`/api/guilds/${guild.id}/channels`, { name, category })
  for (const name of ['nests', 'mice']) await make(name, 'Wood')
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  for (const page of [anns, bos]) await page.getByRole('button', { name: 'Server: Owls' }).click()
  // Puts all names on one line with single spaces, so categories and channels can be compared as
  // one string, from top to bottom.
  const order = async (page: Page) => (await page.locator('#channel-list').innerText()).replaceAll(/\s+/g, ' ').trim()
  const category = (name: string) => anns.locator('#channel-list header', { hasText: name })
  // A drag ends in the middle of its target by default. Four pixels below the upper edge means
  // that the dragged thing goes before the target.
  const toTop = { targetPosition: { x: 40, y: 4 } }

  // Nests was made first and stands above mice. Only Wood changes; the rest of the string has to
  // stay as it was.
  await channel(anns, 'mice').dragTo(channel(anns, 'nests'), toTop)
  await expect.poll(() => order(bos)).toBe('Chat general Voice Lounge Wood mice nests')
  await category('Wood').dragTo(category('Chat'), toTop)
  await expect.poll(() => order(bos)).toBe('Wood mice nests Chat general Voice Lounge')
  // Dropped on a category's header, the channel goes to the end of that category, after nests.
  // Chat has no channel left and disappears from the list.
  await channel(anns, 'general').dragTo(category('Wood'))
  await expect.poll(() => order(bos)).toBe('Wood mice nests general Voice Lounge')
  // The one who drags must end up with the same order as the one who only watches.
  await expect.poll(() => order(anns)).toBe(await order(bos))
})

test('What happened while the connection was gone is there when it is back, and an open place stays open', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'friends' })).body
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const page = await enter(world, bo)
  await page.getByRole('button', { name: 'Server: Owls' }).click()
  await channel(page, 'media').click()
  // Has to come before the connection is closed, so that the timer for the next attempt belongs to
  // the installed clock and can be skipped.
  await page.clock.install()
  for (const connection of world.gateway.connectionsOf(bo.id)) connection.close()
  // Until the world counts no connection of his, the channel and the message below could still
  // reach him live, and the test would show nothing.
  await expect.poll(() => world.gateway.connectionsOf(bo.id).length).toBe(0)

  await ann.post(`/api/guilds/${guild.id}/channels`, { name: 'missed' })
  const media = guild.channels.find(({ name }: { name: string }) => name === 'media')
  await ann.post(`/api/channels/${media.id}/messages`, { content: 'Where were you?' })
  // A draft that is begun while offline. Catching up must neither empty the field nor move him out
  // of media.
  await page.locator('#msg-input').fill('I was')
  await page.clock.fastForward(2_000)
  await channel(page, 'missed').waitFor()
  await page.locator('.message', { hasText: 'Where were you?' }).waitFor()
  expect([await open(page), await page.locator('#msg-input').inputValue()]).toEqual([
    expect.stringContaining('media'),
    'I was',
  ])
})

test('Newcomers pass the gate of a guild, and whoever fails its quiz may try again', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls' })).body
  // The quiz has its question before the bar and the answer after it. With quizKick, a wrong
  // answer costs the membership.
  const gate = { screening: true, quiz: 'Who?|owl', quizKick: true, questions: 'Why?', rules: 'Hush' }
  await ann.post(`/api/guilds/${guild.id}/welcome`, gate)
  // The start lies far ahead, so the event is still to come when the strip is read.
  await ann.post(`/api/guilds/${guild.id}/events`, { name: 'Moonrise', startsAt: '2040-01-01T20:00:00Z' })
  await ann.patch(`/api/guilds/${guild.id}`, { themePack: { theme: 'light' } })
  const page = await enter(world, bo)
  // Needed twice, since the first attempt ends with bo outside the guild again.
  const join = async () => {
    await page.locator('#btn-add-guild').click()
    await page.locator('#join-code').fill(guild.invite)
    await page.keyboard.press('Enter')
  }
  const answer = async (quiz: string) => {
    // The label warns of the kick, so finding the field also checks that the warning is there.
    await page.getByLabel('Who? (wrong = kicked)').fill(quiz)
    await page.getByLabel('Why?').fill('The owl asked')
    await page.getByRole('button', { name: 'Accept rules' }).click()
  }
  const owls = page.getByRole('button', { name: 'Server: Owls' })
  await join()
  await answer('A mouse')
  await page.locator('.toast', { hasText: 'Wrong answers — removed' }).waitFor()
  await owls.waitFor({ state: 'detached' })
  await join()
  // Declining leads to the direct messages but keeps the membership: the guild's button is still
  // there, and a click on it brings up the same questions without joining again.
  await page.getByRole('button', { name: 'Decline' }).click()
  await page.locator('#dm-section').waitFor()
  await owls.click()
  // The expected answer is owl, so it need not be given word for word.
  await answer('An owl')
  await page.locator('#welcome-modal').waitFor({ state: 'hidden' })
  await page.locator('#event-strip', { hasText: 'Moonrise' }).getByRole('button', { name: 'RSVP' }).click()
  await page.getByRole('button', { name: 'Going' }).waitFor()
  await page.reload()
  await page.locator('#guild-name', { hasText: 'Owls' }).waitFor()
  // After the reload he is back in the guild, and neither the gate nor the welcome may open a
  // second time.
  expect(await page.locator('dialog[open]').count()).toBe(0)
  // Visitors without a look of their own see the guild's, and only there.
  const theme = (name: string) => page.locator(`body[data-theme=${name}]`).waitFor()
  // In the guild its light theme applies; on the home page the dark one has to return.
  await theme('light')
  await page.locator('#btn-home').click()
  await theme('dark')
})

test('A guild that owes its rent opens again for whoever takes it over', async () => {
  const world = await openWorld()
  // Made before the others, so neither ann nor bo is the first member of this world.
  await world.member('founder')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls' })).body
  const made = (await ann.post(`/api/guilds/${guild.id}/channels`, { name: 'nests' })).body.channel
  await ann.post(`/api/channels/${made.id}/messages`, { content: 'Goodbye' })
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const record = world.store.guilds.find(({ id }) => id === guild.id)
  // The debt is written straight into the store, with a beginning in the distant past. If the
  // guild were not found, the values would land in a throwaway object and the wait for the locked
  // message would fail.
  Object.assign(record ?? {}, { hostingDebt: 25_000, hostingDebtSince: 1 })
  // Set after ann's last request in this test, so the host counts as long absent when bo asks to
  // take over.
  ann.record.lastActiveAt = 1
  // Enough for the price: 60,000 less 50,000 leaves 10,000. The toast is compared only up to the
  // comma, so the last three digits are free to differ.
  bo.record.diamonds = 60_000
  const page = await enter(world, bo)
  await page.getByRole('button', { name: 'Server: Owls' }).click()
  await page.locator('#messages', { hasText: 'Owls is locked — 💎25,000 hosting owed' }).waitFor()
  // Checking again changes nothing while the debt stands, and the offer to take over has to
  // remain.
  await page.getByRole('button', { name: 'Recheck bill' }).click()
  await page.getByRole('button', { name: 'Take over hosting' }).click()
  await page.locator('#confirm-text', { hasText: 'Pay 💎50,000' }).waitFor()
  await page.locator('#confirm-yes').click()
  await page.locator('.toast', { hasText: 'You are the host now — balance 💎10,' }).waitFor()
  await channel(page, 'nests').click()
  // The message was written before the guild was locked, so paying has to bring back the old
  // content, not just an empty channel.
  await page.locator('.message', { hasText: 'Goodbye' }).waitFor()
})

test('A channel gets a film behind its messages, as long as its maker may have it, and a jukebox', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls' })).body
  await ann.post(`/api/guilds/${guild.id}/channels`, { name: 'nests' })
  await bo.post(`/api/guilds/join/${guild.invite}`)
  // Needs ffmpeg on the machine that runs the tests, and throws if it fails. It writes a test
  // picture straight into the upload directory and returns the path under which the world serves
  // it. Twelve minutes are 720 frames, at one small frame a second.
  const film = (name: string, minutes: number) => {
    const source = ['-v', 'error', '-f', 'lavfi', '-i', `testsrc2=s=64x36:r=1:d=${minutes * 60}`]
    execFileSync('ffmpeg', [
      ...source,
      '-c:v',
      'libvpx',
      '-deadline',
      'realtime',
      `${world.settings.uploadDir}/${name}`,
    ])
    return `/uploads/${name}`
  }
  const anns = await enter(world, ann)
  await anns.getByRole('button', { name: 'Server: Owls' }).click()
  await channel(anns, 'nests').click({ button: 'right' })
  await choose(anns, 'Edit Channel')
  await anns.getByLabel('Ambient motion').fill(film('night.webm', 12))
  await anns.getByLabel('Jukebox room').check()
  await anns.locator('#channel-save').click()
  // Twelve minutes are over the ten that are free, so the save is refused. The form stays open,
  // and only the film has to be changed for the next try.
  await anns.locator('.toast', { hasText: 'That video needs Ambient 30min (T1) — you have free (10 min)' }).waitFor()
  await anns.getByLabel('Ambient motion').fill(film('dusk.webm', 1))
  await anns.locator('#channel-save').click()
  await anns.locator('#channel-modal').waitFor({ state: 'hidden' })

  const bos = await enter(world, bo)
  await bos.getByRole('button', { name: 'Server: Owls' }).click()
  await channel(bos, 'nests').click()
  await bos.locator('#jukebox-bar', { hasText: 'Nothing playing' }).waitFor()
  // Asks the video element itself, since a film can be on the page without playing.
  const how = () =>
    bos.locator('#wallpaper video').evaluate(({ paused, muted }: HTMLVideoElement) => ({ paused, muted }))
  // Browsers let a muted video start by itself, while sound usually has to wait for a click.
  await expect.poll(how).toEqual({ paused: false, muted: true })
  await bos.getByRole('button', { name: 'Ambient sound' }).click()
  // The click brings the sound, and the film has to go on playing with it.
  await expect.poll(how).toEqual({ paused: false, muted: false })
})
