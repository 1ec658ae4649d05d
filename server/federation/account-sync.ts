/** Keeps the accounts that paired worlds have copies of up to date: a few every minute, those that changed first. */
import { createHash } from 'node:crypto'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fedPeers } from '../core/peers.ts'
import { memory, type World } from '../core/world.ts'
import { DEMO, isStaff } from '../people/staff.ts'
import { fedRelay } from './outbox.ts'

const MINUTE = 60_000
/** How many accounts the timer looks at in one round, and how many marked ones it sends: peers take 30 calls a minute. */
const WINDOW = 10
const MOST_MARKED = 15

const state = memory(() => ({
  /** Accounts to be sent next, changed or not. */
  fedUserQ: new Set<string>(),
  /** Where the round through all accounts stands. */
  syncCursor: 0,
  /** By account: what its record was when it was last sent, or came from a peer. */
  syncHashes: new Map<string, string>(),
}))

const peopleOf = (world: World) => world.store.users.filter(({ bot }) => !bot)
const docHash = (user: User) => createHash('sha256').update(JSON.stringify(user)).digest('base64')

export function queueUserSync(world: World, userId: string) {
  if (userId) state(world).fedUserQ.add(userId)
}

/** Takes the account as it is now for known to the peers, so that what one of them told does not go back. */
export const takeAsSent = (world: World, user: User) => state(world).syncHashes.set(user.id, docHash(user))

function pushUserSync(world: World, userId: string, force: boolean) {
  const user = userById(world, userId)
  // Every world has a demo account of its own.
  if (!user || user.bot || user.id === DEMO) return
  if (!force && state(world).syncHashes.get(userId) === docHash(user)) return
  takeAsSent(world, user)
  fedRelay(world, { type: 'user_sync', userId })
}

export const pushCoownerSync = (world: World) => fedRelay(world, { type: 'coowners_sync' })

function syncRound(world: World) {
  const own = state(world)
  if (!fedPeers(world).length) return own.fedUserQ.clear()
  const marked = [...own.fedUserQ].slice(0, MOST_MARKED)
  for (const id of marked) own.fedUserQ.delete(id)

  const people = peopleOf(world)
  const window = Array.from({ length: Math.min(WINDOW, people.length) }, (_, n) => {
    const user = people[(own.syncCursor + n) % people.length]
    return user?.id ?? ''
  })
  own.syncCursor = (own.syncCursor + WINDOW) % Math.max(1, people.length)
  for (const id of marked) pushUserSync(world, id, true)
  for (const id of window) if (!marked.includes(id)) pushUserSync(world, id, false)
  if (world.store.coowners.length) pushCoownerSync(world)
}

export function accountSync(world: World) {
  world.every('account sync', MINUTE, () => syncRound(world))
  world.when('accountChanged', ({ userId }) => queueUserSync(world, userId))
  world.when('seatsChanged', () => pushCoownerSync(world))
  // A new peer knows of nobody yet.
  world.when('paired', () => state(world).syncHashes.clear())
  world.when('newsDropped', ({ activity }) => {
    if (activity.type === 'user_sync') state(world).syncHashes.delete(activity.userId)
  })

  world.http.post('/api/admin/fed/push-users', ({ me }) => {
    if (!isStaff(world, me.id)) refuse(403, 'founder/co-owners only')
    const people = peopleOf(world)
    for (const { id } of people) queueUserSync(world, id)
    pushCoownerSync(world)
    return { ok: true, queued: people.length }
  })
}
