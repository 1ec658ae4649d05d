/*
 * Plays calls through the sockets of several pages and reads what each gets to hear: who sees a
 * call, who finds a seat, who waits, speaks or is rung, and which note a call leaves behind.
 * People without a page are put straight into a call with enterCall, past the checks that joining
 * makes. To show that something stays unheard, the tests first wait for a later message or until a
 * page has settled. Where time matters, the clock is turned by hand and the job called voice
 * ghosts is run on demand.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import { messagesIn } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import { openDm } from '../messages/dms.ts'
import { fmtCallDur } from './call-log.ts'
import { seatsOf } from './seats.ts'
import { enterCall } from './taking-part.ts'
import { openTestCalls, someone } from './test-calls.ts'

/** A clock that stands still until it is turned: only back, since a page gives up a connection without news for long. */
function stopClock() {
  const start = Date.now()
  // Date alone is faked. Timers go on as usual, and the sockets and the waiting depend on them.
  vi.useFakeTimers({ toFake: ['Date'], now: start })
  onTestFinished(() => void vi.useRealTimers())
  // Counts back from the start, so smaller numbers are later: ago(80) after ago(150) turns the
  // clock on by 70 seconds.
  return (secondsAgo: number) => vi.setSystemTime(start - secondsAgo * 1_000)
}

test('a call shows to those who may see its channel, also when they come later, and to nobody else', async () => {
  const { channel, pageOf, owner, member, outsider, invite, record } = await openTestCalls()
  const open = await channel()
  const hidden = await channel({ overrides: { r_everyone: { VIEW: 'deny' } } })
  const [owners, members, outsiders] = [await pageOf(owner), await pageOf(member), await pageOf(outsider)]
  // The hidden call is joined before the open one, so that word of it would have come first.
  await owners.join(hidden)
  await owners.join(open)
  const told = { channelId: open, states: [expect.objectContaining({ userId: owner.id, lobbyWait: false })] }
  expect(await members.hear('voice_state_global', ({ states }) => states.length > 0)).toEqual(told)
  // The member has heard of the call that began later, so a message about the hidden one would be
  // in the list by now.
  expect(members.all('voice_state_global').some(({ channelId }) => channelId === hidden)).toBe(false)

  members.tell('voice_join', { channelId: hidden })
  expect(await members.hear('voice_denied')).toEqual({
    channelId: hidden,
    reason: 'You cannot join this voice channel',
  })
  // A text channel has no call to join. The predicate below passes over the denial for the hidden
  // channel.
  members.tell('voice_join', { channelId: record.channels.find(({ type }) => type === 'text')?.id ?? '' })
  await members.hear('voice_denied', ({ channelId }) => channelId !== hidden)

  // A second page of the same member, opened while the call is on, is told of it without anything
  // changing in the call.
  expect(await (await pageOf(member)).hear('voice_state_global')).toEqual(told)
  expect(outsiders.all('voice_state_global')).toEqual([])
  // The outsider's page has been open all along; becoming a member is enough for it to be told.
  await outsider.post(`/api/guilds/join/${invite}`)
  expect(await outsiders.hear('voice_state_global')).toEqual(told)
})

