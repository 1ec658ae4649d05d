/*
 * Checks what a profile tells to whom, and how messages, visits and praise are counted. Each test
 * opens a fresh world with three people: Ann looks, Bo is mostly the one looked at, and staff sees
 * what Bo sees. Requests go through the HTTP routes, while settings and purchases are written
 * straight into Bo's record to skip the routes that would set them.
 */
import { expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

async function openThree() {
  const world = await openTestWorld()
  const [staff, ann, bo] = [await world.member('staff'), await world.member('ann'), await world.member('bo')]
  // Without arguments this is Bo's profile as Ann sees it.
  const look = async (one = ann, id = bo.id, query = '') => (await one.get(`/api/users/${id}${query}`)).body.user
  return { world, staff, ann, bo, look }
}

test('a profile shows what its owner lets everyone see', async () => {
  const { world, staff, ann, bo, look } = await openThree()
  const hidden = { bio: '', privateProfile: true, birthday: '', visitors: [] }
  const shown = {
    bio: 'Me',
    privateProfile: false,
    birthday: '05-06',
    visitors: [{ by: ann.id }],
    diamonds: expect.any(Number),
  }
  // Comes first, so that there is a visitor whom Bo and staff can see and Ann cannot.
  await look(ann, bo.id, '?view=1')
  const own = { bio: 'Me', privateProfile: true, birthday: '05-06', showVisitors: true }
  // Fifteen years back makes Bo a minor in any year the test runs, which hides the birthday from
  // Ann although showBirthday is not turned off.
  Object.assign(bo.record, own, { birthYear: new Date().getUTCFullYear() - 15 })
  expect(await look()).toMatchObject({ ...hidden, minor: true, status: 'offline', joinPos: expect.any(Number) })
  for (const one of [bo, staff]) expect(await look(one)).toMatchObject(shown)
  // These must be absent altogether, not merely empty. Bo's diamonds are among them, as Ann is
  // neither Bo nor staff.
  for (const secret of [
    'totp',
    'email',
    'lastIp',
    'deviceIds',
    'privacyNotes',
    'friendMemos',
    'totpBackup',
    'diamonds',
  ])
    expect(await look(), secret).not.toHaveProperty(secret)
  expect(await ann.get('/api/users/u_none')).toEqual({ status: 404, body: { error: 'not found' } })

  // The address has a query behind its ending and still counts as a video. plate_gold is bought in
  // the next step and so drops off the wishlist.
  Object.assign(bo.record, { profileBg: '/uploads/a.mp4?x', wishlist: ['glow_gold', 'plate_gold'] })
  bo.record.entitlements.push('pvbg_video', 'plate_gold')
  expect(await look()).toMatchObject({ videoBg: true, wishlist: ['glow_gold'], pet: null })
  const page = await world.listen(bo, { status: 'dnd' })
  await page.hear('ready')
  expect(await look()).toMatchObject({ status: 'dnd' })
  // The bot has no connection and shows the status in its record. It begins with one message,
  // which is why the webhook's message below makes two.
  expect(await look(ann, 'd_uvirado')).toMatchObject({ bot: true, status: 'online', joinPos: 0, msgCount: 1 })
})

test('messages are counted as they come and go, whoever stored them', async () => {
  const { world, ann, bo, look } = await openThree()
  const write = () => bo.post('/api/channels/c_general/messages', { content: 'Hi' })
  await write()
  expect((await look()).msgCount).toBe(1)
  const hook = world.store.guilds[0]?.webhooks[0]
  await world.anyone.post(`/api/webhooks/${hook?.id}/${hook?.token}`, { content: 'Hi' })
  expect((await look(ann, 'd_uvirado')).msgCount).toBe(2)
  await write()
  await bo.delete('/api/channels/c_general/messages/mine')
  expect((await look()).msgCount).toBe(0)
})

test('visits are counted, and shown to those who bought it', async () => {
  const { staff, ann, bo, look } = await openThree()
  const visit = () => ann.post(`/api/profile/${bo.id}/view`)
  // The second visit falls within a day of the first and is not counted, nor is Bo's own visit
  // after it.
  for (let i = 0; i < 2; i++) await visit()
  await bo.post(`/api/profile/${bo.id}/view`)
  expect((await look()).views).toBe(1)
  // Looking with view=1 counts each time, so one visit and two looks make 3. Ann still stands only
  // once in the list below.
  for (let i = 0; i < 2; i++) await look(ann, bo.id, '?view=1')
  const path = `/api/users/${bo.id}/views`
  expect(await ann.get(path)).toEqual({ status: 403, body: { error: 'your own profile only' } })
  expect(await bo.get(path)).toEqual({ status: 402, body: { error: 'Profile Views lives in 💎 Shop → Upgrades' } })
  // The first perk gives the number alone; the second adds who came. Staff gets both without
  // owning either.
  bo.record.entitlements.push('views_t1')
  expect((await bo.get(path)).body).toEqual({ count: 3 })
  bo.record.entitlements.push('views_t2')
  for (const one of [bo, staff]) expect((await one.get(path)).body).toMatchObject({ count: 3, views: [{ by: ann.id }] })
  for (const id of ['d_uvirado', 'u_none']) expect((await ann.post(`/api/profile/${id}/view`)).status).toBe(404)
})

test('people praise one another once a week', async () => {
  const { ann, bo } = await openThree()
  const praise = (id = bo.id, kind = 'shot') => ann.post(`/api/users/${id}/commend`, { kind })
  expect((await praise(ann.id)).status).toBe(400)
  expect((await praise('d_uvirado')).status).toBe(404)
  expect((await praise()).body).toEqual({ ok: true, commends: 1 })
  expect(await praise()).toEqual({ status: 429, body: { error: 'one commend per player per week' } })
  // Seven days on, the wait is just over, as only less than a week is refused.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7 * 86_400_000 })
  try {
    expect((await praise(bo.id, 'odd')).body.commends).toBe(2)
  } finally {
    vi.useRealTimers()
  }
  // 'odd' is no known kind and was stored as 'gg'.
  expect(bo.record.commends.map(({ kind }) => kind)).toEqual(['shot', 'gg'])
  bo.record.commends = Array(200).fill(bo.record.commends[0])
  // The last praise was dated a week ahead under the faked clock, so by real time the wait would
  // still hold. Emptying the record lets this one through to meet the limit of 200.
  bo.record.commendGiven = {}
  expect((await praise()).body.commends).toBe(200)
})
