/*
 * Covers the moderators' tools of a guild: the queue of open matters, case files on members,
 * reason templates, shift notes and the public count of actions. Requests go out as owner, member,
 * outsider and staff, so that what is shown is tested along with who is refused. Some audit
 * entries are put straight into the guild's record, because they stand for automatic or month-old
 * actions that a request in the test wouldn't produce.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('moderators see what waits for them and what is known of a member, and nobody else does', async () => {
  const guild = await openTestGuild()
  const { staff, owner, member, outsider, path, record } = guild
  // The outsider joins by invite and receives a role with MANAGE_MESSAGES, which leaves the plain
  // member as the one to be refused.
  const moderator = outsider
  await moderator.post(`/api/guilds/join/${guild.invite}`)
  await guild.empower(moderator, 'MANAGE_MESSAGES')
  for (const { id } of [member, moderator, staff])
    await owner.post(`/api/users/${id}/report`, { reason: 'Spam all day' })
  await member.post(`/api/channels/${record.channels[0]?.id}/messages`, { content: 'Hi' })
  await owner.post(`${path}/quarantine/${member.id}`)
  await owner.post(`${path}/members/${member.id}/temp-role`, { roleId: record.roles.at(-1)?.id, minutes: 5 })
  await staff.post(`/api/admin/users/${member.id}/note`, { text: 'Keep an eye on them' })
  record.auditLog.unshift({ id: 'al_1', actorId: 'auto', action: 'SLOW_ESCALATE', target: '', detail: '', at: '' })

  const queue = (await moderator.get(`${path}/modqueue`)).body
  // The staff member is in no guild here, and nobody learns who reported whom.
  expect(JSON.stringify(queue.reports)).not.toContain(owner.id)
  // toMatchObject wants arrays of equal length, so the single report also proves that those on the
  // staff member and on the moderator who asks are left out.
  expect(queue).toMatchObject({
    reports: [{ targetName: 'member', reason: 'Spam all day', reports: 1 }],
    quarantine: [{ userId: member.id, name: 'member' }],
    automod: [{ action: 'SLOW_ESCALATE' }],
  })
  // email is true and not an address: a moderator learns that there is one, not what it is.
  expect((await moderator.get(`${path}/cases/${member.id}`)).body).toMatchObject({
    user: { username: 'member', email: true },
    member: { roles: expect.arrayContaining([record.roles.at(-1)?.id]), mutedUntil: 0 },
    ...{ reportsAgainst: 1, strikes: 0, quarantined: true, msgCount: 1 },
    notes: [{ text: 'Keep an eye on them', by: staff.id }],
    timedRoles: [{ userId: member.id }],
    alt: { score: 20 },
  })
  // Anyone can make a guild and moderate it: that opens no notes on strangers, nor on themselves.
  const { id: own } = (await member.post('/api/guilds', { name: 'Own' })).body.guild
  // The member already has a note from above. With one on the owner too, the empty lists below
  // mean that notes are withheld, not that none exist.
  await staff.post(`/api/admin/users/${owner.id}/note`, { text: 'Keep an eye on them' })
  for (const { id } of [member, owner])
    expect((await member.get(`/api/guilds/${own}/cases/${id}`)).body.notes).toEqual([])
  // An unknown id gives an empty score in the alt check, but a 404 for a case file.
  expect((await moderator.get(`${path}/altcheck/u_nobody`)).body).toEqual({ score: 0, factors: [] })
  expect((await moderator.get(`${path}/cases/u_nobody`)).status).toBe(404)
  // The member asks for their own case too and is refused like anywhere else. Passing page to
  // expect names the failing page.
  for (const page of ['modqueue', `cases/${member.id}`, `altcheck/${member.id}`, 'shiftlog'])
    expect((await member.get(`${path}/${page}`)).body, page).toEqual({ error: 'mods only' })
  expect(JSON.stringify((await member.get('/api/auth/me')).body)).not.toContain('Keep an eye')
})

test('moderators leave one another reasons and notes, and every member may count what they did', async () => {
  const { staff, owner, member, outsider, path, record } = await openTestGuild()
  const template = (body: object) => owner.post(`${path}/templates`, body)
  expect((await template({ name: 'Spam' })).body).toEqual({ error: 'name + text required' })
  // 99,999 minutes come back as 43,200, which is 30 days.
  const made = await template({ name: 'Spam', text: ' No ads here ', minutes: 99_999 })
  expect(made.body.template).toMatchObject({ name: 'Spam', text: 'No ads here', minutes: 43_200 })
  // The refused first try stored nothing, so one template and these eleven make twelve, and the
  // next is over the cap.
  for (let i = 1; i < 12; i++) await template({ name: `${i}`, text: 'x' })
  expect(await template({ name: '13', text: 'x' })).toEqual({
    status: 422,
    body: { error: 'template cap reached (12)' },
  })
  await owner.delete(`${path}/templates/${made.body.template.id}`)
  // Reading needs membership only: a plain member sees the eleven left after the deletion, while
  // staff outside the guild are turned away.
  expect((await member.get(`${path}/templates`)).body.templates).toHaveLength(11)
  expect((await staff.get(`${path}/templates`)).body).toEqual({ error: 'not a member' })

  const note = (text: string) => owner.post(`${path}/shiftlog`, { text })
  expect((await note('  ')).body).toEqual({ error: 'text required' })
  for (let i = 1; i <= 31; i++) await note(`${i}`)
  const { log } = (await owner.get(`${path}/shiftlog`)).body
  // Of 31 notes the record keeps 30 and the page shows 20, newest first, so '31' leads.
  expect([log.length, log[0].text, log[0].byName, record.shiftLog?.length]).toEqual([20, '31', 'owner', 30])

  // One day beyond the 30-day window, so the kick must be missing from the counts below.
  const old = new Date(Date.now() - 31 * 24 * 3_600_000).toISOString()
  record.auditLog.push({ id: 'al_1', actorId: 'auto', action: 'KICK', target: '', detail: '', at: old })
  const report = (await member.get(`${path}/transparency`)).body
  expect(report).toMatchObject({ window: '30d', members: 2, actions: { MEMBER_JOIN: 1 } })
  expect(report.actions.KICK).toBeUndefined()
  expect((await outsider.get(`${path}/transparency`)).status).toBe(403)
})
