/*
 * Erases accounts from a small world and checks what is left of them, and who takes over the
 * guilds they hosted. The first test gives one account a trace in each kind of record before it is
 * erased. The second follows a household past the loss of its oldest account. The third calls
 * escheatGuild directly and takes away one possible heir after another, so its steps depend on
 * their order: co-host, founder, oldest member, nobody.
 */
import { expect, test } from 'vitest'
import { dmById, memberOf } from '../core/look-ups.ts'
import { add, remove } from '../core/records.ts'
import { bumpHousehold, householdMembersOf } from '../people/households.ts'
import { founderId } from '../people/staff.ts'
import { eraseUser, escheatGuild } from './erasing.ts'
import { openTestGuild } from './test-guild.ts'

test('an account goes with all that was its own, and everyone hears of it', async () => {
  const guild = await openTestGuild()
  const { world, staff, owner, member, outsider, path, record } = guild
  // Gives the erasure a co-host's place to clear; the guild itself stays with its owner.
  await owner.patch(path, { cohost: 'member' })
  const page = await world.listen(outsider)
  await page.hear('ready')
  const dm = async (...ids: string[]) => (await member.post('/api/dms', { memberIds: ids })).body.dm.id
  // A conversation of two ends with the account, while one of three goes on without it, so both
  // kinds are needed.
  const [pair, group] = [await dm(outsider.id), await dm(outsider.id, staff.id)]
  const say = (who: typeof owner, place = '') => who.post(`/api/channels/${place}/messages`, { content: 'Hi' })
  const [channel] = record.channels.map(({ id }) => id)
  for (const place of [channel, pair, group]) await say(member, place)
  await say(outsider, group)
  await member.post(`/api/friends/${outsider.id}`)
  await outsider.post(`/api/blocks/${member.id}`)
  // A guild without anyone else ends with its host, and its messages don't count as theirs.
  const alone = (await member.post('/api/guilds', { name: 'Alone' })).body.guild
  await say(member, alone.channels[0].id)
  add(world.store.coowners, { userId: member.id, at: '' })
  const erased: object[] = []
  world.when('accountErased', (one) => erased.push(one))

  // One message each in the guild's channel, the pair and the group makes 3.
  expect(eraseUser(world, member.id)).toBe(3)
  expect(await page.hear('presence', ({ status }) => status === 'deleted')).toEqual({
    userId: member.id,
    status: 'deleted',
  })
  // wasCoowner is true although the seat is gone by now, because eraseUser reads it before it
  // removes anything.
  expect(erased).toEqual([{ userId: member.id, wasCoowner: true }])
  expect(record).toMatchObject({ ownerId: owner.id, cohostId: null })
  expect(record.auditLog[0]).toMatchObject({ action: 'MEMBER_LEAVE', detail: 'account erased' })
  expect([dmById(world, pair), dmById(world, group)?.memberIds]).toEqual([undefined, [outsider.id, staff.id]])
  const { users, credentials, friends, blocks, coowners, guilds, messages } = world.store
  // Searching the text of these lists finds the id in any field, also where somebody else's record
  // pointed to it, as the outsider's block did.
  const left = JSON.stringify([
    users,
    credentials,
    friends,
    blocks,
    coowners,
    guilds.map((own) => own.members),
    messages,
  ])
  expect(left).not.toContain(member.id)
  expect(guilds.some(({ id }) => id === alone.id)).toBe(false)
  expect((await member.get('/api/guilds')).body.error).toBe('account gone — log in again')
  // The outsider's message in the group stays; only those of the erased account go.
  expect(messages.some(({ channelId }) => channelId === group)).toBe(true)
  // An id without an account is no error and counts no messages.
  expect(eraseUser(world, 'u_nobody')).toBe(0)
})

test('a household whose oldest account is erased shares the next one’s purse', async () => {
  const { world, owner, member, outsider } = await openTestGuild()
  for (const { record } of [owner, member, outsider]) record.deviceIds = ['shared']
  // The device ids were written straight into the records, so the household has to be bumped by
  // hand, as eraseUser does after it removes an account.
  bumpHousehold(world)
  // The members come oldest first, so the first one is the account whose loss matters here.
  const [oldest, heir, last] = householdMembersOf(world, owner.id)
  eraseUser(world, oldest ?? '')
  expect(householdMembersOf(world, last ?? '')).toEqual([heir, last])
})

test('a guild whose host is gone passes to the co-host, else to the founder, else to the oldest member', async () => {
  const guild = await openTestGuild()
  const { world, staff, owner, member, outsider, invite, record } = guild
  await outsider.post(`/api/guilds/join/${invite}`)
  // Puts the guild back to the same start before each case, so that only the given changes tell
  // the cases apart. The member list is not put back.
  const take = (changes: object) => {
    Object.assign(record, { ownerId: owner.id, private: false, discoverable: true, cohostId: null }, changes)
    return escheatGuild(world, record, owner.id)
  }
  expect([take({ cohostId: member.id }), record.ownerId, record.cohostId]).toEqual(['cohost', member.id, null])
  // Nobody inherits who has left.
  expect(take({ cohostId: staff.id })).toBe('founder')
  // Staff is both the absent co-host and the founder here, so the owner's id alone proves little;
  // being private, unlisted and under notice belongs to the founder's way only.
  expect(record).toMatchObject({ ownerId: staff.id, private: true, discoverable: false, cohostId: null })
  expect(record.hostingNotice?.text).toMatch('founder holds this server private')
  // The founder holds the guild without becoming a member of it.
  expect(memberOf(record, staff.id)).toBeUndefined()

  // A founder who hosted it leaves it to the next one.
  await staff.post(`/api/guilds/join/${invite}`)
  // The account is removed before its guilds are passed on, so founderId already names somebody
  // else by then.
  eraseUser(world, staff.id)
  expect(record.ownerId).toBe(founderId(world))

  // Without these accounts there is no founder to be found, which leaves only the guild's own
  // members; their entries in the guild stay.
  remove(world.store.users, ({ bot }) => !bot)
  // The last member plays the host who goes, so the heir has to be the first, who joined earliest.
  const last = record.members.at(-1)?.userId ?? ''
  const first = record.members[0]?.userId
  expect([escheatGuild(world, record, last), record.ownerId]).toEqual(['member', first])
  // Now only the one who goes is left, and since they can't inherit from themselves, the guild is
  // deleted.
  remove(record.members, ({ userId }) => userId !== last)
  expect([escheatGuild(world, record, last), world.store.guilds.length]).toEqual(['deleted', 1])
})
