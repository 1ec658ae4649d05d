/** People talk: what one does, the others see, and nothing of it is lost or doubled. */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import type { BrowserContextOptions } from 'playwright-core'
import { expect, inject, onTestFinished, test } from 'vitest'
import { add } from '../server/core/records.ts'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
/**
 * Taken from the function itself, so the type follows whatever `openTestWorld` returns.
 */
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * Both channels are there in a new world; no test here creates them.
 */
const GENERAL = 'c_general'
const WELCOME = 'c_welcome'

/** Someone's page with that channel open, and what they do there. */
async function visit(world: World, { id, token }: Member, channelId = GENERAL, device?: BrowserContextOptions) {
  const page = await openPage(device)
  // Runs before the page's own scripts at each load, reloads included, so the page starts out
  // signed in as this member.
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(`${world.address}/#c=${channelId}`)
  const composer = page.locator('#msg-input')
  await composer.waitFor()
  // The composer can show before the live connection stands, and an event sent in between would
  // miss the page. The count must be exactly one, so a member whose other page is still connected
  // can't come in through `visit` a second time.
  await expect.poll(() => world.gateway.connectionsOf(id).length).toBe(1)
  // The text may be any part of the message, and the last match wins. Nothing is looked up until
  // the locator is used, so a row that is drawn again is found again.
  const row = (text: string) => page.locator('.message', { hasText: text }).last()
  return {
    page,
    composer,
    row,
    // `fill` puts the whole text in at once. Tests that are about typing itself use
    // `pressSequentially`, which sends a key event for each character.
    say: async (text: string) => {
      await composer.fill(text)
      await composer.press('Enter')
    },
    /** Uses a control of a message's row. */
    act: async (text: string, name: string) => {
      // Hovering brings out the row's toolbar. The button is then focused and pressed by key, so
      // it needs no click at a certain spot. Names are exact.
      await row(text).hover()
      await row(text).getByRole('toolbar').getByRole('button', { name, exact: true }).press('Enter')
    },
    /** How far the end of the list is from view. */
    below: () =>
      page
        .locator('#messages')
        .evaluate(({ scrollHeight, scrollTop, clientHeight }) => Math.round(scrollHeight - scrollTop - clientHeight)),
    /** What the list says, without names and times. */
    texts: () => page.locator('.message .text').allInnerTexts(),
  }
}

/**
 * Reads the server's store in its own order, whatever the pages show. Comparing the whole list
 * therefore reveals a message that is lost, doubled or out of order.
 */
const written = (world: World, channelId = GENERAL) =>
  world.store.messages.filter((message) => message.channelId === channelId).map(({ content }) => content)

