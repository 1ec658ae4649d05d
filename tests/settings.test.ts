/** The settings: what someone chooses for their device shows at once, and is still there after a reload. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

async function enter(world: World, { token }: Member, settings = {}) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript(
    ([token, settings]) => {
      // Init scripts run on every load, so both values are set only where nothing is stored yet. A
      // plain assignment would undo at each reload what the test has just changed, and no test
      // could show that a choice lasts.
      localStorage.brimlake_token ??= token
      localStorage.bm_settings ??= settings
    },
    [token, JSON.stringify(settings)] as const,
  )
  await page.goto(world.address)
  await page.locator('#you-name').waitFor()
  return page
}

const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()

/**
 * The settings are opened only if they aren't open already, so this may be called at any time. It
 * returns once the pane is visible.
 */
async function openTab(page: Page, name: string) {
  if (!(await page.locator('#settings[open]').count()))
    await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.locator(`#settings [data-tab="${name}"]`).click()
  await page.locator(`#settings [data-pane="${name}"]`).waitFor()
}

/** A variable of the page, as everything on it reads it. */
const variable = (page: Page, name: string) =>
  page.evaluate((name) => getComputedStyle(document.body).getPropertyValue(name).trim(), name)
const mark = (page: Page, name: string) => page.evaluate((name) => document.body.dataset[name], name)

test('A theme is bought where it shows, goes on with its glow, and stays', async () => {
  const world = await openWorld()
  await world.member('founder')
  const ann = await world.member('ann')
  // The record is changed before the page opens, so the page starts out with it. The 200 diamonds
  // are exactly the price of the theme bought below, which leaves 0.
  Object.assign(ann.record, { diamonds: 200, entitlements: ['glow_hotpink'] })
  // What someone no longer has does not show.
  const page = await enter(world, ann, { theme: 'galaxy' })
  expect(await mark(page, 'theme')).toBe('dark')

  await openTab(page, 'appearance')
  const card = page.locator('.theme', { hasText: 'Kitty Bow' })
  await card.click()
  await page.locator('#confirm-yes', { hasText: 'Unlock 💎200' }).click()
  await noticed(page, 'Paired glow auto-equipped')
  // Buying a theme puts on the glow that goes with it, because Ann already owns that glow.
  expect(ann.record).toMatchObject({ diamonds: 0, glow: 'glow_hotpink' })
  expect([await mark(page, 'theme'), await variable(page, '--accent')]).toEqual(['kittybow', '#ff69b4'])

  await page.locator('.theme', { hasText: 'Akame Bloom' }).click()
  // This theme isn't sold here: the click only points to the shop, and the one in use stays.
  await noticed(page, 'Akame Bloom — find it in the 💎 Shop')
  await page.reload()
  // The page was opened with "galaxy" as its setting, so seeing the bought theme here shows that
  // the later choice was stored.
  await expect.poll(() => mark(page, 'theme')).toBe('kittybow')

  await openTab(page, 'appearance')
  await page.locator('#set-bg-url').fill('https://example.org/lake.bmp')
  await page.locator('#set-bg-url-go').click()
  await noticed(page, 'That must be a direct image/GIF link')
  // A path on the same server will do, the ending may be in capitals, and a query may follow it.
  // The .bmp before was refused for its ending.
  await page.locator('#set-bg-url').fill('/uploads/lake.WEBP?1')
  await page.locator('#set-bg-url-go').click()
  const behind = page.locator('#theme-bg')
  await expect.poll(() => behind.evaluate((own) => getComputedStyle(own).backgroundImage)).toContain('lake.WEBP')
  // A background of one's own takes the place of the bought theme: the page goes back to dark and
  // its accent.
  expect([await mark(page, 'theme'), await variable(page, '--accent')]).toEqual(['dark', '#5865F2'])
})

