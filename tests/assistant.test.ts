/** Helpers of those who write: GIFs, paintings, the assistant, translations, reading aloud, dictation, other displays. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openTestService } from '../server/test-service.ts'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const GENERAL = 'c_general'

async function openWorld() {
  // Answers by the address asked for. Image requests get 20,000 bytes labelled as PNG. A request
  // to translate gets its text back in capitals and in bold tags, so "Guten Tag" becomes "<b>GUTEN
  // TAG</b>". Anything else counts as a question to the assistant and gets the Markdown about the
  // moon.
  const { settings, asked } = await openTestService((url) => {
    if (url.startsWith('/imageService')) return { type: 'image/png', body: Buffer.alloc(20_000) }
    // The text to translate stands between the end of the instructions and the query. The `s` flag
    // lets it span several lines, and without a match it falls back to empty, which picks the
    // assistant's answer.
    const [, text = ''] = /nothing else:\n\n(.*)\?model/s.exec(url) ?? []
    return { body: text ? `<b>${text.toUpperCase()}</b>` : 'The **moon**.' }
  })
  return { asked, world: await openTestWorld({ ...settings, publicDir: `${inject('installation')}/public` }) }
}
type World = Awaited<ReturnType<typeof openWorld>>['world']

/** The browser's voices and ears, which say and hear what the test tells them. */
const SPEECH = `
  window.said = []
  window.SpeechSynthesisUtterance = class { constructor(text) { this.text = text } }
  Object.defineProperty(window, 'speechSynthesis', { value: { getVoices: () => [], cancel() {}, speak: ({ text }) => said.push(text) } })
  window.SpeechRecognition = class { start() { window.ears = this } stop() { this.onend() } }`

/**
 * The channel must already hold a message, since the page counts as ready when the first one
 * shows. `query` goes before the hash, as in "/?tv#c=c_general".
 */
async function visit(world: World, { token }: Member, query = '') {
  const page = await openPage()
  await page.addInitScript(SPEECH)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(`${world.address}/${query}#c=${GENERAL}`)
  await page.locator('.message').first().waitFor()
  return page
}

/**
 * Several notices with the same words may be up at once, and waiting on more than one match would
 * throw, hence `first`.
 */
const noticed = (page: Page, text: string) => page.locator('.toast', { hasText: text }).first().waitFor()
const say = (member: Member, content: string) => member.post(`/api/channels/${GENERAL}/messages`, { content })

test('GIFs of the world’s own stand in for the web’s, and paintings are paid for, sent and worn', async () => {
  const { world } = await openWorld()
  // The first member looks after the world, and staff spend freely. Ann has to come second for her
  // painting to cost her anything.
  await world.member('founder')
  const ann = await world.member('ann')
  await say(ann, 'Hello')
  ann.record.diamonds = 30
  const page = await visit(world, ann)
  const studio = page.locator('#media-studio')
  const gifs = studio.locator('.gifs button')
  await page.locator('#btn-gif').click()
  await expect.poll(() => gifs.count()).toBe(9)
  await studio.getByRole('button', { name: 'Party', exact: true }).click()
  await expect.poll(() => gifs.count()).toBe(3)
  // Takes the category off again, so that the search isn't limited to the three party GIFs.
  await studio.getByRole('button', { name: 'All', exact: true }).click()
  await page.locator('#gif-q').fill('Dance')
  await page.locator('#gif-q').press('Enter')
  await expect.poll(() => gifs.count()).toBe(2)
  await gifs.first().click()
  // Looks in the store afresh at each call, so a poll sees messages that arrive later.
  const last = () => world.store.messages.findLast(({ authorId }) => authorId === ann.id)
  // Clicking a GIF sends it at once, as a Markdown image with a full address.
  await expect.poll(() => last()?.content).toBe(`![gif](${world.address}/gifs/dance.gif)`)

  await page.locator('#btn-gif').click()
  await studio.getByRole('tab', { name: 'AI Art' }).click()
  await page.locator('#art-tier').selectOption('hd')
  await page.locator('#art-prompt').fill('a dragon')
  await page.locator('#art-prompt').press('Enter')
  await page.locator('#art-status', { hasText: 'Done (pollinations)' }).waitFor()
  // The painting in this tier cost 10 of her 30 diamonds.
  expect(ann.record.diamonds).toBe(20)
  await studio.getByRole('button', { name: 'Avatar' }).click()
  await noticed(page, 'Avatar updated with your AI art')
  expect(ann.record.avatar).toMatch(/^\/uploads\/ai-/)
  await studio.getByRole('button', { name: 'Rail icon' }).click()
  await noticed(page, 'Rail picture set for')
  await studio.getByRole('button', { name: 'Send', exact: true }).click()
  // The message carries the same uploaded file that became the avatar, with no second painting or
  // payment.
  await expect.poll(() => last()?.attachments[0]?.url).toBe(ann.record.avatar)
  expect(await page.evaluate(() => localStorage.bm_aitier)).toBe('hd')
})