test('Two people write, answer, react, vote, open a thread, edit and delete, and see each other do it', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const [anns, bos] = [await visit(world, ann), await visit(world, bo)]

  // Typed key by key so that Bo sees the typing notice while the message is still unsent. The
  // notice has to go once the message is there.
  await anns.composer.pressSequentially('**Shooting** stars')
  await bos.page.locator('#typing', { hasText: 'ann is typing…' }).waitFor()
  await anns.composer.press('Enter')
  await bos.row('Shooting stars').locator('b', { hasText: 'Shooting' }).waitFor()
  await bos.page.locator('#typing', { hasText: 'ann' }).waitFor({ state: 'detached' })

  // A reply starts with an empty composer and sets the draft aside. When the reply has left, the
  // draft comes back by itself.
  await bos.composer.fill('half a thought')
  await bos.act('Shooting stars', 'Reply')
  expect(await bos.composer.inputValue()).toBe('')
  await expect.poll(() => bos.composer.getAttribute('placeholder')).toBe('Replying to ann… (Esc cancels)')
  await bos.say('I saw nine')
  await anns.row('I saw nine').locator('.reply', { hasText: 'Shooting' }).waitFor()
  await expect.poll(() => bos.composer.inputValue()).toBe('half a thought')
  await bos.composer.fill('')

  await bos.act('I saw nine', 'React ❤️')
  // Bo's reaction makes the count 1, Ann's click on the same heart makes it 2, and her second
  // click takes hers back to leave 1. The counts are read on Bo's page, so each change has
  // travelled.
  const heart = anns.row('I saw nine').locator('.reactions button', { hasText: '❤️' })
  await heart.click()
  await bos.row('I saw nine').locator('.reactions button', { hasText: '2' }).waitFor()
  await heart.click()
  await bos.row('I saw nine').locator('.reactions button', { hasText: '1' }).waitFor()

  await anns.page.getByRole('button', { name: 'Poll' }).click()
  await anns.page.getByLabel('Question').fill('Where on Saturday?')
  await anns.page.getByLabel('Option 1').fill('North pier')
  // Posting with a single option is refused, and the form keeps what was filled in: only the
  // second option is added before the next try.
  await anns.page.getByRole('button', { name: 'Post' }).click()
  await anns.page.getByText('Question + 2 options required').waitFor()
  await anns.page.getByLabel('Option 2').fill('Quarry ridge')
  await anns.page.getByRole('button', { name: 'Post' }).click()
  await bos.row('Where on Saturday?').getByRole('button', { name: 'Quarry ridge' }).click()
  // Bo's is the only vote, so his option stands at 1 of 1, which is 100%.
  await anns.row('Where on Saturday?').getByRole('button', { name: 'Quarry ridge 100%' }).waitFor()

  await bos.act('Shooting stars', 'Thread')
  // With the thread open, the same composer writes into it. Ann then sees the parent and the one
  // reply, and nothing else from the channel.
  await bos.say('In the thread')
  await anns.row('Shooting stars').getByRole('button', { name: '1 reply — open thread' }).click()
  await expect.poll(anns.texts).toEqual(['Shooting stars', 'In the thread'])
  await anns.say('Me too')
  await bos.row('Me too').waitFor()
  await anns.page.getByRole('button', { name: 'close', exact: true }).click()

  await anns.act('Me too', 'Edit')
  await anns.page.locator('#edit-text').fill('Me three')
  await anns.page.getByRole('button', { name: 'Save' }).click()
  await bos.row('Me three').getByRole('button', { name: '(edited)' }).waitFor()
  await anns.act('Me three', 'Delete')
  // Looked for inside the dialog, because the row's toolbar has a button of the same name.
  await anns.page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await bos.row('Me three').waitFor({ state: 'detached' })
})

test('Signs in a text become what they mean, and everything else stays as it was typed', async () => {
  const world = await openWorld()
  const bo = await world.member('bo')
  const { page } = await visit(world, await world.member('ann'))
  // Each pair is a typed text and its markup without attributes. Several put a sign that counts
  // beside one that doesn't: ':)' standing alone becomes 🙂 but 'x:)' stays, '$x^2$' becomes a
  // superscript while '$5 to $6' stays, and '#General' stays because the channel is written
  // 'general'. A typed '<b>' comes out escaped, so it shows as text.
  const cases = [
    ['**bold** then *slanted*, **over\ntwo**', '<b>bold</b> then <i>slanted</i>, <b>over<br>two</b>'],
    ['`code`1 :) x:) <b>typed</b>', '<code>code</code>1 🙂 x:) &lt;b&gt;typed&lt;/b&gt;'],
    ['(see https://x.org/?a=$1&b=$2).', '(see <a>https://x.org/?a=$1&amp;b=$2</a>).'],
    ['__https://x.org/a__b__ **https://y.org**', '<u><a>https://x.org/a__b</a></u> <b><a>https://y.org</a></b>'],
    ['||https://x.org|| ||b||', '<span><a>https://x.org</a></span> <span>b</span>'],
    ['from $5 to $6, so $x^2$', 'from $5 to $6, so <span>x<sup>2</sup></span>'],
    [
      '#general #General #nowhere @bo @nobody',
      '<button>#general</button> #General #nowhere <button>@bo</button> @nobody',
    ],
    ['# Title\ntext\n> said\n- one\n* two', '<h2>Title</h2>text<blockquote>said</blockquote>• one<br>• two'],
    ['**- 5** degrees at 12:30:45', '<b>- 5</b> degrees at 12:30:45'],
  ] as const
  for (const [typed, shown] of cases) {
    // Bo posts through the API, so the composer has no part in it; the result is what Ann's page
    // draws. Finding the row by its id keeps the cases apart.
    const { body } = await bo.post(`/api/channels/${GENERAL}/messages`, { content: typed })
    const text = page.locator(`#msg-${body.message.id} .text`)
    // First the comments go, then every tag loses its attributes: '<span class="x">b</span>'
    // becomes '<span>b</span>'. This leaves the structure to compare, whatever classes or link
    // targets the page adds. Text between the tags isn't touched.
    const markup = await text.evaluate(({ innerHTML }) =>
      innerHTML.replace(/<!--.*?-->/gs, '').replace(/<(\/?\w+)[^>]*>/g, '<$1>'),
    )
    expect(markup.trim()).toBe(shown)
  }
  // In a fenced block the list sign, the smiley and the stars stay as typed, and the 'js' after
  // the fence isn't shown.
  const { body } = await bo.post(`/api/channels/${GENERAL}/messages`, { content: '```js\n- 1 :) **x**\n```' })
  expect(await page.locator(`#msg-${body.message.id} pre`).innerText()).toBe('- 1 :) **x**')
})

