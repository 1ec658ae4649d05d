/*
 * Runs polls from asking to their published result, through the same routes that people use. The
 * shared setup gives a guild with an owner who asks, two people who vote, and a way to end the
 * polls without waiting. Expectations look at three things: the reply to a vote, the updates that
 * a listening page gets, and what the helper writes afterwards.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

/**
 * The outsider joins so that there are two voters besides the owner. The owner needs the
 * entitlements because ranking and a closing time are dropped from a poll without them.
 */
async function openPolls() {
  const guild = await openTestGuild()
  const { world, owner, outsider, invite, record } = guild
  await outsider.post(`/api/guilds/join/${invite}`)
  owner.record.entitlements.push('poll_plus', 'poll_t2')
  const channelId = record.channels[0]?.id ?? ''
  const ask = async (more: object = {}) => {
    const poll = { question: 'Which?', options: ['A', 'B', 'C'], closesInHour: 1, ...more }
    const { message } = (await owner.post(`/api/channels/${channelId}/messages`, { content: 'Vote', poll })).body
    return `/api/messages/${message.id}/vote`
  }
  /** Turns the clock for all polls, and answers what the helper says of them. */
  const close = async () => {
    // One millisecond in the past is enough for both the vote route and the closing job. Polls
    // without a closing time stay open.
    for (const { poll } of world.store.messages) if (poll?.closesAt) poll.closesAt = Date.now() - 1
    // The second run would publish the results again if closed polls were not marked.
    await world.run('close polls')
    await world.run('close polls')
    return world.store.messages.filter(({ authorId }) => authorId === 'd_uvirado').map(({ content }) => content)
  }
  return { ...guild, channelId, ask, close }
}

const refused = (error: string, status = 400) => ({ status, body: { error } })
/**
 * The placeholder covers a message that the helper had already written before any poll closed.
 */
const results = (...lines: string[]) => [expect.anything(), ['📊 **Poll closed:** Which?', ...lines].join('\n')]

test('a plain vote moves, and none counts after the end', async () => {
  const { owner, member, outsider, ask, close } = await openPolls()
  const vote = await ask()
  // With three options, 3 is the first index past the end; the other values are negative,
  // fractional or no number at all.
  for (const index of [3, -1, 0.5, 'x', null]) expect(await member.post(vote, { index })).toEqual(refused('bad option'))
  await member.post(vote, { index: 0 })
  expect((await member.post(vote, { index: 2 })).body.message.poll.votes).toEqual({ [member.id]: 2 })
  await outsider.post(vote, { index: 2 })
  // The member's first vote for A has moved to C and is not counted twice, so A ends at 0 and C at
  // 2.
  expect(await close()).toEqual(results('• A: **0**', '• B: **0**', '• C: **2**'))
  expect(await owner.post(vote, { index: 0 })).toEqual(refused('poll closed', 410))
  expect(await owner.post('/api/messages/m_welcome1/vote', { index: 0 })).toEqual(refused('no poll', 404))
})

test('a ranked poll counts points by place', async () => {
  const { member, outsider, ask, close } = await openPolls()
  const vote = await ask({ ranked: true })
  for (const body of [{}, { rank: [] }, { rank: [7, 'x'] }, { index: 9 }])
    expect(await member.post(vote, body)).toEqual(refused('bad ranking'))
  await member.post(vote, { index: 2 })
  // The repeated 1 and the unknown 9 drop out, leaving 0, 1, 2, which also replaces the earlier
  // ranking of C alone.
  await member.post(vote, { rank: [0, 1, 1, 9, 2] })
  expect((await outsider.post(vote, { rank: [1, 0] })).body.message.poll.votes).toEqual({
    [member.id]: [0, 1, 2],
    [outsider.id]: [1, 0],
  })
  // First place earns 3 points, second 2 and third 1. A gets 3 + 2, B gets 2 + 3, and C gets 1
  // from the one voter who placed it.
  expect(await close()).toEqual(results('• A: **5 pts**', '• B: **5 pts**', '• C: **1 pts**'))
})

test('nobody learns who chose what in an anonymous poll, not even by watching', async () => {
  const { world, owner, member, outsider, ask, close } = await openPolls()
  const [plain, ranked] = [await ask({ anonymous: true }), await ask({ anonymous: true, ranked: true })]
  const page = await world.listen(owner)
  await page.hear('ready')
  await member.post(plain, { index: 1 })
  expect(await member.post(plain, { index: 0 })).toEqual(refused('already voted (anonymous — one vote each)'))
  expect((await outsider.post(plain, { index: 1 })).body.message.poll).toMatchObject({
    anonVotes: { 1: 2 },
    anonVoters: { length: 2 },
    votes: {},
  })
  await member.post(ranked, { rank: [0, 1, 2] })
  // Unlike a plain anonymous vote, an anonymous ranking may be changed, and the new one replaces
  // the old: C gets 3, B 2 and A none.
  await member.post(ranked, { rank: [2, 1] })
  // Waits for the update of the last ranking, so that the check below covers the earlier updates
  // too.
  await page.hear(
    'message_update',
    ({ poll }) =>
      Object.values(poll?.votes ?? {})
        .flat()
        .join() === '2,1',
  )
  for (const { poll } of page.all('message_update'))
    for (const { id } of [member, outsider]) expect(JSON.stringify(poll)).not.toContain(id)
  expect((await close()).slice(1)).toEqual([
    ...results('• A: **0**', '• B: **2**', '• C: **0**').slice(1),
    ...results('• A: **0 pts**', '• B: **2 pts**', '• C: **3 pts**').slice(1),
  ])
})

test('a poll from quarantine ends in silence', async () => {
  const { owner, member, record, channelId, close } = await openPolls()
  // Here the member asks, so the entitlement has to be theirs and not the owner's.
  member.record.entitlements.push('poll_t2')
  record.quarantine = [member.id]
  const poll = { question: 'Hidden?', options: ['A'], closesInHour: 1 }
  await member.post(`/api/channels/${channelId}/messages`, { poll })
  // The one message is the helper's earlier one. The owner's view of the channel likewise holds
  // just the poll itself.
  expect(await close()).toHaveLength(1)
  expect((await owner.get(`/api/channels/${channelId}/messages`)).body.messages).toHaveLength(1)
})
