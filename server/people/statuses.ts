/** How people show up to everyone: one entry for whoever is here, and words that may end by themselves. */
import type { PresenceEntry } from '../../common/gateway.ts'
import type { Status, User } from '../../common/records/user.ts'
import { EVERYONE_HERE } from '../core/gateway.ts'
import { userById } from '../core/look-ups.ts'
import { raw } from '../core/read.ts'
import type { World } from '../core/world.ts'

const AWAY = { status: 'offline', customStatus: '' } as const

/** Shows everyone how someone is now. */
export function show(world: World, userId: string, entry: PresenceEntry) {
  world.gateway.presence.set(userId, entry)
  world.emit(EVERYONE_HERE, 'presence', { userId, ...entry })
}

/** The words beside a name, as far as lists have room for them. */
export const wordsOf = ({ customStatus, statusEmoji = '' }: User) => ({
  customStatus: raw(customStatus, 120),
  ...(statusEmoji && { statusEmoji }),
})

/** Shows the status that someone has in their record now. Whoever is not here stays away. */
export function showStatus(world: World, user: User, status?: Status) {
  const live = world.gateway.presence.get(user.id)
  if (live) show(world, user.id, { ...live, statusEmoji: '', ...wordsOf(user), ...(status && { status }) })
  else world.emit(EVERYONE_HERE, 'presence', { userId: user.id, ...AWAY, updatedAt: Date.now() })
}

function endStatus(world: World, userId: string) {
  const user = userById(world, userId)
  if (!user) return
  Object.assign(user, { customStatus: '', statusExp: 0 })
  showStatus(world, user)
}

export function statuses(world: World) {
  world.every('custom statuses', 60_000, () => {
    const due = world.store.users.filter(({ statusExp }) => statusExp && statusExp <= Date.now())
    for (const { id } of due) endStatus(world, id)
    if (due.length) world.save()
  })
}
