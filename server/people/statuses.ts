/** How people show up to everyone: one entry for whoever is here, and words that may end by themselves. */
import type { PresenceEntry } from '../../common/gateway.ts'
import { EVERYONE_HERE } from '../core/gateway.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

/** Shows everyone how someone is now. */
export function show(world: World, userId: string, entry: PresenceEntry) {
  world.gateway.presence.set(userId, entry)
  world.emit(EVERYONE_HERE, 'presence', { userId, ...entry })
}

/** Shows a change of someone who may not be here: they stay away. */
export function showChange(world: World, userId: string, change: Partial<PresenceEntry>) {
  const live = world.gateway.presence.get(userId)
  if (live) show(world, userId, { ...live, ...change })
  else world.emit(EVERYONE_HERE, 'presence', { userId, status: 'offline', customStatus: '', updatedAt: Date.now() })
}

function endStatus(world: World, userId: string) {
  const user = userById(world, userId)
  if (!user) return
  Object.assign(user, { customStatus: '', statusExp: 0 })
  showChange(world, userId, { customStatus: '' })
}

export function statuses(world: World) {
  world.every('custom statuses', 60_000, () => {
    const due = world.store.users.filter(({ statusExp }) => statusExp && statusExp <= Date.now())
    for (const { id } of due) endStatus(world, id)
    if (due.length) world.save()
  })
}
