/** A world for a test with its founder, two co-owners, and two others. */
import { add } from '../core/records.ts'
import { openTestWorld } from '../test-world.ts'

export async function openStaffedWorld() {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const [cora, cody, ann, bob] = await Promise.all(['cora', 'cody', 'ann', 'bob'].map(world.member))
  if (!cora || !cody || !ann || !bob) throw new Error('Somebody is missing')
  for (const { id } of [cora, cody]) add(world.store.coowners, { userId: id, at: '' })
  return { world, founder, cora, cody, ann, bob }
}
