/*
 * Raises and lowers the raid shield through its route and checks after each step who can still
 * post and join. The levels build on one another: the last case leaves the guild at 3, which the
 * join check then needs.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('the raid shield closes a guild step by step, for everyone but its moderators', async () => {
  const { world, owner, member, outsider, path, invite, record } = await openTestGuild()
  const page = await world.listen(member)
  await page.hear('ready')
  const join = () => outsider.post(`/api/guilds/join/${invite}`).then(({ status }) => status)
  const post = (who: typeof owner) =>
    who.post(`/api/channels/${record.channels[0]?.id}/messages`, { content: 'Hi' }).then(({ status }) => status)
  expect((await member.post(`${path}/raidlock`, { off: true })).body).toEqual({ error: 'mods only' })

  // No level at all means 2, where the lock begins; "odd" is no number and counts as 0; 9 is cut
  // to 3. The third case also shows that a locked guild opens again.
  const cases = [
    { given: { level: 1 }, raidLevel: 1, raidLock: false, posts: 200 },
    { given: {}, raidLevel: 2, raidLock: true, posts: 403 },
    { given: { level: 'odd' }, raidLevel: 0, raidLock: false, posts: 200 },
    { given: { level: 9 }, raidLevel: 3, raidLock: true, posts: 403 },
  ]
  for (const { given, posts, ...level } of cases) {
    expect((await owner.post(`${path}/raidlock`, given)).body).toEqual({ ok: true, ...level })
    expect([await post(member), await post(owner)], JSON.stringify(given)).toEqual([posts, 200])
  }
  expect(await join()).toBe(410)
  await page.hear('guild_update', ({ guild }) => guild.raidLevel === 3)

  // One that went up by itself has no level.
  Object.assign(record, { raidLevel: 0, raidLock: true })
  // The lock must fall although the level was 0 already, since both are written anew whatever
  // stood there.
  await owner.post(`${path}/raidlock`, { off: true })
  expect(record.auditLog[0]).toMatchObject({ action: 'RAID_UNLOCK', detail: 'level 0' })
  expect([await post(member), await join()]).toEqual([200, 200])
})
