/*
 * Drives the reaction and role menu routes over HTTP and checks the answers together with what
 * changes in the store. Each test starts from openMessage, which gives a fresh guild with one
 * message in its first channel. From there the tests follow a reaction into the message's list,
 * into a member's roles and onto the starboard.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import type { Member } from '../test-world.ts'

/**
 * The returned `react` toggles: the same person sending the same emoji twice ends up with no
 * reaction.
 */
async function openMessage() {
  const guild = await openTestGuild()
  const { owner, record } = guild
  const channelId = record.channels[0]?.id ?? ''
  const { message } = (await owner.post(`/api/channels/${channelId}/messages`, { content: 'Hi' })).body
  const react = (one: Member, emoji: unknown) => one.post(`/api/messages/${message.id}/reactions`, { emoji })
  return { ...guild, channelId, messageId: String(message.id), react }
}

test('readers react with an emoji or a sticker, and take it back', async () => {
  const { world, member, outsider, messageId, react } = await openMessage()
  // A plain emoji may have 24 characters, so 25 fail, while the sticker prefix leads to a check
  // and an error of its own.
  const refusals = { '': 'emoji required', 'sticker:ftp://a': 'bad sticker URL', ['x'.repeat(25)]: 'bad emoji' }
  for (const [emoji, error] of Object.entries({ ...refusals, 'sticker:https://a/<b': 'bad sticker URL' }))
    expect(await react(member, emoji)).toEqual({ status: 400, body: { error } })
  expect(await react(outsider, '👍')).toEqual({ status: 403, body: { error: 'not a member' } })

  // The prefix and host take 26 characters, so this one has 426 and stays within the 508 allowed
  // for stickers.
  const sticker = `sticker:https://a.example/${'x'.repeat(400)}`
  await react(member, '👍')
  expect((await react(member, sticker)).body.message.reactions).toEqual([
    { emoji: '👍', userIds: [member.id] },
    { emoji: sticker, userIds: [member.id] },
  ])
  expect((await react(member, '👍')).body.message.reactions).toMatchObject([{ emoji: sticker }])
  // The sticker is still there, so 99 numbers fill the message up to 100 different reactions. One
  // more kind is refused, but '1' is already known and can be taken back, which leaves 99.
  for (let i = 1; i < 100; i++) await react(member, `${i}`)
  expect((await react(member, 'more')).status).toBe(400)
  expect((await react(member, '1')).body.message.reactions).toHaveLength(99)

  Object.assign(world.store.messages.find(({ id }) => id === messageId) ?? {}, { quar: true })
  expect(await react(member, '👍')).toEqual({ status: 404, body: { error: 'not found' } })
})

test('a message hands out roles, but none above whoever set it up', async () => {
  const guild = await openMessage()
  const { owner, member, outsider, invite, path, channelId, messageId, react, record } = guild
  await outsider.post(`/api/guilds/join/${invite}`)
  const role = async (name: string, ...perms: string[]) =>
    (await owner.post(`${path}/roles`, { name, perms })).body.role.id
  // Artist carries no permissions and so is grantable by whoever may manage roles. Boss carries
  // ADMIN, which the member lacks.
  const [artist, admin] = [await role('Artist'), await role('Boss', 'ADMIN')]
  const offer = (one: Member, ...roleIds: string[]) =>
    one.post(`/api/channels/${channelId}/role-menu`, {
      messageId,
      entries: roleIds.map((roleId) => ({ emoji: '🎨', roleId })),
    })
  expect((await offer(member, artist)).body.error).toBe('need Manage Roles')
  await guild.empower(member, 'MANAGE_ROLES')
  const error = 'no grantable roles in that list (blocked: admin powers, @everyone, or powers above yours)'
  for (const id of [admin, 'r_everyone', 'r_none'])
    expect(await offer(member, id)).toEqual({ status: 422, body: { error } })
  // A mixed list is not refused: the entry that may not be granted drops out and the other stays.
  expect((await offer(member, admin, artist)).body.entries).toEqual([{ emoji: '🎨', roleId: artist }])

  const roles = () => record.members.find(({ userId }) => userId === outsider.id)?.roles
  await react(outsider, '👍')
  expect(roles()).toEqual([])
  await react(outsider, '🎨')
  expect(roles()).toEqual([artist])
  await react(outsider, '🎨')
  expect(roles()).toEqual([])
  // An empty list is accepted too, and clears the menu.
  expect((await offer(owner)).body.entries).toEqual([])
})

test('a message that enough people star is shown on the starboard, once', async () => {
  const { world, owner, member, staff, outsider, invite, path, react, record } = await openMessage()
  for (const one of [staff, outsider]) await one.post(`/api/guilds/join/${invite}`)
  const { channel } = (await owner.post(`${path}/channels`, { name: 'stars' })).body
  record.starboard = { channelId: channel.id, threshold: 2 }
  const page = await world.listen(member)
  await page.hear('ready')
  // The second star reaches the threshold and makes the copy. The third star and the outsider's
  // on, off and on again must neither add another copy nor change the count of 2 in its text.
  for (const one of [member, owner, staff, outsider, outsider, outsider]) await react(one, '⭐')
  await page.hear('message_update', ({ starred }) => !!starred)
  const shown = world.store.messages.filter(({ channelId }) => channelId === channel.id)
  expect(shown.map(({ content }) => content)).toEqual(['⭐ **2** — Hi'])
})
