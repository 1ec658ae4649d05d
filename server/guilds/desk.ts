/** The moderators' desk: what waits for them, what is known of a member, and what they leave one another. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { memberOf, messagesIn, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { altScore } from './alts.ts'
import { moderated } from './moderation.ts'
import { joinedGuild } from './permissions.ts'
import { allReports, reportsOn } from './reports.ts'

/** What staff note on an account, for one another and for the moderators of its guilds. */
export interface StaffNote {
  /**
   * Holds the id of whoever wrote it, not a name.
   */
  by: string
  text: string
  at: string
}

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Newest first. Never shown to the account itself. */
    modNotes?: StaffNote[]
  }
}

/**
 * The two caps work differently: a thirteenth template is refused until one is deleted, while a
 * thirty-first shift note pushes out the first.
 */
const MOST_TEMPLATES = 12
const MOST_NOTES = 30
const SHOWN = 20
const MONTH = 30 * 24 * 60 * 60 * 1_000
/**
 * Has no anchors, so an action matches wherever one of these words stands in it, and no g flag, so
 * test starts afresh on each audit entry.
 */
const WATCHED = /AUTOMOD|MACRO_WATCH|SLOW_ESCALATE|CRISIS_FLAG/

/**
 * Ids can outlive their accounts; '?' takes the place of the name, so one missing account doesn't
 * spoil a whole list.
 */
const called = (world: World, userId: string) => userById(world, userId)?.username ?? '?'

/** Who reported someone stays with the world, and moderators don't read what is said of themselves. */
const reportsIn = (world: World, guild: Guild, reader: string) =>
  allReports(world)
    .filter(({ targetId }) => targetId !== reader && memberOf(guild, targetId))
    .slice(-SHOWN)
    .map(({ reporterId, ...report }) => ({
      ...report,
      targetName: called(world, report.targetId),
      reports: reportsOn(world, report.targetId).length,
    }))

/**
 * The preview is the last message, or empty text for a ticket that has none.
 */
const ticketsIn = (world: World, guild: Guild) =>
  (world.store.tickets ?? [])
    .filter(({ open, guildId }) => open && guildId === guild.id)
    .map(({ id, userId, messages }) => ({ id, user: called(world, userId), preview: messages.at(-1)?.text ?? '' }))

/**
 * Goes through the messages of every channel of the guild on each call and keeps nothing between
 * calls, so its cost grows with the guild's history, not with what this member wrote.
 */
const messagesBy = (world: World, { channels }: Guild, userId: string) =>
  channels.reduce((sum, { id }) => sum + messagesIn(world, id).filter(({ authorId }) => authorId === userId).length, 0)

/** Whoever makes a guild moderates it: what is noted on people who are not in it is not for them, nor on themselves. */
const readsNotes = (world: World, guild: Guild, reader: string, userId: string) =>
  isStaff(world, reader) || (reader !== userId && !!memberOf(guild, userId))

export function desk(world: World) {
  const { http } = world

  http.get('/api/guilds/:id/modqueue', ({ me, params }) => {
    const guild = moderated(world, me, params.id)
    // Mind which end is cut: the audit log has its newest entry first, so slice(0, SHOWN) takes
    // the latest, whereas reports are taken from the end of their list.
    return {
      reports: reportsIn(world, guild, me.id),
      tickets: ticketsIn(world, guild),
      quarantine: (guild.quarantine ?? []).map((userId) => ({ userId, name: called(world, userId) })),
      automod: guild.auditLog.filter(({ action }) => WATCHED.test(action)).slice(0, SHOWN),
    }
  })

  http.get('/api/guilds/:id/cases/:uid', ({ me, params }) => {
    const guild = moderated(world, me, params.id)
    // refuse doesn't return, so user is set from here on. The person needs an account, but not a
    // place in this guild.
    const user = userById(world, params.uid) ?? refuse(404, 'not found')
    const { id, username, discriminator, createdAt, email, strikes = 0, modNotes = [] } = user
    // Someone who is not a member gets no roles, no joining date and a mutedUntil of 0, so their
    // case still opens.
    const { roles = [], joinedAt, mutedUntil = 0 } = memberOf(guild, id) ?? {}
    // The email is told only as there or not. Notes that the reader may not see come as an empty
    // list, which looks the same as having none.
    return {
      user: { id, username, discriminator, createdAt, email: !!email },
      member: { roles, joinedAt, mutedUntil },
      reportsAgainst: reportsOn(world, id).length,
      strikes,
      notes: readsNotes(world, guild, me.id, id) ? modNotes : [],
      timedRoles: guild.timedRoles?.filter(({ userId }) => userId === id) ?? [],
      quarantined: !!guild.quarantine?.includes(id),
      alt: altScore(world, id),
      msgCount: messagesBy(world, guild, id),
    }
  })

  http.get('/api/guilds/:id/altcheck/:uid', ({ me, params }) => {
    moderated(world, me, params.id)
    return altScore(world, params.uid)
  })

  // Reading goes through joinedGuild, while adding and deleting go through moderated.
  http.get('/api/guilds/:id/templates', ({ me, params }) => ({
    templates: joinedGuild(world, me, params.id).modTemplates ?? [],
  }))

  http.post('/api/guilds/:id/templates', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id)
    const given = fields(body)
    const [name, words] = [text(given.name, 40), text(given.text, 300)]
    if (!name || !words) refuse(400, 'name + text required')
    const { modTemplates: templates = [] } = guild
    if (templates.length >= MOST_TEMPLATES) refuse(422, `template cap reached (${MOST_TEMPLATES})`)
    // Minutes run from 0 to 43,200, which is 30 days (30 × 24 × 60).
    const template = { id: uid('mt'), name, text: words, minutes: whole(given.minutes, 0, 43_200, 0) }
    guild.modTemplates = [...templates, template]
    world.save()
    return { ok: true, template }
  })

  http.delete('/api/guilds/:id/templates/:tid', ({ me, params }) => {
    const guild = moderated(world, me, params.id)
    // An unknown id removes nothing and still answers ok, so the same deletion can be sent twice.
    guild.modTemplates = guild.modTemplates?.filter(({ id }) => id !== params.tid)
    world.save()
    return { ok: true }
  })

  http.get('/api/guilds/:id/shiftlog', ({ me, params }) => {
    // Notes are stored oldest first: of 30, the answer holds the 30th down to the 11th. Names are
    // looked up on reading, so a renamed author shows under the present name.
    const { shiftLog = [] } = moderated(world, me, params.id)
    return {
      log: shiftLog
        .slice(-SHOWN)
        .toReversed()
        .map((note) => ({ ...note, byName: called(world, note.by) })),
    }
  })

  http.post('/api/guilds/:id/shiftlog', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id)
    const words = text(fields(body).text, 300) || refuse(400, 'text required')
    // The cut comes after the append, so the new note is kept and the oldest goes.
    guild.shiftLog = [...(guild.shiftLog ?? []), { by: me.id, text: words, at: now() }].slice(-MOST_NOTES)
    world.save()
    return { ok: true }
  })

  http.get('/api/guilds/:id/transparency', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    // Only counts by action leave this route, neither names nor targets. An entry whose date can't
    // be parsed gives NaN, fails the comparison and is not counted.
    const actions: Record<string, number> = {}
    for (const { action, at } of guild.auditLog)
      if (Date.parse(at) >= Date.now() - MONTH) actions[action] = (actions[action] ?? 0) + 1
    return { window: '30d', actions, members: guild.members.length }
  })
}
