/*
 * Drives the conversation routes as several signed-in people in a test world, and checks both the
 * answers and what the pages of the others hear. openPeople makes the people and a helper that
 * reads somebody's list of conversations; the tests then go from opening and group sizes over
 * closing and reopening to settings, read marks and expiry. A page has to be listening, with its
 * ready event heard, before the request whose event a test waits for. Some checks go past the
 * routes and read or change the world's store and its data file.
 */
import { expect, test } from 'vitest'
import type { DmChannel } from '../../common/records/message.ts'
import { readStore } from '../core/store.ts'
import { type Member, openTestWorld } from '../test-world.ts'

/**
 * The named people come after the founder, so the ordinary rules hold for them: a staff member's
 * request to close would take effect at once and be pending for nobody.
 */
async function openPeople(...names: string[]) {
  const world = await openTestWorld()
  // The first person in a world is its founder.
  await world.member('staff')
  const people: Member[] = []
  for (const name of names) people.push(await world.member(name))
  // Answers the ids in the order the server lists them, without conversations that are hidden for
  // this person, or undefined when there is no such person.
  const list = async (one?: Member) => (await one?.get('/api/dms'))?.body.dms.map(({ id }: DmChannel) => id)
  return { world, people, list }
}

test('two people have one conversation, and groups as many as they like', async () => {
  const { world, people } = await openPeople('ann', 'bo', 'cy')
  const [ann, bo, cy] = people
  if (!ann || !bo || !cy) throw new Error('Somebody is missing')
  // Bo's page is open before the conversation exists, so hearing the message below also proves
  // that opening one adds pages that are already connected.
  const page = await world.listen(bo)
  await page.hear('ready')
  const open = async (one: Member, memberIds?: unknown, name?: string) =>
    (await one.post('/api/dms', { memberIds, name })).body.dm

  const dm = await open(ann, [bo.id])
  expect(dm).toMatchObject({ name: null, isGroup: false, memberIds: [ann.id, bo.id] })
  // The server adds bo, folds the two ann into one and drops the ids that belong to no human
  // account. Two people are left, so the earlier conversation is found again.
  expect((await open(bo, [ann.id, ann.id, 'u_none', 'd_uvirado'])).id).toBe(dm.id)
  await ann.post(`/api/channels/${dm.id}/messages`, { content: 'Hi' })
  await page.hear('message_create', ({ channelId }) => channelId === dm.id)

  const group = await open(ann, [bo.id, cy.id], 'x'.repeat(99))
  expect(group).toMatchObject({ name: 'x'.repeat(60), isGroup: true, memberIds: [ann.id, bo.id, cy.id] })
  expect((await open(ann, [bo.id, cy.id])).id).not.toBe(group.id)
  // None of these lists yields another person, so ann is left alone in a new conversation that is
  // no group and has no name.
  for (const nobody of [undefined, [], ['d_uvirado'], 'text', [{}]])
    expect(await open(ann, nobody)).toMatchObject({ name: null, isGroup: false, memberIds: [ann.id] })
})

test('a group holds as many as its maker may invite', async () => {
  const { people } = await openPeople(...'abcdefghijk'.split('').map((letter) => `person-${letter}`))
  const [maker, ...others] = people
  // The count includes the maker: open(10) sends nine ids, and the server adds the tenth itself.
  const open = (count: number) => maker?.post('/api/dms', { memberIds: others.slice(0, count - 1).map(({ id }) => id) })
  expect((await open(10))?.status).toBe(200)
  expect(await open(11)).toEqual({ status: 400, body: { error: '1-10 members' } })
  // The entitlement goes straight into the stored record, and the same request that was just
  // refused now passes.
  maker?.record.entitlements.push('groupdm_t1')
  expect((await open(11))?.status).toBe(200)
})

test('a conversation is closed once everyone in it agrees, and comes back with the next message', async () => {
  const { world, people, list } = await openPeople('ann', 'bo', 'cy')
  const [ann, bo, cy] = people
  const { dm } = (await ann?.post('/api/dms', { memberIds: [bo?.id, cy?.id] }))?.body ?? {}
  const page = await world.listen(bo ?? { token: '' })
  await page.hear('ready')
  const close = async (one?: Member) => (await one?.delete(`/api/dms/${dm.id}`))?.body
  const [pending, closed] = [
    { ok: true, pending: true },
    { ok: true, closed: true },
  ]
  // Ann's second request changes nothing, as only the requests of the others count for her. Bo's
  // is pending because cy has not asked yet.
  expect([await close(ann), await close(ann), await close(bo)]).toEqual([pending, pending, pending])
  expect(await page.hear('dm_close_request')).toEqual({ dmId: dm.id, by: ann?.id, byName: 'ann' })
  expect(await list(ann)).toEqual([dm.id])
  expect(await close(cy)).toEqual(closed)
  expect(await page.hear('dm_closed')).toEqual({ dmId: dm.id })
  for (const one of people) expect(await list(one)).toEqual([])
  // A message lifts the hiding for all three, not just for its author.
  await ann?.post(`/api/channels/${dm.id}/messages`, { content: 'One more thing' })
  for (const one of people) expect(await list(one)).toEqual([dm.id])
  // Closing wiped the earlier requests, so agreement starts from nothing and ann has to wait for
  // the others again.
  expect(await close(ann)).toEqual(pending)

  const alone = (await ann?.post('/api/dms', {}))?.body.dm
  expect((await ann?.delete(`/api/dms/${alone.id}`))?.body).toEqual(closed)
})

