/** The flow explorer: where diamonds went lately, over all accounts, for those who run the world. */
import { refuse } from '../core/http.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'

const MOST = 100

export function flows(world: World) {
  world.http.get('/api/admin/flows', ({ me }) => {
    if (!isStaff(world, me.id)) refuse(403, 'founder + co-owners only')
    const all = world.store.users.flatMap(({ username: user, diamondTx }) =>
      diamondTx.map(({ amount, reason, at }) => ({ user, amount, reason, at })),
    )
    return { flows: all.sort((a, b) => (a.at < b.at ? 1 : a.at > b.at ? -1 : 0)).slice(0, MOST) }
  })
}
