/*
 * Checks the life of a shop idea from the suggestion to an item that can be bought and worn. The
 * first test pays for ideas and takes one back with its refunds; the second lets the monthly job
 * choose and make items. Both go through the same helpers, which suggest an idea, act on it and
 * list them all. The job is run by hand, and the clock moves a month ahead only at the end. Votes
 * and texts are picked so that exactly one idea with a vote is left over in the first month.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

// The clock is faked halfway through a test, so it has to be put back whether or not that test
// gets to its end.
afterEach(() => void vi.useRealTimers())

async function openIdeas() {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  // Gives back either the new idea's id or the error, so one helper serves both good and refused
  // suggestions.
  const suggest = async (kind: string, text: string, who = ann) => {
    const { body } = await who.post('/api/shop/ideas', { kind, text })
    return body.error ?? body.idea.id
  }
  const act = async (who: typeof ann, id: string, what: string, body = {}) =>
    (await who.post(`/api/shop/ideas/${id}/${what}`, body)).body
  const listed = async () => (await ann.get('/api/shop/ideas')).body.ideas
  return { world, founder, ann, bob, suggest, act, listed }
}

test('an idea that people paid for gives everything back when it goes', async () => {
  const { world, founder, ann, bob, suggest, act, listed } = await openIdeas()
  expect(await suggest('hat', 'A nice hat')).toBe('pick a type')
  // Two characters are too few; the next line shows that three will do.
  expect(await suggest('glow', 'ab')).toBe('describe it in a few words')
  const [id, other] = [await suggest('glow', 'abc'), await suggest('other', 'A lantern')]
  // Enough for the limit on funding, and not the purse, to stop bob below.
  bob.record.diamonds = 5_000
  const fund = (who: typeof ann, amount: unknown, idea = id) => act(who, idea, 'fund', { amount })
  expect(await fund(ann, 201)).toEqual({ error: 'Need 201💎 (you have 200💎)' })
  expect(await fund(bob, 0.5)).toEqual({ error: 'fund a positive amount' })
  expect(await fund(bob, 1_500)).toEqual({ ok: true, balance: 3_500, funding: 1_500 })
  // The limit spans all ideas: 1,500 for the first and 501 for the other make 2,001. The 500 after
  // it reaches 2,000 exactly and passes.
  expect((await fund(bob, 501, other)).error).toContain("(you've given 1500💎 this month)")
  expect(await fund(bob, 500)).toEqual({ ok: true, balance: 3_000, funding: 2_000 })
  // The founder isn't held to that limit.
  expect(await fund(founder, 9_000, other)).toMatchObject({ funding: 9_000 })
  expect((await listed()).map((idea: { id: string }) => idea.id)).toEqual([other, id])

  expect((await bob.delete(`/api/shop/ideas/${id}`)).status).toBe(403)
  expect((await ann.delete(`/api/shop/ideas/${id}`)).status).toBe(200)
  expect(bob.record).toMatchObject({ diamonds: 5_000 })
  // Bob's two payments of 1,500 and 500 come back as one entry.
  expect(bob.record.diamondTx[0]).toMatchObject({ amount: 2_000, reason: 'refund:idea-removed' })
  expect(world.store.ideas).toHaveLength(1)
})

test('the best three of a month become items that people can buy and wear', async () => {
  const { world, founder, ann, bob, suggest, act, listed } = await openIdeas()
  const ids = []
  for (const [kind, text] of [
    ['sticker', '🔥 Sparks'],
    ['banner', 'abc'],
    ['glow', 'abc'],
    ['frame', 'Unwanted'],
    ['logo', 'Picked'],
  ])
    ids.push(await suggest(kind ?? '', text ?? ''))
  const [sparks = '', banner = '', glow = '', unwanted = '', picked = ''] = ids
  // An idea starts with its author's own vote, and voting again takes it back. Without votes the
  // monthly job passes it over.
  expect(await act(ann, unwanted, 'vote')).toEqual({ ok: true, votes: 0 })
  // These two now have two votes each, against one for the sparks.
  for (const id of [banner, glow]) await act(bob, id, 'vote')
  expect(await act(ann, picked, 'status', { status: 'picked' })).toEqual({ error: 'founders & co-owners only' })
  await act(founder, picked, 'status', { status: 'picked' })
  await world.run('shop ideas')
  // The second run must do nothing, as the month is already marked as done. Otherwise it would
  // make the sparks, which still have a vote.
  await world.run('shop ideas')
  const made = (await listed()).filter(({ perkId }: { perkId?: string }) => perkId).map(({ id }: { id: string }) => id)
  expect(made.toSorted()).toEqual([banner, glow, picked].toSorted())
  const shelf = world.store.customPerks ?? []
  // The picked idea comes first despite its single vote. The colours follow from a hash of kind
  // and text, so changing either word above changes the expected css.
  expect(shelf).toMatchObject([
    { kind: 'deco', fromIdea: picked, css: '', glyph: '✨', price: 500 },
    { kind: 'banner', css: 'linear-gradient(135deg, #fa709a, #fee140)' },
    { kind: 'glow', css: 'hsl(173, 90%, 65%)', name: 'abc' },
  ])

  // Staff can have an item made beyond the monthly three. Asking again answers without a perk,
  // because the idea already has one.
  expect((await act(founder, sparks, 'status', { status: 'made' })).perk).toMatchObject({
    kind: 'deco',
    name: '🔥 Sparks',
  })
  expect(await act(founder, sparks, 'status', { status: 'made' })).toEqual({ ok: true })
  const glowPerk = shelf[2]?.id ?? ''
  // Exactly the price of an item, so the claim leaves 0.
  bob.record.diamonds = 500
  expect((await bob.post('/api/perks/claim', { id: glowPerk })).body.balance).toBe(0)
  const { dm } = (await bob.post('/api/dms', { memberIds: [ann.id] })).body
  const said = async (fx?: string) =>
    (await bob.post(`/api/channels/${dm.id}/messages`, { content: `In ${fx}`, fx })).body.message.fx
  // Only the glow that bob bought takes effect. A decoration he doesn't own and a badge are
  // dropped, and the message is sent without them.
  expect([await said(glowPerk), await said(shelf[0]?.id), await said('badge_early')]).toEqual([glowPerk, null, null])

  await suggest('other', 'Another month')
  // No month has more than 31 days, so 32 days on is another month whatever today is.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 32 * 86_400_000 })
  await world.run('shop ideas')
  // Three from the first run, the sparks made by staff, and the new idea. The unwanted one still
  // has no vote.
  expect(world.store.customPerks).toHaveLength(5)
})
