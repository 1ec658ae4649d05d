/*
 * Drives the jukebox routes over HTTP, in a guild opened anew for each test, as its owner, a plain
 * member and, in the first test, an outsider. Each test is one long run in which a step rests on
 * the queue that the step before it left, so steps cannot be moved around freely. The channel's
 * record is used directly, to switch the jukebox on and to look up the ids of tracks, while
 * changes to the queue go through the routes.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

/**
 * The first place is what plays, null when quiet, and the rest is what waits.
 */
const titles = ({ now, queue }: { now: { title: string } | null; queue: { title: string }[] }) => [
  now?.title ?? null,
  ...queue.map(({ title }) => title),
]

test('a channel listens together, one track after another', async () => {
  const { owner, member, outsider, world, record } = await openTestGuild()
  const [channel] = record.channels
  if (!channel) throw new Error('There is no channel')
  const path = `/api/channels/${channel.id}`
  const page = await world.listen(member)
  await page.hear('ready')
  const queue = async (given: object, who = member) => {
    const { status, body } = await who.post(`${path}/queue`, given)
    return status === 200 ? titles(body) : `${status} ${body.error}`
  }
  const song = (title: string) => ({ url: '/uploads/a.mp3', title })
  expect(await queue(song('A'))).toBe('400 not a jukebox channel (enable in Edit Channel)')
  channel.jukebox = true
  expect(await queue(song('A'), outsider)).toBe('403 no access')
  expect(await queue({ url: 'ftp://a/b' })).toBe('400 link required')
  expect(await queue({ url: 'https://example.org/b.mp3' })).toEqual(['b.mp3'])
  // Nothing follows the last slash, so the title falls back to a plain word.
  expect(await queue({ url: 'https://example.org/' }, owner)).toEqual(['b.mp3', 'track'])
  expect(await queue(song('C'))).toEqual(['b.mp3', 'track', 'C'])
  expect((await page.hear('queue_update', (told) => told.queue.length === 2)).now?.title).toBe('b.mp3')

  // Both read the record when called, so they give the ids of the queue as it stands at that step.
  const now = () => channel.nowPlaying?.id ?? ''
  const id = (at: number) => channel.queue?.[at]?.id ?? ''
  const act = async (what: string, given: object = {}, who = member) => {
    const { status, body } = await who.post(`${path}/${what}`, given)
    return status === 200 ? titles(body) : body.error
  }
  // The first one waiting is the owner's, so the member may not move it. Their own C is already
  // last, so moving it down changes nothing.
  expect(await act('queue/move', { id: id(0), dir: 1 })).toBe('adder or mods only')
  expect(await act('queue/move', { id: id(1), dir: 1 })).toEqual(['b.mp3', 'track', 'C'])
  expect(await act('queue/move', { id: id(1), dir: -1 })).toEqual(['b.mp3', 'C', 'track'])
  // The id is taken once, before the track ends. Three reports of the same end must move on by one
  // track, not three.
  const ended = { currentId: now() }
  await Promise.all([act('advance', ended), act('advance', ended, owner)])
  expect(await act('advance', ended)).toEqual(['C', 'track'])
  expect(await act('skip')).toEqual(['track'])
  expect(await act('skip')).toBe('adder or mods skip')
  expect((await member.delete(`${path}/queue/${now()}`)).body.error).toBe('adder or mods only')
  expect(await act('queue/clear')).toBe('mods only — clearing stops music for everyone')
  expect(await act('queue/clear', {}, owner)).toEqual([null])

  // The first track plays at once and twenty wait, so the 22nd is refused.
  for (let i = 0; i < 21; i++) await queue(song(`${i}`))
  expect(await queue(song('more'))).toBe('422 queue full (20)')
})

test('those who listen can outvote a track, and a guild can name who queues', async () => {
  const { owner, member, path, record, empower } = await openTestGuild()
  const [channel] = record.channels
  if (!channel) throw new Error('There is no channel')
  channel.jukebox = true
  const at = `/api/channels/${channel.id}`
  const queue = async (who = member) => (await who.post(`${at}/queue`, { url: '/uploads/a.mp3' })).body
  const vote = async (who = member) => (await who.post(`${at}/voteskip`)).body
  expect(await vote()).toEqual({ error: 'nothing playing' })
  await queue()
  // Voting twice counts once. With nobody in the voice call, two votes are needed, and the owner's
  // is the second.
  expect([await vote(), await vote()]).toEqual([
    { ok: true, votes: 1, need: 2 },
    { ok: true, votes: 1, need: 2 },
  ])
  expect(await vote(owner)).toEqual({ ok: true, skipped: true })

  const { body } = await owner.post(`${path}/djrole`, { roleId: 'r_odd' })
  expect(body.error).toBe('unknown role')
  const roleId = await empower(owner, 'SEND')
  await owner.post(`${path}/djrole`, { roleId })
  expect((await queue()).error).toBe('DJ role required to queue 🎧')
  expect((await queue(owner)).ok).toBe(true)
  await owner.post(`${path}/members/${member.id}/roles`, { roles: [roleId] })
  expect((await queue()).ok).toBe(true)
})
