/*
 * Checks a guild's repeated messages through the routes and by firing the 'cron' task by hand,
 * with time moved by setting back when each job was last said.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('a guild has words repeated, in the hour that they are due', async () => {
  const { world, owner, member, path, record } = await openTestGuild()
  const [channel] = record.channels
  const add = async (given: object) => {
    const { body } = await owner.post(`${path}/cron`, { channelId: channel?.id, text: 'Drink water', ...given })
    return body.error ?? body.job.everyH
  }
  expect(await add({ channelId: 'c_general' })).toBe('unknown channel')
  expect(await add({ text: ' ' })).toBe('text required')
  // 500 is cut to the hours of a week, 0 counts as not given and becomes 24.
  expect([await add({ everyH: 500 }), await add({ everyH: 0 }), await add({ everyH: 1 })]).toEqual([168, 24, 1])
  const said = () => world.store.messages.filter(({ content }) => content === 'Drink water').length
  await world.run('cron')
  await world.run('cron')
  // New jobs are due at once; the second run finds none due, so it stays at three.
  expect(said()).toBe(3)
  for (const job of record.cron ?? []) job.last -= 60 * 60 * 1_000
  await world.run('cron')
  // An hour has passed for all three, but only the job with everyH 1 is due again.
  expect(said()).toBe(4)
  const { jobs } = (await member.get(`${path}/cron`)).body
  // What a private channel is told is for those who read it.
  const overrides = { r_everyone: { VIEW: 'deny' } }
  const { channel: crew } = (await owner.post(`${path}/channels`, { name: 'crew', overrides })).body
  await add({ channelId: crew.id, text: 'The code is 1234' })
  const seen = async (who: typeof owner) =>
    JSON.stringify([await who.get(`${path}/cron`), await who.get('/api/guilds')])
  expect([await seen(member), await seen(owner)].map((all) => all.includes('1234'))).toEqual([false, true])
  await owner.delete(`${path}/cron/${jobs[0].id}`)
  // Four were added, the one for the crew included.
  expect(record.cron).toHaveLength(3)
})
