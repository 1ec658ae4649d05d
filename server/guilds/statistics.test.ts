/*
 * Checks the routes that look back on a guild, and the tenure roles, against a world opened anew
 * for each test. Each test writes log entries, messages, commends or join dates straight into the
 * stored records, then asks over the routes as owner, member, staff or outsider. What comes back
 * therefore depends on both the planted data and who asks. Dates are counted back from the
 * present, because the routes measure their windows from the clock.
 */
import { expect, test } from 'vitest'
import type { AuditEntry } from '../../common/records/guild.ts'
import { memberOf } from '../core/look-ups.ts'
import { blankMessage, storeMessage } from '../messages/create.ts'
import { openTestGuild } from './test-guild.ts'

const DAY = 24 * 60 * 60 * 1_000

const at = (daysAgo: number) => new Date(Date.now() - daysAgo * DAY).toISOString()
/**
 * Fills in a whole log entry, so a test names just the fields it is about. An entry without its
 * own date has an empty one, which the 30-day window leaves out.
 */
const entry = (own: Partial<AuditEntry>): AuditEntry => ({
  ...{ id: 'al', actorId: 'u', action: 'ACT', target: '', detail: '', at: '' },
  ...own,
})

test('the log of a guild can be taken away as a table', async () => {
  const { owner, member, staff, path, record } = await openTestGuild()
  const table = async () => (await staff.get(`${path}/audit.csv`)).body
  record.auditLog = []
  // An empty log still gives the header and its line break.
  expect(await table()).toBe('at,actor,action,target,detail\n')
  // The detail holds quotes, a comma and a line break, the characters that would split a cell if
  // they were not quoted.
  record.auditLog = [entry({ at: '2026-01-02', detail: 'a "b",\nc' }), entry({ at: '2026-01-01' })]
  expect(await table()).toBe(
    'at,actor,action,target,detail\n"2026-01-02","u","ACT","","a ""b"",\nc"\n"2026-01-01","u","ACT","",""',
  )
  expect((await owner.get(`${path}/audit`)).body.log).toHaveLength(2)
  // The same three addresses answer the owner or staff, but a plain member gets the refusal from
  // each.
  for (const own of ['audit', 'audit.csv', 'analytics'])
    expect((await member.get(`${path}/${own}`)).body, own).toEqual({ error: 'owner or staff only' })
})

test('a guild looks back on what the one who asks may read', async () => {
  const { world, owner, member, path, record } = await openTestGuild('friends')
  const [general, media, events] = record.channels
  if (!general || !media || !events) throw new Error('Channels are missing')
  // Hides the third channel from ordinary members. The owner still sees it, so the two reports
  // below differ over the same messages.
  events.overrides = { r_everyone: { VIEW: 'deny' } }
  const write = (authorId: string, channelId: string, daysAgo: number) =>
    storeMessage(world, { ...blankMessage(authorId, channelId, 'Hi'), createdAt: at(daysAgo) })
  // The message from 8 days ago falls outside the week of the insights but inside the 30 days of
  // the analytics. The author has no user record, so the report shows the bare id as the name.
  for (const daysAgo of [8, 6, 1]) write('u_gone', media.id, daysAgo)
  write(owner.id, general.id, 1)
  for (const daysAgo of [1, 1, 1]) write(owner.id, events.id, daysAgo)

  expect((await member.get(`${path}/insights`)).body).toEqual({
    members: 2,
    messages7d: 3,
    topPosters: [
      { name: 'u_gone', count: 2 },
      { name: 'owner', count: 1 },
    ],
    topChannels: [
      { name: 'media', count: 2 },
      { name: 'general', count: 1 },
    ],
  })
  // One join lies a day outside the 30 days and must not count. Both ways of leaving do, so net is
  // 1 - 2 = -1.
  record.auditLog = [
    entry({ action: 'MEMBER_JOIN', at: at(1) }),
    entry({ action: 'MEMBER_JOIN', at: at(31) }),
    ...['MEMBER_LEAVE', 'TEMP_EXPIRE'].map((action) => entry({ action, at: at(2) })),
  ]
  const { heatHours, topChannels, ...moves } = (await owner.get(`${path}/analytics`)).body
  expect(moves).toEqual({ joined30d: 1, left30d: 2, net: -1, members: 2 })
  // All messages are younger than 30 days and the owner reads each channel: 3 in media, 1 in
  // general and 3 in events make 7 over the 24 hours.
  expect([heatHours.length, heatHours.reduce((sum: number, count: number) => sum + count, 0)]).toEqual([24, 7])
  expect(topChannels).toContainEqual({ name: 'events', count: 3 })
})

test('members see whom they praise, and nobody else’s praise counts', async () => {
  const { owner, member, outsider, path } = await openTestGuild()
  const commend = (by: string, kind = 'gg') => ({ by, kind, at: '' })
  // The outsider's commend must vanish from the result, which leaves the owner with 2 and not 3.
  owner.record.commends = [commend(member.id), commend(member.id, 'shot'), commend(outsider.id)]
  member.record.commends = [commend(owner.id)]
  const { leaders } = (await member.get(`${path}/commends`)).body
  expect(leaders).toEqual([
    { userId: owner.id, name: 'owner', count: 2, kinds: { gg: 1, shot: 1 } },
    { userId: member.id, name: 'member', count: 1, kinds: { gg: 1 } },
  ])
  // Two commends one way and one the other add up to a single pair with n 3.
  expect((await member.get(`${path}/repgraph`)).body).toEqual({
    mutual: [{ a: 'member', b: 'owner', n: 3 }],
    topGivers: [
      { name: 'member', n: 2 },
      { name: 'owner', n: 1 },
    ],
  })
  expect((await outsider.get(`${path}/commends`)).body.error).toBe('not a member')
})

test('who stays long enough gets a role for it', async () => {
  const { world, owner, member, path, record, empower } = await openTestGuild()
  const roleId = await empower(owner, 'SEND')
  const set = async (given: object) => (await owner.post(`${path}/tenure`, given)).body
  expect((await member.post(`${path}/tenure`, { days: 1 })).body.error).toBe('Need Manage Roles')
  expect(await set({ roleId: 'r_odd' })).toEqual({ error: 'unknown role' })
  // 9,000 days are cut to the longest allowed stay, 3,650.
  expect((await set({ roleId: 'r_everyone', days: 9_000 })).roles).toEqual([{ days: 3_650, roleId: 'r_everyone' }])
  await set({ roleId, days: 7 })
  // Unreadable days become 30, and the rule replaces the one of 7 days for the same role instead
  // of joining it.
  expect((await set({ roleId, days: 'abc' })).roles).toContainEqual({ days: 30, roleId })
  // Days without a role remove the rules for exactly that many days.
  expect((await set({ days: 3_650 })).roles).toEqual([{ days: 30, roleId }])

  const own = memberOf(record, member.id)
  if (!own) throw new Error('The member is gone')
  for (const [days, roles] of [
    [29, []],
    [30, [roleId]],
  ] as const) {
    // The extra second puts the stay just past the whole day, so 30 days are surely reached and 29
    // stay short.
    own.joinedAt = new Date(Date.now() - days * DAY - 1_000).toISOString()
    // The second run must add neither the role nor a log entry again; the single TENURE entry
    // expected below proves it.
    await world.run('tenure')
    await world.run('tenure')
    expect(own.roles).toEqual(roles)
  }
  expect(record.auditLog.filter(({ action }) => action === 'TENURE')).toMatchObject([
    { actorId: 'auto', target: member.id, detail: `${roleId} @ 30d` },
  ])
})
