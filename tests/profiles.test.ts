/** Profiles: making one's own, and looking at those of others. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * Like a real visit, but with the token in storage before any of the page's scripts run. Whatever
 * prepare sets up comes before the page loads, which a replaced clock needs.
 */
async function enter(world: World, { token }: Member, prepare?: (page: Page) => Promise<unknown>) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await prepare?.(page)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(world.address)
  await page.locator('#you-name').waitFor()
  return page
}

async function members(world: World) {
  // The founder is made first and then left out of the result, since the tests here act as ann and
  // bo only.
  const [, ann, bo] = [await world.member('founder'), await world.member('ann'), await world.member('bo')]
  // Those who are there stand in the list at once.
  await (await world.listen(ann)).hear('ready')
  return { ann, bo }
}

test('Someone fills in their profile, and others see it', async () => {
  const world = await openWorld()
  const { ann, bo } = await members(world)
  // Both pages are open before anything changes, so bo sees the new profile without reloading.
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  await anns.locator('#you-panel').getByRole('button', { name: 'Settings' }).click()
  await anns.getByText('Name, status & title').click()
  await anns.locator('#set-status').fill('Out on the lake')
  await anns.locator('#set-statusexp').selectOption('1 hour')
  await anns.locator('#avatar-shapes').getByRole('button', { name: 'square' }).click()
  await anns.locator('#save-profile').click()
  await anns.locator('.toast', { hasText: 'Profile saved' }).waitFor()
  await anns.locator('#settings summary', { hasText: 'Gamer card' }).click()
  await anns.locator('#set-g-mainGame').fill('Chess')
  await anns.locator('#save-gamer-card').click()
  await anns.locator('.toast', { hasText: 'Gamer card saved' }).waitFor()
  // The notices come after saving, so the record can be compared without polling.
  expect(ann.record).toMatchObject({ customStatus: 'Out on the lake', avatarShape: 'square', mainGame: 'Chess' })
  // One hour is 3,600,000 ms. The end was fixed a little earlier than this reading of the clock,
  // so what remains can only be that or less.
  expect(ann.record.statusExp - Date.now()).toBeLessThanOrEqual(3_600_000)

  await bos.locator(`#member-list [data-prof="${ann.id}"]`).click()
  await bos.locator('#prof-status', { hasText: 'Out on the lake' }).waitFor()
  const disc = bos.locator('#prof-head .avatar')
  expect(await disc.evaluate((own) => getComputedStyle(own).borderRadius)).toBe('8px')
  await bos.getByRole('tab', { name: 'Gamer' }).click()
  await bos.locator('.prof-cards', { hasText: 'Chess' }).waitFor()
})

