/*
 * Sends people of different rank against each other through the moderation routes and checks
 * answers, records and page events. The tests cover who may act on whom, what a kick or a ban
 * leaves behind, how long silence lasts, what happens to those who reach for the founder, and what
 * quarantine hides. Each test opens a guild of its own, but inside a test the steps share its
 * state and build on one another.
 */
import { expect, test } from 'vitest'
import { memberOf } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import { openTestGuild } from './test-guild.ts'

const MINUTE = 60_000

test('each action asks for its rank, and each rank is out of reach for those below it', async () => {
  const guild = await openTestGuild()
  const { world, staff, owner, member, outsider, path, invite } = guild
  const [coowner, plain] = [await world.member('coowner'), await world.member('plain')]
  // Co-owners are listed in the store of the whole world, so their rank does not come from a role
  // in this guild.
  add(world.store.coowners, { userId: coowner.id, at: '' })
  // The mutes further down need their targets to be members; the route answers 404 for anyone
  // else.
  for (const one of [staff, coowner, outsider, plain]) await one.post(`/api/guilds/join/${invite}`)
  await guild.empower(member, 'MANAGE_MESSAGES')

  const mods = 'Only the host, staff or mods can do that'
  const host = 'Only founder/co-owners can remove the host'
  const founderOnly = 'Only the founder can moderate a co-owner'
  // Each row holds who acts, the action, the target, the status and the error if there is one. No
  // kick or ban among them succeeds, so everybody is still a member after the table. The name
  // toString is there because every object inherits it, and it must not pass for an action.
  const cases: [typeof owner, string, typeof owner, number, string?][] = [
    [plain, 'kick', outsider, 403, mods],
    [plain, 'timeout', staff, 403, mods],
    [member, 'ban', outsider, 403, 'Only the host, co-owners or founder can ban here'],
    [member, 'warn', outsider, 403, 'Only the host, co-owners or founder can warn here'],
    [member, 'timeout', outsider, 200],
    [member, 'kick', owner, 403, host],
    [member, 'kick', coowner, 403, founderOnly],
    [owner, 'warn', outsider, 200],
    [owner, 'toString', outsider, 400, 'unknown action'],
    [coowner, 'timeout', owner, 200],
    [coowner, 'warn', coowner, 403, founderOnly],
    [staff, 'warn', coowner, 200],
  ]
  for (const [who, action, { id: userId }, status, error] of cases) {
    const answer = await who.post(`${path}/moderate`, { action, userId })
    expect(answer, `${who.record.username} ${action}`).toEqual({ status, body: error ? { error } : { ok: true } })
  }
  // This person did aim a timeout at the founder, but lacked the rank to moderate at all, and that
  // refusal comes before a strike is counted.
  expect(plain.record.strikes).toBe(0)

  const mute = (who: typeof owner, whom: typeof owner) =>
    who.post(`${path}/members/${whom.id}/mute`, { minutes: 5 }).then(({ body }) => body.error)
  expect(await mute(plain, outsider)).toBe('need Manage Messages')
  expect(await mute(member, owner)).toBe('only staff mute the host or co-owners')
  // Even a co-owner, who may mute the host in the next line, is refused here.
  expect(await mute(coowner, staff)).toBe('the founder cannot be muted')
  expect(await mute(coowner, owner)).toBeUndefined()
})

test('someone kicked is gone at once and may come back; someone banned stays away', async () => {
  const { world, owner, member, outsider, path, invite, id, record } = await openTestGuild()
  const [page, others] = [await world.listen(member), await world.listen(owner)]
  await Promise.all([page.hear('ready'), others.hear('ready')])
  const moderate = (action: string, userId = member.id) =>
    owner.post(`${path}/moderate`, { action, userId, reason: 'rude' })
  const [channel = ''] = record.channels.map((own) => own.id)

  await moderate('kick')
  for (const one of [page, others]) {
    // The kicked person's own page still hears both events, because they are sent before its view
    // of the guild is taken away.
    expect(await one.hear('moderation')).toEqual({ guildId: id, action: 'kick', userId: member.id })
    expect(await one.hear('member_leave')).toEqual({ userId: member.id, guildId: id })
  }
  await owner.post(`/api/channels/${channel}/messages`, { content: 'Among ourselves' })
  // Once the owner's page has the message it has surely been sent, so the silence of the other
  // page means something.
  await others.hear('message_create')
  await page.settled()
  expect(page.all('message_create')).toEqual([])
  expect((await member.post(`/api/guilds/join/${invite}`)).status).toBe(200)

  await member.post(`/api/channels/${channel}/messages`, { content: 'So there' })
  await moderate('ban')
  // A ban needs no membership: this person has not joined, and is kept out beforehand.
  await moderate('ban', outsider.id)
  // A second ban replaces the first and moves to the end of the list, which is why the outsider
  // comes first below.
  await moderate('ban')
  // The outsider wrote nothing here, so their ban has null in place of a last message.
  expect(record.bans).toMatchObject([
    { userId: outsider.id, msg: null },
    { userId: member.id, reason: 'rude', by: owner.id, msg: { text: 'So there' } },
  ])
  expect(record.auditLog[0]).toMatchObject({ action: 'BAN', actorId: owner.id, target: member.id, detail: 'rude' })
  for (const one of [member, outsider])
    expect(await one.post(`/api/guilds/join/${invite}`)).toEqual({ status: 403, body: { error: 'banned' } })
})