test('a closed conversation that someone opens again stays open for them after a restart', async () => {
  const { world, people, list } = await openPeople('ann', 'bo')
  const [ann, bo] = people
  const open = async () => (await ann?.post('/api/dms', { memberIds: [bo?.id] }))?.body.dm
  const dm = await open()
  // Ann's request is pending and bo's completes it, which hides the conversation for both.
  for (const one of people) await one.delete(`/api/dms/${dm.id}`)
  await world.saved()
  expect(await open()).toMatchObject({ id: dm.id })
  // Opening it again lifts the hiding for ann alone; bo's list stays empty until somebody writes.
  expect([await list(ann), await list(bo)]).toEqual([[dm.id], []])
  await world.saved()
  // Reads the file that a restart would load. The match also checks the length, so ann's entry
  // must be gone from it.
  expect(readStore(world.settings.dataFile).dmHides).toMatchObject([{ userId: bo?.id }])
})

test('members set up their conversation, and nobody else', async () => {
  const { world, people, list } = await openPeople('ann', 'bo', 'cy')
  const [ann, bo, cy] = people
  const { dm } = (await ann?.post('/api/dms', { memberIds: [bo?.id] }))?.body ?? {}
  const set = async (body: object) => (await bo?.post(`/api/dms/${dm.id}/settings`, body))?.body.dm
  const plain = { id: dm.id, bg: '', cozy: false, expireDays: 0, readReceipts: false, e2ee: false }
  const read = async (mid: unknown) => (await ann?.post(`/api/dms/${dm.id}/read`, { mid }))?.body
  // Read receipts are still off here, so the mark is turned down and not kept.
  expect(await read('m_1')).toEqual({ ok: false })
  expect(await set({ bg: '/uploads/a.png', cozy: true, expireDays: '7', readReceipts: true })).toEqual({
    ...plain,
    ...{ bg: '/uploads/a.png', cozy: true, expireDays: 7, readReceipts: true },
  })
  // An unusable address leaves the background as it was, while a number of days that is not on
  // offer falls back to 0. What isn't sent, like cozy, stays.
  expect(await set({ bg: 'ftp://a', expireDays: 14 })).toMatchObject({
    bg: '/uploads/a.png',
    expireDays: 0,
    cozy: true,
  })
  // An empty address is a valid choice and clears the background. The 30 days set here are what
  // the expiry below works with.
  expect(await set({ bg: '', expireDays: 30 })).toMatchObject({ bg: '' })
  expect(await read('m_1')).toEqual({ ok: true })
  expect((await bo?.get('/api/dms'))?.body.dms[0].readBy).toEqual({ [ann?.id ?? '']: 'm_1' })
  const missing = { status: 404, body: { error: 'not found' } }
  // Outsiders get the answer for a conversation that doesn't exist, so they can't tell that this
  // one does.
  for (const what of ['settings', 'read']) expect(await cy?.post(`/api/dms/${dm.id}/${what}`, {})).toEqual(missing)
  expect(await cy?.delete(`/api/dms/${dm.id}`)).toEqual(missing)
  expect(await list(cy)).toEqual([])

  for (const content of ['old', 'new']) await ann?.post(`/api/channels/${dm.id}/messages`, { content })
  const old = world.store.messages.find(({ content }) => content === 'old')
  Object.assign(old ?? {}, { createdAt: new Date(Date.now() - 31 * 86_400_000).toISOString() })
  // The first stored message lies outside this conversation. However old it gets, it must survive,
  // as no expiry is set for its channel; the slice below skips it.
  Object.assign(world.store.messages[0] ?? {}, { createdAt: '2001-01-01T00:00:00.000Z' })
  // Runs the job by its name instead of waiting an hour for it.
  await world.run('expire conversations')
  expect(world.store.messages.map(({ content }) => content).slice(1)).toEqual(['new'])
})
