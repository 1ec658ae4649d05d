/*
 * Follows appeals from a banned account to their end: unbanned by two co-owners or by the founder
 * alone, dismissed, pushed out, or expired. Ann is banned and appeals anew for each outcome, since
 * a decided appeal cannot be decided again.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { openTestWorld } from '../test-world.ts'

test('a banned account can still appeal, and is back when the founder or two others say so', async () => {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const [cora, cody, ann] = [await world.member('cora'), await world.member('cody'), await world.member('ann')]
  for (const { id } of [cora, cody]) add(world.store.coowners, { userId: id, at: '' })
  const ban = () => founder.post('/api/admin/global-ban', { userId: ann.id })
  const isBanned = async () => (await ann.get('/api/guilds')).status === 403
  const appeal = async (who = ann) => {
    expect((await who.post('/api/appeals', { text: ' Sorry ' })).body).toEqual({ ok: true })
    // The list is newest first, so this is the appeal just sent.
    return (await founder.get('/api/admin/appeals')).body.appeals[0]
  }
  const decide = async (who: typeof ann, id: string, action = 'unban') =>
    (await who.post(`/api/admin/appeals/${id}`, { action })).body

  await ban()
  const first = await appeal()
  expect(first).toMatchObject({ text: 'Sorry', status: 'open', username: `ann#${ann.record.discriminator}` })
  expect((await ann.post('/api/appeals', { text: ' ' })).body).toEqual({ error: 'say something' })
  // Reviewers are kept without duplicates, so Cora's second vote still leaves one reviewer, and
  // two are needed.
  for (const _vote of [1, 2]) expect(await decide(cora, first.id)).toMatchObject({ ok: true, pending: true })
  expect(await isBanned()).toBe(true)
  expect(await decide(cody, first.id)).toEqual({ ok: true })
  expect([await isBanned(), await decide(cody, first.id)]).toEqual([false, { error: 'already decided' }])

  await ban()
  // Dismissing needs no second vote.
  await decide(cora, (await appeal()).id, 'dismiss')
  expect(await isBanned()).toBe(true)
  await decide(founder, (await appeal()).id)
  expect(await isBanned()).toBe(false)
  expect((await ann.get('/api/admin/appeals')).status).toBe(403)

  // A burst pushes out its sender's own, not what others wait for.
  const waits = await appeal(cody)
  // With Ann's three earlier appeals and Cody's one this makes 114. The 14 beyond the limit of 100
  // are all Ann's oldest, as she has more than three; Cody's stays.
  for (let i = 0; i < 110; i++) await ann.post('/api/appeals', { text: `${i}` })
  // Read after the burst, because each new appeal replaces the stored array.
  const { appeals = [] } = world.store
  expect([appeals.length, appeals[0]?.text, appeals.some(({ id }) => id === waits.id)]).toEqual([100, '109', true])
  // A deadline must lie in the past, not just be reached, hence the one millisecond.
  for (const one of appeals.slice(0, 2)) one.deadline = Date.now() - 1
  await world.run('appeal deadlines')
  expect(appeals.filter(({ status }) => status === 'expired')).toHaveLength(2)
})
