/** The diamond shop: buying, wearing what one bought, and giving to others. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * The page comes from the `public` folder of the installation that the run provides under
 * 'installation'. A test calls this for a world of its own, so balances and belongings set in one
 * test do not reach the next.
 */
const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * Signs a member in without the login form and returns once their name is on the page, so callers
 * can press things at once.
 */
async function enter(world: World, { token }: Member) {
  const page = await openPage()
  // Half of the 30 seconds that a journey may take, so a missing element fails with its own
  // locator named before the whole test runs out of time.
  page.setDefaultTimeout(15_000)
  // An init script runs before the page's own scripts, so the first load already finds the token.
  // Setting it after `goto` would be too late for that. The token is handed over as an argument
  // because the function runs in the browser, where this scope does not exist.
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(world.address)
  await page.locator('#you-name').waitFor()
  return page
}

/**
 * Several toasts may carry the same words, and waiting on a locator with more than one match
 * throws, hence `last()`. A toast still showing from an earlier step satisfies this too, so wait
 * for words that belong to the step just taken.
 */
const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()

/**
 * Needs a page that `enter` has returned. The tab stays on Perks until a test changes it, and
 * `card` searches in whichever tab is open.
 */
async function openShop(page: Page) {
  await page.locator('#wallet-pill').click()
  await page.getByRole('tab', { name: 'Perks' }).click()
  return {
    async card(name: string) {
      // `fill` replaces the former search. The card returned is a locator, looked up anew at each
      // use, so it is good only while the search still shows that item: finish with one card
      // before asking for the next.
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
  // Enough for two purchases but not a third: 260 − 100 for the glow leaves 160, − 150 for the
  // plate leaves 10, and the banner costs 250. It is set before the page opens, so the page loads
  // with this balance.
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
  // No toast is awaited between buying and equipping: the click itself waits until the purchase
  // has put an Equip button on the card.
  await plate.getByRole('button', { name: 'Equip' }).click()
  const worn = '.plate-aurora .glowing'
  // The glow has to lie inside the plate, so this matches only when both are worn together and the
  // second has not replaced the first.
  await anns.locator(`#you-name ${worn}`, { hasText: 'ann' }).waitFor()

  // What she can't pay stays where it is, and she is told why.
  const banner = await shop.card('Prism Banner')
  await banner.getByRole('button', { name: 'Buy' }).click()
  await noticed(anns, 'Need 250💎 (you have 10💎)')
  // The balance is still 10, so the refused purchase took nothing. `toMatchObject` compares just
  // the fields named here.
  expect(ann.record).toMatchObject({ diamonds: 10, glow: 'glow_violet', plate: 'plate_aurora' })

  // Bo's page was opened before the purchases and is not reloaded, so the new look has to reach a
  // page that is already open.
  await bos.locator(`#member-list [data-prof="${ann.id}"] ${worn}`).waitFor()
})

test('A wish is fulfilled by a friend, and a bundle is unpacked', async () => {
  const world = await openWorld()
  await world.member('founder')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  const wish = await (await openShop(anns)).card('Magic Hat')
  // The pointer goes to the card first, since a click waits for its button to be visible and does
  // not move there before it is.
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
  // This is still the card on Ann's page, where the search for the hat is unchanged. The click
  // waits until the gift has given it an Equip button, without a reload.
  await wish.getByRole('button', { name: 'Equip' }).click()
  await noticed(anns, 'Wearing Magic Hat')
  // The test does not set Bo's balance, so 50 depends on what a new member begins with and on the
  // price of the hat. A change to either breaks this line.
  expect([ann.record.deco, bo.record.diamonds]).toEqual(['deco_hat_magic', 50])

  await anns.getByRole('tab', { name: 'Bundles' }).click()
  await anns.locator('#shop-q').fill('starter')
  // The bundle is picked by its id, while the search and the toast go by its words.
  await anns.locator('[data-bundle=bundle_starter]').getByRole('button', { name: 'Buy bundle' }).click()
  await noticed(anns, 'Newbie Starter Pack unpacked — 4 new items!')
  await anns.locator('[data-bundle=bundle_starter]', { hasText: 'Owned' }).waitFor()

  await anns.keyboard.press('Escape')
  await anns.getByRole('button', { name: 'Settings' }).click()
  await anns.locator('#settings summary', { hasText: 'Style, badges' }).click()
  await anns.locator('#set-frame').selectOption('neon')
  await anns.locator('#set-deco').selectOption('')
  // No toast tells that these choices were saved, so the record is polled until both have arrived.
  await expect.poll(() => [ann.record.frame, ann.record.deco]).toEqual(['neon', ''])
})

test('Someone tries things on, and everything is as it was when they change their mind', async () => {
  const world = await openWorld()
  await world.member('founder')
  const ann = await world.member('ann')
  const page = await enter(world, ann)
  const shop = await openShop(page)
  // Reads the theme that shows and the settings as stored, side by side: trying something on may
  // change the first but not the second.
  const own = () => page.evaluate(() => [document.body.dataset.theme, localStorage.getItem('bm_settings')])
  const before = await own()
  const tryOn = async (name: string) => {
    const card = await shop.card(name)
    await card.hover()
    await card.getByRole('button', { name: 'Try it on' }).click()
  }
  await tryOn('Ocean Theme')
  await tryOn('Forest Theme')
  // The theme is now forest while the stored settings equal those from before. Two themes are
  // tried in a row, so going back must lead to the look before the first one, not to the ocean.
  await expect.poll(own).toEqual(['forest', before[1]])
  await tryOn('Violet Glow')
  await expect.poll(() => page.locator('#set-glow').inputValue()).toBe('glow_violet')
  await page.locator('#you-name .glowing').waitFor()
  await page.locator('#preview-revert').click()
  await expect.poll(own).toEqual(before)
  await page.locator('#you-name .glowing').waitFor({ state: 'detached' })
  // The glow was seen on the page, yet the server's record has none.
  expect(ann.record.glow).toBe('')
})

test('Decorations are dyed and burned for a new one, and hung in a room that others visit', async () => {
  const world = await openWorld()
  await world.member('founder')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const decos = ['deco_hat_magic', 'deco_frost', 'deco_lava', 'deco_neonspin']
  // Added to what the member already owns, and before the page opens, so that the shop loads with
  // them.
  ann.record.entitlements = [...ann.record.entitlements, ...decos]
  const page = await enter(world, ann)
  await openShop(page)
  // Dyeing asks two questions in turn through the same field, first which decoration and then the
  // hue, so each answer must be confirmed before the next is filled in.
  const answer = async (words: string) => {
    await page.locator('#input-field').fill(words)
    await page.locator('#input-ok').click()
  }
  await page.locator('#shop-dye').click()
  await answer('magic hat')
  await answer('90')
  await noticed(page, 'Dyed')
  // The name typed in small letters was resolved to an id, and 90 was stored as a number.
  // `toEqual` also rules out a tint on anything else.
  expect(ann.record.decoTints).toEqual({ deco_hat_magic: 90 })
  await page.locator('#shop-craft').click()
  // Leaves out the first entry, so 'deco_frost, deco_lava, deco_neonspin' are burned and the hat
  // remains to be hung in the room.
  await answer(decos.slice(1).join(', '))
  await noticed(page, 'Crafted')
  expect(ann.record.entitlements).not.toContain('deco_lava')

  await page.keyboard.press('Escape')
  await page.locator('#you').click()
  await page.getByRole('button', { name: 'My Room' }).click()
  await page.locator('#room-deco').selectOption('deco_hat_magic')
  await page.locator('#room-place').click()
  await page.locator('#room-view button').waitFor()

  const guest = await enter(world, bo)
  await guest.locator(`#member-list [data-prof="${ann.id}"]`).click()
  await guest.getByRole('button', { name: 'Room' }).click()
  // Waiting for the hat comes first, because the two checks below read the page once and do not
  // retry. Before the room is drawn, a count of 0 would prove nothing.
  await guest.locator('#room-view [title="Magic Hat"]').waitFor()
  // Ann had her own room open earlier, and still the count is 1: only Bo's visit was added.
  expect(await guest.locator('#room-hint').innerText()).toBe('1 visits')
  expect(await guest.locator('#room-place').count()).toBe(0)
})

test('Quests are found and claimed one by one or all at once', async () => {
  const world = await openWorld()
  await world.member('founder')
  const ann = await world.member('ann')
  // Three voice joins make three voice quests ready, as the search below shows. Claiming the one
  // for 3 leaves 2 of them.
  ann.record.counters = { voice: 3, react: 1 }
  const page = await enter(world, ann)
  await page.locator('#btn-quests').click()
  await page.locator('#quest-total', { hasText: 'Season' }).waitFor()
  await page.locator('#quest-q').fill('voice')
  await page.keyboard.press('Enter')
  await page.locator('#quest-status').selectOption('ready')
  await page.locator('#quest-total', { hasText: '3 shown of 10,000 quests' }).waitFor()
  await page.locator('#quest-ladder-list li', { hasText: 'Voice Joins · 3' }).getByRole('button').click()
  await page.locator('#quest-total', { hasText: '2 shown' }).waitFor()
  await page.locator('#quest-status').selectOption('all')
  await page.locator('#quest-more').click()
  // `count()` does not wait for rows to be added, so it is polled.
  await expect.poll(() => page.locator('#quest-ladder-list li').count()).toBe(160)
  await page.getByRole('button', { name: /^CLAIM ALL/ }).click()
  await noticed(page, 'Claimed')
  await page.locator('#quest-claim-all').waitFor({ state: 'detached' })
  // 'l_voice_3' was claimed by itself and the others by the button for all. 'l_react_1' is among
  // them although the search still says 'voice', so that button reaches beyond what is shown.
  // Further claimed quests are allowed here.
  expect(Object.keys(ann.record.quests ?? {})).toEqual(expect.arrayContaining(['l_voice_1', 'l_voice_3', 'l_react_1']))
})

test('Two people trade, and a guild plays for diamonds on its board', async () => {
  const world = await openWorld()
  await world.member('founder')
  const [ann, bo] = [await world.member('<b>ann'), await world.member('bo')]
  ann.record.entitlements = [...ann.record.entitlements, 'glow_violet']
  const [anns, bos] = [await enter(world, ann), await enter(world, bo)]
  await anns.locator(`#member-list [data-prof="${bo.id}"]`).waitFor()
  await anns.locator('#you').click()
  await anns.getByRole('button', { name: 'Trades' }).click()
  await anns.locator('#trade-to').fill('BO#1234')
  // The trailing comma leaves an empty piece after the glow, which must not spoil the offer.
  await anns.locator('#trade-give').fill('glow_violet,')
  await anns.locator('#trade-make').click()
  // What looks like markup in a name is part of the name.
  const told = bos.locator('.toast', { hasText: 'Trade offer from' })
  // Had the name been put in as markup, its own `<b>` would be a second match, which throws, or
  // the text would lack the '<b>'. Equality with the full username excludes both.
  expect(await told.locator('b').textContent()).toBe(ann.record.username)
  await bos.locator('#you').click()
  await bos.getByRole('button', { name: 'Trades' }).click()
  await bos.getByRole('button', { name: 'Accept' }).click()
  // Accepting does not finish the trade: it stays pending. The diamonds wanted were left blank and
  // count as 0.
  await expect.poll(() => world.store.trades?.[0]).toMatchObject({ accepted: true, status: 'pending', wantDiamonds: 0 })
  await bos.keyboard.press('Escape')
  await anns.keyboard.press('Escape')

  await anns.locator('#btn-board').click()
  await anns.locator('#board-text').fill('Draw us a fish')
  await anns.locator('#board-amt').fill('7')
  await anns.locator('#board-post').click()
  await noticed(anns, 'Posted')
  await bos.locator('#btn-board').click()
  // Names match as parts of a label by default, in either case, so `exact` keeps out longer labels
  // that contain the word.
  await bos.getByRole('button', { name: 'Claim', exact: true }).click()
  await noticed(bos, 'Claimed — poster approves to release')
  await anns.locator('[data-board=raffle]').click()
  await anns.locator('[data-board=bounty]').click()
  // Read after the claim and before the payment, so the check below holds whatever Bo began with.
  const before = bo.record.diamonds
  await anns.getByRole('button', { name: 'Approve + pay' }).click()
  await anns.locator('#confirm-yes').click()
  await noticed(anns, 'Paid 💎7')
  expect(bo.record.diamonds).toBe(before + 7)
  await anns.locator('[data-board=pred]').click()
  // The question and its answers are complete, so what is refused is the person: Ann is not a mod.
  await anns.locator('#board-text').fill('Rain? | Yes | No')
  await anns.locator('#board-post').click()
  await noticed(anns, 'Predictions are posted by mods')
})

test('A server is boosted level by level', async () => {
  const world = await openWorld()
  await world.member('founder')
  const ann = await world.member('ann')
  // Pays for the first level but not the second. That one needs 150, so the first must cost more
  // than 50 for the refusal to come.
  ann.record.diamonds = 200
  const page = await enter(world, ann)
  await openShop(page)
  await page.getByRole('tab', { name: 'Server Levels' }).click()
  await page.getByRole('button', { name: 'Boost to Level 1' }).click()
  await noticed(page, 'Server Level 1 live on')
  await page.getByRole('button', { name: 'Boost to Level 2' }).click()
  await noticed(page, 'Need 150💎 for Server Level 2')
  // The refused boost left the level at 1.
  await page.locator('#server-levels', { hasText: 'Server Level 1/100' }).waitFor()
})
