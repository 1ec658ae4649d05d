/*
 * Takes one guild's automatic rules through their routes and checks their effect by posting real
 * messages as a member. The helper for posting returns the error of the answer, so undefined means
 * that the message went through. The steps share one guild and build on each other, down to the
 * count of rules at the end.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('rules are made within the guild’s limits, changed and taken back, and hold from then on', async () => {
  const { owner, member, path, record } = await openTestGuild()
  const make = (body: object, who = owner) => who.post(`${path}/automod`, body)
  const post = async (content: string) =>
    (await member.post(`/api/channels/${record.channels[0]?.id}/messages`, { content })).body.error
  expect((await make({ keywords: ['x'] }, member)).body).toEqual({ error: 'mods only' })

  const { rule } = (await make({ name: 'Sales', keywords: ['buy now', 7] })).body
  expect(rule).toMatchObject({ name: 'Sales', keywords: ['buy now', '7'], match: 'keyword', enabled: true })
  expect(await post('BUY NOW')).toBe('Blocked by AutoMod: Sales')
  const change = (body: object) => owner.patch(`${path}/automod/${rule.id}`, body)
  // Neither value fits its field, so the keywords and the way of matching stay as they were; just
  // the switch takes effect.
  await change({ enabled: false, keywords: 'none', match: 'odd' })
  expect(await post('buy now')).toBeUndefined()
  expect((await change({ enabled: true, match: 'regex', keywords: [' b.y '] })).body.rule).toMatchObject({
    match: 'regex',
    keywords: [' b.y '],
  })
  // The blanks belong to the expression: ' b.y ' finds ' buy ', while 'by' lacks the letter
  // between.
  expect([await post('go by bus'), await post('do buy it')]).toEqual([undefined, 'Blocked by AutoMod: Sales'])

  const { body } = await make({ keywords: Array.from({ length: 40 }, (_, i) => `w${i}`), match: 'odd' })
  expect([body.rule.keywords.length, body.rule.name]).toEqual([30, 'Rule'])
  // With 'Sales' and the rule of thirty words these three make five, the limit at this level.
  // Deleting one later leaves four.
  for (let i = 0; i < 3; i++) await make({ keywords: 'none' })
  const error = 'AutoMod limit reached (5) — raise Server Level for more'
  expect(await make({})).toEqual({ status: 422, body: { error } })
  await owner.delete(`${path}/automod/${rule.id}`)
  expect([record.automod.length, await post('do buy it')]).toEqual([4, undefined])
  expect((await change({})).status).toBe(404)
})