test('seats grow with the level and what was bought', () => {
  // Being at a level means having its tier and those below it. Numbers are filled up to two
  // digits, so the first is boost_tier_01 and the last boost_tier_100.
  const tiers = (level: number) =>
    Array.from({ length: level }, (_, i) => `boost_tier_${String(i + 1).padStart(2, '0')}`)
  // Three tiers add three seats, to the usual 25 as well as to a limit of 5. A stage of 90 with 19
  // tiers would come to 109 but stops at 99, and one more tier makes it 100. A voice channel with
  // 20 tiers still just adds them up, 5 and 20, while 50 and 100 tiers bring fixed numbers.
  const cases: [Partial<Guild>, Partial<GuildChannel>, number][] = [
    [{}, { userLimit: 0 }, 25],
    [{ boosts: tiers(3) }, { userLimit: 0 }, 28],
    [{ boosts: tiers(3) }, { userLimit: 5 }, 8],
    [{ boosts: ['boost_voice'] }, { userLimit: 5 }, 99],
    [{ boosts: tiers(19) }, { userLimit: 90, type: 'stage' }, 99],
    [{ boosts: tiers(20) }, { userLimit: 5, type: 'stage' }, 100],
    [{ boosts: tiers(20) }, { userLimit: 5 }, 25],
    [{ boosts: tiers(50) }, { userLimit: 5 }, 150],
    [{ boosts: tiers(100) }, { userLimit: 5 }, 200],
  ]
  for (const [guild, channel, seats] of cases)
    expect(seatsOf(guild as Guild, { type: 'voice', ...channel } as GuildChannel), JSON.stringify(channel)).toBe(seats)
})

test('who finds no seat is told why, and who has one can come back to it', async () => {
  const { world, channel, pageOf, member, owner, record, sitting } = await openTestCalls()
  const small = await channel({ userLimit: 1 })
  const dm = openDm(world, [owner.id, member.id])
  // Ten people fill the direct message, though it belongs to two. They are put in directly, as
  // joining would turn them away.
  for (let i = 0; i < 10; i++) enterCall(world, dm.id, someone(`u_${i}`), [])
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  await owners.join(small)
  // The owner holds the only seat, and joining again must not count them twice or find the channel
  // full.
  await owners.join(small)
  const reasonFor = async (channelId: string) => {
    members.tell('voice_join', { channelId })
    // Picks the denial by its channel, since those from earlier attempts stay in what the page has
    // heard.
    return (await members.hear('voice_denied', (denied) => denied.channelId === channelId)).reason
  }
  expect(await reasonFor(small)).toBe(
    'Voice channel is full (1) — boost Stadium Voice or raise Server Level for more seats',
  )
  expect(await reasonFor(dm.id)).toBe('Voice channel is full (10) — DM calls cap here')
  const other = await channel()
  // This channel has free seats, so the debt alone is the reason for the refusal.
  record.hostingDebt = 5
  expect(await reasonFor(other)).toBe('hosting locked 🔒 — clear the bill first')
  expect(sitting(small)).toEqual([owner.id])
})

test('whoever joins another call leaves the first, and the note says how long it was', async () => {
  const ago = stopClock()
  const { world, channel, pageOf, owner, member, sitting, notes } = await openTestCalls()
  const [one, two] = [await channel(), await channel()]
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  ago(3_700)
  await owners.join(one)
  await members.join(one)
  expect(await members.hear('message_create')).toMatchObject({ authorId: 'd_uvirado', callLog: { by: owner.id } })
  expect(notes(one)).toEqual(['🟢 **owner** started a call'])
  // 61 seconds after the first call began, which its note tells as 1 minute. The second call
  // starts here and runs for 3,639 seconds, told as 1 hour.
  ago(3_639)
  await owners.join(two)
  expect(sitting(one)).toEqual([member.id])
  await members.join(two)
  // The member was the last to go, but the note keeps the name of the owner, who started the call.
  expect(notes(one)).toEqual(['🔴 **owner** started a call that lasted 1 minute'])
  // The note about the start is edited and no second one is added, so pages hear an update.
  expect(await owners.hear('message_update')).toMatchObject({ channelId: one, editedAt: new Date().toISOString() })

  // Closing the last page ends it for them, and the last of them ends it for all.
  members.tell('voice_leave', { channelId: two })
  // Waits until the member is gone, so that the owner is the last one when their socket closes.
  await members.hear('voice_state_global', ({ channelId, states }) => channelId === two && states.length === 1)
  ago(0)
  owners.socket.close()
  await members.hear('voice_state_global', ({ channelId, states }) => channelId === two && !states.length)
  // A closed socket ends the call as disconnected, where leaving would say lasted. The note is
  // polled for, as the list going empty doesn't promise that the note is written already.
  await vi.waitFor(() => expect(notes(two)).toEqual(['🔴 **owner** started a call that disconnected after 1 hour']))
  expect(messagesIn(world, two)).toHaveLength(1)
})

