/*
 * Sends messages through the HTTP routes and checks who may write, what is stored of a request,
 * and what follows from it: cards, threads, push calls and the removal of old messages.
 * Permissions and calls are tested in a guild with an owner, a member and an outsider, the rest
 * mostly in the general channel of a plain world. Several tests change stored records directly to
 * reach a state that would take many requests. Refusals are compared with their exact wording, so
 * a changed text in the rules has to be changed here too.
 */
import { expect, test, vi } from 'vitest'
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import * as push from '../people/push.ts'
import { openTestWorld } from '../test-world.ts'

test('each gate of a channel lets its own people through', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, staff, record } = guild
  const channel = record.channels[0]
  const post = (one = member, id = channel?.id) => one.post(`/api/channels/${id}/messages`, { content: 'Hi' })
  const locked = 'hosting locked 🔒 — clear the bill in Server Settings (or take over hosting)'
  const raid = 'raid lockdown — mods only until the wave passes 🛡️'
  // Each row holds what to set on the channel, what to set on the guild, the expected refusal, and
  // further fields of the reply if there are some.
  const gates: [Partial<GuildChannel>, Partial<Guild>, string, object?][] = [
    [{ overrides: { r_everyone: { VIEW: 'deny' } } }, {}, 'private channel'],
    [{}, { hostingDebt: 7 }, locked, { locked: true, debt: 7 }],
    [{ announce: true }, {}, 'announcement channel — mods post, everyone reads 📢'],
    [{}, { raidLevel: 2 }, raid],
    [{}, { raidLock: true }, raid],
    [{ archived: true }, {}, 'channel archived — read-only 🧊'],
  ]
  for (const [channelWith, guildWith, error, more] of gates) {
    // The flags are written out because a plain copy would have no key for one that the channel
    // lacked, and assigning it back would leave that gate shut for the next row.
    const before = { ...channel, ...{ overrides: undefined, announce: false, archived: false } }
    Object.assign(channel ?? {}, channelWith)
    Object.assign(record, guildWith)
    expect(await post(), error).toEqual({ status: 403, body: { error, ...more } })
    // The owner gets past every gate in the table, the hosting lock included.
    expect((await post(owner)).status, `${error}, but the owner`).toBe(200)
    Object.assign(channel ?? {}, before)
    Object.assign(record, { hostingDebt: 0, raidLevel: 0, raidLock: false })
  }
  // Being staff of the world opens no guild: someone who is not a member gets the same answer with
  // or without that role.
  expect(await post(outsider)).toEqual({ status: 403, body: { error: 'private channel' } })
  expect(await post(staff)).toEqual({ status: 403, body: { error: 'private channel' } })

  const { dm } = (await owner.post('/api/dms', { memberIds: [member.id] })).body
  expect((await post(member, dm.id)).status).toBe(200)
  // A conversation of others and one that does not exist are answered alike, so the reply does not
  // tell which ids are in use.
  for (const id of [dm.id, 'dm_none'])
    expect(await post(outsider, id)).toEqual({ status: 404, body: { error: 'not found' } })
  expect(world.store.messages.filter(({ authorId }) => authorId === outsider.id)).toEqual([])
})

test('a message is stored once however often it is sent under its key', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const send = async (one = ann, key: unknown = 'k1', content = 'Hi') =>
    (await one.post('/api/channels/c_general/messages', { key, content })).body.message.id
  const page = await world.listen(bo)
  await page.hear('ready')
  const first = await send()
  for (let i = 0; i < 3; i++) expect(await send()).toBe(first)
  // A key counts per author, so bo gets a message of his own under k1. An empty key or one that is
  // no text does not count as a key, and each such request stores a new message: five here, six
  // with the first.
  const others = [await send(bo), await send(ann, 'k2'), await send(ann, ''), await send(ann, ''), await send(ann, {})]
  expect(new Set([first, ...others]).size).toBe(6)
  // Waits for the last message, so that a second announcement of the first would already have
  // arrived when they are counted.
  await page.hear('message_create', ({ id }) => id === others.at(-1))
  expect(page.all('message_create').filter(({ id }) => id === first)).toHaveLength(1)
})

