/*
 * Runs the friend, block and mute routes against a test world with a staff member and two ordinary
 * people, Ann and Bo. The first test follows a single friendship from request to end, with both
 * pages listening for events. The second checks that lists belong to whoever made them. The last
 * goes through a table of privacy settings and asks for both a conversation and a friendship in
 * each case, then adds shared servers, friendship and blocks one after another, so its later steps
 * depend on the earlier ones.
 */
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

async function openTwo() {
  const world = await openTestWorld()
  const [staff, ann, bo] = [await world.member('staff'), await world.member('ann'), await world.member('bo')]
  return { world, staff, ann, bo }
}

const refused = (status: number, error: string) => ({ status, body: { error } })

test('a request is made, answered, and ends in a conversation', async () => {
  const { world, ann, bo } = await openTwo()
  const [annsPage, bosPage] = [await world.listen(ann), await world.listen(bo)]
  for (const page of [annsPage, bosPage]) await page.hear('ready')
  // One's own id and an unknown one are refused alike.
  for (const id of [ann.id, 'u_none']) expect(await ann.post(`/api/friends/${id}`)).toEqual(refused(400, 'bad user'))

  // The note is longer than allowed, and the request must come back with its first 120 characters.
  const ask = async () => (await ann.post(`/api/friends/${bo.id}`, { note: 'x'.repeat(200) })).body.request
  const request = await ask()
  expect(request).toMatchObject({ userId: ann.id, friendId: bo.id, status: 'pending', note: 'x'.repeat(120) })
  expect(await bosPage.hear('friend_request')).toEqual(request)
  // Crossing requests stay one, and only whoever was asked can answer it.
  expect((await bo.post(`/api/friends/${ann.id}`)).body.request).toEqual(request)
  // Ann made the request, so for her there is nothing to accept.
  expect(await ann.post(`/api/friends/${request.id}/accept`)).toEqual(refused(404, 'not found'))
  await bo.post(`/api/friends/${request.id}/deny`)
  expect(await annsPage.hear('friend_denied')).toEqual({ id: request.id })
  expect((await ann.get('/api/friends')).body.friends).toEqual([])

  // A denial leaves no trace, so the same person can be asked again.
  const { id } = await ask()
  expect((await bo.post(`/api/friends/${id}/accept`)).body).toEqual({ ok: true })
  // Once accepted it is no longer pending, and a second answer finds nothing.
  expect(await bo.post(`/api/friends/${id}/accept`)).toEqual(refused(404, 'not found'))
  for (const one of [ann, bo]) {
    expect((await one.get('/api/friends')).body.friends).toMatchObject([{ id, status: 'accepted' }])
    expect((await one.get('/api/dms')).body.dms).toMatchObject([{ memberIds: [ann.id, bo.id] }])
  }
  // Asking a friend again succeeds, but makes no new request.
  expect((await bo.post(`/api/friends/${ann.id}`)).body).toEqual({ ok: true })
  // Bo's own id is part of each of his friendships. Naming it must end none of them, as the next
  // line checks.
  await bo.delete(`/api/friends/${bo.id}`)
  expect((await bo.get('/api/friends')).body.friends).toHaveLength(1)
  await bo.delete(`/api/friends/${ann.id}`)
  expect((await ann.get('/api/friends')).body.friends).toEqual([])
  expect(await annsPage.hear('friend_denied', (gone) => gone.id === id)).toEqual({ id })
})

test('blocks and mutes are lists of one’s own', async () => {
  const { ann, bo } = await openTwo()
  for (const [path, list] of [
    ['blocks', 'blocked'],
    ['mutes', 'muted'],
  ] as const) {
    // Doing it twice must still leave a single entry.
    for (let i = 0; i < 2; i++) await ann.post(`/api/${path}/${bo.id}`)
    expect((await ann.get(`/api/${path}`)).body).toEqual({ [list]: [bo.id] })
    expect((await bo.get(`/api/${path}`)).body).toEqual({ [list]: [] })
    // Bo takes Ann off his own list, which must not touch hers; her entry goes with the next call.
    await bo.delete(`/api/${path}/${ann.id}`)
    await ann.delete(`/api/${path}/${bo.id}`)
    expect((await ann.get(`/api/${path}`)).body).toEqual({ [list]: [] })
  }
})

