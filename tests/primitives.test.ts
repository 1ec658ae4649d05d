/** What every screen is made of, tried out on the page of samples. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openPage } from './browser.ts'

/**
 * These run in the browser, inside callbacks given to page.evaluate; the declarations only let
 * those callbacks type-check here. They must be var, since let and const would not become
 * properties of globalThis.
 */
declare global {
  var toast: (words: string) => void
  var quietErr: (where: string, error: unknown) => void
  var ctxMenu: (x: number, y: number, items: unknown[]) => void
  var confirmModal: (title: string, text?: string, yes?: string) => Promise<boolean>
  var choiceModal: (title: string, options: { label: string; value: unknown }[]) => Promise<unknown>
  var inputModal: (title: string, ask?: string, value?: string | null, masked?: boolean) => Promise<string | null>
  /** What the questions of a test were answered, in the order of the answers. */
  var heard: unknown[]
}

/**
 * Each test calls this for itself, so notices, dialogs and answers never carry over from one test
 * to the next.
 */
async function samples() {
  const page = await openPage({ reducedMotion: 'reduce' })
  // Requests to localhost are answered with files from the public directory, so no server needs to
  // listen. Only the path of the address counts; a query is dropped. The route has to stand before
  // goto, or the page itself would not be found.
  await page.route('http://localhost/**', (route) =>
    route.fulfill({ path: `${inject('installation')}/public${new URL(route.request().url()).pathname}` }),
  )
  // Installed before the page loads, so that its timers are made on this clock and runFor can move
  // them ahead without real waiting.
  await page.clock.install()
  await page.goto('http://localhost/samples.html')
  await page.locator('#answer').waitFor()
  // Set after goto, because loading a document brings a fresh globalThis and would lose the list.
  await page.evaluate(() => {
    globalThis.heard = []
  })
  return page
}

/** What is on screen, with blanks as people see them. */
const texts = async (page: Page, selector: string) =>
  (await page.locator(selector).allInnerTexts()).map((text) => text.replace(/\s+/g, ' ').trim())

/**
 * This returns a serialised copy, so the list has to be fetched again after each step. Null, 0 and
 * false come through as themselves, which the dialog tests rely on.
 */
const answers = (page: Page) => page.evaluate(() => globalThis.heard)

test('Notices don’t repeat themselves, stay four at most, and wait under the pointer', async () => {
  const page = await samples()
  const say = (...words: string[]) =>
    page.evaluate((all) => {
      for (const one of all) toast(one)
    }, words)
  const shown = () => texts(page, '.toast')

  // Both calls happen within one evaluate, hence in the same moment, and the second adds nothing.
  await say('✅ Saved', '✅ Saved')
  expect(await shown()).toEqual(['✅ Saved'])
  await page.clock.runFor(2_100)
  // Five different notices compete for four places: the one said first is gone and the other four
  // stand in the order they were said. The tags of the fourth come back from innerText, so words
  // are shown as text and not parsed as markup.
  await say('✅ Saved', 'two', 'third', '<b>four</b>', 'five')
  expect(await shown()).toEqual(['two', 'third', '<b>four</b>', 'five'])

  // The pointer holds only the notice it rests on; the others run out during the five seconds.
  await page.getByText('third').hover()
  await page.clock.runFor(5_000)
  expect(await shown()).toEqual(['third'])
  await page.mouse.move(5, 5)
  // Leaving does not drop the notice at once. It is still there after 1,400 ms and gone after
  // 1,400 + 500 = 1,900 ms, so its remaining time ends between the two.
  await page.clock.runFor(1_400)
  expect(await shown()).toEqual(['third'])
  await page.clock.runFor(500)
  expect(await shown()).toEqual([])

  await say('six', 'seven')
  await page.getByLabel('Dismiss notification').first().click()
  expect(await shown()).toEqual(['seven'])
})

test('Failures in the background are always logged and seldom shown', async () => {
  const page = await samples()
  const warnings: string[] = []
  // Listening has to begin before the failures, since console messages that came earlier are not
  // repeated.
  page.on('console', (message) => warnings.push(message.text()))
  await page.evaluate(() => {
    // An Error is logged by its message, anything else as it is. Two failures in one moment give
    // two log lines but a single notice, for the first.
    quietErr('media-cache', new Error('full'))
    quietErr('jump-pill', 'gone')
  })
  expect(warnings).toEqual(['[brimlake:media-cache] full', '[brimlake:jump-pill] gone'])
  expect(await texts(page, '.toast')).toEqual(['⚠️ Hiccup in media-cache — retry, or reload if it sticks'])
  // Ten seconds clear the first notice and also end the pause between notices, so the source that
  // was passed over before is now shown.
  await page.clock.runFor(10_000)
  await page.evaluate(() => quietErr('jump-pill', 'gone'))
  expect(await texts(page, '.toast')).toEqual(['⚠️ Hiccup in jump-pill — retry, or reload if it sticks'])
})