test('a length is told in its largest unit', () => {
  // Rounded to seconds first and then cut to whole units: 59,400 ms are 59 seconds, while 59,600
  // ms are 60 and so 1 minute. One minute short of three hours is still 2 hours. Below ten
  // seconds, and for negative lengths, the words stay vague.
  const cases: [number, string][] = [
    [-5_000, 'a few seconds'],
    [9_400, 'a few seconds'],
    [9_600, '10 seconds'],
    [59_400, '59 seconds'],
    [59_600, '1 minute'],
    [3_599_000, '59 minutes'],
    [3 * 3_600_000 - 60_000, '2 hours'],
  ]
  for (const [ms, words] of cases) expect(fmtCallDur(ms)).toBe(words)
})

test('a newcomer waits in the lobby, hears nothing and says nothing, until they are let in', async () => {
  const { channel, pageOf, owner, member } = await openTestCalls()
  const lobby = await channel({ lobby: true })
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  await owners.join(lobby)
  // Asks to come in with microphone and sound open; the lobby closes both all the same.
  await members.join(lobby, { mute: false, deaf: false })
  const own = () => members.all('voice_state').at(-1)?.states.at(-1)
  expect(own()).toMatchObject({ mute: true, deaf: true, lobbyWait: true })
  // Asks at the door for everything at once. Raising a hand is the one wish that is granted there.
  const unmute = { mute: false, deaf: false, video: true, talking: true, stageRole: 'speaker' as const, hand: true }
  await members.answerTo(() => members.tell('voice_update', { channelId: lobby, patch: unmute }))
  expect(own()).toMatchObject({ mute: true, deaf: true, video: false, stageRole: 'audience', hand: true })
  expect(own()).not.toHaveProperty('talking')

  // The name marks when something was sent, so that early and late can be told apart at the end.
  const speak = (page: typeof owners, name: string) => {
    page.tell('signal', { channelId: lobby, kind: name })
    page.tell('soundboard', { channelId: lobby, sound: name })
    page.tell('activity', { channelId: lobby, name })
  }
  speak(members, 'early')
  speak(owners, 'early')
  // What was sent early has to be dealt with before the member is let in. Handled afterwards, it
  // would arrive rightly and make the lobby look as if it leaked.
  await members.settled()
  await owners.hear('activity', ({ name }) => name === 'early')
  expect((await owner.post('/api/voice/role', { userId: member.id, channelId: lobby, admit: true })).status).toBe(200)
  // Waits for a list in which the member can hear, as older lists still show them at the door.
  await members.hear('voice_state', ({ states }) => states.some(({ userId, deaf }) => userId === member.id && !deaf))
  expect(own()).toMatchObject({ mute: false, deaf: false, lobbyWait: false })
  speak(owners, 'late')
  speak(members, 'late')
  // The activity is the last thing the member sends, so by then their signal and sound have been
  // passed on as well.
  await Promise.all([owners, members].map((page) => page.hear('activity', ({ from }) => from === member.id)))
  expect(owners.all('signal').map(({ kind }) => kind)).toEqual(['late'])
  expect(members.all('signal').map(({ kind }) => kind)).toEqual(['late'])
  // Sounds also go back to whoever played them, so the member hears two. A signal goes to the
  // others alone, which is why each page above has just one.
  expect(members.all('soundboard').map(({ sound }) => sound)).toEqual(['late', 'late'])
})

