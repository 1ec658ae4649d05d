/*
 * Checks what staff may do and see: resetting passwords, granting diamonds, giving titles,
 * searching accounts and messages, and showing a banner. Every test opens its own staffed world,
 * in which the founder ranks above the co-owners Cora and Cody, while Ann and Bob are ordinary
 * members. Most tests pair what a rank may do with the refusal for whoever lacks it, and compare
 * error texts exactly, so the order of checks in the routes matters as well.
 */
import { expect, test, vi } from 'vitest'
import { add } from '../core/records.ts'
import { PASSWORD } from '../test-world.ts'
import { openStaffedWorld } from './test-staff.ts'

test('a new password ends every session of the account, and the founder’s is the founder’s', async () => {
  const { world, founder, cora, cody, ann } = await openStaffedWorld()
  const page = await world.listen(cody)
  // The socket has to be up before the reset; otherwise its being disconnected later would prove
  // nothing.
  await page.hear('ready')
  const reset = (who: typeof ann, userId: string, password = 'a new one') =>
    who.post('/api/admin/reset-password', { userId, password })
  expect(await reset(ann, cody.id)).toEqual({ status: 403, body: { error: 'admins only' } })
  expect(await reset(cora, 'd_uvirado')).toEqual({ status: 404, body: { error: 'user not found' } })
  // The length is checked before the founder's protection, so the next line needs an acceptable
  // password to get the 403.
  expect(await reset(cora, cody.id, 'abc')).toEqual({ status: 400, body: { error: 'new password (4+) required' } })
  expect(await reset(cora, founder.id)).toEqual({ status: 403, body: { error: 'cannot reset the founder 👑' } })

  expect(await reset(cora, cody.id)).toEqual({ status: 200, body: { ok: true } })
  // The server's hanging up reaches this side some time after the answer to the reset, hence the
  // polling.
  await vi.waitFor(() => expect(page.socket.connected).toBe(false))
  expect((await cody.get('/api/guilds')).status).toBe(401)
  const logIn = (password: string) => world.anyone.post('/api/auth/login', { username: 'cody', password })
  expect([(await logIn(PASSWORD)).status, (await logIn('a new one')).status]).toEqual([401, 200])
})

test('staff grant diamonds by id or name, within what the wallet may earn', async () => {
  const { founder, cora, ann, bob } = await openStaffedWorld()
  const grant = (target: unknown, amount: unknown, who = cora) => who.post('/api/admin/grant', { target, amount })
  const range = 'amount 1–999,999,999'
  // Each row is target, amount, status and error. The amounts lie just outside both ends of
  // 1–999,999,999, or are no number at all.
  const cases: [unknown, unknown, number, string][] = [
    ['', 5, 400, 'target (ID, name, or name#1234) required'],
    ['ann', 0, 422, range],
    ['ann', 1_000_000_000, 422, range],
    ['ann', 'much', 422, range],
    ['nobody', 5, 404, 'user not found'],
    ['RoroZav', 5, 404, 'user not found'],
  ]
  for (const [target, amount, status, error] of cases)
    expect(await grant(target, amount), `${target} ${amount}`).toEqual({ status, body: { error } })
  expect((await grant('ann', 5, bob)).status).toBe(403)

  // The name is found despite spaces, capitals and its number. Of the 300,000 only 250,000 are
  // credited, and the balance of 250,200 includes the 200 that Ann had before.
  expect((await grant(` ANN#${ann.record.discriminator} `, 300_000)).body).toEqual({
    ...{ ok: true, credited: 250_000, balance: 250_200 },
  })
  expect(ann.record.diamondTx[0]).toMatchObject({ amount: 250_000, reason: 'admin-grant:cora' })
  // Her allowance is used up, so a further grant is still answered but credits nothing.
  expect((await grant(ann.id, 5)).body).toMatchObject({ credited: 0, balance: 250_200 })
  // A co-owner receives the full 300,000, where Ann was cut to 250,000.
  expect((await grant('cora', 300_000, founder)).body.credited).toBe(300_000)
})

