/*
 * Sets a role for level 2, then writes up to and over that level's edge, and reads the leaders
 * back. The counts are put straight into the store to save writing hundreds of messages.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('writing lifts members from level to level, with the roles that come along', async () => {
  const { world, owner, member, path, id, record, empower } = await openTestGuild()
  const roleId = await empower(owner, 'SEND')
  expect((await owner.post(`${path}/autorole`, { level: 2, roleId, curve: 10 })).body).toEqual({
    ...{ ok: true, autorole: [{ level: 2, roleId }] },
    curve: 50,
  })
  const write = () =>
    member.post(`/api/channels/${record.channels[0]?.id}/messages`, { content: `Hi ${Math.random()}` })
  const roles = () => record.members.find(({ userId }) => userId === member.id)?.roles
  // With a curve of 50, level 2 starts at 200 messages: the first one written makes 199 and level
  // 1, the second makes 200.
  world.store.xp = { [`${id}:${member.id}`]: 198, [`${id}:u_gone`]: 50 }
  await write()
  expect(roles()).not.toContain(roleId)
  await write()
  expect(roles()).toContain(roleId)
  expect((await member.get(`${path}/xp-leaders`)).body.leaders).toEqual([
    { userId: member.id, xp: 200, level: 2, name: 'member' },
    { userId: 'u_gone', xp: 50, level: 1, name: '?' },
  ])
})
