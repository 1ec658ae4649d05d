/*
 * Follows one member's messages through two things that count them: the quests of a guild and the
 * trials of the whole world. It sets up both, writes twelve messages, and then reads the payments,
 * the announcement and the progress of each. Afterwards it moves the clock past the trial's end
 * and deletes a quest. Later expectations rest on the counts from those twelve messages, so their
 * number can't change alone.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

// Puts the real clock back even if an expectation fails, so that a faked date can't reach another
// test.
afterEach(() => void vi.useRealTimers())

test('writing in a guild pays once for each of its quests, and counts for every open trial', async () => {
  const { world, owner, member, outsider, staff, path, record } = await openTestGuild()
  const channel = record.channels[0]?.id
  const write = (content: string) => member.post(`/api/channels/${channel}/messages`, { content })
  const make = (who: typeof owner, quest: object) => who.post(`${path}/quests`, quest)
  expect((await make(member, { name: 'Talk', target: 2 })).body.error).toBe('owner or staff only')
  // A blank name, a missing target and a negative one all meet the same refusal.
  for (const odd of [{ name: ' ', target: 2 }, { name: 'Talk' }, { name: 'Talk', target: -1 }])
    expect((await make(owner, odd)).body.error).toBe('name + positive target required')
  // A reward of 0 stands for the usual 50, which the payment below confirms.
  const { quest } = (await make(owner, { name: 'Talk', target: 2, reward: 0 })).body
  expect((await make(owner, { name: 'More', target: 25_000, reward: 9_000 })).body.quest).toMatchObject({
    target: 10_000,
    reward: 5_000,
  })

  expect((await owner.post('/api/admin/trials', { text: 'Write' })).body.error).toBe('founder only')
  const { id } = (await staff.post('/api/admin/trials', { text: 'Write', target: 5 })).body
  const trial = async () => (await member.get('/api/trials')).body.trials[0]
  // The trial was asked for with a target of 5 and gets 10.
  expect(await trial()).toMatchObject({ id, target: 10, progress: 0, winners: 0, done: false })

  const before = member.record.diamonds
  for (const n of Array(12).keys()) await write(`Number ${n}`)
  const paid = member.record.diamondTx.filter(({ reason }) => reason === 'guildquest:Talk')
  expect(paid).toMatchObject([{ amount: 50 }])
  // The quest accounts for 50 of these 51 diamonds.
  expect(member.record.diamonds).toBe(before + 51)
  const said = world.store.messages.map(({ content }) => content)
  expect(said).toContain('🎯 **member** completed **Talk**! +💎50')
  // The paid quest shows the mark -1 instead of a count, while the other one, far from its target,
  // has counted all twelve messages.
  expect((await member.get(`${path}/quests`)).body.mine).toMatchObject([
    { questId: quest.id, progress: -1 },
    { progress: 12 },
  ])
  expect((await outsider.get(`${path}/quests`)).status).toBe(403)

  expect(await trial()).toMatchObject({ progress: 10, winners: 1 })
  expect(member.record).toMatchObject({ title: '⚔️ Trial-conqueror' })
  // Messages eleven and twelve came after the trial was won and didn't give the perk again.
  expect(member.record.entitlements.filter((perk) => perk === 'title_flair')).toHaveLength(1)

  const { dm } = (await owner.post('/api/dms', { memberIds: [member.id] })).body
  await owner.post(`/api/channels/${dm.id}/messages`, { content: 'Psst' })
  expect((await trial()).progress).toBe(10)
  // Only Date is faked: requests still need working timers. Eight days on, the trial no longer
  // counts.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 86_400_000 })
  await owner.post(`/api/channels/${channel}/messages`, { content: 'Too late' })
  expect((await trial()).progress).toBe(10)

  await owner.delete(`${path}/quests/${quest.id}`)
  expect((await member.get(`${path}/quests`)).body.quests).toMatchObject([{ name: 'More' }])
})
