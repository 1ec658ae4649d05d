/*
 * Tests posts that come into a channel by webhook and messages that a channel's bridges send out.
 * The first test posts as a caller without an account, then checks the answer, what a listening
 * member's page hears, what is refused and how many messages are stored. The second puts a spy in
 * place of the outgoing fetch and compares the recorded calls. Each test opens its own guild.
 */
import { expect, test, vi } from 'vitest'
import * as outside from '../core/fetch-public.ts'
import { openTestGuild } from '../guilds/test-guild.ts'

test('a program posts with the address of its webhook alone', async () => {
  const guild = await openTestGuild()
  const { world, member, record } = guild
  const [channel] = record.channels
  if (!channel) throw new Error('No channel')
  const hook = { id: 'w_1', name: 'Builds', token: 'wh_secret', createdAt: '' }
  record.webhooks = [
    { ...hook, channelId: channel.id },
    { ...hook, id: 'w_2', channelId: 'c_gone' },
    { ...hook, id: 'w_3', channelId: 'c_general' },
  ]
  const post = (path: string, body: unknown = {}) => world.anyone.post(`/api/webhooks/${path}`, body)
  const page = await world.listen(member)
  await page.hear('ready')
  // Neither an archived channel nor a raid lock stops a webhook: the post below is still answered
  // with 200.
  Object.assign(channel, { archived: true })
  record.raidLock = true

  const { status, body } = await post('w_1/wh_secret', {
    content: `https://a.example ${'x'.repeat(3_000)}`,
    username: 'Bo',
  })
  expect([status, body.ok]).toEqual([200, true])
  expect(body.message).toMatchObject({ authorId: 'd_uvirado', webhook: true, embeds: [{ site: 'a.example' }] })
  expect(body.message.content).toMatch(/^\*\*Bo\*\* \(webhook\)\nhttps:\/\/a.example x+$/)
  // Only the content is cut to 2,000 characters; the heading of 17 goes on top, which makes 2,017.
  expect(body.message.content).toHaveLength(2_000 + '**Bo** (webhook)\n'.length)
  await page.hear('message_create', ({ id }) => id === body.message.id)
  // With an empty body the webhook's own name stands in, and a message without content is still
  // stored.
  expect((await post('w_1/wh_secret')).body.message.content).toBe('**Builds** (webhook)\n')

  // A wrong token, no such webhook, a channel that is gone, and one of another guild.
  for (const path of ['w_1/wh_wrong', 'w_9/wh_secret', 'w_2/wh_secret', 'w_3/wh_secret'])
    expect(await post(path, { content: 'Hi' }), path).toEqual({ status: 404, body: { error: 'bad webhook' } })
  record.linkmode = 'allowlist'
  const error = 'Blocked by AutoMod: Link filter: only approved domains here 📋'
  expect(await post('w_1/wh_secret', { content: 'http://a.b' })).toEqual({ status: 422, body: { error } })
  // The posts as Bo and as Builds; the four with 404 and the one with 422 left nothing behind.
  expect(world.store.messages.filter(({ webhook }) => webhook)).toHaveLength(2)
})

test('what is written in a bridged channel is sent on, but never back and never from quarantine', async () => {
  const sent: { address: string; body: unknown }[] = []
  const spy = vi.spyOn(outside, 'fetchPublic').mockImplementation(async (_world, address, options) => {
    sent.push({ address, body: JSON.parse(String(options?.body)) })
    // Throwing after the call is noted keeps the test off the network.
    throw new Error('not reached')
  })
  try {
    const { member, record } = await openTestGuild()
    const [channel] = record.channels
    const bridge = { id: 'b', token: 't' }
    // Of these three only the https address is written to; the http one and the one without an
    // address get nothing.
    Object.assign(channel ?? {}, {
      bridges: [{ ...bridge, outUrl: 'https://a.example/in' }, { ...bridge, outUrl: 'http://b.example' }, bridge],
    })
    const write = (content: string) => member.post(`/api/channels/${channel?.id}/messages`, { content })
    // A message that opens with 🔗 or 🌐 stays here. The one with 😀 shows that an emoji in front
    // isn't enough for that.
    for (const words of ['😀 Hi', '🔗 echo', '🌐 echo']) await write(words)
    record.quarantine = [member.id]
    await write('hidden')
    expect(sent).toEqual([{ address: 'https://a.example/in', body: { content: '😀 Hi', username: 'member' } }])
  } finally {
    spy.mockRestore()
  }
})
