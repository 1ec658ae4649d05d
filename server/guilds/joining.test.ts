/*
 * Newcomers are sent into a guild to check who gets in, with which roles, and what follows:
 * counted uses, payments, promised roles, the raid shield and leaving. Requests go over HTTP,
 * while state such as boosts, bans or a mute is written straight to the guild's record. Each test
 * opens its own guild, and within a test the steps build on one another, so their order matters.
 * Pages that listen wait for 'ready' before the events they look for are set off.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Member } from '../test-world.ts'
import { openTestGuild } from './test-guild.ts'

/** Joins by the code and answers the refusal, or the new member's record. */
async function join(guild: Awaited<ReturnType<typeof openTestGuild>>, who: Member, code: string) {
  // A success gives the stored member, not the response, so roles and mutes are checked as saved;
  // a refusal gives text like '410 invite expired'.
  const { status, body } = await who.post(`/api/guilds/join/${code}`)
  return status === 200 ? guild.record.members.find(({ userId }) => userId === who.id) : `${status} ${body.error}`
}

test('an invite lets in as many as it says, for as long as it says, with the roles that still exist', async () => {
  // Only Date is faked, so real timers still run while the test sets the time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  onTestFinished(() => void vi.useRealTimers())
  const guild = await openTestGuild()
  const { world, owner, member, outsider, path } = guild
  const [kept, gone] = [await guild.empower(owner, 'KICK'), await guild.empower(owner, 'BAN')]
  // Of these roles, r_unknown drops out when the invite is made; r_everyone stays in it but is
  // left out at joining. The splash is no link and is stored as ''.
  const given = { maxUses: 1, maxAgeSecs: 60, roles: [kept, gone, 'r_everyone', 'r_unknown'], splash: 'odd' }
  const { invite } = (await owner.post(`${path}/invites`, given)).body
  expect(invite).toMatchObject({ roles: [kept, gone, 'r_everyone'], uses: 0, createdBy: owner.id, splash: '' })
  await owner.delete(`${path}/roles/${gone}`)

  // The member is already in, so this costs no use and brings no roles. The single use is left for
  // the outsider, who gets just the role that wasn't deleted.
  expect(await join(guild, member, invite.code)).toMatchObject({ roles: [] })
  expect(await join(guild, outsider, invite.code)).toMatchObject({ roles: [kept], temporary: false })
  const late = await world.member('late')
  expect(await join(guild, late, invite.code)).toBe('410 invite no uses left')
  const look = async (code: string) => (await late.get(`/api/invite/${code}`)).body
  expect(await look(invite.code)).toMatchObject({
    valid: false,
    reason: 'no uses left',
    guild: { name: 'Den', members: 3 },
  })
  expect(await join(guild, outsider, invite.code)).toMatchObject({ userId: outsider.id })

  const { invite: short } = (await owner.post(`${path}/invites`, { maxAgeSecs: 60 })).body
  // inviteProblem compares with >, so the invite still works at expiresAt itself and ends one
  // millisecond later.
  vi.setSystemTime(short.expiresAt)
  expect((await look(short.code)).valid).toBe(true)
  vi.setSystemTime(short.expiresAt + 1)
  expect(await join(guild, late, short.code)).toBe('410 invite expired')
  await owner.delete(`${path}/invites/${short.code}`)
  expect(await join(guild, late, short.code)).toBe('404 invite not found')

  // The guild's own code is never counted, and can't be taken back.
  await owner.delete(`${path}/invites/${guild.invite}`)
  expect(await join(guild, late, guild.invite)).toMatchObject({ roles: [] })
  const { primary, invites } = (await owner.get(`${path}/invites`)).body
  // One use in all: neither the joins of people already in nor the one by the guild's own code
  // were counted.
  expect([primary, invites.map(({ code, uses }: { code: string; uses: number }) => [code, uses])]).toEqual([
    guild.invite,
    [[invite.code, 1]],
  ])
})

