/*
 * Runs the publishing routes against real test worlds and reads the result from the store, the
 * replies and a listening page. The first two tests share newsroom, which sets up one guild with
 * an announcement channel, an ordinary channel and a message, plus a second guild that the
 * message's author has not joined. They cover following, mirroring and the refusals. The last test
 * pairs two worlds and follows an announcement through outbox and inbox until it shows up in the
 * other one.
 */
import { expect, test } from 'vitest'
import { guildChan } from '../core/look-ups.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import { openPair } from './test-pair.ts'

/**
 * The owner writes the message and the outsider owns the guild called Elsewhere, so the two differ
 * in what they may see and manage. Each call gets a fresh world, and the tests can change it
 * freely.
 */
async function newsroom() {
  const den = await openTestGuild()
  const { world, owner, outsider, path } = den
  const make = async (name: string, own = {}) =>
    (await owner.post(`${path}/channels`, { name, type: 'text', ...own })).body.channel
  const [news, lobby] = [await make('news', { announce: true }), await make('lobby')]
  const { guild } = (await outsider.post('/api/guilds', { name: 'Elsewhere', template: 'blank' })).body
  const { message } = (await owner.post(`/api/channels/${news.id}/messages`, { content: 'Big news' })).body
  // Reads the store directly, so a channel can be checked whether or not the owner has access to
  // it.
  const contents = (channelId: string) =>
    world.store.messages.filter((own) => own.channelId === channelId).map(({ content }) => content)
  return { ...den, news, lobby, elsewhere: guild, message, contents, to: `/api/channels/${news.id}` }
}

test('a published message appears wherever its author may write, and in the mirror', async () => {
  const { owner, member, outsider, id, path, news, lobby, elsewhere, message, contents, to } = await newsroom()
  const follow = { guildId: id, channelId: lobby.id }
  expect((await owner.post(`${to}/follow`, follow)).body).toEqual({ ok: true, followers: 1 })
  // Following again with the same target changes nothing: the count stays at 1.
  expect((await owner.post(`${to}/follow`, follow)).body).toEqual({ ok: true, followers: 1 })
  // The author is no member there.
  await outsider.post(
    `/api/guilds/join/${(await owner.get('/api/guilds')).body.guilds.find((own: { id: string }) => own.id === id).invite}`,
  )
  // The outsider had to join first, because following requires seeing the source channel. The
  // target is in their own guild, where they manage channels.
  const abroad = { guildId: elsewhere.id, channelId: elsewhere.channels[0].id }
  expect((await outsider.post(`${to}/follow`, abroad)).body.followers).toBe(2)
  await owner.post(`${path}/mirror`, follow)

  expect((await member.post(`${to}/publish`, { messageId: message.id })).body.error).toBe('mods only')
  const { body } = await owner.post(`${to}/publish`, { messageId: message.id })
  // Only the lobby counts. The channel abroad is skipped because the author can not see it, and
  // the mirror is never part of the number.
  expect(body).toEqual({ ok: true, delivered: 1 })
  // Lobby is both follower and mirror here, so it gets two copies, the follower's first because
  // the route serves the mirror last.
  expect(contents(lobby.id)).toEqual([
    `📢 **Den — #${news.name}**\nBig news`,
    `🪞 **mirror Den — #${news.name}**\nBig news`,
  ])
  expect(contents(abroad.channelId)).toEqual([])
  expect((await owner.get(`${to}/messages`)).body.messages.at(-1)).toMatchObject({ id: message.id, published: true })

  // Who manages the channel can end what others arranged.
  expect((await member.delete(`${to}/follow`, abroad)).body.error).toBe('mods only')
  // The owner manages the source channel, which is enough without any right in the target guild.
  // The lobby remains as the one follower.
  expect((await owner.delete(`${to}/follow`, abroad)).body).toEqual({ ok: true, followers: 1 })
})

test('refuses what can not be followed or published', async () => {
  const { owner, member, outsider, id, news, lobby, elsewhere, message, to } = await newsroom()
  const here = { guildId: id, channelId: lobby.id }
  // Each row holds who asks, the path, the body, and the status and error expected. A row should
  // break just one rule, since the routes stop at the first refusal.
  const cases = [
    [outsider, `${to}/follow`, here, 403, 'no access'],
    [member, `${to}/follow`, here, 403, 'need Manage Channels where it lands'],
    [owner, `${to}/follow`, { guildId: id, channelId: news.id }, 400, "a channel can't follow itself"],
    [owner, `${to}/follow`, { guildId: elsewhere.id, channelId: lobby.id }, 404, 'target channel not found'],
    [owner, `/api/channels/${lobby.id}/follow`, here, 400, 'only announcement channels can be followed'],
    [owner, `/api/channels/${lobby.id}/publish`, { messageId: message.id }, 400, 'not an announcement channel'],
    [owner, `${to}/publish`, { messageId: 'm_none' }, 404, 'message not found'],
    [owner, '/api/channels/c_none/publish', {}, 404, 'not found'],
    [member, `${to}/fed-relay`, { messageId: message.id }, 403, 'mods only'],
  ] as const
  // The expected error doubles as the label of the assertion, so a failure names its row.
  for (const [who, path, body, status, error] of cases)
    expect(await who.post(path, body), error).toEqual({ status, body: { error } })
})

test('a published message reaches the paired worlds', async () => {
  const { here, there, founder } = await openPair()
  const channel = here.store.guilds[0]?.channels[0]
  Object.assign(guildChan(here, channel?.id ?? '')?.channel ?? {}, { announce: true })
  const keeperPage = await there.listen(await there.member('reader'))
  // The page has to be connected before anything is published, or the event could pass before it
  // listens.
  await keeperPage.hear('ready')
  const path = `/api/channels/${channel?.id}`
  const { message } = (await founder.post(`${path}/messages`, { content: 'To all' })).body
  // Nobody follows the channel within this world, and paired worlds are not counted, hence 0.
  expect((await founder.post(`${path}/publish`, { messageId: message.id })).body).toEqual({ ok: true, delivered: 0 })
  const { content } = await keeperPage.hear('message_create')
  expect(content).toBe(`🌐 **remote** founder@${new URL(here.address).host} in #${channel?.name}:\nTo all`)
})
