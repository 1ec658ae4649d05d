/** Friends, and the people whom someone would rather not hear. */
import type { Friendship } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { areFriends, blocksOf, contactProblem, friendshipsOf, hasBlocked } from '../people/contact.ts'
import { isStaff } from '../people/staff.ts'
import { questTick } from '../wallet/quests.ts'
import { ensureDm } from './dms.ts'

/** Whether one of the caller's friendships is with that person. */
const isWith =
  (id: string) =>
  ({ userId, friendId }: Friendship) =>
    userId === id || friendId === id

/** Someone's request to the caller. */
const pendingFor = (world: World, me: User, id: string) =>
  friendshipsOf(world, me.id).find((own) => own.id === id && own.friendId === me.id && own.status === 'pending') ??
  refuse(404, 'not found')

export function friends(world: World) {
  const { http } = world

  // Includes pending requests, both those made and those received.
  http.get('/api/friends', ({ me }) => ({ friends: friendshipsOf(world, me.id) }))

  http.post('/api/friends/:id', ({ me, params, body }) => {
    const other = userById(world, params.id)
    // refuse does not return, so below this line the other person is known to exist.
    if (!other || other.id === me.id) refuse(400, 'bad user')
    // This is about the caller's own block. One in the other direction has to come out of
    // contactProblem further down.
    if (hasBlocked(world, me.id, other.id)) refuse(400, 'blocked')
    if (areFriends(world, me.id, other.id)) return { ok: true }
    // Looks in both directions, so when two people ask each other, the second gets the first
    // request back instead of a new record.
    const known = friendshipsOf(world, me.id).find(isWith(other.id))
    if (known) return { ok: true, request: known }
    // The reason is a phrase that continues the sentence after the person's name.
    const reason = contactProblem(world, me, other, 'friends')
    if (reason) refuse(403, `@${other.username} ${reason} 📨`)
    // With a minimum of 24, an account made six hours ago is refused. A minimum of 0 asks for
    // nothing, and staff are exempt.
    const hours = (Date.now() - Date.parse(me.createdAt)) / 3_600_000
    if (hours < other.frMinAgeH && !isStaff(world, me.id))
      refuse(403, `@${other.username} only takes requests from ${other.frMinAgeH}h+ old accounts 📨`)
    const request = add(world.store.friends, {
      id: uid('fr'),
      userId: me.id,
      friendId: other.id,
      status: 'pending',
      note: text(fields(body).note, 120),
    })
    world.save()
    world.emit(`user:${other.id}`, 'friend_request', request)
    return { ok: true, request }
  })

  http.post('/api/friends/:id/accept', ({ me, params }) => {
    // Ends with 404 unless the request is pending and addressed to the caller, so nobody can
    // accept their own request or accept one twice.
    const request = pendingFor(world, me, params.id)
    request.status = 'accepted'
    // Both sides get credit for the new friendship.
    for (const id of [request.userId, me.id]) questTick(world, id, 'friend')
    // Prepares their conversation at once, so that both find it in their lists.
    ensureDm(world, request.userId, me.id)
    world.save()
    // Whoever asked sees their new friend at once.
    world.emit(`user:${request.userId}`, 'friend_request', request)
    return { ok: true }
  })

  http.post('/api/friends/:id/deny', ({ me, params }) => {
    const request = pendingFor(world, me, params.id)
    // The record is removed rather than marked, which leaves the way open for a new request.
    remove(world.store.friends, (own) => own === request)
    world.save()
    world.emit(`user:${request.userId}`, 'friend_denied', { id: request.id })
    return { ok: true }
  })

  http.delete('/api/friends/:uid', ({ me, params }) => {
    // The caller is part of all their friendships, so without the check for their own id this
    // would end every one. Pending requests are matched as well, so this also withdraws one.
    const ended = params.uid === me.id ? [] : friendshipsOf(world, me.id).filter(isWith(params.uid))
    remove(world.store.friends, (own) => ended.includes(own))
    world.save()
    // The other person gets the same event as after a denial, once for each record removed. If
    // nothing was removed, nobody is told.
    for (const { id } of ended) world.emit(`user:${params.uid}`, 'friend_denied', { id })
    return { ok: true }
  })

  http.get('/api/blocks', ({ me }) => ({
    blocked: blocksOf(world, me.id).map(({ blockedId }) => blockedId),
  }))

  http.post('/api/blocks/:uid', ({ me, params }) => {
    // The id is not looked up; the cut bounds what can be stored.
    const blockedId = params.uid.slice(0, 64)
    // Blocking someone twice keeps the first entry and its time.
    if (!hasBlocked(world, me.id, blockedId)) add(world.store.blocks, { userId: me.id, blockedId, at: now() })
    world.save()
    return { ok: true }
  })

  http.delete('/api/blocks/:uid', ({ me, params }) => {
    // Both ids must fit, so a block that the other person made stays.
    remove(world.store.blocks, (own) => own.userId === me.id && own.blockedId === params.uid)
    world.save()
    return { ok: true }
  })

  http.get('/api/mutes', ({ me }) => ({
    muted: world.store.mutes.filter(({ userId }) => userId === me.id).map(({ mutedId }) => mutedId),
  }))

  http.post('/api/mutes/:uid', ({ me, params }) => {
    const mutedId = params.uid.slice(0, 64)
    // As with blocks, a second mute changes nothing.
    const known = world.store.mutes.some((own) => own.userId === me.id && own.mutedId === mutedId)
    if (!known) add(world.store.mutes, { userId: me.id, mutedId, at: now() })
    world.save()
    return { ok: true }
  })

  http.delete('/api/mutes/:uid', ({ me, params }) => {
    remove(world.store.mutes, (own) => own.userId === me.id && own.mutedId === params.uid)
    world.save()
    return { ok: true }
  })
}
