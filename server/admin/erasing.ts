/** How staff erase an account, after a look at its record. */
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { eraseUser } from '../guilds/erasing.ts'
import { kickUser } from '../people/bans.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { staffOnly } from './discipline.ts'

export function erasing(world: World) {
  world.http.post('/api/admin/users/:id/erase', ({ me, params }) => {
    staffOnly(world, me, 'founder + co-owners only')
    // The id is taken out of the record here, because it is still needed once the account is gone.
    const { id, bot } = userById(world, params.id) ?? refuse(404, 'not found')
    if (bot) refuse(400, 'bots cannot be erased')
    // The founder comes first, so that the check after it concerns co-owners alone, whom no one
    // but a founder may erase.
    if (isFounder(world, id)) refuse(403, 'the founder cannot be erased')
    if (isStaff(world, id) && !isFounder(world, me.id)) refuse(403, 'only the founder erases co-owners')
    // Gives back how many messages went with the account, which the answer passes on to staff.
    const messagesDeleted = eraseUser(world, id)
    kickUser(world, id)
    return { ok: true, messagesDeleted }
  })
}