test('The layout lab, the reading aids and own styles reach the page, later ones over earlier ones', async () => {
  const world = await openWorld()
  // The unknown zoom "odd" has to fall back to the normal size of 16px, and the width of the side
  // is stored as 240 though nobody set it.
  const page = await enter(world, await world.member('ann'), { sparkle: true, cvd: 'tritan', zoom: 'odd' })
  expect(await page.evaluate(() => [document.documentElement.style.fontSize, localStorage.bm_side_w])).toEqual([
    '16px',
    '240',
  ])
  // The palette for colour vision wins over the theme's own accent, which would be #5865F2 in
  // dark.
  expect(await variable(page, '--accent')).toBe('#0072B2')
  await page.locator('.fxlayer').waitFor({ state: 'attached' })
  expect(await page.title()).toBe('⚡ Brimlake')

  await openTab(page, 'appearance')
  // A colour picked in the lab wins over that palette in turn.
  await page.locator('#lab-accent').fill('#123456')
  expect(await variable(page, '--accent')).toBe('#123456')
  await page.locator('#lab-preset').selectOption('brim')
  const sizes = async () =>
    Promise.all(['--side-w', '--radius', '--radius-s', '--accent'].map((own) => variable(page, own)))
  // A preset changes the sizes only; the accent picked by hand stays.
  expect(await sizes()).toEqual(['300px', '14px', '9px', '#123456'])
  await page.locator('#lab-reset').click()
  // Resetting the lab takes its accent away too, and what shows again is the palette's colour, not
  // the theme's.
  expect(await sizes()).toEqual(['240px', '8px', '5px', '#0072B2'])
  const before = await page.locator('#side').boundingBox()
  await page.locator('#set-zoom').selectOption('XL')
  await noticed(page, 'UI zoom → Extra large')
  const after = await page.locator('#side').boundingBox()
  // The side grows to 1.25 times its width, from 240 to 300, but must keep its height, or its
  // lower end would leave the window.
  expect(after).toMatchObject({ height: before?.height, width: 1.25 * (before?.width ?? 0) })

  await openTab(page, 'css')
  // This style tries to end its own element and leaves a brace open. The next one has to replace
  // it completely and work as if it had never been there.
  await page.locator('#set-css').fill('#side { outline: 3px solid </style><b>red')
  await page.locator('#save-css').click()
  await page.locator('#set-css').fill('#side { opacity: 0.5 }')
  await page.locator('#save-css').click()
  const opacity = () => page.locator('#side').evaluate((own) => getComputedStyle(own).opacity)
  expect(await opacity()).toBe('0.5')
  await page.reload()
  await expect.poll(opacity).toBe('0.5')
})

test('A shared theme loads nothing, whatever its world lets through', async () => {
  const world = await openWorld()
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  const { id } = (await founder.post('/api/themes/submit', { name: 'Dusk', css: 'b{}' })).body
  await founder.post(`/api/admin/themes/${id}`)
  // The theme is changed in the store itself, after it was approved, so no check made on
  // submitting plays a part. What the page does with it is all that counts.
  const [theme] = world.store.themes ?? []
  if (theme)
    theme.css = `@import "https://spy.example/a"; @font-face { font-family: Spy; src: url(https://spy.example/b) }
      #side { opacity: 0.5; font-family: Spy; background: url(https://spy.example/c) }`
  const page = await enter(world, ann)
  const asked: string[] = []
  // Listening starts before the theme is chosen, so that every request it causes from then on is
  // in the list.
  page.on('request', (request) => void asked.push(request.url()))
  await openTab(page, 'appearance')
  await page.locator('#market-apply').click()
  await noticed(page, 'Pick a community theme first')
  await page.locator('#set-market-theme').selectOption({ label: 'Dusk — founder' })
  await page.locator('#market-apply').click()
  await noticed(page, 'Community theme applied')
  // The harmless rule has to work. Without this, the empty list below could just mean that the
  // theme was never applied.
  expect(await page.locator('#side').evaluate((own) => getComputedStyle(own).opacity)).toBe('0.5')
  expect(asked.filter((url) => url.includes('spy'))).toEqual([])
})

