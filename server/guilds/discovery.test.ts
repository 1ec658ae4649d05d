/*
 * Checks through requests what people outside a guild get to see of it, in the discovery list and
 * on the card. The first test makes guilds that differ in one field each, so a missing or
 * misplaced name points to one rule. The second writes markup into the guild's record and expects
 * it escaped, then makes the guild private and expects both widget routes to answer 404.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('listed guilds are found, ranked among their kind, and headquarters stands first', async () => {
  const { world, owner, outsider, member, record: den } = await openTestGuild()
  const make = async (name: string, fields: object) => {
    const { id } = (await owner.post('/api/guilds', { name })).body.guild
    const guild = world.store.guilds.find((own) => own.id === id)
    return Object.assign(guild ?? {}, fields)
  }
  await make('Quiet', { tags: ['art'] })
  await make('Rich', { donated: 50 })
  await make('Secret', { private: true })
  await make('Hidden', { discoverable: false })
  await make('In debt', { hostingDebt: 25_000 })
  // Den is to show one person online, so the member connects first; idle counts as being there.
  const page = await world.listen(member, { status: 'idle' })
  await page.hear('ready')

  const { guilds, canZero } = (await outsider.get('/api/discovery')).body
  const shown = guilds.map(({ name, category, rank, pinned }: Record<string, unknown>) => [
    name,
    category,
    pinned ?? rank,
  ])
  // Rich comes before Den for its 50 diamonds, and Quiet is first again because art is ranked
  // apart from general.
  expect([canZero, shown]).toEqual([
    false,
    [
      ['Brimlake HQ', expect.any(String), true],
      ['Rich', 'general', 1],
      ['Den', 'general', 2],
      ['Quiet', 'art', 1],
    ],
  ])
  expect(guilds[2]).toMatchObject({ id: den.id, members: 2, online: 1 })
})

test('the card of a listed guild shows its words as words', async () => {
  const { world, record, id, invite } = await openTestGuild()
  Object.assign(record, { name: '<img src=x onerror=alert(1)>', description: '"&"' })
  expect((await world.anyone.get(`/api/widget/${id}`)).body).toMatchObject({ members: 2, online: 0, invite })
  const card = (await world.anyone.get(`/api/widget/${id}/card`)).body
  expect(card).toContain('&lt;img src=x onerror=alert(1)&gt;')
  expect(card).toContain('&quot;&amp;&quot;')
  expect(card).toContain(`/#join/${invite}"`)
  expect(card).not.toContain('<img')

  record.private = true
  for (const path of ['', '/card']) expect((await world.anyone.get(`/api/widget/${id}${path}`)).status).toBe(404)
})