test('titles: two words are the founder’s, and one opens the sharing of games', async () => {
  const { founder, cora, ann } = await openStaffedWorld()
  const entitle = (title: string, who = cora) => who.post(`/api/admin/users/${ann.id}/title`, { title })
  const reserved = { status: 403, body: { error: 'GOD and FOUNDER are reserved for the founder 👑' } }
  expect(await entitle('Lake god')).toEqual(reserved)
  // Reserved words count only as whole words, in any case: `Lake god` is refused, `Godfather of
  // founders` is not.
  expect((await entitle('Godfather of founders')).status).toBe(200)
  expect((await entitle('Lake god', founder)).body).toEqual({ ok: true, title: 'Lake god' })
  // The second round finds the word already there and changes nothing, so the title does not
  // become `Lake god ROMs ROMs`.
  for (let time = 0; time < 2; time++)
    expect((await cora.post('/api/admin/titles/grant', { target: 'Ann' })).body.title).toBe('Lake god ROMs')
  expect((await cora.post('/api/admin/titles/grant', { target: 'founder' })).body.error).toBe('founder needs no title')

  const show = (id: string, who = founder) => who.post(`/api/admin/users/${id}/diamond-visibility`, { show: false })
  // The founder gets 400 for Ann, who is no co-owner; Cora gets 403 even for herself, as only the
  // founder may choose this.
  expect([(await show(ann.id)).status, (await show(cora.id, cora)).status]).toEqual([400, 403])
  expect((await show(cora.id)).body).toEqual({ ok: true, showDiamonds: false })
  expect((await ann.get(`/api/users/${cora.id}`)).body.user.diamonds).toBeUndefined()
})

test('staff find every account and every message, and others neither', async () => {
  const { world, cora, ann, bob } = await openStaffedWorld()
  const { dm } = (await ann.post('/api/dms', { memberIds: [bob.id] })).body
  // One message in a guild and one in a private conversation: the search and the message count
  // below must cover both.
  for (const [place, content] of [
    ['c_general', 'The Lake is calm'],
    [dm.id, 'lake at nine?'],
  ])
    await ann.post(`/api/channels/${place}/messages`, { content })
  await cora.post(`/api/admin/users/${ann.id}/note`, { text: 'early bird' })
  await cora.post('/api/appeals', { text: 'Hm' })

  expect((await cora.get('/api/admin/overview')).body).toMatchObject({
    ...{ users: world.store.users.length, humans: 6, guilds: 1, coowners: 2, appeals: 1, bans: 0, online: 0 },
  })
  // The query matches names in any case, and Ann is the only account that it finds.
  const [row, ...others] = (await cora.get('/api/admin/users?q=AN')).body.users
  expect(others).toEqual([])
  expect(row).toMatchObject({
    ...{ id: ann.id, bot: false, status: 'offline', coowner: false, banned: false, msgCount: 2 },
    ...{ notes: 1, latestNote: 'early bird', email: 'ann@example.org', household: 1, guilds: ['Brimlake HQ'] },
  })
  const find = async (query: string) => (await cora.get(`/api/admin/messages?${query}`)).body.messages
  // Newest first, so the private message leads. It has no guild to name and shows the
  // conversation's id as its place.
  expect(await find(`q=LAKE&author=${ann.id}`)).toMatchObject([
    { where: dm.id, author: 'ann', content: 'lake at nine?' },
    { where: 'Brimlake HQ / #general', author: 'ann' },
  ])
  expect(await find(`author=${bob.id}`)).toEqual([])
  for (const path of ['overview', 'users', 'messages'])
    expect((await ann.get(`/api/admin/${path}`)).body).toEqual({ error: 'admins only' })
})

test('the banner shows for as long as staff want, from five minutes to a week', async () => {
  const { world, cora, ann } = await openStaffedWorld()
  const tell = async (text: string, minutes?: number) =>
    (await cora.post('/api/admin/announce', { text, minutes })).body.announce
  const shown = async () => (await world.anyone.get('/api/announce')).body.announce
  // Minutes asked for, then minutes granted: 60 when none are given, at least 5, and at most
  // 10,080, which is 7 × 24 × 60. Rounding to whole minutes absorbs the time that the request
  // takes.
  for (const [minutes, lasts] of [
    [undefined, 60],
    [2, 5],
    [20_000, 10_080],
  ])
    expect(((await tell(' Back at noon ', minutes)).until - Date.now()) / 60_000).toBeCloseTo(lasts ?? 0, 0)
  // The public answer carries the trimmed text and the id, but not when the banner ends.
  expect(await shown()).toEqual({ id: world.store.announce?.id, text: 'Back at noon' })
  // Ends the banner by moving its end to now, in place of waiting for it.
  Object.assign(world.store.announce ?? {}, { until: Date.now() })
  expect(await shown()).toBeNull()
  // An empty text takes the banner down, in the answer and in the store.
  expect([await tell(''), world.store.announce]).toEqual([null, null])
  expect((await ann.post('/api/admin/announce', { text: 'Free diamonds' })).status).toBe(403)
})

test('the hall of fame leaves out who is gone', async () => {
  const { world, ann, bob } = await openStaffedWorld()
  // The second id belongs to no account, so only Ann may appear in the list.
  for (const userId of [ann.id, 'u_gone']) add(world.store.ascendants, { userId, at: 'then' })
  const { discriminator } = ann.record
  expect((await bob.get('/api/ascendants')).body.ascendants).toEqual([
    { id: ann.id, username: 'ann', discriminator, at: 'then' },
  ])
})
