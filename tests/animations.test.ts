/** Drawn animations: made by members, worn, sold, and never let into the page. */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * The pages come from the installation that the global setup in `build.ts` made once for the whole
 * run.
 */
const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * The token is in storage before the page's own scripts run, so the page opens already signed in.
 * The wait for the name makes sure of that before a test goes on.
 */
async function enter(world: World, { token }: Member) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((own) => localStorage.setItem('brimlake_token', own), token)
  await page.goto(world.address)
  await page.locator('#you-name').waitFor()
  return page
}

/**
 * Fails the test by its timeout if no such notice turns up.
 */
const told = (page: Page, words: string) => page.locator('.toast', { hasText: words }).waitFor()

test('Someone has an animation made, wears it and offers it; staff put it into the shop', async () => {
  const world = await openWorld()
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  ann.record.entitlements.push('banner_harbor')
  const anns = await enter(world, ann)
  await anns.locator('#you-panel').getByRole('button', { name: 'Settings' }).click()
  await anns.getByText('Frames & avatar art').click()
  await anns.locator('#set-studio-prompt').fill('pink sakura storm')
  await anns.getByRole('button', { name: 'Make avatar deco' }).click()
  await told(anns, 'Made petals in pink — worn now')
  // The `svg` inside shows that the animation was really drawn, not just that its frame is there.
  await anns.locator('#you-panel .lottie svg').waitFor()
  await anns.locator('#set-lottie-propose').click()
  await anns.locator('#input-field').fill('Petals')
  await anns.locator('#input-ok').click()
  await told(anns, 'Proposed')

  const staff = await enter(world, founder)
  await staff.locator('#wallet-pill').click()
  await staff.getByRole('tab', { name: 'Ideas' }).click()
  // Being attached is enough here, as a single path of a moving drawing may have no visible size
  // at that moment.
  await staff.locator('.review li', { hasText: 'Petals' }).locator('svg path').first().waitFor({ state: 'attached' })
  await staff.locator('.review').getByRole('button', { name: 'List' }).click()
  await told(staff, 'Petals is live in the shop')
  await staff.getByRole('tab', { name: 'Perks' }).click()
  await staff.locator('#shop-q').fill('petals')
  await staff.locator('#shop-grid .perk', { hasText: 'Petals' }).locator('.lottie svg').waitFor()

  await staff.getByRole('tab', { name: 'Ideas' }).click()
  // The tags must show as typed. Had they become markup, the text of the entry would be without
  // them and the last wait would time out.
  await staff.locator('#idea-text').fill('<b>A lighthouse</b>')
  await staff.locator('#idea-text').press('Enter')
  await staff.locator('#idea-list li', { hasText: '<b>A lighthouse</b>' }).waitFor()
})

test('An animation holds still when asked to, and one that reaches for the page never starts', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  ann.record.lottie = '/lottie/anime/ring-nova.json'
  const page = await enter(world, ann)
  const drawing = page.locator('#you-panel .lottie svg')
  await drawing.waitFor()
  // Compares the drawing with itself 300 milliseconds later; any change in its markup counts as
  // movement.
  const moves = async () => {
    const before = await drawing.innerHTML()
    await page.waitForTimeout(300)
    return (await drawing.innerHTML()) !== before
  }
  expect(await moves()).toBe(true)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  // Polled because the page may need a moment to react to the changed preference.
  await expect.poll(moves).toBe(false)

  // A small but complete animation: 60 frames at 30 a second, so two seconds, with one empty
  // layer. What matters is its font entry, which names a stylesheet by path.
  const layer = { ty: 4, ip: 0, op: 60, st: 0, ks: {}, shapes: [] }
  const fonts = { list: [{ fName: 'a', fFamily: 'a', fOrigin: 'g', fPath: '/evil.css' }] }
  const file = { v: '5.7.4', fr: 30, ip: 0, op: 60, w: 100, h: 100, fonts, layers: [layer] }
  // Written straight into the upload folder, past the upload route, so that it is the page itself
  // that has to turn the file down.
  writeFileSync(join(world.settings.uploadDir, 'evil.json'), JSON.stringify(file))
  ann.record.lottie = '/uploads/evil.json'
  await page.reload()
  // Waiting for the failure mark first gives the count below its meaning: without it, zero links
  // could just mean that nothing had been loaded yet.
  await page.locator('#you-panel .lottie[data-failed]').waitFor({ state: 'attached' })
  expect(await page.locator('[href*="evil.css"]').count()).toBe(0)
})
