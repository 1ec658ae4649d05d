/** What people do on a profile: to others, and to their own. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * Starts a test world with three members in one guild; ann and bo join through the invite that
 * creating the guild returned. The member records and the store are read and written directly by
 * the tests, past the page.
 */
async function openWorld() {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const [founder, ann, bo] = [await world.member('founder'), await world.member('ann'), await world.member('bo')]
  const { body } = await founder.post('/api/guilds', { name: 'The pier' })
  for (const who of [ann, bo]) await who.post(`/api/guilds/join/${body.guild.invite}`)
  return { world, founder, ann, bo, guild: body.guild.id as string }
}
type Pier = Awaited<ReturnType<typeof openWorld>>

/**
 * Opens a page on which the member is already signed in and the guild already chosen. The init
 * script runs before the page's own scripts, so it has to be added before goto for both storage
 * entries to be found at startup.
 */
async function enter({ world, guild }: Pier, { token }: Member) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript(
    ([token, guild]) => {
      localStorage.setItem('brimlake_token', token ?? '')
      localStorage.setItem('bm_lastview', JSON.stringify({ '': { g: guild, c: null, d: null } }))
    },
    [token, guild],
  )
  await page.goto(world.address)
  // Seeing the guild's name tells that signing in and loading are done; tests act right after
  // this.
  await page.locator('#guild-name', { hasText: 'The pier' }).waitFor()
  return page
}

/** A name anywhere in the page leads there. */
const show = (page: Page, { id }: Member) =>
  page.evaluate((id) => {
    // A button carrying the member's id is added, clicked and taken away again, so a test needs no
    // name on screen. This relies on the page catching clicks by data-prof wherever the element
    // sits.
    const name = document.createElement('button')
    name.dataset.prof = id
    document.body.append(name)
    name.click()
    name.remove()
  }, id)

/**
 * Several notices can hold the same words, and Playwright refuses to wait on more than one match,
 * hence first.
 */
const told = (page: Page, words: string) => page.locator('.toast', { hasText: words }).first().waitFor()

/** Half a second of a low tone. */
function tone() {
  // A WAV header takes 44 bytes, followed by 4,000 samples of one byte each. At 8,000 a second
  // that makes 0.5 seconds, which the song test measures. Every sample is 128, the midpoint of
  // unsigned 8-bit sound.
  const sound = Buffer.alloc(44 + 4_000, 128)
  sound.write('RIFF')
  // The RIFF size leaves out its own first 8 bytes: 4,044 − 8 = 4,036.
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.write('WAVEfmt ', 8)
  // Five 32-bit values go to offsets 16 to 32. Two of them each pack a pair of 16-bit fields, low
  // half first: 0x1_0001 is format 1 (PCM) with 1 channel, 0x8_0001 is 1 byte per frame with 8
  // bits per sample.
  for (const [i, value] of [16, 0x1_0001, 8_000, 8_000, 0x8_0001].entries()) sound.writeUInt32LE(value, 16 + 4 * i)
  sound.write('data', 36)
  sound.writeUInt32LE(4_000, 40)
  return { name: 'tone.wav', mimeType: 'audio/wav', buffer: sound }
}

