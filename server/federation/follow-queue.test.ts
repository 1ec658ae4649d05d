import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('people see what they queued themselves', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const queued = ({ id }: typeof ann) => ({ id: `fq_${id}`, url: 'https://other.example/c/1', by: id, at: '' })
  world.store.fedQueue = [queued(ann), queued(bo)]
  expect((await bo.get('/api/fedqueue')).body.queued).toEqual([queued(bo)])
})