test('What is written without a connection arrives once, whatever became of the answer', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const [anns, bos] = [await visit(world, ann), await visit(world, bo)]
  const before = written(world)

  // The world takes the message, but its answer never gets here.
  await anns.page.route('**/messages', async (route) => {
    await route.fetch()
    await route.abort()
  })
  // To Ann's page this looks like a message that never left, so it queues 'one' for another try
  // although the store already has it.
  await anns.say('one')
  await anns.page.getByText('Send failed — queued in outbox, will retry').waitFor()
  // Lifted before the next step, so that a later try can reach the world and be answered.
  await anns.page.unroute('**/messages')

  await anns.page.context().setOffline(true)
  await anns.say('two')
  await anns.say('three')
  await anns.page.getByText('Offline — queued, will send on reconnect').first().waitFor()
  // Ann sees her own messages at once, in the order she wrote them, though the server doesn't know
  // them yet.
  expect((await anns.texts()).slice(-2)).toEqual(['two', 'three'])
  await bos.say('meanwhile')
  // The two additions are 'one', stored at its first try, and Bo's 'meanwhile'. What Ann wrote
  // offline isn't among them.
  await expect.poll(() => written(world).length).toBe(before.length + 2)

  await anns.page.context().setOffline(false)
  await anns.page.getByText('Outbox flushed').first().waitFor()
  // 'one' stands first and only once, because the store took it before its answer was lost. 'two'
  // and 'three' come after 'meanwhile', since they leave only when the connection is back.
  const all = [...before, 'one', 'meanwhile', 'two', 'three']
  await expect.poll(() => written(world)).toEqual(all)
  // Ann's page showed 'two' and 'three' before it heard of 'meanwhile', so it has to put them in
  // the store's order to agree with Bo's.
  for (const { texts } of [anns, bos]) await expect.poll(async () => (await texts()).slice(-4)).toEqual(all.slice(-4))
})

test('After an @ the names of those who read along are offered, and Tab takes the first', async () => {
  const world = await openWorld()
  // Bo is created only so that there is a name to offer; nothing else here uses him.
  const [ann] = [await world.member('ann'), await world.member('bo')]
  const { page, composer } = await visit(world, ann)
  await composer.pressSequentially('Look, @B')
  await page.locator('#sticker-suggest button', { hasText: 'bo' }).waitFor()
  await composer.press('Tab')
  expect(await composer.inputValue()).toBe('Look, @bo ')
})

test('A refused message comes back to the composer, and never in place of what is there by now', async () => {
  const world = await openWorld()
  const { composer, page, say } = await visit(world, await world.member('ann'))
  await page.route('**/messages', async (route) => {
    // Filling the composer before the refusal is given puts new text in the way when 'too soon'
    // wants to come back. The request is answered here and never reaches the world.
    await composer.fill('written meanwhile')
    await route.fulfill({ status: 422, json: { error: 'Blocked by AutoMod: Slowmode: wait 9s (spike surge 🐢)' } })
  })
  await say('too soon')
  await page.getByText('Blocked by AutoMod').waitFor()
  expect(await composer.inputValue()).toBe('written meanwhile')
  // The 9 comes from the words 'wait 9s' in the refusal.
  expect(await composer.getAttribute('placeholder')).toBe('Slowmode — wait 9s…')
  await page.unroute('**/messages')
  // Sending the newer text empties the composer, and only then does the refused one return to it.
  // It isn't sent by itself: the last message in the store is still 'written meanwhile'.
  await composer.press('Enter')
  await expect.poll(() => composer.inputValue()).toBe('too soon')
  expect(written(world).at(-1)).toBe('written meanwhile')

  // Nor is anything lost when the browser has no room to keep what can't leave.
  await page.evaluate(() => {
    // Replaced on the prototype, so every later write to the page's storage throws, as it does
    // when the quota is used up. Offline, the message can then neither leave nor be queued, and
    // the composer is the one place left for it.
    Storage.prototype.setItem = () => {
      throw new Error('full')
    }
  })
  await page.context().setOffline(true)
  await say('kept by nobody')
  await expect.poll(() => composer.inputValue()).toBe('kept by nobody')
})

