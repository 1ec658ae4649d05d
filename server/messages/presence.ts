/** Who is here: signing in on the gateway, being seen, typing, and going. */
import type { Activity, PresenceEntry } from '../../common/gateway.ts'
import { STATUSES, type Status } from '../../common/records/user.ts'
import { type Connection, EVERYONE_HERE } from '../core/gateway.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { endTemporaryStays } from '../guilds/members.ts'
import { followRooms, mayFollow, refreshRooms } from '../guilds/rooms.ts'
import { isBanned } from '../people/bans.ts'
import { recordDevice } from '../people/households.ts'
import { admit } from '../people/sessions.ts'
import { show, wordsOf } from '../people/statuses.ts'
import { ensureUserFields } from '../people/user.ts'

/**
 * Merged into the interface in world.ts, so that announce and when agree on what 'wentOffline'
 * carries.
 */
declare module '../core/world.ts' {
  interface Announcements {
    /** Someone's last connection closed. */
    wentOffline: { userId: string }
  }
}

/**
 * Anything unknown, a missing value included, becomes 'online'.
 */
const statusOf = (value: unknown): Status => STATUSES.find((status) => status === value) ?? 'online'

/**
 * Takes a plain text or an object with a name and a kind. An empty text means no activity; an
 * object keeps only these two fields, cut to 80 and 24 characters.
 */
function activityOf(value: unknown): Activity {
  if (typeof value === 'string') return value.slice(0, 80) || null
  if (typeof value !== 'object' || value === null) return null
  const { name, kind } = fields(value)
  return { name: raw(name, 80), kind: raw(kind, 24) }
}

/**
 * Comparing as JSON works because activityOf builds its objects with the fields in one fixed
 * order.
 */
const same = (a: Activity, b: Activity) => JSON.stringify(a) === JSON.stringify(b)

/** Ends what a connection was signed in to, and with it all that it hears. */
function signOut(world: World, connection: Connection) {
  const { userId } = connection
  // Nobody is signed in, so there is nothing to end. This lets a disconnect follow a failed
  // sign-in without telling anyone twice.
  if (!userId) return
  // The room that bears the connection's own id is kept; all others go, or the next person signed
  // in here would hear them.
  for (const room of connection.rooms) if (room !== connection.id) connection.leave(room)
  connection.userId = ''
  connection.session = ''
  const others = world.gateway.userSockets.get(userId)
  others?.delete(connection.id)
  // Another page of the same person is still open, so they stay present.
  if (others?.size) return
  world.gateway.userSockets.delete(userId)
  // delete is true only if there was an entry. Someone whose sign-in broke off before they were
  // shown is not reported as offline.
  if (world.gateway.presence.delete(userId))
    world.emit(EVERYONE_HERE, 'presence', { userId, status: 'offline', customStatus: '', updatedAt: Date.now() })
  world.announce('wentOffline', { userId })
}

/**
 * Signs a connection in, or over to someone else. The same person signing in again keeps their
 * rooms, while a refused token or another user ends the old sign-in first.
 */
function identify(world: World, connection: Connection, data: unknown) {
  const given = fields(data)
  const who = admit(world, raw(given.token))
  const user = 'userId' in who ? userById(world, who.userId) : undefined
  if (connection.userId !== user?.id) signOut(world, connection)
  if ('refused' in who || !user) return connection.emit('error', 'bad token')
  // Asked before anything is registered, so that someone banned never gets into userSockets or the
  // presence map.
  if (isBanned(world, user.id)) {
    connection.emit('banned', { reason: 'banned' })
    return connection.close()
  }
  const { gateway } = world
  connection.userId = user.id
  connection.session = who.session
  // Holds connection ids by user; signOut reads from it whether the last one has closed.
  gateway.userSockets.set(user.id, (gateway.userSockets.get(user.id) ?? new Set()).add(connection.id))
  ensureUserFields(world, user)
  recordDevice(world, user, raw(given.deviceId, 64), connection.ip)
  connection.join(EVERYONE_HERE)
  connection.join(`user:${user.id}`)
  followRooms(world, connection)

  const entry: PresenceEntry = {
    status: statusOf(given.status ?? user.status),
    ...wordsOf(user),
    activity: activityOf(given.activity),
    updatedAt: now(),
  }
  // Set before 'ready' goes out, so that the list a page receives already holds its own person.
  gateway.presence.set(user.id, entry)
  connection.emit('ready', { presence: Object.fromEntries(gateway.presence) })
  show(world, user.id, entry)
}

/** Whoever could not be signed in is told so, and is not half here. */
function tryToIdentify(world: World, connection: Connection, data: unknown) {
  try {
    identify(world, connection, data)
  } catch (error) {
    // The error may come after the connection was registered. signOut finds what to take back
    // through connection.userId, which is set before that.
    signOut(world, connection)
    connection.emit('error', 'bad token')
    throw error
  }
}

/**
 * Fields that are missing keep their last value. For the activity null is an answer of its own and
 * clears it, so only undefined counts as missing there.
 */
function changePresence(world: World, { userId }: Connection, data: unknown) {
  if (typeof data !== 'object' || data === null) return
  const given = fields(data)
  const last = world.gateway.presence.get(userId)
  const activity = given.activity === undefined ? (last?.activity ?? null) : activityOf(given.activity)
  // An activity that stays the same keeps its start time; a start of 0 or none at all makes it
  // begin now.
  const goesOn = last?.activitySince && same(activity, last.activity)
  show(world, userId, {
    status: statusOf(given.status ?? last?.status),
    customStatus: raw(given.customStatus ?? last?.customStatus, 120),
    statusEmoji: raw(given.statusEmoji ?? last?.statusEmoji, 16),
    activity,
    activitySince: !activity ? 0 : goesOn ? last.activitySince : Date.now(),
    updatedAt: now(),
  })
}

export function presence(world: World) {
  // Open, since whoever identifies is not signed in yet.
  world.hear('identify', { open: true }, (from, data) => tryToIdentify(world, from, data))

  world.hear('subscribe', (from, id) => {
    if (typeof id === 'string' && mayFollow(world, from.userId, id)) from.join(`channel:${id}`)
  })

  world.hear('typing', (from, data) => {
    const { channelId, how } = fields(data)
    if (typeof channelId !== 'string' || userById(world, from.userId)?.hideTyping) return
    if (!mayFollow(world, from.userId, channelId)) return
    const typing = { channelId, userId: from.userId, how: raw(how, 24) }
    // Leaves out only the connection that is typing; another page of the same person in this room
    // still hears it.
    world.emit(`channel:${channelId}`, 'typing', typing, (to) => to !== from)
  })

  world.hear('presence', (from, data) => changePresence(world, from, data))
  world.hear('disconnect', (from) => signOut(world, from))
  // In a backup that was put back, people may have other guilds and channels.
  world.when('loaded', () => refreshRooms(world, [...world.gateway.userSockets.keys()]))
  // signOut announces this after the last connection of a person is gone, so one page of several
  // closing ends no stay.
  world.when('wentOffline', ({ userId }) => endTemporaryStays(world, userId))
}
