/*
 * Runs the sweep named 'quiet threads' against one thread in a guild channel and one in a direct
 * conversation. Both are made older by rewriting createdAt in the store, then locked() sweeps and
 * reads their flags in that order. The steps build on each other, since an archived thread stays
 * archived until it is reopened.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

const HOUR = 60 * 60 * 1_000

test('a thread locks after its guild’s hours of quiet, and opens again for as long', async () => {
  const { world, owner, member, record } = await openTestGuild()
  const { dm } = (await owner.post('/api/dms', { memberIds: [member.id] })).body
  const page = await world.listen(member)
  await page.hear('ready')
  const say = async (place: string, more = {}) =>
    (await owner.post(`/api/channels/${place}/messages`, { content: 'Hi', ...more })).body.message.id
  const threads: { root: string; reply: string }[] = []
  for (const place of [record.channels[0]?.id ?? '', dm.id]) {
    const root = await say(place)
    threads.push({ root, reply: await say(place, { threadParent: root }) })
  }
  const alone = await say(dm.id)
  const message = (id: string) => world.store.messages.find((own) => own.id === id)
  const age = (id: string, ms: number) =>
    Object.assign(message(id) ?? {}, { createdAt: new Date(Date.now() - ms).toISOString() })
  const locked = async () => {
    await world.run('quiet threads')
    return threads.map(({ root }) => !!message(root)?.threadArchived)
  }
  for (const { root, reply } of threads) {
    age(root, 200 * HOUR)
    // One minute short of 72 hours, so neither locks although both first messages are 200 hours
    // old.
    age(reply, 72 * HOUR - 60_000)
  }
  age(alone, 200 * HOUR)
  expect(await locked()).toEqual([false, false])
  for (const { reply } of threads) age(reply, 72 * HOUR + 1)
  // Zero turns locking off for the guild, while the conversation has no guild and keeps 72 hours.
  record.threadArchiveH = 0
  expect(await locked()).toEqual([false, true])
  record.threadArchiveH = 24
  expect(await locked()).toEqual([true, true])
  const [{ root } = { root: '' }] = threads
  expect(await page.hear('message_update', ({ id }) => id === root)).toMatchObject({ threadArchived: true })
  expect(message(alone)?.threadArchived).toBeUndefined()

  await owner.post(`/api/messages/${root}/unarchive`)
  // The reply is still over 24 hours old, so the reopening itself must count as activity.
  expect(await locked()).toEqual([false, true])
})
