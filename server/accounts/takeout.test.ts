/*
 * Checks the export, the import and the deletion of an account by way of HTTP, inside a test guild
 * with several members. `member.record` is the stored record itself: the tests write to it to
 * prepare a state, and read it to see what a request has changed.
 */
import { expect, test, vi } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { PASSWORD } from '../test-world.ts'

test('a takeout holds what is the person’s own, and none of the secrets', async () => {
  const { world, staff, owner, member, outsider, id, record } = await openTestGuild()
  const { dm } = (await owner.post('/api/dms', { memberIds: [member.id, outsider.id] })).body
  const [channel] = record.channels
  const say = (who: typeof owner, place: string, content: string) =>
    who.post(`/api/channels/${place}/messages`, { content })
  // The member is in this group, so the owner's message belongs in the takeout. The owner's next
  // one, in a guild channel, belongs in neither list of messages.
  await say(owner, dm.id, 'in the group')
  await say(owner, channel?.id ?? '', 'not yours')
  await say(member, channel?.id ?? '', 'mine')
  await member.post(`/api/friends/${owner.id}`)
  await staff.post(`/api/admin/users/${member.id}/note`, { text: 'keep an eye on' })
  // Each secret is a marker of the form `S1`, so that one pattern can search the whole answer for
  // all of them, however deep they might sit.
  const secrets = { totp: 'S1', totpBackup: ['S2'], steamApiKey: 'S3', steamChallenge: { code: 'S4', at: '' } }
  const key = {
    credentialID: 'S5',
    credentialPublicKey: 'S5',
    counter: 0,
    transports: [],
    name: 'Phone',
    addedAt: 'then',
  }
  Object.assign(member.record, secrets, { passkeys: [key] })

  const { body } = await member.get('/api/auth/takeout')
  expect(Object.keys(body)).toEqual([
    ...['exportedAt', 'app', 'profile', 'messagesAuthored', 'dmMessages', 'friends', 'memberships', 'passkeys', 'note'],
  ])
  expect(JSON.stringify(body)).not.toMatch(/"S\d"|keep an eye on/)
  expect(body).toMatchObject({
    app: `Brimlake ${world.settings.version}`,
    profile: { id: member.id, email: 'member@example.org', wishlist: [] },
    messagesAuthored: [{ content: 'mine' }],
    dmMessages: [{ content: 'in the group' }],
    friends: [{ userId: member.id, friendId: owner.id }],
    memberships: [{ guildId: 'g_voduro' }, { guildId: id, name: 'Den', joinedAt: expect.any(String) }],
    passkeys: [{ name: 'Phone', addedAt: 'then' }],
  })
})

test('a takeout brings its texts back, and nothing else', async () => {
  const { member } = await openTestGuild()
  // Countdowns that are over are dropped on import, so this one has to lie ahead.
  const soon = new Date(Date.now() + 60_000).toISOString()
  const before = { bio: 'Hello', mood: 'calm', langs: ['en'], countdowns: [{ label: 'Fair', at: soon }] }
  Object.assign(member.record, before, { timezone: { name: 'UTC', offsetMin: 0 } })
  // A real export is kept before the record is emptied, which proves that the two routes
  // understand each other.
  const { profile } = (await member.get('/api/auth/takeout')).body
  Object.assign(member.record, { bio: '', mood: '', langs: [], countdowns: [], timezone: undefined, pfUpd: {} })
  const bring = async (own: object) =>
    (await member.post('/api/auth/takeout/import', { takeout: { profile: own } })).body.restored
  // The names come back in the order in which the import handles them, not in that of the profile.
  // Diamonds are no part of it, so the record stays at 200.
  expect(await bring({ ...profile, diamonds: 9_000_000 })).toEqual(['bio', 'mood', 'timezone', 'langs', 'countdowns'])
  expect(member.record).toMatchObject({ ...before, diamonds: 200, pfUpd: { bio: expect.any(Number) } })

  // A long text that is there already stays whole.
  member.record.bio = 'x'.repeat(2_000)
  // The bio may keep 2,000 letters because the present one is that long, the blank mood is passed
  // over, and 99 letters of pronouns are cut to 30.
  expect(await bring({ bio: 'x'.repeat(2_000), mood: ' ', pronouns: 'y'.repeat(99) })).toEqual(['bio', 'pronouns'])
  expect(member.record).toMatchObject({ bio: 'x'.repeat(2_000), mood: 'calm', pronouns: 'y'.repeat(30) })
  // A list whose entries are all over still counts as a list, so it empties the countdowns. A
  // timezone of null is no object and leaves the old one alone.
  expect(await bring({ countdowns: [{ label: 'Past', at: '2020-01-01' }], timezone: null })).toEqual(['countdowns'])
  expect(member.record).toMatchObject({ countdowns: [], timezone: { name: 'UTC' } })
  expect((await member.post('/api/auth/takeout/import')).body).toEqual({ ok: true, restored: [] })
})

test('an account goes only with its password, and its pages close', async () => {
  const { world, member } = await openTestGuild()
  // The page must be connected before the deletion, or its closing would prove nothing.
  const page = await world.listen(member)
  await page.hear('ready')
  await member.post('/api/channels/c_general/messages', { content: 'Bye' })
  const wrong = { status: 401, body: { error: 'wrong password — account NOT deleted' } }
  // A missing password is refused just like a wrong one, and the name checked below shows that
  // nothing was erased.
  for (const password of [undefined, 'a guess'])
    expect(await member.delete('/api/auth/me', { password })).toEqual(wrong)
  expect(member.record.username).toBe('member')
  const gone = await member.delete('/api/auth/me', { password: PASSWORD })
  expect(gone.body).toEqual({ ok: true, messagesDeleted: 1 })
  expect((await member.get('/api/auth/me')).status).toBe(401)
  // The page learns of its closing a little later than the request is answered.
  await vi.waitFor(() => expect(page.socket.connected).toBe(false))
})
