/** What moderators do about a member: warning, silencing, removing, banning, and hiding what they write. */
import type { Guild, GuildBan } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { kickUser } from '../people/bans.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { audit } from './audit.ts'
import { eraseUser, retireName } from './erasing.ts'
import { removeMember } from './members.ts'
import { guildCan, guildFor } from './permissions.ts'
import { tellGuild, tellMember } from './view.ts'

/**
 * In milliseconds, while WEEK and MONTH below are in minutes: 10,080 and 43,200.
 */
const MINUTE = 60_000
const WEEK = 7 * 24 * 60
const MONTH = 30 * 24 * 60
const LONGEST_REASON = 2_000

/** The guild, for someone who moderates it. */
export const moderated = (world: World, me: User, id: string, refusal?: string) =>
  guildFor(world, me, id, 'MANAGE_MESSAGES', refusal)

/** Minutes within bounds; not a number for what is none. */
function minutesIn(value: unknown, least: number, most: number) {
  // Objects are ruled out first, because Number would turn an empty list into 0 and [5] into 5.
  // Null and undefined count as 0.
  const minutes = Number(typeof value === 'object' && value ? Number.NaN : (value ?? 0))
  // NaN passes through both min and max, and untilIn then makes 0 of it, since NaN > 0 is false.
  return Math.min(most, Math.max(least, minutes))
}

/** Until so many minutes from now; 0 for nothing to wait for. */
const untilIn = (minutes: number) => (minutes > 0 ? Math.round(Date.now() + minutes * MINUTE) : 0)

/**
 * Sets the end of the silence, or lifts it with 0, and tells the guild. For someone who is not a
 * member nothing happens, so a timeout aimed at them still answers ok.
 */
function silence(world: World, guild: Guild, userId: string, mutedUntil: number) {
  const member = memberOf(guild, userId)
  if (!member) return
  member.mutedUntil = mutedUntil
  tellMember(world, guild, member)
}

/** The last thing that someone wrote in a guild, to go with their ban. */
function lastWords(world: World, guild: Guild, userId: string): GuildBan['msg'] {
  const channels = new Set(guild.channels.map(({ id }) => id))
  // Searches from the end, so it stops at the latest message. Its text is copied into the ban, cut
  // to 200 characters.
  const last = world.store.messages.findLast((own) => own.authorId === userId && channels.has(own.channelId))
  return last ? { mid: last.id, text: last.content.slice(0, 200) } : null
}

/**
 * What the moderate route hands to every action. The minutes are passed on as they came, and
 * timeout is the one that reads and bounds them.
 */
interface Act {
  guild: Guild
  me: User
  userId: string
  reason: string
  minutes: unknown
}

/**
 * The keys are the action names that the route accepts. A new entry is reachable at once, and open
 * to anyone with MANAGE_MESSAGES unless checkActor names it.
 */
const ACTIONS = {
  ban(world: World, { guild, me, userId, reason }: Act) {
    const ban = { userId, reason, at: now(), by: me.id, msg: lastWords(world, guild, userId) }
    // Leaves one ban per person, with the latest reason and message. It stands even if there is no
    // member to remove afterwards.
    guild.bans = [...guild.bans.filter((own) => own.userId !== userId), ban]
    removeMember(world, guild, userId)
  },
  kick(world: World, { guild, userId }: Act) {
    removeMember(world, guild, userId)
  },
  timeout(world: World, { guild, userId, minutes }: Act) {
    // The lower bound of -1 keeps negative numbers apart from zero: -5 becomes -1 and then one
    // minute, while 0 becomes ten.
    const wanted = minutesIn(minutes, -1, MONTH)
    // None, and zero, stand for the usual ten.
    silence(world, guild, userId, untilIn(wanted === 0 ? 10 : Math.max(1, wanted)))
  },
  // Changes nothing by itself; the event and the audit entry that the route makes for every action
  // are the whole warning.
  warn() {},
}

/**
 * Asks for the table's own keys, so that inherited names such as toString are turned away.
 */
const isAction = (name: unknown): name is keyof typeof ACTIONS =>
  typeof name === 'string' && Object.hasOwn(ACTIONS, name)

/**
 * Staff and the guild's owner may do everything here. Bans and warnings are refused to all others
 * before permissions are looked at, so MANAGE_MESSAGES opens just kick and timeout.
 */