test('only who manages roles gives them away with an invite, and only livelier guilds choose their codes', async () => {
  const guild = await openTestGuild()
  const { owner, member, path } = guild
  // MANAGE_CHANNELS is enough to make invites, so the refusals below come from the roles and the
  // code that were asked for.
  const roleId = await guild.empower(member, 'MANAGE_CHANNELS')
  const make = async (given: object) => {
    const { status, body } = await member.post(`${path}/invites`, given)
    return status === 200 ? body.invite.code : `${status} ${body.error}`
  }
  expect(await make({ roles: [roleId] })).toBe('403 Need Manage Roles')
  expect(await make({ customCode: 'den' })).toBe('402 Vanity invite codes unlock at Server Level 5')
  guild.record.boosts = Array.from({ length: 5 }, (_, i) => `boost_tier_${100 + i}`)
  // The cases depend on this order: 'den' is free the first time and taken the second, while 'Den'
  // is another code because case matters. The last one is cut to 20 characters and then accepted.
  const cases: [string, string][] = [
    ['de', '400 vanity code: 3–20 letters/numbers/dash'],
    ['d e n', '400 vanity code: 3–20 letters/numbers/dash'],
    ['den', 'den'],
    ['den', '409 that code is taken'],
    ['Den', 'Den'],
    [guild.invite, '409 that code is taken'],
    ['voduro', '409 that code is taken'],
    ['n'.repeat(25), 'n'.repeat(20)],
  ]
  for (const [customCode, answer] of cases) expect(await make({ customCode }), customCode).toBe(answer)
  expect((await owner.get(`${path}/invite-qr`)).body).toMatchObject({
    link: `/#join/${guild.invite}`,
    qr: expect.stringMatching(/^data:image\/png/),
  })
})

test('a guild’s gates hold for newcomers', async () => {
  const guild = await openTestGuild()
  const { owner, member, outsider, staff, invite, path, record } = guild
  const publicly = async (who: Member) => {
    const { status, body } = await who.post(`${path}/join-public`)
    return status === 200 ? 'in' : `${status} ${body.error}`
  }
  record.raidLevel = 3
  expect(await join(guild, outsider, invite)).toBe('410 raid shield level 3 — joins paused, try again soon 🛡️')
  expect(await publicly(outsider)).toBe('410 raid shield level 3 — joins paused, try again soon 🛡️')
  expect(await join(guild, member, invite)).toMatchObject({ userId: member.id })
  record.raidLevel = 0

  await owner.patch(path, { adultOnly: true })
  // Fifteen years back makes all three minors. The age gate stops the member too, unlike the raid
  // gate above, but staff pass before age is looked at.
  for (const one of [outsider, member, staff]) one.record.birthYear = new Date().getUTCFullYear() - 15
  expect(await join(guild, outsider, invite)).toBe('403 18+ server — teen accounts cannot join 🔞')
  expect(await join(guild, member, invite)).toBe('403 18+ server — teen accounts cannot join 🔞')
  expect(await publicly(outsider)).toBe('403 18+ server — teen accounts cannot join 🔞')
  expect(await publicly(staff)).toBe('in')
  await owner.patch(path, { adultOnly: false })

  record.bans = [{ userId: outsider.id, reason: '', at: '', by: owner.id }]
  expect([await join(guild, outsider, invite), await publicly(outsider)]).toEqual(['403 banned', '403 banned'])
  record.bans = []

  const { invite: owners } = (await owner.post(`${path}/invites`, {})).body
  owner.record.privacy = { ...owner.record.privacy, invites: 'nobody' }
  expect(await join(guild, outsider, owners.code)).toBe('403 That invite owner is not taking invites ✉️')
  // The refusal comes before the use is counted. The guild's own code has no maker whose privacy
  // could stop it, which is why the last join below succeeds.
  expect(record.invites.at(-1)?.uses).toBe(0)

  await owner.patch(path, { private: true })
  // Privacy is checked before membership on this route, so even a member is refused.
  expect(await publicly(member)).toBe('403 private server — ask the owner for an invite code 🔒')
  expect(await join(guild, outsider, invite)).toMatchObject({ userId: outsider.id })
})

