/*
 * Checks over real connections what people on the gateway learn of one another: presence, typing,
 * messages, and who has gone. Each test opens a world of its own, signs people in over HTTP, and
 * opens pages that gather the events they hear. A test waits for an event with hear, or for the
 * server to have caught up with settled, before it reads with all what came and what did not.
 * Where something must stay unheard, a later event or a settled page comes first, as an empty list
 * proves nothing too early.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { add } from '../core/records.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import { openTestWorld } from '../test-world.ts'

test('people see one another come, change and go', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const annsPage = await world.listen(ann)
  await annsPage.hear('ready')

  // 'dancing' is no known status, so the presence Ann hears below says 'online'.
  const bosPage = await world.listen(bo, { status: 'dancing', activity: '🎮 Orbital Drift' })
  const { presence } = await bosPage.hear('ready')
  expect(Object.keys(presence)).toEqual([ann.id, bo.id])
  // Ann's page hears her own presence too, so the wait has to name Bo.
  expect(await annsPage.hear('presence', ({ userId }) => userId === bo.id)).toMatchObject({
    status: 'online',
    activity: '🎮 Orbital Drift',
  })

  // No activity is given here, so the old one stays; the 200 characters of custom status are cut
  // to 120.
  bosPage.tell('presence', { status: 'invisible', customStatus: 'x'.repeat(200) })
  const hidden = await annsPage.hear('presence', ({ status }) => status === 'invisible')
  expect(hidden).toMatchObject({ activity: '🎮 Orbital Drift', customStatus: 'x'.repeat(120) })

  // Only the last of several pages takes its person offline.
  const second = await world.listen(bo)
  await second.hear('ready')
  bosPage.socket.close()
  // This change gives Ann something to wait for after the first page closed, so that the check for
  // 'offline' is not made too soon.
  second.tell('presence', { activity: null })
  await annsPage.hear('presence', (seen) => 'activity' in seen && seen.activity === null)
  expect(annsPage.all('presence').some(({ status }) => status === 'offline')).toBe(false)
  second.socket.close()
  expect(await annsPage.hear('presence', ({ status }) => status === 'offline')).toMatchObject({ userId: bo.id })
})

test('an ended session ends its open connection, and is refused from then on', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const page = await world.listen(ann)
  await page.hear('ready')
  const { body } = await ann.get('/api/auth/sessions')
  // The wait begins before the session is deleted and is awaited after it, as the server closes
  // the socket by itself.
  const closed = vi.waitFor(() => expect(page.socket.connected).toBe(false))
  expect((await ann.delete(`/api/auth/sessions/${body.sessions[0].id}`)).status).toBe(200)
  await closed
  expect(await ann.get('/api/auth/me')).toEqual({ status: 401, body: { error: 'session revoked — log in again' } })
  // The old token no longer opens a connection either: a new page with it hears an error in place
  // of 'ready'.
  expect(await (await world.listen(ann)).hear('error')).toBe('bad token')
})

test('someone shows up as they ask to, else as they were, and an activity keeps its beginning', async () => {
  // Only Date is faked. Timers run on, since sockets and waits need them, and the clock stands
  // still at 1_000_000 until a test step moves it.
  vi.useFakeTimers({ toFake: ['Date'], now: 1_000_000 })
  onTestFinished(() => void vi.useRealTimers())
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const arrive = async (status?: string) => {
    const page = await world.listen(ann, { status, activity: { name: 'x'.repeat(99), kind: 'game', more: 1 } })
    return (await page.hear('ready')).presence[ann.id]
  }
  // Written straight into the record, past any limit on input, to show that the 500 characters are
  // cut to 120 on the way out.
  ann.record.customStatus = 'y'.repeat(500)
  const activity = { name: 'x'.repeat(80), kind: 'game' }
  expect(await arrive('idle')).toMatchObject({ status: 'idle', activity, customStatus: 'y'.repeat(120) })
  expect(await arrive('odd')).toMatchObject({ status: 'online' })
  // With no status asked for, the one in the record counts; 'odd' above was asked for, and so
  // became 'online' without a look at the record.
  ann.record.status = 'dnd'
  expect(await arrive()).toMatchObject({ status: 'dnd' })

  const page = await world.listen(ann)
  await page.hear('ready')
  // Moves the clock on by a second and then waits for the presence stamped with exactly that time,
  // which tells the answer to this change from earlier ones.
  const change = async (given: object) => {
    vi.setSystemTime(Date.now() + 1_000)
    const updatedAt = new Date().toISOString()
    page.tell('presence', given)
    return page.hear('presence', (seen) => seen.updatedAt === updatedAt)
  }
  // The clock reads 1_001_000 at the first change. The next two keep the same activity, and with
  // it that start, though they come at 1_002_000 and 1_003_000. Another song at 1_004_000 starts
  // anew, and no activity at all gives 0.
  expect(await change({ activity: '🎵 Lake' })).toMatchObject({ status: 'dnd', activitySince: 1_001_000 })
  expect(await change({ activity: '🎵 Lake', status: 'idle' })).toMatchObject({ activitySince: 1_001_000 })
  expect(await change({ statusEmoji: '🌊' })).toMatchObject({ activity: '🎵 Lake', activitySince: 1_001_000 })
  expect(await change({ activity: '🎵 Night' })).toMatchObject({ statusEmoji: '🌊', activitySince: 1_004_000 })
  expect(await change({ activity: null })).toMatchObject({ activity: null, activitySince: 0, status: 'idle' })
})

test('typing is seen by the others in a place, unless its author hides it or may not be there', async () => {
  const { world, owner, member, outsider, record } = await openTestGuild()
  const [general = ''] = record.channels.map(({ id }) => id)
  const [ownersPage, membersPage, outsidersPage] = [
    await world.listen(owner),
    await world.listen(member),
    await world.listen(outsider),
  ]
  for (const page of [ownersPage, membersPage, outsidersPage]) await page.hear('ready')
  // The outsider may not follow the channel, so neither the subscription nor the typing after it
  // may have any effect.
  outsidersPage.tell('subscribe', general)
  outsidersPage.tell('typing', { channelId: general, how: 'outside' })
  member.record.hideTyping = true
  membersPage.tell('typing', { channelId: general, how: 'hidden' })
  // The server reads hideTyping when the event arrives. Without this wait the flag could be off
  // again before the hidden typing is handled.
  await Promise.all([outsidersPage.settled(), membersPage.settled()])
  member.record.hideTyping = false
  membersPage.tell('typing', { channelId: general, how: 'x'.repeat(50) })
  await ownersPage.hear('typing')
  ownersPage.tell('typing', { channelId: general })
  await membersPage.hear('typing')
  // The whole list is compared, so it also shows that 'outside' and 'hidden' never came, that
  // nobody hears their own typing, and that 50 characters became 24.
  expect(ownersPage.all('typing')).toEqual([{ channelId: general, userId: member.id, how: 'x'.repeat(24) }])
  expect(membersPage.all('typing')).toEqual([{ channelId: general, userId: owner.id, how: '' }])
  expect(outsidersPage.all('typing')).toEqual([])
})

test('a connection hears only what its latest sign-in lets it hear', async () => {
  const { world, owner, member, outsider, record } = await openTestGuild()
  const [general = ''] = record.channels.map(({ id }) => id)
  // The owner writes over HTTP and has no page yet, so the owner adds no presence to the map that
  // is checked further down.
  const write = (content: string) => owner.post(`/api/channels/${general}/messages`, { content })
  const page = await world.listen(member)
  await page.hear('ready')
  await write('one')
  await page.hear('message_create')

  page.tell('identify', { token: outsider.token })
  // The condition tells this 'ready' from the first: the outsider is there, and the member this
  // page was signed in as has gone.
  await page.hear('ready', ({ presence }) => !!presence[outsider.id] && !presence[member.id])
  await write('two')
  page.tell('identify', { token: member.token })
  await page.hear('ready', ({ presence }) => !presence[outsider.id] && !!presence[member.id])
  page.tell('identify', { token: 'nonsense' })
  await page.hear('error')
  await write('three')
  // The failed sign-in left this connection without a user, so the change must not bring an entry
  // into the presence map.
  page.tell('presence', { status: 'idle' })
  await page.settled()
  expect([...world.gateway.presence]).toEqual([])
  expect(page.all('message_create').map(({ content }) => content)).toEqual(['one'])

  const others = await world.listen(owner)
  await others.hear('ready')
  // The ban is put straight into the store, so it is the sign-in itself that has to notice it.
  add(world.store.globalBans, { userId: member.id, reason: '', by: 'auto', at: '' })
  const banned = await world.listen(member)
  await banned.hear('banned')
  await vi.waitFor(() => expect(banned.socket.connected).toBe(false))
  // The owner hears only the owner's own arrival: someone banned is turned away before they are
  // shown to others.
  expect(others.all('presence').map(({ userId }) => userId)).toEqual([owner.id])
})

test('a temporary stay ends with the last connection, but not with the world', async () => {
  const { world, owner, member, outsider, record } = await openTestGuild()
  // The member already belongs to the guild and is only marked; the outsider is added, which makes
  // three with the owner.
  for (const { id } of [member, outsider]) {
    const known = record.members.find(({ userId }) => userId === id)
    if (known) known.temporary = true
    else add(record.members, { userId: id, roles: [], joinedAt: '', temporary: true })
  }
  const ownersPage = await world.listen(owner)
  const pages = [await world.listen(member), await world.listen(member), await world.listen(outsider)]
  for (const page of [ownersPage, ...pages]) await page.hear('ready')
  // The member has a second page open, so the first one closing must not end the stay.
  pages[0]?.socket.close()
  await ownersPage.settled()
  expect(record.members).toHaveLength(3)
  pages[1]?.socket.close()
  expect(await ownersPage.hear('member_leave')).toEqual({ userId: member.id, guildId: record.id })
  expect(record.auditLog[0]).toMatchObject({
    ...{ action: 'TEMP_EXPIRE', actorId: member.id, target: member.id, detail: 'temporary membership ended' },
  })
  // Closing the world cuts the outsider's connection as well, yet that membership has to outlive
  // it.
  await world.close()
  expect(record.members.map(({ userId }) => userId)).toEqual([owner.id, outsider.id])
})