test('Quiet hours, watch words and the gateway are kept; data goes out, comes back, and a cleared device stays signed in', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const page = await enter(world, ann, { theme: 'light' })
  await openTab(page, 'security')
  await page.locator('#quiet-on').check()
  await noticed(page, 'Quiet hours on')
  // Midnight is the edge case: 0 has to be kept as an hour and not taken for an empty field. It is
  // stored when the field loses focus, and the end of 7 was never touched.
  await page.locator('#quiet-start').fill('0')
  await page.locator('#quiet-start').blur()
  const kept = (key: string) => page.evaluate((key) => localStorage.getItem(key), key)
  expect(JSON.parse((await kept('bm_quiet')) ?? '')).toEqual({ start: 0, end: 7, off: false })
  await page.locator('#watchwords-btn').click()
  // There are five entries between the commas, one of them blank and one a repetition in capitals;
  // three are counted.
  await page.locator('#input-field').fill('Cat, dog, a, , CAT')
  await page.locator('#input-ok').click()
  await noticed(page, 'Watching 3 words')

  await page.locator('#sms-url').fill('http://gateway.example/send')
  await page.locator('#sms-dm').check()
  await page.locator('#sms-save').click()
  await noticed(page, 'SMS alerts off')
  // The plain http address is not kept, which leaves the alerts off, but the choice of events is
  // saved all the same.
  expect([await page.locator('#sms-url').inputValue(), ann.record.smsEvents]).toEqual(['', ['dm']])

  const file = (text: string) => ({ name: 'takeout.json', mimeType: 'application/json', buffer: Buffer.from(text) })
  const give = (text: string) => page.locator('#takeout-file').setInputFiles(file(text))
  // The three files are valid JSON that is no takeout, text that can't be parsed, and a takeout
  // with a single field. Each gets an answer of its own.
  await give('{"theme":"dark"}')
  await noticed(page, 'That is not a Brimlake takeout file')
  await give('{')
  await noticed(page, 'Import failed:')
  await give('{"profile":{"bio":"Hello"}}')
  await noticed(page, 'Restored: bio')
  // Waiting for the download begins together with the click, as one that starts earlier would be
  // missed.
  const [download] = await Promise.all([page.waitForEvent('download'), page.locator('#export-data').click()])
  expect(download.suggestedFilename()).toBe('brimlake-takeout.json')

  await page.locator('#cache-clear').click()
  await page.locator('#confirm-yes').click()
  await noticed(page, 'Cache cleared')
  // Clearing takes the settings and the quiet hours, but the token stays, or the person would be
  // signed out.
  expect([await kept('bm_quiet'), await kept('bm_settings'), await kept('brimlake_token')]).toEqual([
    null,
    null,
    ann.token,
  ])
})

test('A translation goes with what someone writes, and stops when they say so', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  ann.record.entitlements.push('translate_t2')
  const page = await enter(world, ann)
  // The page's request is answered right here with a fixed text, so the test depends on no
  // translator.
  await page.route('**/api/translate', (route) => route.fulfill({ json: { translation: 'Stilles Wasser' } }))
  // One click moves the mode one step on: from off to "FOR ME", then "FOR ME + SENT", then off
  // again. The words given must therefore be those of the very next step.
  const mode = async (words: string) => {
    await openTab(page, 'access')
    await page.locator('#set-transmode').click()
    await page.locator('#set-transmode', { hasText: words }).waitFor()
  }
  const write = async (words: string) => {
    await page.locator('#msg-input').fill(words)
    await page.locator('#msg-input').press('Enter')
    // The store is polled for the words alone, so that the exact content, with or without a
    // translation, is left to the caller to check.
    await expect.poll(() => world.store.messages.at(-1)?.content).toContain(words)
    return world.store.messages.at(-1)?.content
  }
  await mode('FOR ME')
  await page.locator('#set-transmode').click()
  await page.locator('#set-transmode', { hasText: 'FOR ME + SENT' }).waitFor()
  // The settings have to be closed before anything can be written; the next change of mode opens
  // them again.
  await page.keyboard.press('Escape')
  expect(await write('Still water')).toBe('Still water\n🌐 Stilles Wasser')
  await mode('OFF')
  await page.keyboard.press('Escape')
  expect(await write('Waves')).toBe('Waves')
})
