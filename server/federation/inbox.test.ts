/*
 * Pairs two worlds and plays what one sends to the other's inbox, from the shared secret through
 * announcements to refusals. openPair sets up both sides, and claim posts an activity in the
 * peer's name, with single fields swapped where a test needs a wrong sender. Since each test has
 * its own pair, the limit on calls per minute starts afresh in every one.
 */
import { expect, test } from 'vitest'
import { openPair } from './test-pair.ts'

test('a world is paired once, and its secret is shown once', async () => {
  const { here, there, founder, keeper, secret, peer } = await openPair()
  expect(secret).toMatch(/^[\da-f]{48}$/)
  // Upper case and a trailing slash still mean the same world, so the peer stays and only its
  // secret is replaced by the pasted one.
  const again = await founder.post('/api/admin/fed/peers', {
    url: `${there.address.toUpperCase()}/`,
    secret: 'ab '.repeat(90),
  })
  expect(again.body).toEqual({ ok: true, peer, attached: 0, note: 'paired with pasted secret' })
  const { body } = await founder.get('/api/admin/fed/peers')
  expect(body).toEqual({ peers: [{ ...peer, outbox: 0 }], outbox: 0 })
  const call = (own: string) =>
    here.anyone.post('/api/fed/inbox', { from: there.address, secret: own, activity: { type: 'user_delete' } })
  expect((await call(secret)).status).toBe(403)
  // The pasted secret has 270 characters, of which the first 200 are kept. The old one stopped
  // working with the line before.
  expect((await call('ab '.repeat(90).slice(0, 200))).status).toBe(200)

  const member = await here.member('member')
  for (const ask of [member.get('/api/admin/fed/peers'), member.post('/api/admin/fed/peers', { url: 'http://a.b' })])
    expect(await ask).toEqual({ status: 403, body: { error: 'founder/co-owners only' } })
  expect((await founder.post('/api/admin/fed/peers', { url: 'ftp://a.b' })).status).toBe(400)

  await founder.delete(`/api/admin/fed/peers/${peer.id}`)
  expect((await call('ab '.repeat(90).slice(0, 200))).status).toBe(403)
  // The other side goes on telling, in vain, and its news waits.
  await keeper.post('/api/admin/fed/push-users')
  await there.run('account sync')
  expect((await keeper.get('/api/admin/fed/peers')).body.peers[0].outbox).toBeGreaterThan(0)
})

test('announcements appear once, also when they arrive twice', async () => {
  const { here, there, founder, claim, peer } = await openPair()
  const page = await here.listen(founder)
  // The page has to be connected before the first claim, or it could miss the message_create that
  // is awaited below.
  await page.hear('ready')
  // The line break in the author's name must come out as a space, so that the name can't spill out
  // of the heading line.
  const activity = { type: 'announce', author: 'ann\n@else', channel: 'news', content: 'Hello', mid: 'm_1', at: 'noon' }
  const [first, second] = [await claim(activity), await claim(activity)]
  expect(second).toEqual(first)
  const message = await page.hear('message_create')
  const from = `🌐 **remote** ann @else@${new URL(there.address).host} in #news:`
  expect(message).toMatchObject({ id: first.body.id, authorId: 'd_uvirado', channelId: peer.inboxChannelId })
  expect(message.content).toBe(`${from}\nHello`)
  // Published again, it appears again; its channel may be gone by then.
  const guild = here.store.guilds[0]
  // With the inbox channel gone, the next announcement has to land in the guild's first channel
  // instead. The changed time makes it count as published again although its mid is the same.
  Object.assign(guild ?? {}, { channels: guild?.channels.filter(({ id }) => id !== peer.inboxChannelId) })
  expect((await claim({ ...activity, at: 'one' })).body.id).not.toBe(first.body.id)
  const announcements = here.store.messages.filter(({ content }) => content.startsWith('🌐'))
  expect(announcements.map(({ channelId }) => channelId)).toEqual([peer.inboxChannelId, guild?.channels[0]?.id])
})

test('what is not from a peer, not sound or too much is refused', async () => {
  const { here, claim } = await openPair()
  const blank = { type: 'announce', content: ' ' }
  // The activity is unsound too, so a 403 instead of a 400 shows that the sender is checked first.
  for (const own of [{ secret: '' }, { secret: 'a guess' }, { from: 'https://stranger.example' }, { from: '' }])
    expect(await claim(blank, own)).toEqual({ status: 403, body: { error: 'unknown peer' } })

  const error = 'activity.announce + content required'
  for (const activity of [blank, { type: 'starters_sync', starters: {} }, { type: 'coowners_sync' }, {}])
    expect(await claim(activity)).toEqual({ status: 400, body: { error } })
  // The first starter is complete, the second lacks its fields and becomes null, and the third
  // keeps its place but loses its address. That makes a count of 2, while the 33 entries are cut
  // to 24.
  const starters = [{ n: 'A', s: 'gb', u: '/roms/a.gb' }, { n: 'B' }, { n: 'C', s: 'gb', u: 'javascript:alert(1)' }]
  const shelf = [...starters, ...Array.from({ length: 30 }, () => null)]
  expect((await claim({ type: 'starters_sync', starters: shelf })).body).toEqual({ ok: true, count: 2 })
  expect(here.store.retroStarters).toHaveLength(24)
  expect(here.store.retroStarters?.slice(0, 3)).toEqual([starters[0], null, { n: 'C', s: 'gb', u: '' }])

  // Four unsound activities and one shelf came before, and these 25 make 30. Unsound ones count
  // towards the limit, but the four from unknown senders did not.
  for (let call = 5; call < 30; call++) await claim({})
  expect(await claim({})).toEqual({ status: 429, body: { error: 'peer rate limited (30/min)' } })
})