test('Whatever style someone gives their profile, it stays inside and loads nothing', async () => {
  const world = await openWorld()
  const { ann, bo } = await members(world)
  // As another world might send it, which screens less.
  ann.record.profileCss = `
    #prof-name, .none { color: rgb(1, 2, 3) }
    body, #app, .tools, #profile-modal, :root { opacity: 0.5 !important }
    #prof-body { & h3 { color: rgb(4, 5, 6) } body:has(&) #app { opacity: 0.5 } }
    @media all { #messages { opacity: 0.5 } #prof-sub { color: rgb(7, 8, 9) } }
    #prof-banner { position: fixed; inset: 0; height: 5000px; z-index: 9999 }
    :scope { position: fixed; inset: 0; z-index: 9999; background: red }
    @keyframes appear { to { opacity: 0.5 } }
    @font-face { font-family: Spy; src: url(https://spy.example/font) }
    #prof-status { --a: u\\72l(https://spy.example/var); background: var(--a); font-family: Spy }
    #prof-tabs { background: url(https://spy.example/picture) }
    #prof-badges { background: image-set("https://spy.example/set" 1x) }
    } #app { opacity: 0.5 }
    #prof-head { --b: (`
  const page = await enter(world, bo)
  const asked: string[] = []
  // Listening starts before the profile opens, so that requests caused by its style are caught.
  page.on('request', (request) => void asked.push(request.url()))
  await page.locator(`#member-list [data-prof="${ann.id}"]`).click()
  const look = (selector: string, name: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((own, name) => getComputedStyle(own).getPropertyValue(name), name)
  // This comes first because it proves that the style is in force; before that, unchanged opacity
  // outside would mean nothing.
  await expect.poll(() => look('#prof-name', 'color')).toBe('rgb(1, 2, 3)')
  expect([await look('.prof-cards h3', 'color'), await look('#prof-sub', 'color')]).toEqual([
    'rgb(4, 5, 6)',
    'rgb(7, 8, 9)',
  ])
  for (const outside of ['html', 'body', '#app', '#messages', '#profile-modal', '#profile-modal .tools'])
    await expect.poll(() => look(outside, 'opacity'), { message: outside }).toBe('1')
  // Nothing lies over the rest of the page, nor over the way out.
  const at = (x: number, y: number) =>
    page.evaluate(([x = 0, y = 0]) => !!document.elementFromPoint(x, y)?.closest('#prof-page'), [x, y])
  expect(await at(20, 400)).toBe(false)
  // All addresses in the style contain 'spy', including the one whose url is written with an
  // escaped letter and reached through a variable, so one filter covers them.
  expect(asked.filter((url) => url.includes('spy'))).toEqual([])
  // Playwright clicks only what would receive the pointer, so this also fails if the profile
  // covers the button.
  await page.locator('#profile-modal').getByRole('button', { name: 'Close' }).click()
  await page.locator('#profile-modal').waitFor({ state: 'hidden' })
})

test('An open profile catches up with what was missed, without counting as another visit', async () => {
  const world = await openWorld()
  const { ann, bo } = await members(world)
  // The clock is passed as prepare because it has to be installed before the page makes its
  // timers.
  const page = await enter(world, bo, (page) => page.clock.install())
  await page.locator(`#member-list [data-prof="${ann.id}"]`).click()
  await page.locator('#prof-name', { hasText: 'ann' }).waitFor()
  // The visit is counted on the server, so the test waits for 1 before it changes anything; the
  // last check then shows that refreshing did not make it 2.
  await expect.poll(() => ann.record.profileViews.count).toBe(1)
  // Written straight into the record, not sent as a change by ann, so the page gets it only by
  // asking again. Five minutes forward make it do so.
  ann.record.bio = 'Moved to the south shore'
  await page.clock.fastForward(300_000)
  await page.locator('.prof-cards', { hasText: 'south shore' }).waitFor()
  expect(ann.record.profileViews.count).toBe(1)
})

test('A card shows who the pointer rests on, and leads to them', async () => {
  const world = await openWorld()
  const { ann, bo } = await members(world)
  const page = await enter(world, bo)
  const [channel] = world.store.guilds[0]?.channels.filter(({ type }) => type === 'text') ?? []
  await page
    .locator('#side-content')
    .getByText(channel?.name ?? '', { exact: true })
    .click()
  // Both have to write, because the names to hover over are those of message authors.
  for (const who of [ann, bo])
    await who.post(`/api/channels/${channel?.id}/messages`, { content: `I am ${who.record.username}` })
  const author = (name: string) => page.locator('.message .author', { hasText: name }).last()
  const card = page.locator('#hover-card')
  await author('bo').hover()
  // A card that stays away gives no signal to wait for, so the test allows 800 ms of real time in
  // which it could have appeared.
  await page.waitForTimeout(800)
  expect(await card.isVisible()).toBe(false)
  await author('ann').hover()
  await card.getByText('1 shared server', { exact: true }).waitFor()
  await card.getByRole('button', { name: 'Message' }).click()
  await page.locator('#chat-head', { hasText: 'ann' }).waitFor()
  expect(await page.locator('dialog[open]').count()).toBe(0)
})

test('A picture is framed in the outline of the avatar', async () => {
  const world = await openWorld()
  const { ann } = await members(world)
  // Set before the page opens, since the frame takes its proportions from the shape stored for the
  // member.
  ann.record.avatarShape = 'oval'
  const page = await enter(world, ann)
  await page.locator('#you-panel').getByRole('button', { name: 'Settings' }).click()
  // Red at the left, blue at the right.
  const wide = await page.evaluate(() => {
    // Three squares of 300 make a picture much wider than the frame, so there is plenty to drag
    // and the colour tells which part was kept.
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 300 })
    const pen = canvas.getContext('2d')
    for (const [i, color] of ['red', 'lime', 'blue'].entries())
      if (pen) {
        pen.fillStyle = color
        pen.fillRect(i * 300, 0, 300, 300)
      }
    return canvas.toDataURL().split(',')[1] ?? ''
  })
  await page.locator('#set-avatar-file').setInputFiles({
    name: 'wide.png',
    mimeType: 'image/png',
    buffer: Buffer.from(wide, 'base64'),
  })
  const view = await page.locator('#crop-view').boundingBox()
  if (!view) throw new Error('There is nothing to frame')
  // The oval is taller than wide: 640 / 512 = 1.25, the proportions of the finished picture.
  expect(view.height / view.width).toBeCloseTo(1.25)
  // However far it is dragged, the outline stays filled.
  await page.mouse.move(view.x + 250, view.y + 100)
  // The button goes down over the picture and is released far to the left, well past where the
  // picture ends. Dragging must stop with its right edge at the edge of the frame.
  await page.mouse.down()
  await page.mouse.move(view.x - 2_000, view.y + 300)
  await page.mouse.up()
  await page.locator('#crop-save').click()
  await page.locator('.toast', { hasText: 'Avatar cropped + set' }).waitFor()
  // The stored avatar is decoded and drawn in the page, because single pixels can be read only
  // from a canvas.
  const made = await page.evaluate(async (url) => {
    const picture = new Image()
    picture.src = url
    await picture.decode()
    const canvas = Object.assign(document.createElement('canvas'), { width: 512, height: 640 })
    const pen = canvas.getContext('2d')
    pen?.drawImage(picture, 0, 0)
    const color = (x: number, y: number) => [...(pen?.getImageData(x, y, 1, 1).data ?? [])]
    return [picture.width, picture.height, color(500, 10), color(500, 630)]
  }, ann.record.avatar)
  // Filling 640 in height scales 900 × 300 to 1,920 × 640, so the blue third is 640 wide and
  // covers all 512. Both points lie near the right corners: opaque blue there means that no gap
  // was left and that the oval was not cut out of the file.
  expect(made).toEqual([512, 640, [0, 0, 255, 255], [0, 0, 255, 255]])
})