test('Copying says what was copied, or that the browser forbids it', async () => {
  const page = await samples()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const copy = async () => {
    await page.locator('#menu').click()
    await page.getByText('Copy channel link').click()
    await page.locator('.toast').last().waitFor()
  }
  await copy()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('http://localhost/samples.html')
  // An own property on navigator hides the one inherited from its prototype, so the page now finds
  // no clipboard at all.
  await page.evaluate(() => Object.defineProperty(navigator, 'clipboard', { value: undefined }))
  await copy()
  expect(await texts(page, '.toast')).toEqual(['📋 Message link copied', '⚠️ Copy blocked by browser'])
})

test('The menu stays whole inside the window, and closes before its entry acts', async () => {
  const page = await samples()
  const menu = page.locator('#ctx-menu')
  // Functions cannot be passed from the test into the page, so the entries are built there. Each
  // one notes whether the menu was hidden at the moment its callback ran, which proves the order
  // of closing and acting.
  const openAt = (x: number, y: number) =>
    page.evaluate(
      ([x = 0, y = 0]) => {
        const note = (what: string) => () =>
          heard.push(`${what}, menu ${document.getElementById('ctx-menu')?.hidden ? 'closed' : 'open'}`)
        ctxMenu(x, y, [
          { icon: '📌', label: 'Pin <i>it</i>', fn: note('pinned') },
          { sep: true },
          { label: 'Archive', disabled: true, fn: note('archived') },
        ])
      },
      [x, y],
    )

  await openAt(0, 0)
  expect(await menu.boundingBox()).toMatchObject({ x: 8, y: 8 })
  // The menu keeps 8 pixels from each edge. Asked for at 1440, 900, its far corner ends at 1440 −
  // 8 = 1432 and 900 − 8 = 892; rounding absorbs fractional sizes.
  await openAt(1440, 900)
  const { x = 0, y = 0, width = 0, height = 0 } = (await menu.boundingBox()) ?? {}
  expect([x + width, y + height].map(Math.round)).toEqual([1432, 892])

  // Without force, Playwright would wait for the disabled entry to become enabled until it timed
  // out. The click must neither act nor close the menu.
  await page.getByText('Archive', { exact: true }).click({ force: true })
  expect([await menu.isVisible(), await answers(page)]).toEqual([true, []])
  await page.getByText('Pin <i>it</i>').click()
  expect([await menu.isVisible(), await answers(page)]).toEqual([false, ['pinned, menu closed']])

  for (const close of [() => page.keyboard.press('Escape'), () => page.mouse.click(5, 5)]) {
    await openAt(300, 300)
    expect(await menu.isVisible()).toBe(true)
    await close()
    expect(await menu.isVisible()).toBe(false)
  }
})

test('By keyboard, the menu opens beside its button and gives the focus back', async () => {
  const page = await samples()
  await page.locator('#menu').focus()
  await page.keyboard.press('Enter')
  // A click made by a key carries no pointer position. Taken as 0, 0 it would put the menu at y =
  // 8, as in the test above, so a y over 100 shows that the button was used instead.
  expect((await page.locator('#ctx-menu').boundingBox())?.y).toBeGreaterThan(100)
  await page.keyboard.press('Tab')
  expect(await texts(page, ':focus')).toEqual(['Mark as read'])
  await page.keyboard.press('Escape')
  expect(await page.locator('#menu:focus').count()).toBe(1)
})

test('Questions asked in one moment are answered one by one, and each kind has its own line', async () => {
  const page = await samples()
  await page.evaluate(() => {
    // The three confirmations wait for each other, while the input dialog has a line of its own
    // and opens beside the first of them.
    for (const name of ['one', 'two', 'three'])
      confirmModal(`Delete ${name}?`).then((answer) => heard.push(`${name} ${answer}`))
    inputModal('Name', 'Say it', null).then((answer) => heard.push(answer))
  })
  const titles = () => texts(page, 'dialog[open] h2')
  expect(await titles()).toEqual(['Delete one?', 'Name'])
  // The input is answered first, so its empty string heads the list. Started with null and left
  // untouched, the field gives '' and not null.
  await page.locator('#input-ok').click()
  await page.locator('#confirm-yes').click()
  expect(await titles()).toEqual(['Delete two?'])
  // Leaving a confirmation by Escape or by its close button counts as false, and the next in line
  // opens.
  await page.keyboard.press('Escape')
  expect(await titles()).toEqual(['Delete three?'])
  await page.getByRole('button', { name: 'Close dialog' }).click()
  expect(await titles()).toEqual([])
  expect(await answers(page)).toEqual(['', 'one true', 'two false', 'three false'])
})

