/*
 * Checks, through requests to a test server, what people keep for themselves. The first test fills
 * snippets, notes and drafts past their limits, reads back what stayed, and then asks as a second
 * person, who must find nothing. The second follows bookmarks through edits, deletion, lost access
 * and the erasing of the account. Both run as one long sequence, so later checks build on what
 * earlier steps left behind.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { openTestWorld } from '../test-world.ts'

test('snippets, notes and drafts are kept within their limits, each for one person', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const many = (count: number, text: unknown = 'x') =>
    Object.fromEntries(Array.from({ length: count }, (_, i) => [`n${i}`, text]))

  const snippets = async (given: unknown) => {
    const { count } = (await ann.put('/api/snippets', { snippets: given })).body
    return [count, (await ann.get('/api/snippets')).body.snippets]
  }
  // Both names turn into hello-world, so the later text wins and the count is 1.
  expect(await snippets({ 'Hello World': 'hi', 'hello   world': 'yo' })).toEqual([1, { 'hello-world': 'yo' }])
  expect(await snippets(many(40))).toEqual([30, many(30)])
  ann.record.entitlements.push('snip_plus', 'drafts_plus')
  expect(await snippets(many(40, 'y'.repeat(600)))).toEqual([40, many(40, 'y'.repeat(500))])

  // The 1 501 characters are cut to 1 000 before they are trimmed, which leaves 999 once the
  // leading space is gone. The note of white space is dropped, and the number 7 becomes text.
  const notes = { g_1: ` ${'z'.repeat(1_500)}`, g_2: ' \n ', g_3: 7 }
  expect((await ann.put('/api/pnotes', { notes })).body).toEqual({ ok: true, count: 2 })
  expect((await ann.get('/api/pnotes')).body.notes).toEqual({ g_1: 'z'.repeat(999), g_3: '7' })

  const draft = async (channelId: string, text = 'Hi') => (await ann.put('/api/drafts', { channelId, text })).status
  const drafts = async () => Object.keys((await ann.get('/api/drafts')).body.drafts)
  for (let i = 0; i < 30; i++) await draft(`c_${i}`)
  // Writing on c_0 does not move it to the end, and the empty text removes c_1, so 29 drafts are
  // left.
  expect([await draft('c_0', 'Hello'), await draft('c_1', ''), await draft('')]).toEqual([200, 200, 400])
  // c_30 takes the thirtieth place. c_31 then pushes out c_0, the first begun, although it was
  // written on since.
  expect([await draft('c_30'), await draft('c_31')]).toEqual([200, 200])
  expect(await drafts()).toEqual(Array.from({ length: 30 }, (_, i) => `c_${i + 2}`))
  // Without the perk a draft cannot even be cleared, yet all thirty can still be read.
  ann.record.entitlements = []
  expect([await draft('c_2', ''), (await drafts()).length]).toEqual([402, 30])

  const empty = { snippets: {}, notes: {}, drafts: {}, bookmarks: [], reminders: [] }
  const paths = ['snippets', 'pnotes', 'drafts', 'bookmarks', 'reminders']
  const seen = await Promise.all(paths.map(async (path) => (await bo.get(`/api/${path}`)).body))
  expect(Object.assign({}, ...seen)).toEqual(empty)
})

test('what people may read they can mark, and find again when it is gone', async () => {
  const { world, owner, member, outsider, record } = await openTestGuild()
  const [channel] = record.channels
  const post = async (content: string) =>
    (await owner.post(`/api/channels/${channel?.id}/messages`, { content })).body.message.id as string
  const [first, second] = [await post('One'), await post('Two')]
  const mark = async (messageId: string, one = member) => (await one.post('/api/bookmarks', { messageId })).status
  const marked = async () =>
    (await member.get('/api/bookmarks')).body.bookmarks.map(({ content }: { content: string }) => content)

  expect([await mark(first), await mark(second)]).toEqual([200, 200])
  await owner.patch(`/api/messages/${first}`, { content: 'One more' })
  // Marking again replaces the earlier bookmark, which now holds the edited text and comes first.
  expect(await mark(first)).toBe(200)
  expect(await marked()).toEqual(['One more', 'Two'])
  await owner.delete(`/api/messages/${first}`)
  expect(await marked()).toEqual(['One more', 'Two'])

  const { dm } = (await owner.post('/api/dms', {})).body
  const secret = (await owner.post(`/api/channels/${dm.id}/messages`, { content: 'Mine' })).body.message.id
  // A deleted message, one in a conversation without the member, and one in a guild that the
  // outsider has not joined all get the same answer.
  expect([await mark(first), await mark(secret), await mark(second, outsider)]).toEqual([404, 404, 404])
  Object.assign(channel ?? {}, { overrides: { r_everyone: { VIEW: 'deny' } } })
  expect(await mark(second)).toBe(404)

  for (let i = 0; i < 2; i++) expect((await member.delete(`/api/bookmarks/${second}`)).body).toEqual({ ok: true })
  expect(await marked()).toEqual(['One more'])
  // Three marks went through, the repeated one included. The refused ones did not count.
  expect(member.record.counters?.bookmark).toBe(3)
  await member.delete('/api/auth/me', { password: 'correct horse' })
  expect(world.store.bookmarks).toEqual([])
})
