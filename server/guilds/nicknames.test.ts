/*
 * Checks the two ways to a name inside one guild: moderators set nicknames for others, and members
 * fill in their own profile. Both tests look at refusals as well as at what is stored, and the
 * second also at what another member's page hears.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('moderators name members, and nobody but staff names the staff', async () => {
  const { owner, member, staff, invite, path, record, empower } = await openTestGuild()
  await staff.post(`/api/guilds/join/${invite}`)
  const name = async (who: typeof owner, { id }: typeof owner, nick = 'Ace') => {
    const { status, body } = await who.post(`${path}/members/${id}/nick`, { nick })
    return status === 200 ? body.nick : body.error
  }
  expect(await name(member, owner)).toBe('mods only')
  await empower(member, 'MANAGE_NICKNAMES')
  // The right to name members reaches the guild's owner as well, and 40 letters are cut to 32
  // without an error.
  expect(await name(member, owner, 'n'.repeat(40))).toBe('n'.repeat(32))
  // Owning the guild is not enough to name the staff.
  expect(await name(owner, staff)).toBe('legends only 👑')
  expect(await name(staff, staff)).toBe('Ace')
  expect(record.auditLog[0]).toMatchObject({ action: 'NICK_SET', target: staff.id, detail: 'Ace' })
})

test('members have a profile for one server, which is taken whole or not at all', async () => {
  const { owner, member, outsider, world, path } = await openTestGuild()
  const page = await world.listen(owner)
  await page.hear('ready')
  const set = async (given: object, who = member) => {
    const { status, body } = await who.post(`${path}/members/me/profile`, given)
    return status === 200 ? body.member : body.error
  }
  expect(await set({}, outsider)).toBe('join this server first')
  // The record keeps these under other names than the request uses. The address has a capital
  // ending and a query, and still counts as an image.
  const shown = { snick: 'Ace', savatar: 'https://example.org/a.PNG?size=2', sbio: 'Hi' }
  expect(await set({ nick: 'Ace', avatar: shown.savatar, bio: 'Hi' })).toMatchObject(shown)
  // One bad field refuses the whole request: the next answer still has Ace, not Other.
  expect(await set({ nick: 'Other', banner: '/uploads/a.svg' })).toBe('banner must be an image URL')
  // Null empties a field, while those left out keep their values.
  expect(await set({ avatar: null })).toMatchObject({ ...shown, savatar: '' })
  expect((await page.hear('member_update')).member).toMatchObject(shown)
})
