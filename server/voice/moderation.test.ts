/*
 * Sends moderators, members and an outsider through the move, mute, role and kick routes, and
 * checks the answers as well as what the pages hear. The first test goes through refusals in one
 * prepared call; the others follow a member whose page is open. Where silence is to be shown, a
 * later message is awaited first, so that an unwanted one would already have come.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { openDm } from '../messages/dms.ts'
import { enterCall } from './taking-part.ts'
import { openTestCalls, someone } from './test-calls.ts'

test('moderators decide about members, but not about those who run the world', async () => {
  const { world, channel, owner, member, outsider, staff } = await openTestCalls()
  const [channelId, other] = [await channel(), await channel()]
  const hidden = await channel({ overrides: { r_everyone: { VIEW: 'deny' } } })
  const coowner = await world.member('coowner')
  add(world.store.coowners, { userId: coowner.id, at: '' })
  const dm = openDm(world, [owner.id, outsider.id])
  // The owner stays out of the call, which is why moving themselves ends in a 404 in the first
  // case.
  for (const { id } of [member, staff, coowner, outsider]) enterCall(world, channelId, someone(id), [])
  const mic = 'Legends hold their own mic — founder & co-owners only 👑'
  // Each row gives who asks, the route, the target, the channel, and the status and error
  // expected. A row passes the checks that come before its own: a co-owner is staff, so just the
  // founder's rule can stop them, while the role route has no separate words for the founder and
  // answers with the general ones.
  const cases: [typeof owner, string, string, string, number, string][] = [
    [owner, 'move', owner.id, other, 404, 'user not in voice'],
    [owner, 'move', member.id, 'c_nowhere', 404, 'target not found'],
    [outsider, 'move', member.id, other, 403, 'mods only'],
    [owner, 'move', coowner.id, other, 403, 'Legends move themselves — founder & co-owners only 👑'],
    [owner, 'move', member.id, hidden, 403, 'no access to that voice channel'],
    [owner, 'move', member.id, dm.id, 403, 'not your DM'],
    [owner, 'mute', member.id, other, 404, 'not in that voice channel'],
    [member, 'mute', outsider.id, channelId, 403, 'mods only'],
    [coowner, 'mute', staff.id, channelId, 403, 'the founder answers to no one 👑'],
    [owner, 'mute', coowner.id, channelId, 403, mic],
    [owner, 'mute', outsider.id, channelId, 404, 'not a server member'],
    [coowner, 'kick', staff.id, channelId, 403, 'the founder leaves on their own 👑'],
    [owner, 'kick', coowner.id, channelId, 403, 'Legends leave on their own — founder & co-owners only 👑'],
    [owner, 'role', staff.id, channelId, 403, mic],
  ]
  for (const [who, verb, userId, place, status, error] of cases)
    expect(await who.post(`/api/voice/${verb}`, { userId, channelId: place }), `${verb}: ${error}`).toEqual({
      status,
      body: { error },
    })
})

test('who is moved arrives muted, and hears the new call instead of the old one', async () => {
  const { channel, pageOf, owner, member, notes, sitting } = await openTestCalls()
  // The single seat lets the member in now, and makes the channel full for them near the end.
  const [from, to] = [await channel(), await channel({ userLimit: 1 })]
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  await members.join(from, { video: true, stageRole: 'speaker' })
  const move = (who: typeof owner, channelId: string) => who.post('/api/voice/move', { userId: member.id, channelId })
  expect((await move(owner, to)).status).toBe(200)
  expect(await members.hear('voice_move')).toEqual({ from, to })
  const { states } = await members.hear('voice_state', ({ channelId }) => channelId === to)
  // A move builds a new state, so the video and the speaker's role from the first call are gone.
  expect(states).toEqual([{ ...someone(member.id, { mute: true }), lobbyWait: false }])
  expect([notes(from)[0], notes(to)[0]]).toEqual([
    '🔴 **member** started a call that lasted a few seconds',
    '🟢 **member** started a call',
  ])
  await owners.join(from)
  owners.tell('soundboard', { channelId: from, sound: 'gg' })
  // Once the owner hears their own sound, the server has passed it on. Had the member still been
  // in the old call, gg would have reached them before airhorn.
  await owners.hear('soundboard')
  members.tell('soundboard', { channelId: to, sound: 'airhorn' })
  expect(await members.hear('soundboard')).toEqual({ sound: 'airhorn', from: member.id })

  // Nobody moves themselves past a door at which they would have to wait, or into a seat that isn't there.
  const lobby = await channel({ lobby: true })
  await move(member, lobby)
  const told = await members.hear('voice_state', ({ channelId }) => channelId === lobby)
  expect(told.states[0]).toMatchObject({ lobbyWait: true, deaf: true })
  // Without a userId the move is about the sender, so the owner takes the one seat.
  expect((await owner.post('/api/voice/move', { channelId: to })).status).toBe(200)
  expect((await move(member, to)).body.error).toMatch(/^Voice channel is full \(1\)/)
  // The refusal comes before anything is changed, so the member is still at the door of the lobby.
  expect(sitting(lobby)).toEqual([member.id])
})

test('a moderator’s mute holds until a moderator ends it, also for who leaves and comes back', async () => {
  const { channel, pageOf, owner, member } = await openTestCalls()
  const [channelId, other] = [await channel(), await channel()]
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  await owners.join(channelId)
  await members.join(channelId)
  // Left out, own is undefined, which the route takes for a mute.
  const mute = (own?: boolean) => owner.post('/api/voice/mute', { userId: member.id, channelId, mute: own })
  // The member comes in after the owner, so theirs is the last state of the latest list.
  const own = () => members.all('voice_state').at(-1)?.states.at(-1)
  // The hand goes up in the same patch, to show that the rest of it is taken even when the
  // unmuting is refused.
  const unmute = () =>
    members.answerTo(() => members.tell('voice_update', { channelId, patch: { mute: false, hand: true } }))

  expect((await mute()).body).toEqual({ ok: true, mute: true })
  expect(await members.hear('voice_muted')).toEqual({ channelId, mute: true })
  await unmute()
  expect(own()).toMatchObject({ mute: true, serverMuted: true, hand: true })
  expect((await members.hear('voice_denied')).reason).toBe('server-muted by a mod — ask them to unmute you')
  await members.join(other)
  // Leaving for another call doesn't shake off the mute, and neither does asking to come back
  // unmuted.
  await members.join(channelId, { mute: false })
  expect(own()).toMatchObject({ mute: true, serverMuted: true })
  expect((await mute(false)).body).toEqual({ ok: true, mute: false })
  // The predicate passes over the earlier message, which told of the mute itself.
  await members.hear('voice_muted', (told) => !told.mute)
  await unmute()
  expect(own()).toMatchObject({ mute: false, serverMuted: false })

  // But they open nobody's microphone.
  await members.answerTo(() => members.tell('voice_update', { channelId, patch: { mute: true } }))
  // The member closed the microphone themselves and serverMuted is false, so the route answers ok
  // but changes and tells nothing. The hand patch that follows is there to bring a fresh list to
  // read.
  await mute(false)
  await members.answerTo(() => members.tell('voice_update', { channelId, patch: { hand: false } }))
  expect(own()).toMatchObject({ mute: true })
  expect(members.all('voice_muted').filter((told) => !told.mute)).toHaveLength(1)
})

test('who is disconnected hears of it, and nothing of the call any more', async () => {
  const { channel, pageOf, owner, member, sitting } = await openTestCalls()
  const channelId = await channel()
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  await owners.join(channelId)
  await members.join(channelId)
  expect((await owner.post('/api/voice/kick', { userId: member.id, channelId })).body).toEqual({ ok: true })
  expect(await members.hear('voice_kick')).toEqual({ channelId })
  expect(sitting(channelId)).toEqual([owner.id])
  // This page is out of the call, so its activity must reach nobody. It is settled before the
  // owner sends theirs; otherwise chess could still arrive after the check.
  members.tell('activity', { channelId, name: 'chess' })
  await members.settled()
  owners.tell('activity', { channelId, name: 'go' })
  expect(await owners.hear('activity')).toEqual({ name: 'go', from: owner.id })
  expect(members.all('activity')).toEqual([])
})