test('A picture and a video are sent with their progress, and play', async () => {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-films-`)
  // Registered right after the folder is made, so it is removed even if ffmpeg or a later step
  // fails.
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // ffmpeg has to be installed. It draws its own test pattern, 640 by 360 and one second long, so
  // no sample files are needed; the 640 expected below is this width.
  const source = ['-v', 'error', '-f', 'lavfi', '-i', 'testsrc2=s=640x360:d=1']
  execFileSync('ffmpeg', [...source, '-frames:v', '1', `${folder}/lake.png`])
  execFileSync('ffmpeg', [...source, '-c:v', 'libvpx', '-deadline', 'realtime', `${folder}/pier.webm`])

  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const [anns, bos] = [await visit(world, ann), await visit(world, bo)]
  await anns.composer.fill('From the pier')
  // Both files go with the one text, so the picture and the video are later found in the same row.
  await anns.page.locator('#file-input').setInputFiles([`${folder}/lake.png`, `${folder}/pier.webm`])
  await anns.page.getByRole('button', { name: 'Send ➤' }).click()
  // They go where they were given, wherever the person is by the time they have left.
  await anns.page.locator(`[data-channel-id="${WELCOME}"]`).click()

  const row = bos.row('From the pier')
  // The natural width is 0 until the browser has loaded and decoded the image, so 640 shows that
  // the picture itself arrived, not just its element.
  const width = () => row.locator('.picture img').evaluate((image: HTMLImageElement) => image.naturalWidth)
  await expect.poll(width).toBe(640)
  // A lighter copy may take its place in the middle, and goes on from there.
  const plays = () =>
    row.locator('video').evaluate((video: HTMLVideoElement) => {
      // Browsers let a muted video start without a gesture. Each poll starts it again if it was
      // paused, and a refused `play()` is ignored because the next poll tries once more. The
      // result is false until the film has ended and its width from then on, so 640 means it was
      // played through.
      video.muted = true
      if (video.paused && !video.ended) video.play().catch(() => {})
      return video.ended && video.videoWidth
    })
  await expect.poll(plays, { timeout: 15_000 }).toBe(640)

  // A picture may take its height just as the list reports that it was scrolled: the end stays in view.
  await row.locator('.picture img').evaluate((image: HTMLImageElement) => {
    // The new height and the scroll event come in the same step. A list that took the sudden
    // distance from its end for the person's own scrolling would stop following.
    image.style.minHeight = '600px'
    document.querySelector('#messages')?.dispatchEvent(new Event('scroll'))
  })
  await expect.poll(bos.below).toBe(0)
})

test('Only the conversation that is open shows, and reading further back keeps the place', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const bo = await world.member('bo')
  // One real post supplies a complete record to copy. With the 199 copies the channel holds 200
  // messages. The copies go straight into the store without an event, so they must be there before
  // the page asks for them.
  const { body } = await bo.post(`/api/channels/${GENERAL}/messages`, { content: 'first' })
  const first = world.store.messages.find(({ id }) => id === body.message.id)
  if (!first) throw new Error('Nothing was posted')
  for (let i = 1; i < 200; i++)
    add(world.store.messages, { ...first, id: `m_${i}`, content: `${i}\n`.repeat(1 + (i % 4)) })
  const { page, composer, below } = await visit(world, ann, WELCOME)

  // A promise runs its function at once, so `letGo` is the real release before anything can call
  // it. The empty function is only a starting value.
  let letGo = () => {}
  const held = new Promise<void>((done) => (letGo = done))
  await page.route(`**/channels/${GENERAL}/messages?*`, async (route) => {
    await held
    await route.continue()
  })
  // General is asked for and left again while its answer is held back. The answer then arrives
  // with the other channel open, and none of its rows may show.
  await page.locator(`[data-channel-id="${GENERAL}"]`).click()
  await page.locator(`[data-channel-id="${WELCOME}"]`).click()
  await page.locator('.message', { hasText: 'Welcome to Brimlake' }).waitFor()
  // Waiting starts before the release, or the answer could pass unnoticed. `finished()` then makes
  // sure that the body has come in too.
  const late = page.waitForResponse(`**/channels/${GENERAL}/messages?*`)
  letGo()
  await (await late).finished()
  expect(await page.locator('#msg-m_199').count()).toBe(0)

  // The route still stands, but its promise is settled, so requests now pass without delay.
  await page.locator(`[data-channel-id="${GENERAL}"]`).click()
  await page.locator('#msg-m_199').waitFor()
  expect(await below()).toBe(0)
  const topOf = (id: string) =>
    page.locator(`#msg-${id}`).evaluate((row) => Math.round(row.getBoundingClientRect().top))
  const older = page.getByRole('button', { name: 'Load older messages' })
  // Each pair has a row that is already there and one that the older batch brings: m_121 must keep
  // its place while m_40 comes in, then m_41 while the very first message does. The copies are one
  // to four lines high, so a place worked out from a fixed row height would be wrong.
  for (const [oldest, next] of [
    ['m_121', 'm_40'],
    ['m_41', first.id],
  ] as const) {
    // Scrolled first, because the click would otherwise do it after the place was measured.
    await older.scrollIntoViewIfNeeded()
    const place = await topOf(oldest)
    await older.click()
    await page.locator(`#msg-${next}`).waitFor({ state: 'attached' })
    expect(await topOf(oldest)).toBe(place)
  }

  // An edit under way outlives whatever arrives, and so does the place.
  await composer.fill('mine')
  await composer.press('Enter')
  const mine = page.locator('.message', { hasText: 'mine' })
  // The id is used only once it has the server's form; the reaction below is posted to it.
  await expect.poll(() => mine.getAttribute('data-mid')).toMatch(/^m_/)
  const id = String(await mine.getAttribute('data-mid'))
  // In the composer, emptied by sending, the up arrow opens the person's own last message for
  // editing.
  await composer.press('ArrowUp')
  await page.locator('#edit-text').fill('half\nedited')
  // The reaction makes the very row that is being edited change, and the half-written text has to
  // survive that.
  await bo.post(`/api/messages/${id}/reactions`, { emoji: '🔥' })
  await page.locator(`#msg-${id} .reactions`).waitFor()
  const place = await topOf(id)
  const again = page.waitForResponse(`**/channels/${GENERAL}/messages?*`)
  await page.context().setOffline(true)
  // These get no event either, so the page can learn of them only by asking again after it
  // reconnects. `again` was set up beforehand to catch that request.
  for (let i = 1; i <= 100; i++) add(world.store.messages, { ...first, id: `m_missed${i}`, content: `missed ${i}` })
  await page.context().setOffline(false)
  await (await again).finished()
  await page.locator('#msg-m_missed1').waitFor({ state: 'attached' })
  // 200 from the start, Ann's own one and the 100 missed make 301: nothing is dropped and nothing
  // doubled.
  expect(await page.locator('.message').count()).toBe(301)
  expect(await topOf(id)).toBe(place)
  expect(await page.locator('#edit-text').inputValue()).toBe('half\nedited')
})

