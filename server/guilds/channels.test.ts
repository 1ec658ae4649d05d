/*
 * Drives a guild's channels through the routes as host, member, outsider and staff, and compares
 * the answers with the guild's record. The first test also listens on a member's live page, to
 * prove what does not arrive there as much as what does. Within a test the steps share one guild,
 * so a row or a request often relies on what the one before it left behind. The last test also
 * moves the clock, to get past a pause without waiting.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { GuildChannel } from '../../common/records/guild.ts'
import { openTestGuild } from './test-guild.ts'

test('a closed channel is there only for those whom it lets in, from the moment it does until it no longer does', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, path } = guild
  const [general = ''] = guild.record.channels.map(({ id }) => id)
  const page = await world.listen(member)
  await page.hear('ready')
  const write = (channelId: string, content: string) => owner.post(`/api/channels/${channelId}/messages`, { content })
  const listed = async () =>
    (await member.get('/api/guilds')).body.guilds.find(({ id }: { id: string }) => id === guild.id)
  const named = (channels: readonly GuildChannel[] | undefined) => channels?.map(({ name }) => name)

  const { role } = (await owner.post(`${path}/roles`, { name: 'Crew' })).body
  // Everyone is shut out and the one role let in, so a member's view hangs on holding that role.
  const overrides = { r_everyone: { VIEW: 'deny' }, [role.id]: { VIEW: 'allow' } }
  const { channel } = (await owner.post(`${path}/channels`, { name: 'crew', overrides })).body
  // Written while the member can't see the channel. The list of messages near the end shows that
  // it never reached the page.
  await write(channel.id, 'too early')
  expect(named((await listed()).channels)).toEqual(['general', 'Lounge'])
  expect((await member.get(`/api/channels/${channel.id}/messages`)).status).toBe(403)

  await owner.post(`${path}/members/${member.id}/roles`, { roles: [role.id] })
  // Tells the updates apart by how many channels the member is shown: three with the closed one,
  // two without it.
  const isAnew = (count: number) => (data: { guild: { channels?: readonly GuildChannel[] } }) =>
    data.guild.channels?.length === count
  expect(named((await page.hear('guild_update', isAnew(3))).guild.channels)).toContain('crew')
  await write(channel.id, 'welcome')
  await page.hear('message_create', ({ content }) => content === 'welcome')

  await owner.post(`${path}/members/${member.id}/roles`, { roles: [] })
  await page.hear('guild_update', isAnew(2))
  // Asking for the channel by its id must not bring its messages back once the role is gone.
  page.tell('subscribe', channel.id)
  await page.settled()
  await write(channel.id, 'without you')
  // The member must not hear of this topic either, as it would give away a channel that is closed
  // to them.
  await owner.patch(`${path}/channels/${channel.id}`, { topic: 'Only us' })

  // The same for a channel that was open and is closed: its members hear that it is gone, and then no more.
  await owner.patch(`${path}/channels/${general}`, { overrides })
  expect(await page.hear('channel_delete')).toEqual({ id: general })
  await owner.patch(`${path}/channels/${general}`, { topic: 'Only us' })
  await write(general, 'without you')
  // A value that holds no overrides must not open the channel by wiping those it has.
  await owner.patch(`${path}/channels/${general}`, { overrides: 'odd' })
  // The member can't see this channel, so its deletion must stay unheard: the count below allows
  // for one channel_delete, that of the general channel.
  await owner.delete(`${path}/channels/${channel.id}`)
  await owner.patch(`${path}/channels/${general}`, { overrides: {}, topic: 'Open again' })
  // The update that arrives is the one that opened the channel, not one of the earlier changes to
  // 'Only us'.
  expect((await page.hear('channel_update')).channel).toMatchObject({ id: general, topic: 'Open again' })
  await write(general, 'hello again')
  await page.hear('message_create', ({ content }) => content === 'hello again')
  expect(page.all('message_create').map(({ content }) => content)).toEqual(['welcome', 'hello again'])
  expect(page.all('channel_delete')).toHaveLength(1)
  // The name of a closed channel must not leak through the news of its creation.
  expect(JSON.stringify(page.all('channel_create'))).not.toContain('crew')
})

test('each field of a channel takes what it can hold', async () => {
  const guild = await openTestGuild()
  const { owner, member, path } = guild
  const [text = ''] = guild.record.channels.map(({ id }) => id)
  // Capitals in the ending and a query after it must not keep a film from being recognised.
  const film = `/uploads/lake.MP4?v=2`
  // All rows go to the same channel in turn. Where a value is refused, the row expects what an
  // earlier one stored: the script address leaves lake.png in place, and the picture given as a
  // film leaves the film.
  const cases: [object, object][] = [
    [{ name: 'Big  News' }, { name: 'big-news' }],
    [{ topic: 'x'.repeat(400) }, { topic: 'x'.repeat(300) }],
    [{ category: 'music' }, { category: 'MUSIC' }],
    [{ category: '' }, { category: 'CHAT' }],
    [{ userLimit: 150 }, { userLimit: 99 }],
    [{ userLimit: 'abc' }, { userLimit: 0 }],
    [{ position: 1.5 }, { position: 1.5 }],
    [{ stageSlots: 0 }, { stageSlots: 8 }],
    [{ stageSlots: -3 }, { stageSlots: 1 }],
    [{ stageSlots: 80 }, { stageSlots: 50 }],
    [{ bitrate: 100 }, { bitrate: 64 }],
    [{ bitrate: '256' }, { bitrate: 256 }],
    [{ slowmode: 30 }, { slowmode: 0 }],
    [{ slowmode: 60 }, { slowmode: 60 }],
    [{ autothreadAfter: 26 }, { autothreadAfter: 0 }],
    [{ bg: '/uploads/lake.png' }, { bg: '/uploads/lake.png' }],
    [{ bg: 'javascript:alert(1)' }, { bg: '/uploads/lake.png' }],
    [{ bgv: film }, { bgv: film }],
    [{ bgv: '/uploads/lake.gif' }, { bgv: film }],
    [{ bgv: 'https://youtu.be/abcdef12' }, { bgv: 'https://youtu.be/abcdef12' }],
    [{ bgv: '/lottie/rain.json' }, { bgv: '/lottie/rain.json' }],
    [{ intro: film }, { intro: film }],
    [{ intro: '/lottie/rain.json' }, { intro: film }],
    [
      { scene: { bg: '/uploads/a.png', jukebox: true } },
      { scene: { bg: '/uploads/a.png', bgv: '', bgLayer: 'behind', jukebox: true } },
    ],
    [{ scene: null }, { scene: null }],
    [{ slowExempt: [member.id, 'u_stranger'] }, { slowExempt: [member.id] }],
    [{ type: 'voice' }, { type: 'text' }],
  ]
  for (const [given, kept] of cases) {
    const { channel } = (await owner.patch(`${path}/channels/${text}`, given)).body
    // The given fields serve as the message, so a failure names its row.
    expect({ ...channel }, JSON.stringify(given)).toMatchObject(kept)
  }

  await guild.empower(member, 'MANAGE_CHANNELS')
  // The right to manage channels is not enough for slowExempt. One such field refuses the whole
  // request, so the topic sent along must not be stored either.
  const both = { topic: 'Mine', slowExempt: [member.id] }
  expect((await member.patch(`${path}/channels/${text}`, both)).body).toEqual({ error: 'mods only' })
  // Still the 400 letters of the second row, cut to 300.
  expect(guild.record.channels[0]?.topic).toBe('x'.repeat(300))
})

test('channels and categories stand in an order that all share', async () => {
  const guild = await openTestGuild('gaming')
  const { owner, path } = guild
  // Filtering makes a new array, so sorting it leaves the guild's own order untouched.
  const ids = () =>
    guild.record.channels
      .filter(({ category }) => category === 'CHAT')
      .sort((a, b) => a.position - b.position)
      .map(({ name }) => name)
  const idOf = (name: string) => guild.record.channels.find((own) => own.name === name)?.id
  const move = (name: string, to: string) => owner.patch(`${path}/channels/${idOf(name)}`, { move: to })

  await move('clips', 'up')
  expect(ids()).toEqual(['clips', 'general'])
  // Already at the top, so a second move up changes nothing.
  await move('clips', 'up')
  expect(ids()).toEqual(['clips', 'general'])
  // After a deletion two new channels can come to stand at the same position.
  await owner.delete(`${path}/channels/${idOf('Lobby')}`)
  for (const name of ['one', 'two']) {
    await owner.post(`${path}/channels`, { name })
    // Both get position 9, so swapping positions alone could not part them; 'two' must still come
    // to stand before 'one'.
    await owner.patch(`${path}/channels/${idOf(name)}`, { position: 9 })
  }
  await move('two', 'up')
  expect(ids()).toEqual(['clips', 'general', 'two', 'one'])

  // The second value is the order stored after the move, and undefined means that none was stored.
  // INFO already stands first, so the first two rows change nothing. The third gives no direction
  // and moves it down; the later rows start from there.
  const moves: [object, string[] | undefined][] = [
    [{ category: 'info', dir: -1 }, undefined],
    [{ category: 'info', to: 0 }, undefined],
    [{ category: 'INFO' }, ['CHAT', 'INFO', 'PLAY', 'VOICE']],
    [{ category: 'voice', to: 0 }, ['VOICE', 'CHAT', 'INFO', 'PLAY']],
    [{ category: 'chat', to: 99 }, ['VOICE', 'INFO', 'PLAY', 'CHAT']],
  ]
  for (const [given, order] of moves) {
    const { body } = await owner.post(`${path}/categories/move`, given)
    expect(guild.record.catOrder, JSON.stringify(given)).toEqual(order)
    // Without a stored order the answer holds the default one.
    expect(body.catOrder).toEqual(order ?? ['INFO', 'CHAT', 'PLAY', 'VOICE'])
  }
  expect((await owner.post(`${path}/categories/move`, { category: 'none' })).body).toEqual({
    error: 'category not found',
  })
  // The log runs newest first, so the moves appear in reverse. The two rows that changed nothing
  // left no entry.
  expect(guild.record.auditLog.filter(({ action }) => action === 'CATEGORY_MOVE').map(({ detail }) => detail)).toEqual([
    'CHAT moved',
    'VOICE moved',
    'INFO down',
  ])
})

test('a deleted channel takes its own messages along, and tells of those that go', async () => {
  const { world, owner, path, record, staff } = await openTestGuild()
  const [general = '', lounge = ''] = record.channels.map(({ id }) => id)
  // Each message has its channel's id as its content, so the lists below show which channel a
  // message came from.
  for (const id of [general, lounge, 'c_general']) await owner.post(`/api/channels/${id}/messages`, { content: id })
  const gone = vi.fn()
  world.when('messagesRemoved', ({ messages }) => gone(messages.map(({ content }) => content)))
  // Another guild's channel is not this guild's to delete.
  expect((await staff.delete(`${path}/channels/c_general`)).body).toEqual({ ok: true })
  await owner.delete(`${path}/channels/${general}`)
  // One call with one list of one message. The deletion asked for by the staff announced nothing.
  expect(gone.mock.calls).toEqual([[[general]]])
  expect(world.store.messages.map(({ content }) => content)).toEqual(expect.arrayContaining([lounge, 'c_general']))
})

test('channels, templates and tags have their limits', async () => {
  const guild = await openTestGuild()
  const { owner, member, outsider, path } = guild
  const [text = ''] = guild.record.channels.map(({ id }) => id)
  // Fills up to the limit however many channels the guild began with.
  while (guild.record.channels.length < 30) await owner.post(`${path}/channels`, {})
  expect(await owner.post(`${path}/channels`, {})).toEqual({
    status: 422,
    body: { error: 'Channel limit reached (30) — raise Server Level for more' },
  })
  guild.record.boosts = ['boost_tier_001']
  // The boost makes room for one more. It stands behind the thirty others, at position 30, and its
  // unknown type becomes 'text'. A new channel keeps its category as written, whereas a change
  // puts it in capitals.
  const { channel } = (await owner.post(`${path}/channels`, { category: 'music', type: 'odd' })).body
  expect(channel).toMatchObject({ name: 'new-channel', type: 'text', category: 'music', position: 30, userLimit: 25 })

  // Tags lose the blanks around them, and one made of blanks alone is dropped.
  const tags = await owner.post(`${path}/forumtags`, { channelId: text, tags: [' help ', ' ', 'showcase'] })
  expect(tags.body.forumTags).toEqual(['help', 'showcase'])

  const templates = `/api/channels/${text}/templates`
  expect((await owner.post(templates, { title: 'Bug' })).body).toEqual({ error: 'title + body required' })
  // The refused template before this took no place, so ten still fit and the next is one too many.
  for (let i = 0; i < 10; i++) await owner.post(templates, { title: `${i}`, body: 'What happened?' })
  expect((await owner.post(templates, { title: 'Bug', body: 'x' })).body).toEqual({
    error: 'template cap reached (10)',
  })
  const listed = (await member.get(templates)).body.templates
  await owner.delete(`${templates}/${listed[0].id}`)
  expect((await member.get(templates)).body.templates).toEqual(listed.slice(1))
  expect(await outsider.get(templates)).toEqual({ status: 403, body: { error: 'no access' } })
})

test('members say what goes on in a voice channel, one after another', async () => {
  // Just the date is faked. Timers keep running, so requests that rely on them don't hang.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  onTestFinished(() => void vi.useRealTimers())
  const { owner, member, outsider, record, path } = await openTestGuild()
  const [, lounge = ''] = record.channels.map(({ id }) => id)
  const say = (who: typeof member, status: string) => who.post(`/api/channels/${lounge}/voice-status`, { status })
  expect((await say(member, 'Quiz night')).body).toEqual({ ok: true, status: 'Quiz night' })
  // Clearing the status counts as a change as well, and so has to wait like any other.
  expect(await say(member, '')).toEqual({ status: 429, body: { error: 'slow down' } })
  // Ten seconds are enough for the next change to be accepted.
  vi.setSystemTime(Date.now() + 10_000)
  expect((await say(member, '')).status).toBe(200)
  expect(record.auditLog[0]).toMatchObject({ action: 'VOICE_STATUS', target: lounge, detail: '(cleared)' })
  expect((await say(outsider, 'Hi')).body).toEqual({ error: 'members only' })
  await owner.patch(`${path}/channels/${lounge}`, { overrides: { r_everyone: { VIEW: 'deny' } } })
  // No time has passed since this member's last change, yet the answer is not 'slow down': access
  // is checked before the pause.
  expect((await say(member, 'Hi')).body).toEqual({ error: 'no access' })
})