test('A dialog answers what was typed or chosen, and null when it was left', async () => {
  const page = await samples()
  const ask = (kind: 'input' | 'masked' | 'choice') =>
    page.evaluate((kind) => {
      const options = [{ label: 'None', value: 0 }]
      const question = kind === 'choice' ? choiceModal('Pick', options) : inputModal('?', '', 'old', kind === 'masked')
      // The promise is not returned; otherwise evaluate would wait for an answer that the test can
      // give only afterwards.
      question.then((answer) => heard.push(answer))
    }, kind)
  const field = page.locator('#input-field')

  await ask('masked')
  expect(await field.getAttribute('type')).toBe('password')
  // Typing replaces 'old' instead of adding to it, and the blanks around the word are kept. The
  // next question finds the same field turned back from password to text.
  await page.keyboard.type(' new ')
  await page.keyboard.press('Enter')
  await ask('input')
  expect([await field.getAttribute('type'), await field.inputValue()]).toEqual(['text', 'old'])
  await page.keyboard.press('Escape')
  await ask('choice')
  await page.getByRole('button', { name: 'None' }).click()
  // The choice is asked twice to tell a chosen 0, which is falsy, from null for a dialog that was
  // left.
  await ask('choice')
  await page.getByRole('button', { name: 'Close dialog' }).click()
  expect(await answers(page)).toEqual([' new ', null, 0, null])
})

test('A dialog holds the focus, starts on the way out, and gives the focus back', async () => {
  const page = await samples()
  const focused = () => texts(page, ':focus')
  await page.locator('#confirm').focus()
  await page.keyboard.press('Enter')
  // Starting on Cancel means that a stray Enter deletes nothing. With two buttons, Tab goes round
  // in both directions.
  expect(await focused()).toEqual(['Cancel'])
  await page.keyboard.press('Tab')
  expect(await focused()).toEqual(['Delete'])
  await page.keyboard.press('Tab')
  expect(await focused()).toEqual(['Cancel'])
  await page.keyboard.press('Shift+Tab')
  expect(await focused()).toEqual(['Delete'])

  // A click in the corner of the window leaves the question open.
  await page.mouse.click(5, 5)
  expect(await texts(page, 'dialog[open] h2')).toEqual(['Delete message?'])
  await page.keyboard.press('Escape')
  expect(await focused()).toEqual(['Confirm'])
})

test('A refused form keeps what was typed', async () => {
  const page = await samples()
  await page.locator('#poll').click()
  const question = page.getByLabel('Question')
  await question.fill('taken')
  await page.keyboard.press('Enter')
  // The form's answer arrives on the installed clock, so time must move before the result can be
  // read.
  await page.clock.runFor(100)
  expect(await texts(page, '.toast')).toEqual(['⚠️ That poll exists already'])
  expect(await question.inputValue()).toBe('taken')
  await question.fill('free')
  await page.keyboard.press('Enter')
  await page.clock.runFor(100)
  expect(await page.locator('#answer').innerText()).toBe('"free"')
})

test('What comes from the world shows its newest answer, its absence, or a way on', async () => {
  const page = await samples()
  const pins = () => texts(page, '#pins')
  // Two loads are started in a row and both get time to finish; only the one asked for last may be
  // shown.
  await page.locator('#load-harbor').click()
  await page.locator('#load-empty').click()
  await page.clock.runFor(2_000)
  expect(await pins()).toEqual(['No pins here.'])
  await page.locator('#load-broken').click()
  await page.clock.runFor(400)
  expect((await pins())[0]).toContain('Messages did not load')
  await page.locator('#pins').getByRole('button', { name: 'Retry' }).click()
  await page.clock.runFor(100)
  expect(await page.locator('#pins .outlines').count()).toBe(1)
})

test('Arrows walk through tabs and through the menu', async () => {
  const page = await samples()
  const focused = () => texts(page, ':focus')
  const tabs = page.getByRole('tab')
  const names = await texts(page, '[role=tab]')
  await tabs.first().focus()
  await page.keyboard.press('ArrowRight')
  expect(await focused()).toEqual([names[1]])
  await page.keyboard.press('Home')
  // Home goes to the first tab, and ArrowLeft from there wraps round to the last.
  await page.keyboard.press('ArrowLeft')
  expect(await focused()).toEqual([names.at(-1)])

  await page.locator('#menu').focus()
  await page.keyboard.press('Enter')
  await page.keyboard.press('ArrowDown')
  expect(await focused()).toEqual(['Mark as read'])
  await page.keyboard.press('ArrowUp')
  // The last entry is whatever ArrowUp reaches from the first, so the test need not know its
  // label. Tab and Shift+Tab wrap at the same ends as the arrows.
  const last = await focused()
  await page.keyboard.press('Tab')
  expect(await focused()).toEqual(['Mark as read'])
  await page.keyboard.press('Shift+Tab')
  expect(await focused()).toEqual(last)
})