test('Someone keeps notes on another, gives them diamonds, praises them and blocks them for a reason', async () => {
  const pier = await openWorld()
  const { ann, bo } = pier
  // Set before the page opens, so that it starts with the 500 and the gift can be paid.
  ann.record.diamonds = 500
  bo.record.diamonds = 0
  const page = await enter(pier, ann)
  await show(page, bo)
  await page.locator('#prof-alias').fill('Captain Bo')
  await page.locator('#prof-notes-save').click()
  await told(page, 'Notes saved')
  // The alias is a private note: the heading still carries the username.
  expect(await page.locator('#prof-name').textContent()).toContain('bo')

  await page.locator('#prof-gift').click()
  for (const [asked, typed] of [
    ['Gift diamonds', '40'],
    ['Gift note', 'for tea'],
  ] as const) {
    // Both questions use the same dialog. Waiting for the title keeps the second answer from being
    // typed into the first question.
    await page.locator('#input-title', { hasText: asked }).waitFor()
    await page.locator('#input-field').fill(typed)
    await page.locator('#input-ok').click()
  }
  await page.locator('#confirm-yes').click()
  await told(page, 'Gifted 💎40 anonymously')
  // The newest entry stands at index 0, and its reason joins the kind of gift and the note with a
  // bar.
  expect(bo.record.diamondTx[0]).toMatchObject({ amount: 40, reason: 'gift:anonymous|for tea' })

  await page.locator('#prof-commend').getByRole('button', { name: 'Wholesome' }).click()
  await page.locator('#prof-stats', { hasText: '1commend' }).waitFor()
  await page.locator('#prof-block').click()
  await page.locator('#confirm-yes').click()
  await page.locator('#input-field').fill('spoilers')
  await page.locator('#input-ok').click()
  // A click resolves before the server has stored anything, so the record is polled. Notes are
  // keyed by the id of the blocked member, and unblocking removes the key as well.
  await expect.poll(() => ann.record.blockNotes).toEqual({ [bo.id]: 'spoilers' })
  await page.locator('#prof-block', { hasText: 'Unblock' }).click()
  await expect.poll(() => ann.record.blockNotes).toEqual({})
  await show(page, ann)
  // The edit button appears only once the own profile is drawn; counting earlier could find zero
  // merely because nothing was there yet.
  await page.locator('#prof-show-edit').waitFor()
  expect(await page.locator('#prof-block, #prof-dm, #prof-alias, #prof-commend').count()).toBe(0)
})

test('On their own profile someone takes a role of the guild, drops it again and changes their badges', async () => {
  const pier = await openWorld()
  const { world, founder, ann, guild } = pier
  const { body } = await founder.post(`/api/guilds/${guild}/roles`, { name: 'Rower', color: '#00ff00' })
  await founder.post(`/api/guilds/${guild}/roleshop`, { roleId: body.role.id, price: 0 })
  // The badge and the title can be chosen further down only because these are owned before the
  // page loads.
  ann.record.entitlements.push('badge_hunter', 'title_flair')
  const page = await enter(pier, ann)
  await show(page, ann)
  await page.locator('#prof-roles-edit').click()
  await page.getByRole('button', { name: 'Add free' }).click()
  await page.locator('#prof-roles-shop', { hasText: 'yours' }).getByRole('button', { name: 'Remove' }).click()
  // Looks the member up anew on each call, so polling sees the current roles even if the store
  // replaced the object.
  const own = () => world.store.guilds.find(({ id }) => id === guild)?.members.find(({ userId }) => userId === ann.id)
  // Remove has only opened a question so far, so the role must still be held until the
  // confirmation.
  expect(own()?.roles).toContain(body.role.id)
  await page.locator('#confirm-yes').click()
  await expect.poll(() => own()?.roles).not.toContain(body.role.id)

  await page.locator('#prof-show-edit').click()
  await page.locator('#prof-show-shop').getByText('Bug Hunter').click()
  await page.locator('#prof-title-edit').fill('Keeper of the pier')
  await page.getByRole('button', { name: 'Save showcase' }).click()
  await page.locator('#prof-sub', { hasText: 'Keeper of the pier' }).waitFor()
  expect(ann.record.badges).toContain('badge_hunter')
})

test('A song plays here at once and for others once it is uploaded; one that fails makes way for the next', async () => {
  const pier = await openWorld()
  const { ann, bo } = pier
  ann.record.entitlements.push('song_t2')
  // No file stands behind this address, so this track fails to load and the player has to go on to
  // the next.
  ann.record.profileSongs = ['/uploads/gone.mp3']
  const page = await enter(pier, ann)
  await show(page, ann)
  await page.getByRole('tab', { name: 'Media' }).click()
  await page.getByRole('button', { name: 'Close' }).first().click()
  await page.locator('#you-panel').getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByText('Art Studio', { exact: true }).click()
  await page.locator('#set-song-file').setInputFiles(tone())
  await told(page, 'Profile song set')
  // The broken track counts too: one from the record and one uploaded make 2 of 3.
  await page.locator('#set-songlist', { hasText: '2/3 tracks' }).waitFor()
  await page.locator('#set-song-url').fill('https://youtu.be/abcdefgh')
  await page.locator('#set-song-add').click()
  await told(page, 'That link will not play in browsers')
  await page.locator('#set-song-auto').click()
  await expect.poll(() => ann.record.songAutoplay).toBe(true)

  const other = await enter(pier, bo)
  await show(other, ann)
  await other.getByRole('tab', { name: 'Media' }).click()
  // Track 2/2 on bo's page shows that the first one failed and was skipped.
  await other.locator('.song-title', { hasText: 'Track 2/2' }).waitFor()
  const plays = () =>
    other.locator('.prof-song audio').evaluate((own) => own instanceof HTMLAudioElement && own.duration)
  // The duration is NaN until the header is read, hence the polling; 4,000 samples at 8,000 a
  // second give 0.5.
  await expect.poll(plays).toBeCloseTo(0.5)
})

