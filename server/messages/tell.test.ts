/*
 * Checks that the live broadcast of messages and the history that people fetch agree on who may
 * read what. The first test puts a guild through several states and compares whose page heard a
 * message with whose history holds it. The second follows what a muted member can still read, and
 * the third how a page of history is filled when some messages are hidden. Many of the states are
 * set straight on the stored records instead of through requests.
 */
import { expect, test } from 'vitest'
import type { Guild } from '../../common/records/guild.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import { openTestWorld } from '../test-world.ts'

test('who could not read a message in the history does not hear of it either', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, invite, path, record } = guild
  // From here on the outsider belongs to the guild too, but without the role that the member is
  // given below.
  await outsider.post(`/api/guilds/join/${invite}`)
  const { channel: rules } = (await owner.post(`${path}/channels`, { name: 'rules' })).body
  const chat = record.channels[0]?.id ?? ''
  const people = { owner, member, outsider }
  const pages = await Promise.all(Object.values(people).map((one) => world.listen(one)))
  // The pages have to be connected before the first message goes out, or their silence would prove
  // nothing.
  for (const page of pages) await page.hear('ready')
  const own = (id: string) => record.members.find(({ userId }) => userId === id) ?? { mutedUntil: 0 }

  // change(true) brings a state about and change(false) undoes it. Some cases return fields that
  // are laid over the guild. Others alter a member or channel themselves and return undefined,
  // which Object.assign skips. The last case uses role, which is declared further down; that works
  // because the function is not called before the loop.
  const cases: [string, (set: boolean) => Partial<Guild> | undefined, string[]][] = [
    ['all is as ever', () => undefined, ['owner', 'member', 'outsider']],
    ['the author is in quarantine', (set) => ({ quarantine: set ? [member.id] : [] }), ['owner', 'member']],
    ['the author owes the rent', (set) => ({ hostingDebt: set ? 5 : 0, cohostId: member.id }), ['owner', 'member']],
    [
      'a reader is muted',
      (set) => void Object.assign(own(outsider.id), { mutedUntil: set ? Date.now() + 60_000 : 0 }),
      ['owner', 'member'],
    ],
    [
      'the channel is hidden',
      (set) =>
        void Object.assign(record.channels[0] ?? {}, {
          overrides: set ? { r_everyone: { VIEW: 'deny' }, [role]: { VIEW: 'allow' } } : undefined,
        }),
      ['owner', 'member'],
    ],
  ]
  const role = await guild.empower(member, 'SEND')
  for (const [what, change, readers] of cases) {
    Object.assign(record, change(true))
    await owner.patch(`${path}/channels/${chat}`, { topic: what })
    const { message } = (await member.post(`/api/channels/${chat}/messages`, { content: what })).body
    await member.patch(`/api/messages/${message.id}`, { content: `${what}!` })
    const heard = []
    const read = []
    // Histories are fetched while the state still holds. An answer without messages counts as not
    // having read it.
    for (const [name, one] of Object.entries(people)) {
      const { messages = [] } = (await one.get(`/api/channels/${chat}/messages`)).body
      if (messages.some(({ id }: { id: string }) => id === message.id)) read.push(name)
    }
    Object.assign(record, change(false))
    await owner.patch(`${path}/channels/${chat}`, { topic: '' })
    // This goes out after the state is undone, in a channel that all three can read. Once it has
    // reached a page, what was sent to that page earlier is there as well, so a message still
    // missing was withheld and is not merely late.
    const last = (await owner.post(`/api/channels/${rules.id}/messages`, { content: 'Next' })).body.message
    for (const [i, name] of Object.keys(people).entries()) {
      await pages[i]?.hear('message_create', ({ id }) => id === last.id)
      // Edits are searched too: whoever was not told of the new message must not learn of it
      // through its change.
      const all = [...(pages[i]?.all('message_create') ?? []), ...(pages[i]?.all('message_update') ?? [])]
      if (all.some(({ id }) => id === message.id)) heard.push(name)
    }
    expect({ read, heard }, what).toEqual({ read: readers, heard: readers })
  }
})

test('a mute leaves the rules to read, and moderators everything', async () => {
  const guild = await openTestGuild()
  const { owner, member, path, record } = guild
  const chat = record.channels[0]?.id ?? ''
  const read = (one = member, id = chat) => one.get(`/api/channels/${id}/messages`)
  await owner.post(`/api/channels/${chat}/messages`, { content: 'Hi' })
  Object.assign(record.members[1] ?? {}, { mutedUntil: Date.now() + 60_000 })
  expect((await read()).body).toEqual({ messages: [], jailed: true, jailChannel: null })
  const { channel } = (await owner.post(`${path}/channels`, { name: 'The-Rules' })).body
  // Nothing was set on the guild, so the name alone makes this the channel that stays open to the
  // muted.
  expect((await read()).body).toEqual({ messages: [], jailed: true, jailChannel: channel.id })
  expect((await read(member, channel.id)).body).toEqual({ messages: [] })
  // Once the guild names a channel itself, that one can be read despite the mute.
  record.jailChannel = chat
  expect((await read()).body.messages).toHaveLength(1)
  // The setting is cleared again, so that the message seen next is owed to the permission alone.
  record.jailChannel = ''
  await guild.empower(member, 'MANAGE_MESSAGES')
  expect((await read()).body.messages).toHaveLength(1)
})

test('a page of history is full while there are older messages to show', async () => {
  const world = await openTestWorld()
  const [, ann, bo] = [await world.member('staff'), await world.member('ann'), await world.member('bo')]
  const messages = '/api/channels/c_general/messages'
  for (let i = 0; i < 120; i++) await ann.post(messages, { content: `${i}` })
  // The newest sixty, 60 to 119, are now hidden from bo, while ann, who wrote them, still sees
  // them.
  for (const message of world.store.messages.slice(-60)) message.quar = true
  const page = async (query: string, one = bo) =>
    (await one.get(messages + query)).body.messages.map(({ content }: { content: string }) => Number(content))
  const from = (first: number, length: number) => Array.from({ length }, (_, i) => first + i)

  // Bo's page reaches back past the sixty hidden messages and holds 10 to 59. If a page were
  // picked first and filtered afterwards, it would come out empty.
  expect(await page('')).toEqual(from(10, 50))
  // A limit of 500 is lowered to 100, which gives ann 20 to 119.
  expect(await page('?limit=500', ann)).toEqual(from(20, 100))
  // A limit that is not a positive whole number falls back to fifty.
  for (const odd of ['0', '-5', '1.5', 'abc']) expect(await page(`?limit=${odd}`, ann), odd).toEqual(from(70, 50))
  const id = (content: number) => world.store.messages.find((own) => own.content === String(content))?.id
  expect(await page(`?limit=8&before=${id(10)}`)).toEqual(from(2, 8))
  expect(await page(`?limit=8&before=${id(2)}`)).toEqual([0, 1])
  expect(await page(`?before=${id(0)}`)).toEqual([])
  // An unknown message id is ignored, so these are the newest two that bo may read.
  expect(await page('?limit=2&before=m_gone')).toEqual([58, 59])
})
