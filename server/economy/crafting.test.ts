/*
 * Checks the lighter pastimes of the economy over HTTP: crafting, dyes, rooms, companions and
 * showcased badges. Each test opens a world of its own, so none depends on another. They write
 * straight into a member's record to set the scene, then send requests and compare the answers
 * with that same record. Several expectations pin the order in which the server shortens a list
 * and drops what someone doesn't own.
 */
import { expect, test } from 'vitest'
import { PERKS } from '../../common/perks/catalogue.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import { openTestWorld } from '../test-world.ts'

const DECOS = PERKS.filter(({ kind }) => kind === 'deco').map(({ id }) => id)
/**
 * The defaults satisfy the type checker, to which an item of an array may be undefined.
 */
const [one = '', two = '', three = '', four = ''] = DECOS

test('three decorations become another one, and can be dyed while they are owned', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const craft = async (...burn: string[]) => (await ann.post('/api/craft', { burn })).body
  ann.record.entitlements.push(one, two, three, 'glow_gold')
  expect(await craft(one, two)).toEqual({ error: 'burn exactly 3 different decos' })
  // A repeated id fails like a missing one, because the different ids are counted: two here, not
  // three.
  expect(await craft(one, one, two)).toEqual({ error: 'burn exactly 3 different decos' })
  // Ann does own this glow. It is refused all the same, as only decorations can be burned.
  expect(await craft(one, two, 'glow_gold')).toEqual({ error: 'you do not own glow_gold' })

  const dye = async (decoId: string, hue?: unknown) => (await ann.post('/api/auth/dyetints', { decoId, hue })).body
  expect(await dye(four, 10)).toEqual({ error: 'own the deco first' })
  // Each pair is the hue sent and the hue kept: fractions stay, 400 stops at 360, a negative one
  // rises to 0, and what is no number becomes 0.
  for (const [hue, stored] of [
    [12.5, 12.5],
    [400, 360],
    [-20, 0],
    ['abc', 0],
  ])
    expect((await dye(one, hue)).tints).toEqual({ [one]: stored })
  // A hue of null takes the entry away, whereas 0 would be stored as a tint.
  expect((await dye(one, null)).tints).toEqual({})

  // Ann doesn't own the fourth, so success shows that only the first three ids are read.
  const { won } = await craft(one, two, three, four)
  expect([one, two, three]).not.toContain(won)
  expect(ann.record.entitlements).toEqual(['badge_early', 'glow_gold', won])
  ann.record.entitlements = DECOS
  // With every decoration owned there is nothing left to win, and the refusal comes before
  // anything is burned.
  expect(await craft(one, two, three)).toEqual({ error: 'you own every deco — nothing to craft' })
})

test('a room shows what its owner has, and counts its visitors', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  ann.record.entitlements.push(one)
  const furnish = async (room: object) => (await ann.post('/api/auth/room', room)).body.room
  const item = { decoId: one, x: 120, y: 'x' }
  // Thirteen items are sent, the first of them not owned. Eleven are left, so the list is cut to
  // twelve before the unowned one is dropped.
  const items = [{ decoId: two, x: 1, y: 1 }, ...Array(12).fill(item)]
  const hung = await furnish({ bg: 'https://example.org/a.png', items })
  expect(hung).toMatchObject({ bg: 'https://example.org/a.png', visitors: 0 })
  expect(hung.items).toEqual(Array(11).fill({ decoId: one, x: 100, y: 0 }))
  // An address of another scheme leaves the former background in place; null clears it.
  expect((await furnish({ bg: 'ftp://x' })).bg).toBe('https://example.org/a.png')
  expect((await furnish({ bg: null, items: [] })).bg).toBe('')
  // Ann's look at her own room doesn't count. Bob's two visits here and his next one make the
  // three.
  for (const who of [bob, ann, bob]) await who.get(`/api/users/${ann.id}/room`)
  expect((await bob.get(`/api/users/${ann.id}/room`)).body).toMatchObject({ room: { visitors: 3 }, owner: 'ann' })
  expect((await bob.get('/api/users/d_uvirado/room')).status).toBe(404)
})

test('a companion grows with what its owner writes in guilds', async () => {
  const { world, owner, record } = await openTestGuild()
  // Three messages bring 48 to 51, which takes the companion across its first level.
  owner.record.pet = { kind: 'pet_cat', xp: 48, lv: 0 }
  const page = await world.listen(owner)
  await page.hear('ready')
  const write = (content: string) => owner.post(`/api/channels/${record.channels[0]?.id}/messages`, { content })
  for (const words of ['one', 'two', 'three']) await write(words)
  expect(await page.hear('gift')).toEqual({ from: 'Pet', amount: 0, note: 'your 🐱 buddy hit level 1!' })
  expect(owner.record.pet).toEqual({ kind: 'pet_cat', xp: 51, lv: 1 })
})

test('five badges at most are put forward, of those that someone has', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const show = async (badges?: unknown) => (await ann.post('/api/auth/showcase', { badges })).body.showcase
  expect(await show(['badge_early', 'no', 'badge_early'])).toEqual(['badge_early', 'badge_early'])
  expect((await ann.get(`/api/users/${ann.id}`)).body.user.showcase).toHaveLength(2)
  // Only the first five are looked at, so the badge in sixth place is lost although ann has it.
  expect(await show(['1', '2', '3', '4', '5', 'badge_early'])).toEqual([])
})
