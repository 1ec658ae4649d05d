import { expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('people see one another come, change and go', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const annsPage = await world.listen(ann)
  await annsPage.hear('ready')

  const bosPage = await world.listen(bo, { status: 'dancing', activity: '🎮 Orbital Drift' })
  const { presence } = await bosPage.hear('ready')
  expect(Object.keys(presence)).toEqual([ann.id, bo.id])
  expect(await annsPage.hear('presence', ({ userId }) => userId === bo.id)).toMatchObject({
    status: 'online',
    activity: '🎮 Orbital Drift',
  })

  bosPage.tell('presence', { status: 'invisible', customStatus: 'x'.repeat(200) })
  const hidden = await annsPage.hear('presence', ({ status }) => status === 'invisible')
  expect(hidden).toMatchObject({ activity: '🎮 Orbital Drift', customStatus: 'x'.repeat(120) })

  // Only the last of several pages takes its person offline.
  const second = await world.listen(bo)
  await second.hear('ready')
  bosPage.socket.close()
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
  const closed = vi.waitFor(() => expect(page.socket.connected).toBe(false))
  expect((await ann.delete(`/api/auth/sessions/${body.sessions[0].id}`)).status).toBe(200)
  await closed
  expect(await ann.get('/api/auth/me')).toEqual({ status: 401, body: { error: 'session revoked — log in again' } })
  expect(await (await world.listen(ann)).hear('error')).toBe('bad token')
})