test('a timeout lasts from a minute to a month, a mute for up to a week, and both reach the member’s page', async () => {
  const { world, owner, member, path, invite, record } = await openTestGuild()
  const page = await world.listen(member)
  await page.hear('ready')
  // Whole minutes that remain, or 0 without a mute. Rounding hides the moments that pass between
  // the request and this look.
  const left = () => {
    const until = memberOf(record, member.id)?.mutedUntil ?? 0
    return until && Math.round((until - Date.now()) / MINUTE)
  }
  // Nothing, zero and an empty text stand for ten minutes. A negative number is raised to 1, and
  // 100,000 is cut to 43,200, which is 30 days. A word is no number and ends the silence that the
  // row before it began.
  const timeouts = [
    [undefined, 10],
    [0, 10],
    ['', 10],
    [-5, 1],
    [90, 90],
    [100_000, 43_200],
    ['soon', 0],
  ]
  for (const [minutes, lasts] of timeouts) {
    await owner.post(`${path}/moderate`, { action: 'timeout', userId: member.id, minutes })
    expect(left(), `timeout ${minutes}`).toBe(lasts)
  }
  // Unlike in a timeout, zero lifts a mute. Both rows that lift follow one that mutes, so each has
  // something to end, and 20,000 is cut to the 10,080 minutes of a week.
  for (const [minutes, lasts, action, detail] of [
    [20_000, 10_080, 'MUTE', '10080m'],
    [0, 0, 'UNMUTE', 'lifted'],
    [30, 30, 'MUTE', '30m'],
    ['soon', 0, 'UNMUTE', 'lifted'],
    [5, 5, 'MUTE', '5m'],
  ] as const) {
    await owner.post(`${path}/members/${member.id}/mute`, { minutes })
    expect([left(), record.auditLog[0]], `mute ${minutes}`).toEqual([
      lasts,
      expect.objectContaining({ action, detail }),
    ])
  }
  // The condition passes over updates that lift a mute; four minutes leave some room below the
  // five just given.
  await page.hear('member_update', (data) => (data.member.mutedUntil ?? 0) > Date.now() + 4 * MINUTE)
  const post = () => member.post(`/api/channels/${record.channels[0]?.id}/messages`, { content: 'Hm' })
  expect((await post()).body.error).toBe('Blocked by AutoMod: Muted: wait 5m')
  // Leaving and joining again does not shake off the mute: what is left of it is kept with the
  // guild and person and given back on return.
  await member.delete(`${path}/members/@me`)
  await member.post(`/api/guilds/join/${invite}`)
  expect((await post()).status).toBe(422)
})

test('whoever reaches for the founder three times is gone for good, with their name', async () => {
  const { world, staff, owner, path, record } = await openTestGuild()
  const page = await world.listen(owner)
  await page.hear('ready')
  // The owner outranks everyone else in this guild, so the request gets past the check of rank and
  // reaches the one for the founder.
  const reach = () => owner.post(`${path}/moderate`, { action: 'kick', userId: staff.id })
  // Noted beforehand, since the account is gone by the time they are compared.
  const [id, name] = [owner.id, `owner#${owner.record.discriminator}`]
  for (const strike of [1, 2])
    expect((await reach()).body.error).toMatch(`overthrow attempt recorded (strike ${strike}/3)`)
  const error = '👑 Strike 3/3 — your account has been permanently terminated and your name retired forever.'
  expect(await reach()).toEqual({ status: 403, body: { error } })
  await page.hear('banned')
  expect((await owner.get('/api/guilds')).status).toBe(401)
  expect(world.store.users.some((user) => user.id === id)).toBe(false)
  expect(world.store.nameBlacklist).toEqual([name])
  // The newest entry comes first: the guild changed hands while the account was erased, and the
  // termination was recorded after that. The founder gets the guild, although another member is
  // still in it.
  expect(record.auditLog.slice(0, 2).map(({ action }) => action)).toEqual(['TERMINATED', 'OWNER_ESCHEAT'])
  expect(record.ownerId).toBe(staff.id)
})

test('someone in quarantine talks to the moderators only, until they are let out', async () => {
  const { world, staff, owner, member, outsider, path, invite, record } = await openTestGuild()
  for (const one of [staff, outsider]) await one.post(`/api/guilds/join/${invite}`)
  // The same request puts someone in quarantine and lets them out again, depending on where they
  // are.
  const toggle = ({ id }: typeof owner, who = owner) => who.post(`${path}/quarantine/${id}`)
  expect((await toggle(staff)).body).toEqual({ error: 'legends cannot be quarantined' })
  expect((await toggle(outsider, member)).body).toEqual({ error: 'mods only' })
  expect((await toggle(member)).body).toEqual({ ok: true, quarantined: true })
  const messages = `/api/channels/${record.channels[0]?.id}/messages`
  await member.post(messages, { content: 'Psst' })
  expect((await toggle(member)).body).toEqual({ ok: true, quarantined: false })
  await member.post(messages, { content: 'Hello' })
  const read = async (who: typeof owner) =>
    (await who.get(messages)).body.messages.map(({ content }: { content: string }) => content)
  // Release does not bring back what was written in quarantine: the outsider sees the later
  // message, the moderating owner sees both.
  expect([await read(outsider), await read(owner)]).toEqual([['Hello'], ['Psst', 'Hello']])
  // Takes the id of another guild's owner, who is no member of this one; toggle reads nothing but
  // the id.
  expect((await toggle({ ...member, id: world.store.guilds[0]?.ownerId ?? '' })).body).toEqual({
    error: 'not a member',
  })
})