test('a message holds what its author may put in it, and nothing else', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const send = async (body: object) => (await ann.post('/api/channels/c_general/messages', body)).body.message
  const file = { url: '/uploads/a.png', name: 'a.png', size: 5, mime: 'image/png' }

  // Mixes allowed content with fields that a client must not set. The text is cut at 4_000
  // characters, which removes the link behind it, and the attachments keep the first eight valid
  // ones with their known fields.
  const plain = await send({
    content: `${'x'.repeat(4_000)} https://a.example/${'y'.repeat(2_000)}`,
    attachments: [{ ...file, voice: true, admin: true }, { url: 'javascript:alert(1)' }, null, ...Array(20).fill(file)],
    poll: {
      question: 'q'.repeat(300),
      options: ['a'.repeat(100), ' ', ...'bcdefgh'],
      votes: { [ann.id]: 1 },
      ranked: true,
      closesInHour: 5,
    },
    ...{
      pinned: true,
      quar: true,
      authorId: 'u_demo',
      id: 'm_mine',
      reactions: [{ emoji: '👍', userIds: ['u_demo'] }],
    },
    ...{ fx: 'glow_gold', replyTo: { a: 1 }, threadParent: 'm'.repeat(999) },
  })
  // Without entitlements a poll has at most four options and is neither ranked nor timed. The
  // blank option is dropped before the count, so b, c and d still fit.
  expect(plain).toMatchObject({
    content: 'x'.repeat(4_000),
    authorId: ann.id,
    ...{ pinned: false, quar: false, reactions: [], fx: null, replyTo: null, threadParent: 'm'.repeat(64) },
    poll: {
      question: 'q'.repeat(200),
      options: ['a'.repeat(80), 'b', 'c', 'd'],
      votes: {},
      ranked: false,
      closesAt: 0,
    },
  })
  expect(plain.attachments).toEqual([{ ...file, voice: true }, ...Array(7).fill(file)])
  expect(plain.id).not.toBe('m_mine')

  // The same limits rise with entitlements: 128_000 characters, twelve options, ranking and a
  // closing time.
  ann.record.entitlements.push('poll_plus', 'poll_t2', 'msglen_t5')
  const rich = await send({
    content: 'x'.repeat(200_000),
    poll: { options: [...'abcdefghijklmnop'], ranked: true, closesInHour: 1_000 },
  })
  expect(rich.content).toHaveLength(128_000)
  expect(rich.poll).toMatchObject({ ranked: true, options: [...'abcdefghijkl'] })
  // The 1_000 hours asked for are cut to 30 days, which is 720 hours. The margin on both sides
  // allows for the time the request takes.
  expect(rich.poll.closesAt - Date.now()).toBeGreaterThan(29.9 * 86_400_000)
  expect(rich.poll.closesAt - Date.now()).toBeLessThan(30.1 * 86_400_000)
})

test('links and games of a text get cards', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const cards = async (content: string) => {
    const { embeds } = (await ann.post('/api/channels/c_general/messages', { content })).body.message
    return embeds.map((own: { url?: string; game?: string; title: string }) => own.game ?? `${own.title} ${own.url}`)
  }
  const [a, b] = ['https://A.example/x', 'http://b.example']
  // The bracket around the second link is not part of its url, and the picture gets no card. The
  // link with a bare percent sign cannot be parsed, so its own text serves as the title.
  expect(await cards(`${a} (${b}) HTTPS://c.example ![wow!](${b}/p.png) https://% ${b}/4`)).toEqual([
    `a.example ${a}`,
    `b.example ${b}`,
    'https://% https://%',
  ])
  // A name may hold spaces, digits, accents and apostrophes and ends at other marks. The single
  // letter x is too short to get a card.
  expect(await cards("@game  Orbital Drift 2! ![a](b) @game x! @game Éa's")).toEqual(['Orbital Drift 2', "Éa's"])
  // Of fifty games named in one text, ten get a card.
  expect(await cards('@game ab, '.repeat(50))).toHaveLength(10)
})

test('beyond five thousand messages the oldest of the world go', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const { message } = (await ann.post('/api/channels/c_general/messages', { content: 'first' })).body
  const { dm } = (await ann.post('/api/dms', {})).body
  const gone: string[] = []
  world.when(
    'messagesRemoved',
    ({ messages, why }) => void gone.push(...messages.map(({ content }) => `${why} ${content}`)),
  )
  // Fills the store directly instead of sending thousands of requests. The copies differ in id
  // alone.
  world.store.messages = [
    ...world.store.messages,
    ...Array.from({ length: 5_005 }, (_, i) => ({ ...message, id: `m_${i}` })),
  ]
  await ann.post(`/api/channels/${dm.id}/messages`, { content: 'last' })
  expect(world.store.messages).toHaveLength(5_000)
  expect(world.store.messages.at(-1)?.content).toBe('last')
  // Two messages were there before, so with 5_005 copies and the last one there are 5_008, and
  // eight have to go: those two and m_0 to m_5.
  expect(gone).toHaveLength(8)
  expect((await ann.patch('/api/messages/m_0', {})).status).toBe(403)
})

