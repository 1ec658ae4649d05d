/*
 * Two tests drive guild events over HTTP in a test world and compare the answers with the stored
 * records. The first follows one member through several changes of mind and checks the list of
 * people going, the live event and the diamonds paid. The second moves a faked clock forward and
 * runs the series job by hand, then writes odd start dates straight into the guild's record. In
 * both, later steps build on the event created first, so their order matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestGuild } from './test-guild.ts'

const DAY = 24 * 60 * 60 * 1_000

test('going to an event pays once, however often someone changes their mind', async () => {
  const { world, owner, member, path } = await openTestGuild()
  expect((await member.post(`${path}/events`)).body.error).toBe('event planners only')
  const page = await world.listen(member)
  await page.hear('ready')
  const { event } = (await owner.post(`${path}/events`, { cover: 'javascript:alert(1)', repeat: 'hourly' })).body
  expect(event).toMatchObject({ name: 'Event', cover: '', repeat: 'none', rsvps: [owner.id] })
  await page.hear('event_create', ({ id }) => id === event.id)

  const before = member.record.diamonds
  const go = async (body?: object) => (await member.post(`${path}/events/${event.id}/rsvp`, body)).body.event.rsvps
  const both = [owner.id, member.id]
  // A call without a body flips the answer, one with going sets it: in, still in, out, still out,
  // in again. The member starts going twice, yet is paid 5 once.
  expect([await go(), await go({ going: true }), await go(), await go({ going: false }), await go()]).toEqual([
    both,
    both,
    [owner.id],
    [owner.id],
    both,
  ])
  expect(member.record.diamonds).toBe(before + 5)
  expect((await member.delete(`${path}/events/${event.id}`)).body.error).toBe('creator or mods only')
})

test('a series makes up for the days it missed, leaves out what was skipped, and has one event that repeats', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-06-01T12:00:00Z') })
  onTestFinished(() => void vi.useRealTimers())
  const guild = await openTestGuild()
  const { world, owner, path } = guild
  const { event } = (await owner.post(`${path}/events`, { repeat: 'daily', startsAt: '2026-06-01T18:00:00Z' })).body
  expect((await owner.post(`${path}/events/${event.id}/skip`)).body.skipped).toBe('2026-06-02')
  vi.setSystemTime(Date.parse('2026-06-05T06:00:00Z'))
  await world.run('event series')
  await world.run('event series')
  const seen = () => guild.record.events.map(({ startsAt, repeat }) => [startsAt.slice(0, 10), repeat])
  // From 1 June 18:00 the job passes over the 2nd, which was skipped, makes the 3rd and 4th, both
  // past, and then the 5th, still twelve hours off. The second run finds nothing due.
  expect(seen()).toEqual([
    ['2026-06-01', 'none'],
    ['2026-06-03', 'none'],
    ['2026-06-04', 'none'],
    ['2026-06-05', 'daily'],
  ])

  // A start far back, or none at all, brings no flood.
  guild.record.events = [{ ...event, startsAt: '0001-01-01' }]
  await world.run('event series')
  // The list holds 34: the old event, 32 passed dates up to today, and tomorrow's.
  expect(seen().length).toBeLessThan(40)
  expect(Date.parse(guild.record.events.at(-1)?.startsAt ?? '') - Date.now()).toBeLessThanOrEqual(DAY)
  const { body } = await owner.post(`${path}/events`, { startsAt: 'soon', repeat: 'daily' })
  expect(body.error).toMatch('Event limit reached (10)')
  guild.record.events = [{ ...event, startsAt: 'soon' }]
  expect((await owner.post(`${path}/events/${event.id}/skip`)).status).toBe(400)
})
