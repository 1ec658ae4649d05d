/** Conversations outside the guilds: between two, or in a group. */
import { groupDmMaxOf } from '../../common/capacities.ts'
import type { DmChannel } from '../../common/records/message.ts'
import type { Store } from '../../common/records/store.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { dmById, dmsOf, userById } from '../core/look-ups.ts'
import { removeMessages } from '../core/messages.ts'
import { amongst, fields, flag, link, text, texts } from '../core/read.ts'
import { add, index, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { refreshRooms } from '../guilds/rooms.ts'
import { contactProblem } from '../people/contact.ts'
import { isStaff } from '../people/staff.ts'

const DAY = 24 * 60 * 60 * 1_000

/** Opens a conversation, which everyone in it can follow at once. */
export function openDm(world: World, memberIds: string[], name: string | null = null) {
  // Somebody alone is no group either. ensureDm still can't mistake that conversation for one of
  // two people, since it also looks for the other id among the members.
  const isGroup = memberIds.length > 2
  const dm: DmChannel = { id: uid('dm'), name, isGroup, memberIds, pinnedIds: [], createdAt: now() }
  add(world.store.dms, dm)
  // Only the member ids are handed over, so the conversation has to be in the store before this
  // call.
  refreshRooms(world, memberIds)
  world.save()
  return dm
}

/** The conversation of two accounts, made when there is none. */
export const ensureDm = (world: World, a: string, b: string) =>
  dmsOf(world, a).find(({ isGroup, memberIds }) => !isGroup && memberIds.includes(b)) ?? openDm(world, [a, b])

/**
 * Finds a conversation for one of its members. An unknown id and somebody else's conversation are
 * refused alike, which keeps the existence of the latter from outsiders.
 */
function ownDm(world: World, me: User, id: string) {
  const dm = dmById(world, id)
  return dm?.memberIds.includes(me.id) ? dm : refuse(404, 'not found')
}

/** Takes a conversation out of everyone's list, until the next message. */
function hide(world: World, dm: DmChannel) {
  // Somebody may still have it hidden from last time, when only the other one opened it again.
  // Skipping them keeps it to one entry per person and conversation.
  for (const userId of dm.memberIds)
    if (!isHidden(world, userId, dm.id)) add(world.store.dmHides, { userId, dmId: dm.id, at: now() })
  // Without this the old requests would still count after a new message, and a single person could
  // close the conversation again.
  delete dm.closeReq
  world.save()
  world.emit(`channel:${dm.id}`, 'dm_closed', { dmId: dm.id })
  return { ok: true, closed: true }
}

/**
 * Finds the entries of one conversation, so that isHidden compares a few user ids instead of going
 * through everybody's.
 */
const hidesByDm = index<Store['dmHides'][number]>(({ dmId }) => [dmId])

const isHidden = (world: World, userId: string, dmId: string) =>
  hidesByDm(world.store.dmHides, dmId).some((hidden) => hidden.userId === userId)

/**
 * Registers the routes and the hourly expiry. The routes that name a conversation start with
 * ownDm, so whatever follows it may take the caller for a member.
 */
export function dms(world: World) {
  const { http } = world

  http.get('/api/dms', ({ me }) => ({ dms: dmsOf(world, me.id).filter(({ id }) => !isHidden(world, me.id, id)) }))

  http.post('/api/dms', ({ me, body }) => {
    const given = fields(body)
    const wanted = texts(given.memberIds, 200, 64)
    // The caller comes first and the set drops repeated ids, so with two members the other one is
    // at index 1. Comparing with false drops bots and unknown ids alike, as a missing account
    // gives undefined.
    const memberIds = [...new Set([me.id, ...wanted.filter((id) => userById(world, id)?.bot === false)])]
    const most = groupDmMaxOf(me)
    if (memberIds.length > most) refuse(400, `1-${most} members`)
    // Set only when exactly two are left. Somebody alone and groups have no single other, and get
    // a new conversation each time.
    const other = memberIds.length === 2 ? userById(world, memberIds[1] ?? '') : undefined
    const reason = other && contactProblem(world, me, other, 'dms')
    if (reason) refuse(403, reason === 'blocked' ? "You can't message this user" : `@${other.username} ${reason} 💬`)
    if (!other)
      return { dm: openDm(world, memberIds, memberIds.length > 2 ? text(given.name, 60) || 'Group DM' : null) }
    // Two people have one conversation, which comes back when they had closed it.
    const dm = ensureDm(world, me.id, other.id)
    // Only the caller's entry goes. The other person keeps it out of their list until a message
    // arrives.
    remove(world.store.dmHides, ({ userId, dmId }) => userId === me.id && dmId === dm.id)
    world.save()
    return { dm }
  })

  http.delete('/api/dms/:id', ({ me, params }) => {
    const dm = ownDm(world, me, params.id)
    const others = dm.memberIds.filter((id) => id !== me.id)
    // Bots and accounts that are gone can't agree to anything, so when nobody else is left the
    // caller closes it alone.
    const people = others.filter((id) => userById(world, id)?.bot === false)
    // Looks at the others only, since the caller agrees by asking. In a group of three, the third
    // request is the one that closes.
    const agreed = others.every((id) => dm.closeReq?.[id])
    if (isStaff(world, me.id) || !people.length || agreed) return hide(world, dm)
    dm.closeReq = { ...dm.closeReq, [me.id]: now() }
    world.save()
    for (const id of others)
      world.emit(`user:${id}`, 'dm_close_request', { dmId: dm.id, by: me.id, byName: me.username })
    return { ok: true, pending: true }
  })

  http.post('/api/dms/:id/settings', ({ me, params, body }) => {
    const dm = ownDm(world, me, params.id)
    const given = fields(body)
    // A field that isn't sent stays as it is. An unusable address keeps the old background,
    // whereas an unknown number of days below turns expiry off.
    if (given.bg !== undefined) dm.bg = link(given.bg) ?? dm.bg
    if (given.expireDays !== undefined) dm.expireDays = amongst(given.expireDays, [0, 7, 30], 0)
    for (const own of ['cozy', 'readReceipts', 'e2ee'] as const)
      if (given[own] !== undefined) dm[own] = flag(given[own])
    world.save()
    // Settings that were never made are absent from the record, so the defaults fill them in and
    // the answer has every field.
    const { id, bg = '', cozy = false, expireDays = 0, readReceipts = false, e2ee = false } = dm
    return { ok: true, dm: { id, bg, cozy, expireDays, readReceipts, e2ee } }
  })

  http.post('/api/dms/:id/read', ({ me, params, body }) => {
    const dm = ownDm(world, me, params.id)
    if (!dm.readReceipts) return { ok: false }
    dm.readBy = { ...dm.readBy, [me.id]: text(fields(body).mid, 64) }
    world.save()
    return { ok: true }
  })

  world.every('expire conversations', 60 * 60 * 1_000, () => {
    // Built anew in each run, so a changed setting counts from the next one. It maps a
    // conversation to milliseconds: 7 days become 604,800,000.
    const keeps = new Map(world.store.dms.map(({ id, expireDays = 0 }) => [id, expireDays * DAY]))
    // Guild channels aren't in the map, so their undefined becomes 0 and their messages stay, as
    // they do where expireDays is 0. A date that can't be parsed gives NaN, which is never
    // greater, so that message stays too.
    const isOver = (keep = 0, createdAt = '') => keep > 0 && Date.now() - Date.parse(createdAt) > keep
    removeMessages(world, 'expired', ({ channelId, createdAt }) => isOver(keeps.get(channelId), createdAt))
  })
}
