/*
 * Posts messages through the HTTP interface of a test world and checks what the server adds
 * afterwards: a private note with an audit entry, votes on a suggestion, and an automatic reply
 * for someone away. These additions come after the answer to the post, so the tests wait for a
 * page event or poll the store before they look.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { openTestWorld } from '../test-world.ts'

test('someone in distress hears where help is', async () => {
  const { world, member, record } = await openTestGuild()
  const page = await world.listen(member)
  await page.hear('ready')
  const path = `/api/channels/${record.channels[0]?.id}/messages`
  // No word begins at 'self' here, so this one must not be flagged. The audit log below may hold a
  // single entry, which belongs to the second message.
  await member.post(path, { content: 'myselfharm is a band' })
  await member.post(path, { content: 'I feel Suicidal' })
  const note = await page.hear('message_create', ({ authorId }) => authorId === 'd_uvirado')
  expect(note.content.split('\n')[0]).toBe(
    "💛 Hey — your message worried me. If you're struggling, please reach out now:",
  )
  // The note goes to a conversation between the writer and the helper, not to the channel.
  expect(world.store.dms.find(({ id }) => id === note.channelId)?.memberIds).toEqual([member.id, 'd_uvirado'])
  expect(record.auditLog.filter(({ action }) => action === 'CRISIS_FLAG')).toMatchObject([{ target: member.id }])
})

test('suggestions get their votes, which stay until someone takes one back', async () => {
  const { world, member, owner, record } = await openTestGuild()
  const [channel] = record.channels
  Object.assign(channel ?? {}, { suggest: true })
  const page = await world.listen(owner)
  await page.hear('ready')
  const { message } = (await member.post(`/api/channels/${channel?.id}/messages`, { content: 'More cats' })).body
  // The answer leaves before the votes are added; they arrive with the update awaited next.
  expect(message.reactions).toEqual([])
  await page.hear('message_update', ({ reactions }) => reactions.length === 2)
  const react = async (emoji: string) =>
    (await owner.post(`/api/messages/${message.id}/reactions`, { emoji })).body.message.reactions
  // A vote by one person leaves the other, still empty, offer in place.
  expect(await react('👍')).toEqual([
    { emoji: '👍', userIds: [owner.id] },
    { emoji: '👎', userIds: [] },
  ])
  // The same emoji again takes the vote back. That empties 👍, which disappears, while the
  // untouched 👎 stays.
  expect(await react('👍')).toEqual([{ emoji: '👎', userIds: [] }])
})

test('whoever is away has an answer for the others, now and then', async () => {
  const world = await openTestWorld()
  const [, ann, bo] = [await world.member('staff'), await world.member('ann'), await world.member('bo')]
  Object.assign(bo.record, { dmAuto: true, customStatus: 'Hiking', statusEmoji: '⛰️' })
  const { dm } = (await ann.post('/api/dms', { memberIds: [bo.id] })).body
  const page = await world.listen(ann)
  await page.hear('ready')
  // Ann writes twice within the pause, so only one reply is expected. Bo's own message in between
  // gets none.
  for (const one of [ann, bo, ann]) await one.post(`/api/channels/${dm.id}/messages`, { content: 'Hi' })
  await page.hear('message_create', ({ authorId }) => authorId === 'd_uvirado')
  const answers = () => world.store.messages.filter((own) => own.channelId === dm.id && own.authorId === 'd_uvirado')
  expect(answers().map(({ content }) => content)).toEqual([
    "💤 **bo** auto-reply (⛰️ Hiking): *I'll get back to you soon!*",
  ])
  // Setting each logged time to 0 makes the pause long over without waiting ten minutes.
  for (const key of Object.keys(world.store.dmAutoLog ?? {})) Object.assign(world.store.dmAutoLog ?? {}, { [key]: 0 })
  await ann.post(`/api/channels/${dm.id}/messages`, { content: 'Still there?' })
  // The second reply may come after the post has been answered, hence the polling.
  await expect.poll(answers).toHaveLength(2)
})