test('A place opens at its newest message, however the one before it stood, and leads back there', async () => {
  const world = await openWorld()
  const bo = await world.member('bo')
  const { message: first } = (await bo.post(`/api/channels/${GENERAL}/messages`, { content: 'first' })).body
  // Sixty messages of three lines each make both lists longer than the view. The channel is part
  // of the id, so a row also tells which place it belongs to.
  for (const channelId of [GENERAL, WELCOME])
    for (let i = 1; i <= 60; i++)
      add(world.store.messages, { ...first, channelId, id: `${channelId}_${i}`, content: `${i}\n\n${channelId}` })
  const { page, below } = await visit(world, await world.member('ann'))
  // The page starts in general, so each click really changes the place, and both are opened again
  // after having been left.
  for (const id of [WELCOME, GENERAL, WELCOME, GENERAL]) {
    await page.locator(`[data-channel-id="${id}"]`).click()
    await page.locator(`#msg-${id}_60`).waitFor()
    // The second callback comes one frame after the first, so adjustments made in the next frame
    // are done. `below` is then read once, without polling, because the list should already stand
    // at its end.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
    expect(await below()).toBe(0)
  }

  await page.locator(`#msg-${GENERAL}_60`).hover()
  // The wheel acts on what is under the pointer, hence the hover before it. The new message must
  // then be counted on the button and not pull the reader down.
  await page.mouse.wheel(0, -1_500)
  await expect.poll(below).toBeGreaterThan(1_000)
  await bo.post(`/api/channels/${GENERAL}/messages`, { content: 'while ann reads' })
  await page.getByRole('button', { name: '1 new · Jump to present' }).click()
  await expect.poll(below).toBe(0)
})