test('The assistant answers, and foreign words are translated, one by one or all on screen', async () => {
  const { world, asked } = await openWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  await say(bob, 'Guten Tag')
  const page = await visit(world, ann)
  await page.locator('#btn-more').click()
  await page.getByRole('menuitem', { name: 'Chat with BrimAI' }).click()
  const thread = page.locator('#ai-thread')
  await thread.getByText('ask me anything').waitFor()
  // The second question follows without waiting for an answer to the first.
  for (const question of ['<i>What</i> pulls the tides?', 'And the wind?']) {
    await page.locator('#ai-question').fill(question)
    await page.locator('#ai-question').press('Enter')
  }
  // The answer's Markdown becomes a real bold element, while the tags in the question below stay
  // plain text.
  await thread.locator('b', { hasText: /^moon$/ }).waitFor()
  await thread.getByText('<i>What</i> pulls the tides?').waitFor()
  await page.locator('#ai-send').click()
  // This wait is strict: it would throw if the notice stood in the thread twice.
  await thread.getByText('⚠️ BrimAI is thinking — 5s between questions').waitFor()
  // The placeholder ends in an ellipsis, so the notice above, which also has the word "thinking",
  // isn't counted.
  expect(await thread.getByText('thinking…').count()).toBe(0)
  await page.keyboard.press('Escape')

  await page.locator('#btn-more').click()
  await page.getByRole('menuitem', { name: 'Translate the screen' }).click()
  await noticed(page, 'Screen translation is Translate Tier 3')
  // Granted directly on the record, so the page is reloaded to learn of it.
  ann.record.entitlements.push('translate_t1', 'translate_t3')
  await page.reload()
  // Ignores case because the translation is in capitals: the same locator has to find the message
  // before, during and after it.
  const text = page.locator('.message .text', { hasText: /guten tag/i })
  await text.click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Translate…' }).click()
  await page.locator('#input-field').fill('English')
  await page.keyboard.press('Enter')
  await page.locator('#trans-text', { hasText: '<b>GUTEN TAG</b>' }).waitFor()
  await page.keyboard.press('Escape')
  await page.evaluate(() => localStorage.setItem('bm_autotrans', '1'))
  await page.locator('#btn-more').click()
  await page.getByRole('menuitem', { name: 'Translate the screen' }).click()
  await text.getByText('<b>GUTEN TAG</b>').waitFor()
  await page.locator('#btn-more').click()
  // Picking the entry a second time puts the original words back.
  await page.getByRole('menuitem', { name: 'Translate the screen' }).click()
  await expect.poll(() => text.innerText()).toBe('Guten Tag')
  // Neither a link, even with a foreign letter in it, nor plain English may cost a request to the
  // service. The link is posted first, so once the later message shows, the page has had both.
  const before = asked.length
  await say(bob, 'https://example.org/ä')
  await say(bob, 'plain words')
  await page.locator('.message', { hasText: 'plain words' }).waitFor()
  expect(asked).toHaveLength(before)
})

test('Words are dictated and read aloud, and the conversation shows on other displays', async () => {
  const { world } = await openWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  await say(ann, 'Only my own')
  const page = await visit(world, ann)
  const field = page.locator('#msg-input')
  await field.fill('Hello')
  await page.locator('#btn-dictate').click()
  // The stubbed recogniser puts itself in `ears` when it starts, which lets the test speak for the
  // browser. The two results are joined and set after the typed word with one space: "Hello",
  // "dear" and " world" give "Hello dear world".
  await page.evaluate(`ears.onresult({ results: [[{ transcript: 'dear' }], [{ transcript: ' world' }]] })`)
  expect(await field.inputValue()).toBe('Hello dear world')
  // The stub's `stop` calls `onend` straight away, and that has to clear the recording state.
  await page.locator('#btn-dictate.recording').click()
  await page.locator('#btn-dictate:not(.recording)').waitFor()
  // Three clicks select the whole paragraph, and the selection brings up the button that reads it
  // aloud.
  await page.locator('.message .text', { hasText: 'Only my own' }).click({ clickCount: 3 })
  await page.locator('#speak-pop').click()
  expect(await page.evaluate('said')).toEqual(['Only my own'])
  expect(await page.locator('#speak-pop').count()).toBe(0)

  const watch = await visit(world, ann, '?overlay&watch')
  expect(await watch.locator('#composer').isVisible()).toBe(false)
  const thumb = watch.locator('#watch-bar').getByRole('button', { name: 'React 👍' })
  // Bob writes last, so the reaction is looked for on the newest message in the store.
  await say(bob, 'Dinner?')
  await watch.locator('.message', { hasText: 'Dinner?' }).waitFor()
  await thumb.click()
  await expect.poll(() => world.store.messages.at(-1)?.reactions[0]?.emoji).toBe('👍')

  const tv = await visit(world, ann, '?tv')
  const name = tv.locator('#chan-name')
  const first = await name.innerText()
  // With the cursor in the message field the arrows belong to the typing, so the channel must
  // stay. After the blur the same key moves to another channel, and the opposite one returns to
  // the first.
  await tv.locator('#msg-input').click()
  await tv.keyboard.press('ArrowDown')
  expect(await name.innerText()).toBe(first)
  await tv.locator('#msg-input').blur()
  await tv.keyboard.press('ArrowDown')
  await expect.poll(() => name.innerText()).not.toBe(first)
  await tv.keyboard.press('ArrowUp')
  await expect.poll(() => name.innerText()).toBe(first)
})
