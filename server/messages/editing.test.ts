/*
 * Writes messages as the people of a test guild and checks who may edit, mark, delete or clear
 * them. openWritten adds two helpers to that guild: one posts and answers the new id, the other
 * finds the stored record. Where age matters, a test moves the stored creation time back, and the
 * server judges the message by it. Refusals are compared with their exact status and words, so
 * changing a text in the routes means changing it here.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import type { Member } from '../test-world.ts'

async function openWritten() {
  const guild = await openTestGuild()
  const { world, record } = guild
  const channelId = record.channels[0]?.id ?? ''
  // Posts into the first channel of the guild unless told otherwise. It expects success: a refused
  // post has no message, and the helper throws.
  const write = async (one: Member, content = 'Hi', to = channelId): Promise<string> =>
    (await one.post(`/api/channels/${to}/messages`, { content })).body.message.id
  // Hands out the record that the server works with, so a change to it takes effect, and undefined
  // once the message is deleted.
  const stored = (id: string) => world.store.messages.find((message) => message.id === id)
  return { ...guild, channelId, write, stored }
}

const refused = (error: string, status = 403) => ({ status, body: { error } })

test('authors edit, and former texts are kept', async () => {
  const { member, owner, write } = await openWritten()
  const id = await write(member, 'v0')
  const edit = (content: unknown, one = member) => one.patch(`/api/messages/${id}`, { content })
  const error = 'cannot edit — only the author can edit a message (mods: delete + repost, or ask them)'
  expect(await edit('mine', owner)).toEqual(refused(error))
  // A message that doesn't exist is refused in the same words as somebody else's.
  expect(await member.patch('/api/messages/m_none', { content: 'x' })).toEqual(refused(error))
  // Eleven edits leave v0 to v10 behind, one more than is kept, so v0 drops out and the history
  // runs from v10 down to v1.
  for (let i = 1; i <= 11; i++) await edit(`v${i}`)
  // Sending the same text again must not add a v11 to the history.
  const { message } = (await edit('v11')).body
  expect(message.editHistory.map((former: { content: string }) => former.content)).toEqual(
    Array.from({ length: 10 }, (_, i) => `v${10 - i}`),
  )
  // The address takes 18 characters with its space and 5,000 more follow; the text is cut to
  // 4,000, and the card is made from what is left.
  expect((await edit(`https://a.example ${'x'.repeat(5_000)}`)).body.message).toMatchObject({
    content: expect.stringMatching(/^.{4000}$/),
    embeds: [{ site: 'a.example' }],
  })
  await member.delete(`/api/messages/${id}`)
  expect(await edit('back again')).toEqual(refused(error))
})

test('marks are set by the author or by moderators, each as it is theirs', async () => {
  const guild = await openWritten()
  const { owner, member, outsider, invite, write } = guild
  // As a member of the guild, the outsider is refused for lacking the right to set marks, not for
  // being a stranger.
  await outsider.post(`/api/guilds/join/${invite}`)
  const id = await write(member)
  // These are the marks that an author may set. The two in refusals that are not among them need a
  // moderator, even on one's own message.
  const mine = { sensitive: 'yours only', tags: 'author or mods only', solve: 'author or mods only' }
  const refusals = { ...mine, unarchive: 'mods only', pin: 'Need Manage Messages to pin 📌' }
  for (const [mark, error] of Object.entries(refusals)) {
    // The same body goes to every route, though only the one for tags reads it.
    const set = (one: Member) =>
      one.post(`/api/messages/${id}/${mark}`, { tags: [' bug ', '', 'x'.repeat(30), 'c', 'd', 'e'] })
    expect(await set(outsider), mark).toEqual(refused(error))
    expect((await set(member)).status, mark).toBe(mark in mine ? 200 : 403)
    expect((await set(owner)).status, mark).toBe(mark === 'sensitive' ? 403 : 200)
  }
  // The owner pinned it in the loop, so this second call unpins it. Sensitive was switched just
  // once, by its author, and is still on.
  const { message } = (await owner.post(`/api/messages/${id}/pin`)).body
  expect(message).toMatchObject({ sensitive: true, pinned: false, threadArchived: false })
  // Four other tags leave no room for a fifth.
  const tags = async (...own: string[]) => (await member.post(`/api/messages/${id}/tags`, { tags: own })).body.message
  // Tags are trimmed, empty ones dropped and long ones cut to 20 characters; the first four of the
  // rest stay, so e is lost.
  expect((await tags(' a ', '', 'x'.repeat(30), 'c', 'd', 'e')).threadTags).toEqual(['a', 'x'.repeat(20), 'c', 'd'])
  const solve = async () => (await member.post(`/api/messages/${id}/solve`)).body
  expect(await solve()).toEqual({ ok: true, solved: false })
  // With one tag there is room for the mark, and the next two calls switch it on and off again.
  await tags('a')
  expect(await solve()).toEqual({ ok: true, solved: true })
  expect(await solve()).toEqual({ ok: true, solved: false })
})

test('who may delete what, and for how long', async () => {
  const { world, staff, owner, member, outsider, invite, write, stored } = await openWritten()
  await staff.post(`/api/guilds/join/${invite}`)
  await outsider.post(`/api/guilds/join/${invite}`)
  // Makes the outsider a co-owner, whose messages a guild's owner can't delete, though the founder
  // can.
  world.store.coowners = [{ userId: outsider.id, at: '' }]
  const page = await world.listen(member)
  await page.hear('ready')
  // Who deletes, whose message, its age in minutes, and the refusal if there is one. The window of
  // five minutes binds a member's own messages: 6 is too late and 4 is not, while owner and
  // founder still succeed after 600.
  const cases: [Member, Member, number, string?][] = [
    [owner, staff, 0, 'The founder is untouchable 👑'],
    [outsider, staff, 0, 'The founder is untouchable 👑'],
    [owner, outsider, 0, 'Co-owner messages are staff-protected 👑'],
    [member, owner, 0, 'cannot delete this message'],
    [member, member, 6, 'unsend window passed (5 min) — ask a mod'],
    [member, member, 4],
    [owner, owner, 600],
    [owner, member, 600],
    [staff, outsider, 600],
    [staff, staff, 600],
  ]
  for (const [by, author, minutes, error] of cases) {
    const id = await write(author)
    Object.assign(stored(id) ?? {}, { createdAt: new Date(Date.now() - minutes * 60_000).toISOString() })
    const answer = await by.delete(`/api/messages/${id}`)
    expect(answer).toEqual(error ? refused(error) : { status: 200, body: { ok: true } })
    // A refusal must leave the message in the store, and a success must take it out.
    expect(!!stored(id)).toBe(!!error)
    if (!error) await page.hear('message_delete', (gone) => gone.id === id)
  }
  // The entitlement widens the window, so 29 minutes are no longer too late.
  member.record.entitlements.push('unsend_plus')
  const late = await write(member)
  Object.assign(stored(late) ?? {}, { createdAt: new Date(Date.now() - 29 * 60_000).toISOString() })
  expect((await member.delete(`/api/messages/${late}`)).status).toBe(200)
  expect(await member.delete(`/api/messages/${late}`)).toEqual(refused('not found', 404))
})

test('people clear what they wrote, moderators a whole channel', async () => {
  const { world, staff, owner, member, invite, channelId, write, record } = await openWritten()
  await staff.post(`/api/guilds/join/${invite}`)
  const page = await world.listen(owner)
  await page.hear('ready')
  // One message each; the owner's id isn't needed. The member's goes first, by their own request.
  const [first, , founders] = [await write(member), await write(owner), await write(staff)]
  const path = `/api/channels/${channelId}/messages`
  expect((await member.delete(`${path}/mine`)).body).toEqual({ ok: true, deleted: 1 })
  expect(await page.hear('channel_clear')).toEqual({ channelId, ids: [first] })
  expect(await member.delete(path)).toEqual(refused('Mods and up can purge history'))
  // Two messages are left, but only the owner's own is deleted: the founder's outlasts a purge, as
  // the last check confirms.
  expect((await owner.delete(path)).body).toEqual({ ok: true, deleted: 1 })
  expect(record.auditLog[0]).toMatchObject({ action: 'CHANNEL_CLEAR', detail: '1 messages' })
  expect((await owner.get(path)).body.messages.map(({ id }: { id: string }) => id)).toEqual([founders])
})
