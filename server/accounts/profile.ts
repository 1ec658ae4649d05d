/** Changing one's own profile: a request carries only what changes. */

import { statusMaxOf } from '../../common/capacities.ts'
import { STATUSES, type User } from '../../common/records/user.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { selfUser } from '../people/self.ts'

/** How each field is taken over; what can't be is left as it was. */
const takes: Readonly<Record<string, (user: User, value: unknown) => void>> = {
  customStatus(user, value) {
    user.customStatus = raw(value, statusMaxOf(user))
    if (!user.customStatus) user.statusExp = 0
  },
  statusEmoji(user, value) {
    user.statusEmoji = raw(value, 12)
  },
  status(user, value) {
    user.status = STATUSES.find((status) => status === value) ?? 'online'
  },
}

export function profile(world: World) {
  world.http.patch('/api/auth/me', ({ me, body }) => {
    const given = fields(body)
    for (const [field, take] of Object.entries(takes)) if (given[field] !== undefined) take(me, given[field])
    me.pfUpd.bio = Date.now()
    world.save()
    return { user: selfUser(world, me) }
  })
}
