/*
 * Tests texts that are queued for a later time in conversations and guild channels. setUp supplies
 * `plan` to queue one over HTTP, `pass` to let time go by and run the sweep, and `written` to read
 * what arrived. The first test covers refusals, limits, listing and cancelling, the second covers
 * delivery and the cases in which a text is held or dropped.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import type { Member } from '../test-world.ts'

const DAY = 24 * 60 * 60 * 1_000

async function setUp() {
  const guild = await openTestGuild()
  const { world, owner, member, record } = guild
  const chat = record.channels[0]?.id ?? ''
  const { dm } = (await owner.post('/api/dms', { memberIds: [member.id] })).body
  return {
    ...guild,
    // Reads the guild afresh on each call, because the second test reloads the world and a
    // `record` taken earlier would be the old object.
    guildNow: () => guild.record,
    chat,
    dm: dm.id as string,
    plan: (where: string, text = 'Later', wait = 60_000, one: Member = member) =>
      one.post(`/api/${where}/schedule`, { text, sendAt: Date.now() + wait }),
    /** Has that much time passed for everything that waits. */
    async pass(ms = DAY) {
      // The clock stays as it is and the due times move back instead. The default of a day is more
      // than the minute that `plan` waits by default.
      for (const send of [...(world.store.schedDMs ?? []), ...(world.store.schedCh ?? [])]) send.sendAt -= ms
      await world.run('scheduled sends')
    },
    written: (id: string) =>
      world.store.messages.filter(({ channelId }) => channelId === id).map(({ content }) => content),
  }
}

test('each queues texts for their own places, within limits, and can take them back', async () => {
  const { world, member, owner, outsider, record, chat, dm, plan } = await setUp()
  const [there, here] = [`channels/${chat}`, `dms/${dm}`]
  const voice = record.channels.find(({ type }) => type === 'voice')?.id
  const time = 'pick a time 1 min – 30 days out'
  // The calls are awaited one after another while the list is built. The two waits lie a second
  // outside the limits of 30 seconds and 30 days.
  const refusals = [
    [await plan(here, ' '), 400, 'text required'],
    [await plan(here, 'Hi', 29_000), 422, time],
    [await plan(there, 'Hi', 30 * DAY + 1_000), 422, time],
    [await member.post(`/api/${here}/schedule`, { text: 'Hi', sendAt: {} }), 422, time],
    [await plan(here, 'Hi', 60_000, outsider), 404, 'not found'],
    [await plan(there, 'Hi', 60_000, outsider), 403, 'private channel'],
    [await plan(`channels/${dm}`), 422, 'guild channels only — DMs use their own schedule'],
    ...(voice ? [[await plan(`channels/${voice}`), 422, 'text channels only'] as const] : []),
  ] as const
  for (const [answer, status, error] of refusals) expect(answer).toEqual({ status, body: { error } })
  Object.assign(record.channels[0] ?? {}, { announce: true })
  // In an announcement channel the member is refused, while the owner's text is queued and still
  // waits there further down.
  expect([(await plan(there)).status, (await plan(there, 'Hi', 60_000, owner)).status]).toEqual([403, 200])
  Object.assign(record.channels[0] ?? {}, { announce: false })

  // A wait of 31 seconds is just long enough, and 2,500 characters are cut to 2,000.
  const { scheduled } = (await plan(here, 'x'.repeat(2_500), 31_000)).body
  expect(scheduled).toMatchObject({ fromId: member.id, dmId: dm, text: 'x'.repeat(2_000) })
  const other = (await member.post('/api/dms', { memberIds: [outsider.id] })).body.dm.id
  // With the one above, these 19 make 20. The limit counts all conversations of an author
  // together, so the next one fails even in the first conversation, yet a channel still takes one
  // because it has its own queue.
  for (let i = 1; i < 20; i++) await plan(`dms/${other}`, `${i}`, DAY - i * 1_000)
  expect((await plan(here)).body.error).toBe('scheduled outbox full (20)')
  expect((await plan(there)).status).toBe(200)
  const listed = async (where: string, one = member) => (await one.get(`/api/${where}/scheduled`)).body.scheduled
  // '19' has the shortest wait, a day less 19 seconds, and so comes first although it was queued
  // last.
  expect((await listed(`dms/${other}`)).map(({ text }: { text: string }) => text)[0]).toBe('19')
  // Authors see only their own: the owner has nothing waiting in the conversation and one text in
  // the channel.
  expect([await listed(here, owner), (await listed(there, owner)).length]).toEqual([[], 1])

  const drop = async (one: Member) => (await one.delete(`/api/${here}/schedule/${scheduled.id}`)).status
  expect([await drop(owner), await drop(member), await drop(member)]).toEqual([404, 200, 404])
  // Erasing the account removes the member's texts from both queues, and the owner's one in the
  // channel remains.
  await member.delete('/api/auth/me', { password: 'correct horse' })
  expect([world.store.schedDMs, world.store.schedCh?.length]).toEqual([[], 1])
})

test('what is due leaves once, after a restart as well, if its author may write there by then', async () => {
  const { world, member, owner, path, guildNow, chat, dm, plan, pass, written } = await setUp()
  await plan(`dms/${dm}`, 'Good morning')
  await plan(`channels/${chat}`, 'Meeting now')
  await world.run('scheduled sends')
  expect([...written(dm), ...written(chat)]).not.toContain('Meeting now')
  // Both close the conversation, so that its return to the owner's list below can only come from
  // the delivery.
  for (const one of [owner, member]) await one.delete(`/api/dms/${dm}`)
  expect((await owner.get('/api/dms')).body.dms).toEqual([])
  // Saving and loading again stands for a restart, which the queues must survive.
  await world.saved()
  world.load()

  const page = await world.listen(owner)
  await page.hear('ready')
  await pass()
  // A second pass shows that nothing is sent twice.
  await pass()
  expect([written(dm), written(chat).filter((text) => text === 'Meeting now')]).toEqual([
    ['Good morning'],
    ['Meeting now'],
  ])
  await page.hear('message_create', ({ content }) => content === 'Good morning')
  expect((await owner.get('/api/dms')).body.dms).toHaveLength(1)

  // A lockdown only holds it up.
  Object.assign(guildNow(), { raidLock: true })
  await plan(`channels/${chat}`, 'After the wave')
  await pass()
  expect(written(chat)).not.toContain('After the wave')
  Object.assign(guildNow(), { raidLock: false })
  // The text is already overdue from the pass before, so no more time is needed.
  await pass(0)
  expect(written(chat)).toContain('After the wave')

  const before = world.store.messages.length
  const channel = guildNow().channels[0]
  // Each change comes after the text was accepted and is undone afterwards, so that the next round
  // can queue again. In all three cases the text must vanish unsent.
  for (const change of [{ archived: true }, { announce: true }, { overrides: { r_everyone: { VIEW: 'deny' } } }]) {
    const kept = { archived: false, announce: false, overrides: undefined }
    await plan(`channels/${chat}`, 'Too late')
    Object.assign(channel ?? {}, change)
    await pass()
    Object.assign(channel ?? {}, kept)
  }
  await plan(`channels/${chat}`, 'Too late')
  // Here the author is out of the guild before the text is due.
  await owner.delete(`${path}/members/${member.id}`)
  await member.delete(`${path}/members/@me`)
  await pass()
  // The message count is unchanged and the queue is empty, so refused texts are dropped and not
  // kept for another try.
  expect([world.store.messages.length, world.store.schedCh]).toEqual([before, []])
})
