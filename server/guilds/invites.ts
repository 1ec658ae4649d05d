/** Invites: making them, listing them, taking them back. */
import { randomInt } from 'node:crypto'
import QRCode from 'qrcode'
import { guildLevel } from '../../common/levels.ts'
import type { Guild, Invite } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { guildById, userById } from '../core/look-ups.ts'
import { fields, flag, link, text, texts, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { questTick } from '../wallet/quests.ts'
import { audit } from './audit.ts'
import { managedGuild } from './channels.ts'
import { guildCan, guildFor, joinedGuild } from './permissions.ts'

/**
 * 57 characters, without I, O, l, 0 and 1, which are easily mistaken for one another. Seven of
 * them give about 1.95 trillion codes, so inviteCode rarely has to draw again.
 */
const ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789'

/** A guild's own code always works: it has no maker, is never counted and grants nothing. */
const primary = (guild: Guild): Invite & { legacy: true } => ({
  code: guild.invite,
  guildId: guild.id,
  uses: 0,
  maxUses: 0,
  createdBy: '',
  legacy: true,
})

export function findInvite(world: World, code: string) {
  const has = (guild: Guild) => guild.invite === code || guild.invites.some((own) => own.code === code)
  const guild = guildById(world, world.store.guilds.find(has)?.id ?? '')
  if (!guild) return undefined
  const listed = guild.invites.find((own) => own.code === code)
  // The guild's own code wins over a listed one. primary() builds a new object on each call, so a
  // use counted on it is lost with that object, while a listed invite is the stored record and
  // keeps its count.
  return { guild, invite: guild.invite === code || !listed ? primary(guild) : listed }
}

/** A code that no guild has. */
export function inviteCode(world: World): string {
  const code = Array.from({ length: 7 }, () => ALPHABET[randomInt(ALPHABET.length)]).join('')
  return findInvite(world, code) ? inviteCode(world) : code
}

/** Why an invite no longer lets anyone in; null when it does. */
export function inviteProblem({ expiresAt, maxUses, uses }: Invite) {
  // A zero or missing expiresAt means no end, and at that exact millisecond the invite still
  // works. maxUses 0 means no limit; with 1, the first join brings uses to 1 and the next person
  // gets 'no uses left'.
  if (expiresAt && Date.now() > expiresAt) return 'expired'
  return maxUses > 0 && uses >= maxUses ? 'no uses left' : null
}

/**
 * primary() sets neither expiresAt nor temporary, so the defaults answer 0 and false for it.
 */
const shown = ({ code, uses, maxUses, expiresAt = 0, temporary = false }: Invite) => ({
  code,
  uses,
  maxUses,
  expiresAt,
  temporary,
})

/** The code that someone asked for, or one by chance. */
function chosenCode(world: World, guild: Guild, wanted: unknown) {
  // The text is cut to 20 characters before the pattern sees it, so 25 letters become a code of 20
  // and are not refused. The level is checked before the form: below level 5, a badly formed wish
  // gets 402 and not 400.
  const code = text(wanted, 20)
  if (!code) return inviteCode(world)
  if (guildLevel(guild) < 5) refuse(402, 'Vanity invite codes unlock at Server Level 5')
  if (!/^[\w-]{3,20}$/.test(code)) refuse(400, 'vanity code: 3–20 letters/numbers/dash')
  if (findInvite(world, code)) refuse(409, 'that code is taken')
  return code
}

/** The roles that come with an invite: only those who manage roles may give any away. */
function grantedRoles(world: World, guild: Guild, me: User, wanted: unknown) {
  // Ids that match no role of the guild drop out first, so asking for nothing but unknown roles
  // needs no extra right.
  const roles = texts(wanted, 50, 64).filter((id) => guild.roles.some((role) => role.id === id))
  if (roles.length && !guildCan(world, guild, me.id, 'MANAGE_ROLES')) refuse(403, 'Need Manage Roles')
  return roles
}

/** How many came by someone's invites. */
export const usesBy = (guild: Guild, userId: string) =>
  guild.invites.reduce((sum, { createdBy, uses }) => sum + (createdBy === userId ? uses : 0), 0)

export function invites(world: World) {
  const { http, settings } = world

  http.get('/api/invite/:code', ({ params }) => {
    const { guild, invite } = findInvite(world, params.code) ?? refuse(404, 'invite not found')
    const { id, name, icon, description, members } = guild
    // A used-up or expired invite is still described along with its guild, with valid false and
    // the reason; 404 is for codes that no guild has.
    const reason = inviteProblem(invite)
    return {
      valid: !reason,
      reason,
      guild: { id, name, icon, description, members: members.length },
      invite: shown(invite),
    }
  })

  http.get('/api/guilds/:id/invites', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    const listed = guild.invites.map((invite) => ({
      ...shown(invite),
      roles: invite.roles ?? [],
      createdBy: invite.createdBy,
      createdAt: invite.createdAt,
      splash: invite.splash ?? '',
    }))
    return { primary: guild.invite, invites: listed }
  })

  http.post('/api/guilds/:id/invites', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const given = fields(body)
    const maxUses = whole(given.maxUses, 0, 1_000_000, 0)
    // Seconds, up to ten years of 365 days. 60 puts expiresAt 60,000 milliseconds ahead, and 0
    // stores 0, which inviteProblem reads as no end.
    const lasts = whole(given.maxAgeSecs, 0, 10 * 365 * 86_400, 0)
    // chosenCode and grantedRoles may refuse while this object is being built, which is before the
    // push, so a refused request leaves no invite behind.
    const invite: Invite = {
      code: chosenCode(world, guild, given.customCode),
      guildId: guild.id,
      channelId: text(given.channelId, 64) || null,
      uses: 0,
      maxUses,
      expiresAt: lasts ? Date.now() + lasts * 1_000 : 0,
      roles: grantedRoles(world, guild, me, given.roles),
      temporary: flag(given.temporary),
      createdBy: me.id,
      createdAt: now(),
      splash: link(given.splash) ?? '',
    }
    guild.invites.push(invite)
    audit(
      world,
      guild.id,
      me.id,
      'INVITE_CREATE',
      invite.code,
      `uses≤${maxUses || '∞'}${lasts ? ' expiring' : ' never'}`,
    )
    questTick(world, me.id, 'invite')
    return { invite }
  })

  http.delete('/api/guilds/:id/invites/:code', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    // The uses counted on the invite go with it, so its maker's total in usesBy drops. The guild's
    // own code isn't in this list and stays.
    guild.invites = guild.invites.filter(({ code }) => code !== params.code)
    audit(world, guild.id, me.id, 'INVITE_DELETE', params.code, 'revoked')
    return { ok: true }
  })

  http.get('/api/guilds/:id/invite-leaderboard', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    const makers = [...new Set(guild.invites.map(({ createdBy }) => createdBy))]
    const leaders = makers
      .map((userId) => ({ userId, name: userById(world, userId)?.username ?? '?', uses: usesBy(guild, userId) }))
      .sort((a, b) => b.uses - a.uses)
      .slice(0, 10)
    return { leaders, reward: guild.inviteReward ?? null }
  })

  http.post('/api/guilds/:id/invite-reward', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', 'owner or staff only')
    const { count, roleId } = fields(body)
    const id = text(roleId, 64)
    if (id && !guildCan(world, guild, me.id, 'MANAGE_ROLES')) refuse(403, 'Need Manage Roles')
    if (id && !guild.roles.some((role) => role.id === id)) refuse(400, 'unknown role')
    // A count read as 0 becomes 5, -1 becomes 1 and 2 stays 2, so the reward needs at least one
    // join. Without a role id the promise is withdrawn.
    guild.inviteReward = id ? { count: Math.max(1, whole(count, -1, 500, 0) || 5), roleId: id } : null
    world.save()
    return { ok: true, reward: guild.inviteReward }
  })

  http.get('/api/guilds/:id/invite-qr', async ({ me, params }) => {
    const link = `${settings.publicUrl}/#join/${joinedGuild(world, me, params.id).invite}`
    return { qr: await QRCode.toDataURL(link, { width: 360, margin: 1 }), link }
  })
}
