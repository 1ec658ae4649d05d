/** Discipline in the whole world: bans by staff, the ladder of warnings, and notes for one another. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { guildChan, guildsOf, userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { removeMember } from '../guilds/members.ts'
import { banFromWorld } from '../guilds/world-bans.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { handleOf } from '../people/user.ts'

/** A warning, or the pardon that ended those before it. */
export interface WarnEntry {
  /**
   * The id of the staff member who gave it, not a name; the ledger looks the name up when it is
   * read.
   */
  by: string
  reason: string
  at: string
  /** The count after it. */
  strikes: number
  /** The last thing that the account had written. */
  msg?: { text: string; where: string; mid: string } | null
}

/**
 * Interface merging adds the field to the shared user record from here. It is optional, so an
 * account that was never warned has no list, and readers fall back to an empty one.
 */
declare module '../../common/records/user.ts' {
  interface Extras {
    /** Newest first. */
    warnLog?: WarnEntry[]
  }
}

const DAY = 24 * 60 * 60 * 1_000
const MOST = 20
/**
 * Starts the reason of each ban that punish gives. Unwarn finds those bans again by this prefix,
 * so both must go on using the same constant.
 */
const LADDER = '5 strikes'
/**
 * Stands as the reason of a pardon's entry in warnLog. The ledger tells pardons from warnings by
 * comparing with it.
 */
export const PARDON = 'pardoned'

/**
 * Either true comes back or the request ends in refuse, so callers ignore the result and simply go
 * on. It belongs before any change that a handler makes.
 */
export const staffOnly = (world: World, me: User, refusal = 'admins only') =>
  isStaff(world, me.id) || refuse(403, refusal)

/** Someone's name with its number, also once they are gone. */
export const handle = (world: World, userId: string, gone = '(erased)') => {
  const user = userById(world, userId)
  return user ? handleOf(user) : gone
}

/**
 * Searches from the end, so the first hit is the newest message. A channel that belongs to no
 * guild counts as DMs, and null means that the account has written nothing that is still stored.
 */
function lastWords(world: World, userId: string): WarnEntry['msg'] {
  const last = world.store.messages.findLast(({ authorId }) => authorId === userId)
  if (!last) return null
  const where = guildChan(world, last.channelId)?.guild.name ?? 'DMs'
  return { text: last.content.slice(0, 200), where, mid: last.id }
}

/**
 * Puts the entry in front and drops what is beyond the newest 20. The count lives in user.strikes,
 * so it stays right even when old entries fall out of the list.
 */
function log(user: User, entry: WarnEntry) {
  user.strikes = entry.strikes
  user.warnLog = [entry, ...(user.warnLog ?? [])].slice(0, MOST)
}

/** What a number of strikes brings. */
function punish(world: World, { id, strikes }: User, reason: string) {
  // The highest rung is tested first. Strikes 1 and 2 only warn, 3 and 4 remove the person from
  // guilds, and 5 or more ban for 30 days.
  if (strikes >= 5) {
    banFromWorld(world, { userId: id, reason: `${LADDER}: ${reason}`, by: 'auto', expiresAt: Date.now() + 30 * DAY })
    return 'banned-30d'
  }
  if (strikes < 3) return 'warned'
  // Guilds that the person owns are skipped, so none loses its owner this way.
  for (const guild of guildsOf(world, id)) if (guild.ownerId !== id) removeMember(world, guild, id)
  return 'kicked-everywhere'
}

export function discipline(world: World) {
  const { http } = world

  /** A person whom the caller may warn or pardon. */
  function disciplined(me: User, id: string, refusal: string) {
    staffOnly(world, me, 'founder + co-owners only')
    const user = userById(world, id)
    if (!user || user.bot) refuse(404, 'not found')
    // Only a founder may act on a co-owner. A founder as the target passes this check, which is
    // why warn has a refusal of its own for them.
    if (!isFounder(world, id) && isStaff(world, id) && !isFounder(world, me.id)) refuse(403, refusal)
    return user
  }

  http.post('/api/admin/global-ban', ({ me, body }) => {
    staffOnly(world, me)
    const given = fields(body)
    // An empty id is refused here with 400, before the look-up could answer 404 for it.
    const userId = text(given.userId, 64) || refuse(400, 'userId required')
    if (!userById(world, userId)) refuse(404, 'user not found')
    // Not even by their own hand: nobody could let them in again.
    if (isFounder(world, userId)) refuse(403, 'cannot ban the founder 👑')
    // The founder was turned away above, so staff can only mean a co-owner here.
    if (isStaff(world, userId) && !isFounder(world, me.id)) refuse(403, 'only the founder bans co-owners 👑')
    banFromWorld(world, { userId, reason: raw(given.reason, 500), by: me.id })
    return { ok: true }
  })

  http.delete('/api/admin/global-ban/:uid', ({ me, params }) => {
    staffOnly(world, me)
    // Takes out every ban of that id. An id without a ban changes nothing and still gets ok.
    remove(world.store.globalBans, ({ userId }) => userId === params.uid)
    world.save()
    return { ok: true }
  })

  http.get('/api/admin/bans', ({ me }) => {
    staffOnly(world, me)
    // The defaults fill in fields that a stored ban lacks, so each row has the same shape. An
    // expiresAt of 0 means that no end is set.
    const bans = world.store.globalBans.map(({ userId, reason = '', by = '', at, expiresAt = 0 }) => ({
      ...{ userId, username: handle(world, userId), reason, by, at: at || 0, expiresAt },
    }))
    return { bans }
  })

  http.post('/api/admin/users/:id/warn', ({ me, params, body }) => {
    const user = disciplined(me, params.id, 'only the founder warns co-owners')
    if (isFounder(world, user.id)) refuse(403, 'the founder cannot be warned')
    const reason = raw(fields(body).reason, 200) || 'no reason given'
    // The new count must be stored before punish runs, since punish reads it from the user. With 2
    // strikes before, log stores 3 and the answer is kicked-everywhere.
    log(user, { by: me.id, reason, at: now(), strikes: user.strikes + 1, msg: lastWords(world, user.id) })
    const action = punish(world, user, reason)
    world.save()
    return { ok: true, strikes: user.strikes, action }
  })

  http.post('/api/admin/users/:id/unwarn', ({ me, params }) => {
    const user = disciplined(me, params.id, 'only the founder pardons co-owners')
    // Read before log sets the count to 0; afterwards the old number would be lost to the answer.
    const cleared = user.strikes
    // A pardon is one more entry in the list, so the warnings before it remain readable.
    log(user, { by: me.id, reason: PARDON, at: now(), strikes: 0 })
    // Lifts the bans that came from the ladder. One with another reason, such as a ban for many
    // reports, outlives the pardon.
    remove(world.store.globalBans, ({ userId, reason }) => userId === user.id && reason.startsWith(LADDER))
    world.save()
    return { ok: true, cleared }
  })

  http.post('/api/admin/users/:id/note', ({ me, params, body }) => {
    staffOnly(world, me)
    const user = userById(world, params.id) ?? refuse(404, 'not found')
    const note = { by: me.id, text: raw(fields(body).text, 300), at: now() }
    // The newest note goes first, because the list of accounts shows modNotes[0] as the latest.
    // Beyond 20 the oldest drop out.
    user.modNotes = [note, ...(user.modNotes ?? [])].slice(0, MOST)
    world.save()
    return { ok: true }
  })
}