test('On a phone, a touch brings what can be done with a message, and the first button what the line has no room for', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { message } = (await ann.post(`/api/channels/${GENERAL}/messages`, { content: 'from the pier' })).body
  const answer = { content: 'nice', threadParent: message.id }
  const { message: nice } = (await bo.post(`/api/channels/${GENERAL}/messages`, answer)).body
  // `tap()` works only in a context with touch.
  const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
  const { page, composer, row, texts } = await visit(world, ann, GENERAL, phone)
  await page.locator('#toasts').getByRole('button', { name: 'Dismiss notification' }).first().tap()

  await row('from the pier').getByRole('button', { name: 'open thread' }).tap()
  await expect.poll(texts).toEqual(['from the pier', 'nice'])
  await page.locator('#toasts').getByRole('button', { name: 'Dismiss notification' }).first().tap()
  await row('nice').locator('.text').tap()
  await row('nice').getByRole('toolbar').waitFor()
  // The message goes while its toolbar is open. The remaining row has to answer a tap as before.
  await bo.delete(`/api/messages/${nice.id}`)
  await expect.poll(texts).toEqual(['from the pier'])
  await row('from the pier').locator('.text').tap()
  await row('from the pier').getByRole('toolbar').getByRole('button', { name: 'More' }).tap()
  // The narrow toolbar keeps this behind 'More', just as the poll is found behind the composer's
  // first button.
  await page.getByRole('menuitem', { name: 'Bookmark' }).tap()
  await expect.poll(() => world.store.bookmarks.map(({ content }) => content)).toEqual(['from the pier'])
  await row('from the pier').getByRole('toolbar').getByRole('button', { name: 'Reply' }).tap()
  await expect.poll(() => composer.getAttribute('placeholder')).toContain('Replying to ann…')
  await page.getByRole('button', { name: 'Attach & more' }).tap()
  await page.getByRole('menuitem', { name: 'Poll' }).tap()
  await page.getByLabel('Question').waitFor()
})

test('Enter that confirms a word in an input method sends nothing', async () => {
  const world = await openWorld()
  const { page, composer } = await visit(world, await world.member('ann'))
  const before = written(world).length
  await composer.focus()
  // Playwright's keyboard can't compose text, so the browser's own protocol is used, which only
  // Chromium offers.
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: 'にほん', selectionStart: 3, selectionEnd: 3 })
  // While the word is still being composed, Enter belongs to the input method, so the text has to
  // stay in the composer. `insertText` then commits 日本 in its place, and the next Enter sends it.
  await composer.press('Enter')
  expect(await composer.inputValue()).toContain('にほん')
  await keyboard.send('Input.insertText', { text: '日本' })
  await composer.press('Enter')
  await page.locator('.message', { hasText: '日本' }).waitFor()
  // Only what came after `before` is compared: a single message, without the unfinished にほん.
  expect(written(world).slice(before)).toEqual(['日本'])
})

test('Whoever follows a talk keeps following it when the list is full', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const { message: first } = (await ann.post(`/api/channels/${GENERAL}/messages`, { content: 'first' })).body
  const { page, below } = await visit(world, ann)
  // The messages are only announced to those connected and not stored, so the page's list grows
  // from live events alone. `arrive(500, 'many')` gives the ids m_many1 to m_many500.
  const arrive = (count: number, name: string) => {
    for (let i = 1; i <= count; i++) {
      const message = { ...first, id: `m_${name}${i}`, content: `${name} ${i}`, createdAt: new Date().toISOString() }
      world.emit(`channel:${GENERAL}`, 'message_create', message)
    }
  }
  arrive(500, 'many')
  await page.locator('#msg-m_many500').waitFor()
  // From here a new row comes as an old one goes, and after each the list must still stand at its
  // end. In all 1 + 500 + 12 = 513 messages were shown to the page, and 500 rows remain.
  for (let i = 1; i <= 12; i++) {
    arrive(1, `next${i}_`)
    await page.locator(`#msg-m_next${i}_1`).waitFor()
    await expect.poll(below).toBe(0)
  }
  expect(await page.locator('.message').count()).toBe(500)
})

