/** The diamond shop: buying, wearing what one bought, and giving to others. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

async function enter(world: World, { token }: Member) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(world.address)
  await page.locator('#you-name').waitFor()
  return page
}

const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()

async function openShop(page: Page) {
  await page.locator('#wallet-pill').click()
  await page.getByRole('tab', { name: 'Perks' }).click()
  return {
    async card(name: string) {
      await page.locator('#shop-q').fill(name)
      const card = page.locator('.perk', { hasText: name }).first()
      await card.waitFor()
      return card
    },
  }
}

test('Someone buys a glow and a plate, wears them, and others see it', async () => {
  const world = await openWorld()
  await world.member('founder')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  ann.record.diamonds = 260
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  const shop = await openShop(anns)
  const glow = await shop.card('Violet Glow')
  await glow.getByRole('button', { name: 'Buy' }).click()
  await noticed(anns, 'Purchased: Violet Glow')
  await anns.locator('#shop-balance', { hasText: '160' }).waitFor()
  await glow.getByRole('button', { name: 'Equip' }).click()
  await noticed(anns, 'Wearing Violet Glow')

  const plate = await shop.card('Aurora Plate')
  await plate.getByRole('button', { name: 'Buy' }).click()
  await plate.getByRole('button', { name: 'Equip' }).click()
  const worn = '.plate-aurora .glowing'
  await anns.locator(`#you-name ${worn}`, { hasText: 'ann' }).waitFor()

  // What she can't pay stays where it is, and she is told why.
  const banner = await shop.card('Prism Banner')
  await banner.getByRole('button', { name: 'Buy' }).click()
  await noticed(anns, 'Need 250💎 (you have 10💎)')
  expect(ann.record).toMatchObject({ diamonds: 10, glow: 'glow_violet', plate: 'plate_aurora' })

  await bos.locator(`#member-list [data-prof="${ann.id}"] ${worn}`).waitFor()
})

test('A wish is fulfilled by a friend, and a bundle is unpacked', async () => {
  const world = await openWorld()
  await world.member('founder')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  const wish = await (await openShop(anns)).card('Magic Hat')
  await wish.hover()
  await wish.getByRole('button', { name: 'Wishlist' }).click()
  await wish.getByRole('button', { name: 'Wanted' }).waitFor()

  const gift = await (await openShop(bos)).card('Magic Hat')
  await gift.hover()
  await gift.getByRole('button', { name: 'Gift' }).click()
  await bos.locator('#picker-modal').getByRole('button', { name: 'ann' }).click()
  await bos.getByRole('button', { name: 'Done (1)' }).click()
  await noticed(bos, 'Gifted ann!')
  await noticed(anns, 'wishlist fulfilled: Magic Hat')
  await wish.getByRole('button', { name: 'Equip' }).click()
  await noticed(anns, 'Wearing Magic Hat')
  expect([ann.record.deco, bo.record.diamonds]).toEqual(['deco_hat_magic', 50])

  await anns.getByRole('tab', { name: 'Bundles' }).click()
  await anns.locator('#shop-q').fill('starter')
  await anns.locator('[data-bundle=bundle_starter]').getByRole('button', { name: 'Buy bundle' }).click()
  await noticed(anns, 'Newbie Starter Pack unpacked — 4 new items!')
  await anns.locator('[data-bundle=bundle_starter]', { hasText: 'Owned' }).waitFor()

  await anns.keyboard.press('Escape')
  await anns.getByRole('button', { name: 'Settings' }).click()
  await anns.locator('#settings summary', { hasText: 'Wearing' }).click()
  await anns.locator('#set-frame').selectOption('neon')
  await anns.locator('#set-deco').selectOption('')
  await expect.poll(() => [ann.record.frame, ann.record.deco]).toEqual(['neon', ''])
})