test('newcomers pay the owner once, and whoever brings enough of them gets the promised role', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, path } = guild
  const roleId = await guild.empower(member, 'MANAGE_CHANNELS')
  const { role } = (await owner.post(`${path}/roles`, { name: 'Host' })).body
  const reward = { count: 2, roleId: role.id }
  expect((await owner.post(`${path}/invite-reward`, { ...reward, roleId: 'r_unknown' })).body).toEqual({
    error: 'unknown role',
  })
  // Promising a role is giving it.
  await guild.empower(outsider, 'MANAGE_GUILD')
  expect((await outsider.post(`${path}/invite-reward`, reward)).status).toBe(403)
  expect((await owner.post(`${path}/invite-reward`, reward)).body).toEqual({ ok: true, reward })
  const { invite } = (await member.post(`${path}/invites`, {})).body

  const before = owner.record.diamonds
  // The same person comes twice. That makes two uses, which reach the promised count of 2, but one
  // payment of 5, since the guild remembers whom it was paid for.
  for (let i = 0; i < 2; i++) {
    await join(guild, outsider, invite.code)
    await outsider.delete(`${path}/members/@me`)
  }
  expect(owner.record.diamonds - before).toBe(5)
  expect(guild.record.members[1]?.roles).toEqual([roleId, role.id])
  expect((await member.get(`${path}/invite-leaderboard`)).body).toEqual({
    leaders: [
      { userId: member.id, name: 'member', uses: 2 },
      { userId: owner.id, name: 'owner', uses: 0 },
    ],
    reward,
  })
  expect((await outsider.get(`${path}/invite-leaderboard`)).body).toEqual({ error: 'not a member' })
  expect(world.store.guilds.at(-1)?.auditLog.filter(({ action }) => action === 'INVITE_REWARD')).toHaveLength(1)
})

test('a rush of newcomers raises the shield once: from then on only moderators write', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, invite, path } = guild
  const [general] = guild.record.channels.map(({ id }) => id)
  const page = await world.listen(owner)
  await page.hear('ready')
  // The check runs before join i, so it sees the i joins made so far in the loop. The shield is up
  // at i = 7, so one join from setting up the guild must count towards the eight.
  for (let i = 0; i < 8; i++) {
    expect(!!guild.record.raidLock, `after ${i}`).toBe(i > 6)
    await join(guild, outsider, invite)
    await outsider.delete(`${path}/members/@me`)
  }
  const said = await page.hear('message_create', ({ content }) => content.startsWith('🛡️ **Raid shield up**'))
  expect(said.channelId).toBe(general)
  expect((await page.hear('guild_update', (data) => !!data.guild.raidLock)).guild.id).toBe(guild.id)
  // The last join of the loop finds raidLock already set, so there is a single entry, written at
  // the eighth join.
  expect(guild.record.auditLog.filter(({ action }) => action === 'RAID_LOCK')).toMatchObject([
    { actorId: 'auto', detail: '8 joins/min' },
  ])
  const write = (who: Member) => who.post(`/api/channels/${general}/messages`, { content: 'Hi' })
  expect([(await write(member)).status, (await write(owner)).status]).toEqual([403, 200])
})

test('temporary members go with their last connection, and nobody shakes off a mute by going', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, invite, path } = guild
  const { invite: short } = (await owner.post(`${path}/invites`, { temporary: true })).body
  const watching = await world.listen(owner)
  const [one, two] = [await world.listen(outsider), await world.listen(outsider)]
  for (const page of [watching, one, two]) await page.hear('ready')
  expect(await join(guild, outsider, short.code)).toMatchObject({ temporary: true })
  // The outsider still has the second page open, so the temporary membership has to survive this:
  // owner, member and outsider make three.
  one.socket.close()
  await two.settled()
  expect(guild.record.members).toHaveLength(3)
  two.socket.close()
  expect(await watching.hear('member_leave')).toEqual({ userId: outsider.id, guildId: guild.id })
  expect(guild.record.members).toHaveLength(2)

  const [, muted] = guild.record.members
  const mutedUntil = Date.now() + 60_000
  // The mute is written to the record directly; leaving and coming back must give the same
  // mutedUntil.
  Object.assign(muted ?? {}, { mutedUntil })
  await member.delete(`${path}/members/@me`)
  expect(await join(guild, member, invite)).toMatchObject({ mutedUntil })
})