test('A row shows what became known after it was drawn: who is spoken to, and whether a film has its lighter copy', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { page, row } = await visit(world, ann)
  const { body } = await bo.post(`/api/channels/${GENERAL}/messages`, { content: 'for @cy' })
  await bo.post(`/api/channels/${GENERAL}/messages`, { content: 'and for all' })
  await row('and for all').waitFor()
  const cy = await world.member('cy')
  // The film is only described and never uploaded: the test looks at the address the video is
  // given and at what the page asks for.
  const film = { url: '/uploads/pier.mp4', name: 'pier.mp4', mime: 'video/mp4', size: 9, needsProxy: true }
  const message = { ...body.message, id: 'm_film', content: 'a film', authorId: cy.id, attachments: [film] }
  world.emit(`channel:${GENERAL}`, 'message_create', message)
  await row('for @cy').getByRole('button', { name: '@cy' }).waitFor()
  // There is no copy yet.
  const source = () => row('a film').locator('video').getAttribute('src')
  await expect.poll(source).toBe('/uploads/pier.mp4')
  // Set up before the event, as the request may follow it at once. The event lists no renditions,
  // and the page still asks for the copy named after the film.
  const copy = page.waitForRequest('**/uploads/pier.360p.mp4')
  world.emit(`channel:${GENERAL}`, 'renditions_ready', { url: film.url, renditions: [] })
  await copy
})

test('Incognito, nobody learns that someone writes or has read', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { dm } = (await bo.post('/api/dms', { memberIds: [ann.id] })).body
  await bo.post(`/api/dms/${dm.id}/settings`, { readReceipts: true })
  // Gathers both kinds of trace: the ids of those the server hears typing, and the addresses of
  // Ann's requests that end in '/read'. It has to be empty at the end. Bo switches read receipts
  // on first, so that a missing one isn't due to that setting.
  const told: string[] = []
  world.hear('typing', ({ userId }) => void told.push(userId))
  const { page, composer, row, say } = await visit(world, ann)
  page.on('request', (request) => void (/\/read$/.test(request.url()) && told.push(request.url())))
  await page.evaluate((id) => {
    // Set in the page's own state, before Ann types anything.
    Reflect.get(globalThis, 'S').accounts[id].incognito = true
  }, ann.id)
  await composer.pressSequentially('hidden')
  await composer.press('Enter')
  await row('hidden').waitFor()
  await page.evaluate((id) => (location.hash = `#c=${id}`), dm.id)
  await bo.post(`/api/channels/${dm.id}/messages`, { content: 'Read this?' })
  await row('Read this?').waitFor()
  // The answer gives a late notice time to turn up before `told` is checked.
  await say('answer')
  await row('answer').waitFor()
  expect(told).toEqual([])
})

test('Each account on a device has its own drafts, and finds them on its other devices until they are sent', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  // The entitlement is put into the records before either account opens a page.
  for (const { record } of [ann, bo]) record.entitlements.push('drafts_plus')
  const { page, composer } = await visit(world, ann, WELCOME)
  const kept = () => page.evaluate(() => localStorage.getItem('bm_drafts'))
  const shownTo = async ({ token }: Member) => {
    // The token changes while the browser's storage stays, as when two people share a device.
    // Waiting for a message before reading the composer gives the page time to load.
    await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
    await page.reload()
    await page.locator('.message').first().waitFor()
    return composer.inputValue()
  }
  await composer.pressSequentially("ann's secret")
  // The draft must have reached the storage before the reload, or it would be lost with the page.
  await expect.poll(kept).toContain("ann's secret")
  expect(await shownTo(bo)).toBe('')
  await composer.pressSequentially("bo's own")
  await expect.poll(kept).toContain("bo's own")
  expect(await shownTo(ann)).toBe("ann's secret")
  expect(await shownTo(bo)).toBe("bo's own")

  // The first page now belongs to Bo, so Ann has no other connection and `visit` can count exactly
  // one.
  const elsewhere = await visit(world, ann, WELCOME)
  await expect.poll(() => elsewhere.composer.inputValue()).toBe("ann's secret")
  await elsewhere.composer.press('Enter')
  // Sending clears Ann's draft on the server as well. Bo's draft for the same channel stays, since
  // drafts are kept for each account.
  await expect.poll(async () => (await ann.get('/api/drafts')).body.drafts).toEqual({})
  expect((await bo.get('/api/drafts')).body.drafts[WELCOME].text).toBe("bo's own")
})
