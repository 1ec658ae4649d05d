/*
 * Fills a guild's emoji vault and its sound pack up to their limits and checks what is refused
 * there and what raises each limit. Both tests go through requests, but write the record directly
 * where filling up or boosting by hand would take long. Each has a small add helper, and the order
 * of steps matters, since what was added earlier takes up names and places later.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('emojis have names of their own, and as many places as whoever adds them brings', async () => {
  const { owner, member, path, record, empower } = await openTestGuild()
  const add = async (given: object, who = owner) => {
    const { status, body } = await who.post(`${path}/emojis`, given)
    return status === 200 ? body.emoji : `${status} ${body.error}`
  }
  expect(await add({ glyph: '🐸' }, member)).toBe('403 mods only')
  expect(await add({ name: ' Big Frog! ', glyph: '🐸' })).toMatchObject({ name: 'bigfrog', glyph: '🐸', url: null })
  expect(await add({ name: 'BigFrog', glyph: '🐸' })).toMatch('409 name :bigfrog: is taken')
  // Nothing of '!?' survives the cleaning, so the name falls back to 'emoji', and ✨ fills in for
  // the glyph that was not given.
  expect(await add({ name: '!?', url: '/uploads/a.png' })).toMatchObject({ name: 'emoji', glyph: '✨' })
  expect(await add({ name: 'odd', url: 'javascript:alert(1)' })).toBe('400 an image URL or a glyph is required')

  // Replaces the emojis added so far with exactly as many as the owner may reach.
  record.emojis = Array.from({ length: 50 }, (_, i) => ({ id: `e${i}`, name: `e${i}` }))
  await empower(member, 'MANAGE_CHANNELS')
  expect(await add({ name: 'more', glyph: '🐸' })).toMatch('422 Emoji vault full (50)')
  member.record.entitlements.push('emoji_t1')
  // The same full guild takes one more, because the places are counted for whoever adds, and only
  // the member holds emoji_t1.
  expect(await add({ name: 'more', glyph: '🐸' }, member)).toMatchObject({ name: 'more' })
  expect((await owner.delete(`${path}/emojis/e0`)).body).toEqual({ ok: true })
  expect((await owner.delete(`${path}/emojis/e0`)).status).toBe(404)
})

test('a guild has thirty sounds, and one more for each level', async () => {
  const { owner, member, outsider, path, record } = await openTestGuild()
  const add = (given: object) => owner.post(`${path}/soundpacks`, { name: 'Honk', sound: '/uploads/a.mp3', ...given })
  expect((await add({ sound: 'a.mp3' })).body.error).toBe('name + audio URL required')
  const { id } = (await add({})).body.sound
  // Starts at 1 because one sound is already in: 1 + 29 makes 30.
  for (let i = 1; i < 30; i++) await add({})
  expect((await add({})).body.error).toBe('sound pack full (30 sounds at this server level)')
  await owner.delete(`${path}/soundpacks/${id}`)
  expect((await add({ glyph: '📯' })).status).toBe(200)
  // One boost lifts the guild by a level, hence the 31 sounds below.
  record.boosts = ['boost_tier_001']
  expect((await add({})).status).toBe(200)
  const { packs } = (await member.get(`${path}/soundpacks`)).body
  expect(packs.map(({ name, sounds }: { name: string; sounds: [] }) => [name, sounds.length])).toEqual([
    ['Den pack', 31],
  ])
  expect((await outsider.get(`${path}/soundpacks`)).body.error).toBe('not a member')
})