function checkActor(world: World, guild: Guild, me: User, action: keyof typeof ACTIONS) {
  if (isStaff(world, me.id) || guild.ownerId === me.id) return
  if (action === 'ban' || action === 'warn') refuse(403, `Only the host, co-owners or founder can ${action} here`)
  if (!guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'Only the host, staff or mods can do that')
}

/** Whoever reaches for the founder has a strike for it, and is gone with the third. */
function trap(world: World, guild: Guild, me: User, founder: string, action: string) {
  // Counted on the account and not on the guild, so attempts in different guilds add up.
  me.strikes++
  audit(world, guild.id, me.id, 'OVERTHROW_ATTEMPT', founder, `${action} attempt — strike ${me.strikes}/3`)
  // Refusing ends the request, so the first and second strike stop here and the third goes on to
  // erase the account.
  if (me.strikes < 3)
    refuse(
      403,
      `👑 The founder is untouchable — overthrow attempt recorded (strike ${me.strikes}/3). At 3 strikes your account is erased and your name retired.`,
    )
  retireName(world, me)
  eraseUser(world, me.id)
  audit(world, guild.id, me.id, 'TERMINATED', me.id, '3 overthrow attempts — account erased, name retired')
  kickUser(world, me.id)
  refuse(403, '👑 Strike 3/3 — your account has been permanently terminated and your name retired forever.')
}

export function moderation(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/moderate', ({ me, params, body }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const given = fields(body)
    const { action } = given
    if (!isAction(action)) refuse(400, 'unknown action')
    // Comes before the look at the target, so someone without the rank to moderate gets a plain
    // refusal and no strike.
    checkActor(world, guild, me, action)
    const userId = text(given.userId, 64) || refuse(400, 'userId required')
    // The trap ends in a refusal on each of its paths, so nothing below runs for an attempt on the
    // founder by someone else.
    if (isFounder(world, userId) && !isFounder(world, me.id)) trap(world, guild, me, userId, action)
    // This holds for co-owners among themselves too, and for one who names their own account.
    if (isStaff(world, userId) && !isFounder(world, me.id)) refuse(403, 'Only the founder can moderate a co-owner')
    if (userId === guild.ownerId && !isStaff(world, me.id)) refuse(403, 'Only founder/co-owners can remove the host')

    const reason = raw(given.reason, LONGEST_REASON)
    // Told first: whoever has to go hears nothing of the guild afterwards.
    world.emit(`guild:${guild.id}`, 'moderation', { guildId: guild.id, action, userId })
    ACTIONS[action](world, { guild, me, userId, reason, minutes: given.minutes })
    audit(world, guild.id, me.id, action.toUpperCase(), userId, reason)
    return { ok: true }
  })

  http.post('/api/guilds/:id/members/:uid/mute', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id, 'need Manage Messages')
    const { userId } = memberOf(guild, params.uid) ?? refuse(404, 'not a member')
    if (isFounder(world, userId)) refuse(403, 'the founder cannot be muted')
    if ((userId === guild.ownerId || isStaff(world, userId)) && !isStaff(world, me.id))
      refuse(403, 'only staff mute the host or co-owners')
    // Zero is allowed here and lifts the mute; a negative number is raised to it.
    const minutes = minutesIn(fields(body).minutes, 0, WEEK)
    const mutedUntil = untilIn(minutes)
    silence(world, guild, userId, mutedUntil)
    // Goes by mutedUntil, so minutes that are no number are recorded as a lifted mute and not as
    // NaN.
    audit(world, guild.id, me.id, mutedUntil ? 'MUTE' : 'UNMUTE', userId, mutedUntil ? `${minutes}m` : 'lifted')
    return { ok: true, mutedUntil }
  })

  http.post('/api/guilds/:id/quarantine/:uid', ({ me, params }) => {
    const guild = moderated(world, me, params.id)
    const { userId } = memberOf(guild, params.uid) ?? refuse(404, 'not a member')
    if (isStaff(world, userId)) refuse(403, 'legends cannot be quarantined')
    const others = (guild.quarantine ?? []).filter((id) => id !== userId)
    // Read before the list is replaced in the next line, as it decides whether this request puts
    // the person in or lets them out.
    const quarantined = !guild.quarantine?.includes(userId)
    guild.quarantine = quarantined ? [...others, userId] : others
    audit(world, guild.id, me.id, quarantined ? 'QUARANTINE' : 'UNQUARANTINE', userId)
    tellGuild(world, guild)
    return { ok: true, quarantined }
  })
}