test('a lobby can open a room for each, as private as itself, which goes with the last one in it', async () => {
  const guild = await openTestCalls()
  const { world, channel, pageOf, member, owner, outsider, invite, record, sitting } = guild
  await outsider.post(`/api/guilds/join/${invite}`)
  const role = await guild.empower(member, 'SEND')
  // The outsider is in the guild by now but lacks the role, so neither the lobby nor a room made
  // from it may show to them.
  const overrides = { r_everyone: { VIEW: 'deny' as const }, [role]: { VIEW: 'allow' as const } }
  const lobby = await channel({ tempLobby: true, userLimit: 4, overrides })
  const [members, outsiders, owners] = [await pageOf(member), await pageOf(outsider), await pageOf(owner)]
  // The page asks for the lobby but ends up in a channel whose id it can't know yet; voice_move
  // tells it.
  members.tell('voice_join', { channelId: lobby, deaf: true })
  const { from, to } = await members.hear('voice_move')
  expect(from).toBe(lobby)
  const room = record.channels.find(({ id }) => id === to)
  const above = record.channels.find(({ id }) => id === lobby)
  expect(room).toMatchObject({ name: "member's room", type: 'voice', userLimit: 4, temp: true })
  // Half a step puts the room right after the lobby and before the next whole position, without
  // renumbering the rest.
  expect(room?.position).toBe((above?.position ?? 0) + 0.5)
  expect(await owners.hear('channel_create', (told) => told.channel.id === to)).toMatchObject({ guildId: record.id })
  // How the member asked to take part, here deaf, goes along into the new room.
  await members.hear('voice_state', ({ channelId, states }) => channelId === to && !!states[0]?.deaf)
  expect([sitting(lobby), sitting(to)]).toEqual([[], [member.id]])

  members.tell('voice_leave', { channelId: to })
  expect(await owners.hear('channel_delete')).toEqual({ id: to })
  // Word of the room's creation went out before that of its end, which the owner has heard, so it
  // would have reached the outsider as well.
  expect(outsiders.all('channel_create')).toEqual([])

  // One that was left over when the world stopped.
  const left = await channel()
  Object.assign(record.channels.find(({ id }) => id === left) ?? {}, { temp: true })
  // Nobody was ever in this room, so no one's leaving could remove it; that is left to the job.
  await world.run('voice ghosts')
  expect(record.channels.some(({ temp }) => temp)).toBe(false)
})

test('people change how they take part, and nothing else about themselves', async () => {
  const { channel, pageOf, owner, member } = await openTestCalls()
  const channelId = await channel()
  const members = await pageOf(member)
  // A region is cut to 16 characters, as the first comparison below expects.
  await members.join(channelId, { region: 'x'.repeat(40) })
  const after = async (patch: object) => {
    const told = await members.answerTo(() => members.tell('voice_update', { channelId, patch }))
    // The member is alone in this call, so the first state is theirs.
    return told.states[0]
  }
  const beacon = { tid: 't1', pos: 12, playing: true, at: 1_700_000_000_000 }
  // Mixes what may be changed with what may not: muted ends up as mute, and the hand and the
  // beacon are taken, but the userId, the moderator's mute and the waiting stay as they were. The
  // extra field in the beacon is dropped.
  const patch = { muted: true, hand: true, userId: owner.id, serverMuted: true, lobbyWait: true, watch: beacon }
  expect(await after({ ...patch, watch: { ...beacon, more: 'x' } })).toEqual({
    ...someone(member.id, { mute: true, hand: true, watch: beacon, region: 'x'.repeat(16) }),
    lobbyWait: false,
  })
  expect(await after({ watch: false, region: 'eu', mute: false })).toMatchObject({
    watch: false,
    region: 'eu',
    mute: false,
  })
})

