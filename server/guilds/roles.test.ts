/*
 * Follows roles through their life over the guild's routes: made and limited in number, worn, lent
 * for a while and deleted. Each test opens its own guild and checks both the answers and the
 * guild's record. Some state is written straight into the record, such as boosts and shop items,
 * to reach a case quickly. Expiry is tested by moving a fake clock and running the job by hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('roles hold what they may, and no more than the guild has room for', async () => {
  const guild = await openTestGuild()
  const { owner, staff, path } = guild
  const make = async (given: object, who = owner) => (await who.post(`${path}/roles`, given)).body
  // Pairs of what is sent and what must be kept; fields left out of the second aren't compared. An
  // empty list of permissions stays empty, while a missing one gets the defaults. Unknown and
  // repeated permissions are dropped, and a color must fit as a whole or falls back to the
  // default.
  const cases: [object, object][] = [
    [{}, { name: 'New role', color: '#99AAB5', perms: ['VIEW', 'SEND'], position: 1, icon: '', group: '' }],
    [{ perms: [] }, { perms: [] }],
    [{ perms: ['KICK', 'odd', 'VIEW', 'KICK'] }, { perms: ['KICK', 'VIEW'] }],
    [{ color: '#ff0000;background:red' }, { color: '#99AAB5' }],
    [
      { color: '#ff0000', icon: 'i'.repeat(9), group: 'g'.repeat(30) },
      { color: '#ff0000', icon: 'i'.repeat(8), group: 'g'.repeat(24) },
    ],
    [{ name: 'Godfather' }, { name: 'Godfather' }],
  ]
  for (const [given, kept] of cases) expect((await make(given)).role).toMatchObject(kept)
  // The reserved word counts only as a word of its own: "Godfather" passed above.
  expect(await make({ name: 'The GOD' })).toEqual({ error: 'GOD and FOUNDER roles are reserved for the founder 👑' })
  expect((await make({ name: 'The GOD' }, staff)).role.name).toBe('The GOD')

  // The roles made so far count towards the ten, as does the one for everyone.
  while (guild.record.roles.length < 10) await make({})
  const full = (limit: number) => ({ error: `Role limit reached (${limit}) — raise Server Level for more` })
  expect(await make({})).toEqual(full(10))
  // The boost and the owner's entitlement together raise the limit from 10 to 16, so six more
  // roles fit and the seventh is refused.
  guild.record.boosts = ['boost_tier_001']
  owner.record.entitlements = ['role_t1']
  for (let i = 0; i < 6; i++) await make({})
  expect(await make({})).toEqual(full(16))

  const [everyone, first] = guild.record.roles
  expect((await owner.patch(`${path}/roles/${first?.id}`, { icon: '🦊', group: 'Crew' })).body.role).toMatchObject({
    icon: '🦊',
  })
  expect(guild.record.auditLog[0]).toMatchObject({ action: 'ROLE_ICON', detail: '🦊 [Crew]' })
  expect((await owner.delete(`${path}/roles/${everyone?.id}`)).body).toEqual({ error: '@everyone cannot be deleted' })
})

test('a deleted role leaves nobody with what it opened', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, path } = guild
  const roleId = await guild.empower(member, 'MANAGE_ROLES')
  // Closed to everyone but wearers of this role, so losing it must also take the channel from the
  // member's view.
  const overrides = { r_everyone: { VIEW: 'deny' }, [roleId]: { VIEW: 'allow' } }
  await owner.post(`${path}/channels`, { name: 'crew', overrides })
  guild.record.roleShop = [{ roleId, price: 5 }]
  const page = await world.listen(member)
  await page.hear('ready')
  expect((await owner.delete(`${path}/roles/${roleId}`)).body).toEqual({ ok: true })
  // Waits for an update that carries channels, since others may come without them.
  const { guild: seen } = await page.hear('guild_update', (data) => !!data.guild.channels)
  expect(seen.channels?.map(({ name }) => name)).toEqual(['general', 'Lounge'])
  expect(guild.record.roleShop).toEqual([])
  // The right to manage roles came from the deleted role and went with it.
  expect((await member.post(`${path}/roles`, {})).status).toBe(403)
})

test('members wear the roles that they are given, staff only those from staff', async () => {
  const guild = await openTestGuild()
  const { owner, member, outsider, staff, path, invite } = guild
  const roleId = await guild.empower(member, 'MANAGE_ROLES')
  const give = (who: typeof owner, to: typeof owner, roles: unknown) =>
    who.post(`${path}/members/${to.id}/roles`, { roles })
  // Unknown ids, the role for everyone and repeats are all left out, so one role remains of four
  // ids.
  expect((await give(member, member, [roleId, 'r_unknown', 'r_everyone', roleId])).status).toBe(200)
  expect(guild.record.members[1]?.roles).toEqual([roleId])
  expect((await give(member, outsider, [])).body).toEqual({ error: 'not a member' })
  await staff.post(`/api/guilds/join/${invite}`)
  // Owning the guild isn't enough to change the roles of staff.
  expect((await give(owner, staff, [roleId])).body).toEqual({
    error: 'Legends cannot touch staff roles — founder & co-owners only 👑',
  })
  expect((await give(staff, staff, [roleId])).status).toBe(200)
  // No list counts as an empty one and takes all roles away, here even the one that allowed the
  // call.
  await give(member, member, undefined)
  expect(guild.record.members[1]?.roles).toEqual([])
})

test('a role for a while is taken back when its time is over', async () => {
  // Only the date is faked, so real timers keep running and requests can still finish. The clock
  // stands still until it is set, which makes the minutes below exact.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  onTestFinished(() => void vi.useRealTimers())
  const guild = await openTestGuild()
  const { world, owner, member, path } = guild
  const { role } = (await owner.post(`${path}/roles`, {})).body
  const roles = () => guild.record.members[1]?.roles
  const grant = async (minutes: unknown) => {
    const { body } = await owner.post(`${path}/members/${member.id}/temp-role`, { roleId: role.id, minutes })
    return (body.until - Date.now()) / 60_000
  }
  // Minutes are kept between 1 and 43,200, which is 30 days, and 0 means the usual 60. Each grant
  // replaces the one before, so a single entry of 60 minutes is left.
  expect([await grant(100_000), await grant(-5), await grant(5), await grant(0)]).toEqual([43_200, 1, 5, 60])
  expect(guild.record.timedRoles).toHaveLength(1)
  vi.setSystemTime(Date.now() + 59 * 60_000)
  await world.run('timed roles')
  expect(roles()).toEqual([role.id])
  // One more minute makes exactly 60, and a role whose time is just up is already taken back.
  vi.setSystemTime(Date.now() + 60_000)
  await world.run('timed roles')
  expect([roles(), guild.record.timedRoles]).toEqual([[], []])
  expect(guild.record.auditLog[0]).toMatchObject({
    actorId: 'auto',
    action: 'TEMP_EXPIRE',
    target: member.id,
    detail: role.id,
  })
})