test('a reply that makes many points out their thread, once', async () => {
  const guild = await openTestGuild()
  const { world, member, record } = guild
  const path = `/api/channels/${record.channels[0]?.id}/messages`
  // Two replies are enough to set off the note, and the four sent below would show it if it came
  // more than once.
  Object.assign(record.channels[0] ?? {}, { autothreadAfter: 2 })
  const root = (await member.post(path, { content: 'Who is in?' })).body.message.id
  for (let i = 0; i < 4; i++) await member.post(path, { content: 'Me', replyTo: root })
  const notes = world.store.messages.filter(({ content }) => content.includes('Auto-thread'))
  // The text says 2 replies, which shows that the note was written at the second reply and not
  // after the later ones.
  expect(notes).toMatchObject([
    {
      replyTo: root,
      authorId: 'd_uvirado',
      content:
        '🧵 **Auto-thread opened** — 2 replies and counting. Open the **🧵 2 replies** pill on the first message to read them together.',
    },
  ])
})

test('people hear of it when they are called, unless they blocked the caller or could not read it', async () => {
  const called: string[][] = []
  // Records the calls instead of sending them. The default kind is repeated here because calls for
  // a mention may leave it out.
  const spy = vi.spyOn(push, 'pushTo').mockImplementation((_world, userId, title, body, kind = 'mention') => {
    called.push([userId, title, body, kind])
  })
  try {
    const { owner, member, outsider, record, invite, empower } = await openTestGuild()
    const chat = record.channels[0]?.id
    const post = async (content: string, to = chat) => {
      // Empties the one array that the spy fills, so each result has to be read before the next
      // post.
      called.length = 0
      await member.post(`/api/channels/${to}/messages`, { content })
      return called
    }
    const words = `@OWNER, @owner! (@outsider#1234) @everyone @member @nobody ${'x'.repeat(200)}`
    const mention = (id: string) => [id, 'member mentioned you', words.slice(0, 120), 'mention']
    expect(await post(words)).toEqual([mention(owner.id), mention(outsider.id)])

    const { dm } = (await member.post('/api/dms', { memberIds: [owner.id, outsider.id] })).body
    // In a conversation the others hear of each message without being named, and it is told as
    // kind dm.
    expect(await post('Hi', dm.id)).toEqual([owner, outsider].map(({ id }) => [id, 'member', 'Hi', 'dm']))
    await outsider.post(`/api/blocks/${member.id}`)
    expect((await post('Hi @outsider', dm.id)).map(([id]) => id)).toEqual([owner.id])
    await outsider.delete(`/api/blocks/${member.id}`)
    // What the quarantined member writes is shown to moderators, so the owner is still called
    // while the outsider is not.
    record.quarantine = [member.id]
    expect((await post('@owner @outsider')).map(([id]) => id)).toEqual([owner.id])

    record.quarantine = []
    const role = await empower(member, 'SEND')
    // The channel is now closed to everyone except the new role, which the member needs in order
    // to go on posting.
    Object.assign(record.channels[0] ?? {}, { overrides: { r_everyone: { VIEW: 'deny' }, [role]: { VIEW: 'allow' } } })
    expect((await post('@owner @outsider')).map(([id]) => id)).toEqual([owner.id])
    // Joining the guild does not help the outsider here, since the channel stays hidden from
    // ordinary members.
    await outsider.post(`/api/guilds/join/${invite}`)
    expect((await post('@owner @outsider')).map(([id]) => id)).toEqual([owner.id])
    // Naming someone who is not part of the conversation does not call them.
    const two = (await member.post('/api/dms', { memberIds: [owner.id] })).body.dm
    expect((await post('About @outsider', two.id)).map(([id]) => id)).toEqual([owner.id])
  } finally {
    // The spy sits on the shared push module and would otherwise stay in place even after a failed
    // expectation.
    spy.mockRestore()
  }
})