test('people are reached only as they wish', async () => {
  const { world, staff, ann, bo } = await openTwo()
  const year = new Date().getUTCFullYear()
  // Takes all guilds out of the store, or puts them back. The splice empties the spare list, so
  // putting them back twice would not double them.
  const together = (yes: boolean) => {
    world.store.guilds = yes ? [...world.store.guilds, ...apart.splice(0)] : []
  }
  const apart = [...world.store.guilds]
  // Answers undefined when Bo could be reached, and otherwise the reason without his name, so that
  // it can be compared with the table.
  const reach = async (way: 'dms' | 'friends', one = ann) => {
    const answer = await (way === 'dms'
      ? one.post('/api/dms', { memberIds: [bo.id] })
      : one.post(`/api/friends/${bo.id}`))
    // Drops requests that are still pending. Otherwise the next try would be answered with the
    // known request and never reach the privacy checks.
    world.store.friends = world.store.friends.filter(({ status }) => status === 'accepted')
    return answer.status === 200 ? undefined : answer.body.error.replace('@bo ', '')
  }
  const befriend = () => {
    const friendship = { id: 'fr_1', userId: bo.id, friendId: ann.id, status: 'accepted' } as const
    world.store.friends = [...world.store.friends, friendship]
  }
  const [teen, grown] = [{ birthYear: year - 15 }, { birthYear: year - 18 }]
  const level = (dms: string, friends = 'public') => ({ privacy: { dms, friends, invites: 'public' } })
  // Each row holds a label, what is changed on Ann, what is changed on Bo, then the expected
  // refusals for a conversation and for a request. A missing refusal means that it goes through.
  // With 'friends', a request still does, as the row has no second refusal.
  const cases: [string, object, object, string?, string?][] = [
    ['anyone', {}, {}],
    ['nobody', {}, level('nobody', 'nobody'), 'has DMs turned off 💬', 'is not taking friend requests 📨'],
    ['same servers', {}, level('servers', 'servers'), 'same servers only 💬', 'same servers only 📨'],
    ['friends', {}, level('friends', 'friends'), 'only takes messages from friends 💬'],
    ['verified', { email: '' }, level('verified', 'verified'), 'verified email required 💬'],
    ['a minor', grown, teen, 'minor protected 💬', 'minor protected 📨'],
    ['a minor of an old store', grown, { birthYear: String(year - 15) }, 'minor protected 💬', 'minor protected 📨'],
    ['of one age', teen, teen],
    ['no age', {}, teen],
    ['new accounts', {}, { frMinAgeH: 24 }, undefined, 'only takes requests from 24h+ old accounts 📨'],
  ]
  together(false)
  for (const [what, actor, target, dms, friends] of cases) {
    // Sets the defaults again before each case, so that nothing is left over from the row before.
    Object.assign(ann.record, { birthYear: '', email: 'ann@example.org' }, actor)
    Object.assign(bo.record, { birthYear: '', frMinAgeH: 0, ...level('public') }, target)
    expect([await reach('dms'), await reach('friends')], what).toEqual([dms, friends])
    // Staff get through in every row of the table.
    expect([await reach('dms', staff), await reach('friends', staff)], `${what}, but staff`).toEqual([
      undefined,
      undefined,
    ])
  }

  // Sharing a server opens friend requests between a grown-up and a minor, but not conversations;
  // these need the friendship that is added next.
  Object.assign(bo.record, teen, level('servers', 'servers'), { frMinAgeH: 0 })
  Object.assign(ann.record, grown)
  together(true)
  expect([await reach('dms'), await reach('friends')]).toEqual(['minor protected 💬', undefined])
  befriend()
  expect(await reach('dms')).toBeUndefined()
  // A block outweighs both friendship and staff rights.
  for (const one of [ann, staff]) await bo.post(`/api/blocks/${one.id}`)
  for (const one of [ann, staff]) expect(await reach('dms', one)).toBe("You can't message this user")
  expect(await reach('friends', staff)).toBe('blocked 📨')
  // Whoever blocked someone cannot ask that person either, and gets a different answer.
  expect(await bo.post(`/api/friends/${staff.id}`)).toEqual(refused(400, 'blocked'))
  // A group of three is still made, although Bo has blocked both of the others.
  const group = await ann.post('/api/dms', { memberIds: [bo.id, staff.id] })
  expect(group.status).toBe(200)
})