test('a stage has so many speakers; moderators always may speak', async () => {
  const guild = await openTestCalls()
  const { world, channel, pageOf, owner, member } = guild
  const channelId = await channel({ type: 'stage', stageSlots: 2 })
  // Takes the first of the two slots. The owner takes the second, so none is left for the member.
  enterCall(world, channelId, someone('u_speaker', { stageRole: 'speaker' }), [])
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  const speaker = { stageRole: 'speaker' as const }
  await owners.join(channelId, speaker)
  // Asking for a slot that isn't there doesn't keep anyone out: the member joins as audience.
  await members.join(channelId, speaker)
  const roles = () =>
    members
      .all('voice_state')
      .at(-1)
      ?.states.map(({ stageRole }) => stageRole)
  expect(roles()).toEqual(['speaker', 'speaker', 'audience'])
  // Once in the call, the same wish is answered with a denial that names the number of slots.
  members.tell('voice_update', { channelId, patch: { ...speaker, hand: true } })
  expect((await members.hear('voice_denied')).reason).toBe('Speaker slots full (2) — raise a hand instead ✋')
  const promote = (userId: string, stageRole: string) => owner.post('/api/voice/role', { userId, channelId, stageRole })
  expect(await promote(member.id, 'speaker')).toEqual({ status: 422, body: { error: 'speaker slots full' } })
  // Moving one speaker to the audience frees the slot that the next line gives to the member; a
  // moderator is bound by the number too.
  expect((await promote('u_speaker', 'audience')).status).toBe(200)
  expect((await promote(member.id, 'speaker')).status).toBe(200)
  await members.hear('voice_state', ({ states }) => states[2]?.stageRole === 'speaker')
  expect(roles()).toEqual(['audience', 'speaker', 'speaker'])
  // The hand that came with the refused wish isn't up once the member speaks.
  expect(members.all('voice_state').at(-1)?.states[2]).not.toHaveProperty('hand')
})

test('whoever is not heard of for long is gone from the call, whatever else they have open', async () => {
  const ago = stopClock()
  const { world, channel, pageOf, owner, member, sitting, notes } = await openTestCalls()
  const channelId = await channel()
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  ago(150)
  await owners.join(channelId)
  await members.join(channelId)
  ago(80)
  members.tell('voice_heartbeat', { channelId })
  // The heartbeat gets no answer to wait for. The update is sent after it on the same socket, so
  // its answer shows that the heartbeat has been handled.
  await members.answerTo(() => members.tell('voice_update', { channelId, patch: { hand: true } }))
  await world.run('voice ghosts')
  // The owner has been silent for 70 seconds, which is still short enough to stay.
  expect(sitting(channelId)).toHaveLength(2)
  ago(75)
  await world.run('voice ghosts')
  // Now it is 75 seconds, and the owner is out although their page is still open. The member was
  // heard of 5 seconds ago.
  expect(sitting(channelId)).toEqual([member.id])
  ago(0)
  await world.run('voice ghosts')
  // The member too has now been silent for 75 seconds. The call ran from 150 to 0, two and a half
  // minutes, which is cut to 2.
  expect(notes(channelId)).toEqual(['🔴 **owner** started a call that disconnected after 2 minutes'])
})

test('whoever may no longer see the channel is out of its call, and who sees it again hears of it', async () => {
  const { channel, pageOf, owner, member, path, sitting, empower } = await openTestCalls()
  const channelId = await channel()
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  await owners.join(channelId)
  await members.join(channelId)
  await owner.patch(`${path}/channels/${channelId}`, { overrides: { r_everyone: { VIEW: 'deny' } } })
  // Sent after access was taken away, so it must not reach the owner; the comparison below finds
  // just gg on their page.
  members.tell('soundboard', { channelId, sound: 'airhorn' })
  expect(await members.hear('voice_kick')).toEqual({ channelId })
  expect(sitting(channelId)).toEqual([owner.id])
  owners.tell('soundboard', { channelId, sound: 'gg' })
  await owners.hear('soundboard')
  expect([owners, members].map((page) => page.all('soundboard').map(({ sound }) => sound))).toEqual([['gg'], []])

  // Makes a role that the member doesn't have yet, so that the channel can be opened to it before
  // they get it.
  const roles = [await empower(owner, 'SEND')]
  await owner.patch(`${path}/channels/${channelId}`, {
    overrides: { r_everyone: { VIEW: 'deny' }, [roles[0] ?? '']: { VIEW: 'allow' } },
  })
  // The member heard lists of this same call earlier on. Counting them first lets the wait below
  // accept none but a new one.
  const before = members.all('voice_state_global').length
  await owner.post(`${path}/members/${member.id}/roles`, { roles })
  const again = await members.hear(
    'voice_state_global',
    (told) => members.all('voice_state_global').indexOf(told) >= before,
  )
  expect(again).toMatchObject({ channelId, states: [{ userId: owner.id }] })
  await members.join(channelId)
  // Losing the role puts them out of the call just as the change to the channel did.
  await owner.post(`${path}/members/${member.id}/roles`, { roles: [] })
  expect(sitting(channelId)).toEqual([owner.id])

  // Deleting the channel ends the call for the owner, who was still in it.
  await owner.delete(`${path}/channels/${channelId}`)
  expect(sitting(channelId)).toEqual([])
})

