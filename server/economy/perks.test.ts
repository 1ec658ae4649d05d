/*
 * Drives the perk shop through its API routes in a test world and checks each answer against the
 * records it leaves behind. shop() opens a new world for the test that calls it, with a founder
 * and two members, ann and bo. The tests then write diamonds, wishlists or entitlements straight
 * onto the live records to arrange a case. Results are read from the reply, from the diamondTx
 * entries and, where someone is to be told, from the events a listener hears. Tests that replace
 * Date.now must put it back, or the false date would outlast them.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

async function shop() {
  const world = await openTestWorld()
  // The first account is the founder's, who spends freely.
  const founder = await world.member('founder')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const claim = (id: string) => ann.post('/api/perks/claim', { id })
  const gift = (id: string, userId: string) => ann.post('/api/perks/gift', { id, userId })
  return { world, founder, ann, bo, claim, gift }
}

test('The catalogue lists everything with its price, and what the caller owns', async () => {
  const { ann } = await shop()
  const { perks, mine, bundles } = (await ann.get('/api/perks')).body
  expect([perks.length, bundles.length, mine]).toEqual([1_236, 196, ['badge_early']])
  const price = (id: string) => perks.find((perk: { id: string }) => perk.id === id).price
  expect(['frame_seraph', 'banner_hearthug', 'fx_shower_rainbow', 'class_titan'].map(price)).toEqual([
    300, 500, 200, 100,
  ])
  // A bundle's value is what its items would cost one by one: the starter bundle's come to 430,
  // while a later test buys it for 200.
  const value = (id: string) => bundles.find((bundle: { id: string }) => bundle.id === id).value
  expect([value('bundle_starter'), value('bundle_aurelia')]).toEqual([430, 1_800])
})

test('A perk is paid once, written down and told', async () => {
  const { world, ann, claim } = await shop()
  const here = await world.listen(ann)
  // With 150 diamonds a price of 100 can be paid once but not twice. The second claim must still
  // succeed, because by then the perk is owned.
  Object.assign(ann.record, { diamonds: 150, wishlist: ['glow_gold'] })
  const both = await Promise.all([claim('glow_gold'), claim('glow_gold')])
  for (const { status, body } of both)
    expect({ status, body }).toMatchObject({
      status: 200,
      body: { balance: 50, entitlements: ['badge_early', 'glow_gold'] },
    })
  await here.hear('wallet', ({ balance }) => balance === 50)
  expect(ann.record).toMatchObject({ diamonds: 50, shopSpend: 100, wishlist: [] })
  expect(ann.record.diamondTx).toMatchObject([{ amount: -100, reason: 'shop:glow_gold' }])
  // The second claim returned before the quest was ticked, so the count stays at 1.
  expect(ann.record.quests?.q_shopper?.count).toBe(1)

  expect(await claim('badge_star')).toMatchObject({ status: 200, body: { balance: 50 } })
  expect(ann.record.badges).toContain('badge_star')
  // New entries come first in diamondTx, so index 0 is the free badge and not the earlier payment.
  expect(ann.record.diamondTx[0]).toMatchObject({ amount: 0, reason: 'shop:badge_star' })
})

test('What can’t be sold is refused and changes nothing', async () => {
  const { ann, claim } = await shop()
  // A deep copy, because ann.record is the live object and comparing it with itself would prove
  // nothing.
  const before = structuredClone(ann.record)
  const said = async (id: string) => Object.values(await claim(id))
  expect(await said('glow_nothing')).toEqual([404, { error: 'unknown perk' }])
  expect(await said('glow_blizzard')).toEqual([403, { error: 'That vault item needs Season Vault Tier 2 🍂' }])
  expect(await said('badge_king')).toEqual([403, { error: 'That one is won through donor rewards, never bought 👑' }])
  expect(await said('upload_t2')).toEqual([
    422,
    { error: 'Requires Uploads Tier 1 first — each tier builds on the one below it' },
  ])
  // This one fails on money alone: ann still has her starting 200, which is 50 short.
  expect(await said('banner_prism')).toEqual([
    402,
    { error: 'Need 250💎 (you have 200💎) — chat, RSVP to events, or claim your daily!' },
  ])
  expect(ann.record).toEqual(before)
})

test('A season ends for those without a season pass', async () => {
  // Months count from zero, so this is one millisecond into 1 March 2027, UTC.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.UTC(2027, 2, 1) + 1)
  // Runs even when an expectation fails, so the false date can't leak into the tests after it.
  onTestFinished(() => now.mockRestore())
  const { ann, claim } = await shop()
  expect(await claim('glow_frostbite')).toMatchObject({
    status: 410,
    body: { error: 'That seasonal collectible is retired 🍂' },
  })
  // An entitlement starting with season_t lifts the retirement rule, so the same claim now goes
  // through.
  ann.record.entitlements.push('season_t1')
  expect(await claim('glow_frostbite')).toMatchObject({ status: 200 })
})

test('Some perks bring others along: a companion, vault items, a line to those in charge', async () => {
  const { world, founder, ann, bo, claim } = await shop()
  ann.record.diamonds = 2_000_000
  await claim('pet_cat')
  // The cat gets some growth here, so that the reset to zero by the dog is visible.
  Object.assign(ann.record, { pet: { kind: 'pet_cat', xp: 80, lv: 1 } })
  await claim('pet_dog')
  expect(ann.record.pet).toEqual({ kind: 'pet_dog', xp: 0, lv: 0 })

  await claim('season_t1')
  const { entitlements } = (await claim('season_t2')).body
  expect(entitlements).toEqual(expect.arrayContaining(['badge_vaultkey', 'glow_blizzard', 'banner_veil']))

  // A conversation with the founder exists before ann buys the class, so buying must not open a
  // second one; bo has none and gets one.
  await founder.post('/api/dms', { memberIds: [ann.id] })
  const before = world.store.dms.length
  await claim('class_legend')
  expect(ann.record).toMatchObject({ title: 'LEGEND' })
  expect(ann.record.badges).toContain('badge_legend')
  expect(world.store.dms).toHaveLength(before)
  Object.assign(bo.record, { diamonds: 2_000_000 })
  await bo.post('/api/perks/claim', { id: 'class_legend' })
  expect(world.store.dms.at(-1)).toMatchObject({ name: 'Legend Hotline', memberIds: [bo.id, founder.id] })
})

test('A gift is paid by its giver and fulfils a wish', async () => {
  const { world, ann, bo, gift } = await shop()
  const there = await world.listen(bo)
  Object.assign(bo.record, { wishlist: ['glow_gold'], pet: { kind: 'pet_cat', xp: 80, lv: 1 } })
  expect(await gift('glow_gold', bo.id)).toMatchObject({ status: 200, body: { balance: 100, fulfilled: true } })
  expect((await there.hear('perks')).entitlements).toContain('glow_gold')
  expect(await there.hear('gift')).toEqual({ from: 'ann', amount: 0, note: 'wishlist fulfilled: Gold Glow ✨' })
  // Ann went from 200 to 100, while bo's 200 stays and bo's ledger only gets an entry of 0.
  expect(bo.record).toMatchObject({ diamonds: 200, wishlist: [] })
  expect(bo.record.diamondTx[0]).toMatchObject({ amount: 0, reason: 'shopgift-from:ann' })

  ann.record.diamonds = 5_000
  await gift('pet_dog', bo.id)
  expect(bo.record.pet).toMatchObject({ kind: 'pet_cat', xp: 80 })
  const refusals = [
    await gift('glow_gold', bo.id),
    await gift('glow_rose', ann.id),
    await gift('badge_king', bo.id),
    await gift('upload_t2', bo.id),
  ]
  expect(refusals.map(({ status, body }) => [status, body.error])).toEqual([
    [409, 'They already own it'],
    [400, 'pick a friend'],
    [403, 'That one cannot be gifted'],
    [422, 'They need the previous tier first'],
  ])
})

test('A bundle is sold whole or not at all', async () => {
  const { ann } = await shop()
  const claim = (id: string) => ann.post('/api/bundles/claim', { id })
  expect(await claim('bundle_nothing')).toMatchObject({ status: 404 })
  const granted = ['frame_neon', 'glow_gold', 'badge_star', 'banner_nebula2']
  expect(await claim('bundle_starter')).toMatchObject({ status: 200, body: { balance: 0, granted } })
  expect(ann.record.badges).toContain('badge_star')
  expect(ann.record.diamondTx).toMatchObject([{ amount: -200, reason: 'bundle:bundle_starter' }])
  expect(await claim('bundle_starter')).toMatchObject({ status: 200, body: { balance: 0, owned: true } })
  expect(await claim('bundle_forge_midnight')).toMatchObject({
    status: 402,
    body: { error: 'Need 700💎 for Midnight Observatory (you have 0💎)' },
  })
  // Owning one item blocks the whole bundle. The balance is still 0, so a 409 here also shows that
  // ownership is checked before money.
  ann.record.entitlements.push('frame_owl')
  expect(await claim('bundle_forge_midnight')).toMatchObject({ status: 409 })
})

test('A vault sale runs for a week, and the next is drawn when someone looks', async () => {
  const { world, ann, claim } = await shop()
  const { sale } = (await ann.get('/api/vault')).body
  expect(new Set(sale.perkIds).size).toBe(3)
  expect((await ann.get('/api/vault')).body.sale).toEqual(sale)

  // Puts a known perk on sale but keeps the drawn end, so the sale still runs: 100 less 20 is 80,
  // which leaves 120 of 200.
  world.store.vaultSale = { ...sale, perkIds: ['glow_gold'] }
  expect(await claim('glow_gold')).toMatchObject({ body: { balance: 120 } })
  // At exactly its end the sale counts as over, and reading the vault draws the next, which ends
  // seven days of 86,400,000 ms later.
  const now = vi.spyOn(Date, 'now').mockReturnValue(sale.until)
  const { sale: next } = (await ann.get('/api/vault')).body
  now.mockRestore()
  expect(next.until).toBe(sale.until + 7 * 86_400_000)
})
