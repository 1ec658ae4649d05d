/** The app on a phone: its own page, its sheets, and what other apps of the phone share with it. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
/**
 * Without hasTouch, tap would throw.
 */
const onPhone = () => openPage({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()

test('What has no room stands in two sheets, shared files among it', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const page = await onPhone()
  // Stands in for the bridge that a phone's shell gives the page. It has to be there before the
  // page's scripts run, since they look for shared things as they start.
  await page.addInitScript((token) => {
    localStorage.setItem('brimlake_token', token)
    const files = [{ name: 'notes.txt', data: btoa('Owls at ten'), mime: 'text/plain', size: 11 }]
    const texts = ['Seen on the pier']
    Object.assign(globalThis, {
      BrimlakeShare: {
        list: () => JSON.stringify(files),
        // Hands out the text once and an empty string after that, so it can't get into the
        // composer twice.
        takeText: () => texts.pop() ?? '',
        // Takes the file out of the list as it is handed over. Asking for the same place again
        // gives an error object in place of a file.
        consume: (at: number) => JSON.stringify(files.splice(at, 1)[0] ?? { error: 'gone' }),
      },
    })
  }, ann.token)
  await page.goto(`${world.address}/mobile.html`)
  await page.locator('#chan-name', { hasText: 'welcome' }).waitFor()
  await noticed(page, '1 shared file — tap ＋ to attach')
  expect(await page.locator('#msg-input').inputValue()).toBe('Seen on the pier')

  const more = page.locator('#msheet-more')
  await page.locator('#btn-more').tap()
  await more.getByRole('menuitem', { name: 'Pinned messages' }).tap()
  await page.locator('#panel', { hasText: 'Pinned' }).waitFor()
  await more.waitFor({ state: 'hidden' })
  // The second tap on the same button closes the sheet that the first one opened.
  await page.locator('#btn-more').tap()
  await page.locator('#btn-more').tap()
  await more.waitFor({ state: 'hidden' })

  await page.locator('#btn-plus').tap()
  // Choosing the file sends it at once, together with the text that waits in the composer. No send
  // button is pressed here.
  await page.locator('#shared-row').getByRole('menuitem', { name: 'notes.txt' }).tap()
  const sent = () => world.store.messages.find(({ authorId }) => authorId === ann.id)
  // The message reaches the store some time after the tap, so it is asked for again until it is
  // there.
  await expect.poll(() => sent()?.attachments).toMatchObject([{ name: 'notes.txt' }])
  expect(sent()?.content).toBe('Seen on the pier')
})

test('A push from the edge brings the channels, and holding one opens its menu', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const page = await onPhone()
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), ann.token)
  await page.goto(world.address)
  await page.locator('#chan-name', { hasText: 'welcome' }).waitFor()
  // Playwright's touchscreen can tap but not drag or hold, so the touches are sent through
  // Chromium's devtools.
  const finger = await page.context().newCDPSession(page)
  // A touchEnd must come with an empty list of points, since no finger is left on the glass.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x = 0, y = 400) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] })
  // Moves in three steps, as a finger would: from 30 to 200 it passes 81 and 132.
  const push = async (from: number, to: number) => {
    await touch('touchStart', from)
    for (const part of [0.3, 0.6, 1]) await touch('touchMove', from + (to - from) * part)
    await touch('touchEnd')
  }
  const channel = page.locator('#channel-list').getByRole('button', { name: 'general', exact: true })
  // A push that begins 30 pixels in is not one from the edge and brings nothing; from 10 pixels it
  // does.
  await push(30, 200)
  expect(await channel.isVisible()).toBe(false)
  await push(10, 200)
  // It slides in: a finger meets it where it comes to rest.
  await expect.poll(async () => (await channel.boundingBox())?.x).toBeGreaterThan(60)
  const { x = 0, y = 0 } = (await channel.boundingBox()) ?? {}
  // The finger stays down until the menu is there. Lifting it afterwards must neither close the
  // menu nor count as a tap, so the same item is looked for again.
  await touch('touchStart', x + 60, y + 12)
  await page.getByRole('menuitem', { name: 'Copy Link' }).waitFor()
  await touch('touchEnd')
  await page.getByRole('menuitem', { name: 'Copy Link' }).waitFor()
  await page.keyboard.press('Escape')
  await push(300, 90)
  await channel.waitFor({ state: 'hidden' })
})

test('A phone page that gets no client says so, and keeps its last faults', async () => {
  const world = await openWorld()
  const page = await onPhone()
  // The log begins with 25 entries, more than it may hold, so the next fault has to cut it down.
  await page.addInitScript(() => localStorage.setItem('bm_bootlog', JSON.stringify(Array(25).fill('older'))))
  // The phone page fetches the client from index.html, and without it there is nothing to start.
  await page.route('**/index.html', (route) => route.abort())
  await page.goto(`${world.address}/mobile.html`)
  await page.getByText('Could not load app — check connection').waitFor()
  await page.evaluate(() => dispatchEvent(new ErrorEvent('error', { message: 'no water', lineno: 7 })))
  await page.locator('#bm-booterr', { hasText: 'error: no water @7' }).waitFor()
  const lines = await page.evaluate(() => JSON.parse(localStorage.getItem('bm_bootlog') ?? '[]'))
  // 25 old entries and the new ones are cut to 20.
  expect(lines).toHaveLength(20)
  // The way has to be free again before Retry, which then loads the app as far as its log-in form.
  await page.unroute('**/index.html')
  await page.locator('#bm-booterr').getByRole('button', { name: 'Retry' }).tap()
  await page.locator('#auth-go').waitFor()
})

test('The public pages tell how the world is doing', async () => {
  const world = await openWorld()
  const page = await openPage()
  for (const name of ['landing', 'help']) {
    await page.goto(`${world.address}/${name}.html`)
    await page.locator('#s1-live', { hasText: 'online' }).waitFor()
    // Nobody is connected to this fresh world, hence 0 online. The number of servers is left open.
    await page.locator('#s1-stat', { hasText: /0 online · \d+ servers · 0% load\./ }).waitFor()
  }
  // The loop ends on the help page, so it is the link there that is followed.
  await page.getByRole('link', { name: 'Enter →' }).click()
  await page.locator('#auth-go').waitFor()
})
