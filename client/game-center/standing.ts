/** Whether the signed-in person looks after this world: some tools of the shelves are theirs alone. */
import { repaint } from '../page/views.ts'
import { ask, token } from './world.ts'

export let ME_STAFF = false
export let ME_FOUNDER = false

/** Answers whether the world told. */
export async function readStanding() {
  if (!token()) return false
  try {
    const { user } = await ask<{ user?: { founder?: boolean; coowner?: boolean } }>('GET', '/api/auth/me')
    ME_FOUNDER = !!user?.founder
    ME_STAFF = ME_FOUNDER || !!user?.coowner
    repaint()
    return true
  } catch {
    return false
  }
}