test('only those who can come are rung, and nobody whom they have blocked rings them', async () => {
  const { world, channel, pageOf, owner, member, outsider } = await openTestCalls()
  const channelId = await channel()
  const dm = openDm(world, [owner.id, outsider.id])
  const pages = { owner: await pageOf(owner), member: await pageOf(member), outsider: await pageOf(outsider) }
  const ring = (from: keyof typeof pages, to: string, place: string) =>
    pages[from].tell('voice_invite', { channelId: place, to })
  // Three rings that must go nowhere: the outsider can't enter the channel they ring from, the
  // member isn't part of the direct message, and the outsider couldn't come to the channel.
  ring('outsider', member.id, channelId)
  ring('outsider', member.id, dm.id)
  ring('owner', outsider.id, channelId)
  add(world.store.blocks, { userId: member.id, blockedId: owner.id, at: '' })
  ring('owner', member.id, channelId)
  // Makes sure that the four bad rings are dealt with before the good ones go out, so that one let
  // through would be heard first.
  await Promise.all([pages.owner.settled(), pages.outsider.settled()])
  ring('owner', outsider.id, dm.id)
  // The block works one way: the member has blocked the owner but can still ring them.
  ring('member', owner.id, channelId)
  expect(await pages.outsider.hear('voice_invited')).toEqual({ channelId: dm.id, from: owner.id })
  expect(await pages.owner.hear('voice_invited')).toEqual({ channelId, from: member.id })
  expect(pages.member.all('voice_invited')).toEqual([])

  await pages.owner.join(dm.id)
  pages.member.tell('voice_decline', { channelId: dm.id })
  // The member isn't part of the direct message, so their refusal must be dropped. Settling first
  // puts it ahead of the outsider's, which does count.
  await pages.member.settled()
  pages.outsider.tell('voice_decline', { channelId: dm.id })
  await pages.owner.hear('voice_declined')
  expect(pages.owner.all('voice_declined')).toEqual([{ channelId: dm.id, by: outsider.id }])
})

test('being in a call counts, and brings a greeting with it', async () => {
  const { world, channel, pageOf, owner, member } = await openTestCalls()
  const channelId = await channel()
  const [owners, members] = [await pageOf(owner), await pageOf(member)]
  member.record.voiceIntro = '/uploads/hello.mp3'
  await owners.join(channelId)
  // A third person is there before the member comes. The member finds two others and gets a
  // hangout counted; the owner, who came to an empty call, gets none although it has grown to
  // three.
  enterCall(world, channelId, someone('u_third'), [])
  await members.join(channelId)
  expect(await owners.hear('voice_intro')).toEqual({ channelId, userId: member.id, url: '/uploads/hello.mp3' })
  // The second patch changes nothing, as the screen is shared already, and so the counter stays at
  // 1.
  for (const screenshare of [true, true])
    await members.answerTo(() => members.tell('voice_update', { channelId, patch: { screenshare } }))
  expect(owner.record.counters).toMatchObject({ voice: 1 })
  expect(owner.record.counters).not.toHaveProperty('hangout')
  expect(member.record.counters).toMatchObject({ voice: 1, hangout: 1, screen: 1 })
})