test('In one server someone goes by another name, and their profile says so', async () => {
  const pier = await openWorld()
  const { ann, bo, guild } = pier
  const page = await enter(pier, ann)
  await page.locator('#guild-banner').click()
  await page.getByRole('menuitem', { name: 'My server profile' }).click()
  await page.locator('#sp-nick').fill('Annie')
  // The refused address leaves the form open with the nickname in it, so clearing this one field
  // is enough to save.
  await page.locator('#sp-avatar').fill('https://a.example/b.bmp')
  await page.getByRole('button', { name: 'Save server profile' }).click()
  await told(page, 'avatar must be an image URL')
  await page.locator('#sp-avatar').fill('')
  await page.getByRole('button', { name: 'Save server profile' }).click()
  await told(page, 'Server profile saved')
  // Sent directly to the server, and awaited before bo enters, so bo's page loads with it.
  await ann.patch(`/api/guilds/${guild}/members/@me`, { status: 'at the helm' })
  const other = await enter(pier, bo)
  await other.locator(`#member-list [data-prof="${ann.id}"]`, { hasText: 'Annie' }).click()
  await other.locator('#prof-status', { hasText: 'here as Annie' }).waitFor()
  await other.locator('#prof-status', { hasText: 'in The pier: at the helm' }).waitFor()
  // The server nickname appears in the status line only; the heading keeps the account's name.
  expect(await other.locator('#prof-name').textContent()).toContain('ann')
})

test('Someone makes an emoji and a picture with words; moderators answer who writes to them', async () => {
  const pier = await openWorld()
  const { world, founder, ann } = pier
  const page = await enter(pier, founder)
  await page.locator('#btn-make').click()
  await page.locator('#mk-mm-top').fill('still water')
  await page.locator('#mk-mm-send').click()
  await told(page, 'Memed')
  expect(world.store.messages.at(-1)?.attachments[0]).toMatchObject({ name: 'meme.png', mime: 'image/png' })
  await page.locator('#btn-make').click()
  await page.locator('[data-make=emoji]').click()
  await page.locator('#mk-em-make').click()
  await told(page, 'Pick an image first')
  // An untouched canvas still encodes to a valid PNG. The part after the comma of the data URL is
  // its base64.
  const picture = await page.evaluate(() => document.createElement('canvas').toDataURL().split(',')[1] ?? '')
  const buffer = Buffer.from(picture, 'base64')
  await page.locator('#mk-em-file').setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer })
  await page.locator('#mk-em-name').fill('Pier!')
  await page.locator('#mk-em-make').click()
  await told(page, 'Emoji added')
  // 'Pier!' is stored as 'pier': lower case, without the exclamation mark.
  expect(world.store.guilds.at(-1)?.emojis.map(({ name }) => name)).toContain('pier')
  // Closes the dialog, so that the modmail button behind it can be clicked later.
  await page.keyboard.press('Escape')

  const anns = await enter(pier, ann)
  await anns.locator('#btn-modmail').click()
  await anns.locator('#modmail-text').fill('<b>The ladder is loose</b>')
  await anns.locator('#modmail-send').click()
  await anns.locator('#modmail-list li', { hasText: '<b>The ladder is loose</b>' }).waitFor()
  await page.locator('#btn-modmail').click()
  await page.locator('#modmail-list').getByRole('button', { name: 'Open' }).click()
  // Opening an entry asks first whether to answer and then for the words, in two different
  // dialogs.
  await page.locator('#confirm-yes').click()
  await page.locator('#input-field').fill('Mended!')
  await page.locator('#input-ok').click()
  await page.locator('#modmail-list li', { hasText: 'Mended!' }).waitFor()
})
