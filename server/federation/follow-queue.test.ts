/*
 * Follows queued channels through the HTTP routes: who sees them, which ones a newly paired world
 * takes over, and how many one person may have. Each test opens a world of its own.
 */
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('people see what they queued themselves', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const queued = ({ id }: typeof ann) => ({ id: `fq_${id}`, url: 'https://other.example/c/1', by: id, at: '' })
  world.store.fedQueue = [queued(ann), queued(bo)]
  expect((await bo.get('/api/fedqueue')).body.queued).toEqual([queued(bo)])
})

test('a queued follow is handed to its world once that is paired', async () => {
  const world = await openTestWorld()
  const [founder, bo] = [await world.member('founder'), await world.member('bo')]
  const add = (url: string) => bo.post('/api/fedqueue', { url })
  // The scheme must be in lower case, whereas the host may be written in any case, as the third
  // address shows.
  expect((await add('HTTPS://other.example/c/1')).body.error).toBe('remote channel URL required (https://…)')
  await add('https://other.example.org/c/1')
  const { id } = (await add('https://Other.example/c/1')).body
  const { peer, attached } = (await founder.post('/api/admin/fed/peers', { url: 'https://other.example' })).body
  expect(attached).toBe(1)
  expect(world.store.fedQueue).toMatchObject([{}, { id, attached: peer.id }])

  for (const who of [founder, bo]) expect((await who.delete(`/api/fedqueue/${id}`)).status).toBe(200)
  // Only bo's own delete removed the entry, which leaves one; 19 more make 20, and the next is
  // refused.
  for (let more = 1; more < 20; more++) await add('https://a.example')
  expect(await add('https://a.example')).toEqual({ status: 422, body: { error: '20 queued remotes max' } })
})
