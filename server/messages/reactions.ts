/** Reactions, and what they can set off: a role from a menu, a place on the starboard. */
import { EVERYONE, PERMISSIONS, type Permission } from '../../common/permissions.ts'
import type { Guild, Role } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildChan, memberOf, messageById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildCan } from '../guilds/permissions.ts'
import { tellRoles } from '../guilds/view.ts'
import { isStaff } from '../people/staff.ts'
import { questTick } from '../wallet/quests.ts'
import { say } from './create.ts'
import { changed } from './editing.ts'
import { readable } from './places.ts'

/**
 * At least one character must follow the scheme or the uploads path, and a double quote or angle
 * bracket anywhere after it makes the whole value fail.
 */
const STICKER = /^sticker:(https?:\/\/|\/uploads\/)[^"<>]+$/

/** Different reactions to one message. */
const MOST = 100

/**
 * Gives back the emoji or sticker unchanged, or ends the request with a 400, so callers can store
 * the result as it is.
 */
function emojiOf(value: unknown) {
  const emoji = raw(value) || refuse(400, 'emoji required')
  // The prefix is looked at first because stickers have a far higher limit than the 24 characters
  // of a plain emoji.
  if (emoji.startsWith('sticker:'))
    return STICKER.test(emoji) && emoji.length <= 508 ? emoji : refuse(400, 'bad sticker URL')
  return emoji.length <= 24 ? emoji : refuse(400, 'bad emoji')
}

/** Adds someone's reaction, or takes it back. Answers whether it stands now. */
function toggle(message: Message, emoji: string, userId: string) {
  const known = message.reactions.find((own) => own.emoji === emoji)
  const on = !known?.userIds.includes(userId)
  // New lists are built instead of changing the old ones. With userIds [a, b], a toggle by a
  // leaves [b], and one by b then leaves an empty list, which makes the whole entry disappear
  // below. That frees a place under MOST.
  const userIds = on ? [...(known?.userIds ?? []), userId] : (known?.userIds.filter((id) => id !== userId) ?? [])
  message.reactions = known
    ? message.reactions.flatMap((own) => (own !== known ? own : userIds.length ? { emoji, userIds } : []))
    : [...message.reactions, { emoji, userIds }]
  return on
}

/** Gives or takes the role that the message offers for this emoji. */
function offerRole(world: World, guild: Guild, { roleMenu }: Message, emoji: string, userId: string, on: boolean) {
  const offered = roleMenu?.find((entry) => entry.emoji === emoji)
  const role = guild.roles.find(({ id }) => id === offered?.roleId && id !== EVERYONE)
  const member = memberOf(guild, userId)
  // When the member's roles already match `on` there is nothing to do, which prevents a doubled
  // role and a needless audit entry.
  if (!role || !member || member.roles.includes(role.id) === on) return
  member.roles = on ? [...member.roles, role.id] : member.roles.filter((id) => id !== role.id)
  audit(world, guild.id, 'auto', on ? 'ROLEMENU_ADD' : 'ROLEMENU_DEL', userId, role.name)
  tellRoles(world, guild, member)
}

/** Copies a message that many starred to the guild's starboard, once. */
function star(world: World, guild: Guild, message: Message) {
  const { starboard } = guild
  const stars = message.reactions.find(({ emoji }) => emoji === '⭐')?.userIds.length ?? 0
  // A threshold that is unset or 0 counts as 3. Messages under `quar` are not copied.
  if (!starboard || message.starred || message.quar || stars < (starboard.threshold || 3)) return
  // Leaving before the mark is set means that a message can still be shown later, once the
  // starboard points to an existing channel.
  if (!guild.channels.some(({ id }) => id === starboard.channelId)) return
  // Marked before the copy is posted, so every later star stops at the check above, even if
  // posting throws.
  message.starred = true
  const words = `⭐ **${stars}** — ${message.content}`.slice(0, 1_500)
  say(world, starboard.channelId, words, { attachments: message.attachments.slice(0, 4) })
  changed(world, message)
}

/** What someone may hand on with a role: what they hold themselves. */
function grantable(world: World, guild: Guild, me: User): readonly Permission[] {
  if (guild.ownerId === me.id || isStaff(world, me.id)) return PERMISSIONS
  // Someone who is not a member matches no role here and is left with VIEW alone.
  const own = guild.roles.filter(({ id }) => memberOf(guild, me.id)?.roles.includes(id))
  return ['VIEW', ...own.flatMap(({ perms }) => perms)]
}

export function reactions(world: World) {
  const { http } = world

  http.post('/api/messages/:mid/reactions', ({ me, params, body }) => {
    const message = readable(world, me, params.mid)
    const emoji = emojiOf(fields(body).emoji)
    const isNew = !message.reactions.some((own) => own.emoji === emoji)
    // The limit concerns only emoji new to the message. With 100 kinds present, people can still
    // join one of them or take theirs back.
    if (isNew && message.reactions.length >= MOST) refuse(400, 'too many different reactions')
    const on = toggle(message, emoji, me.id)
    if (on) questTick(world, me.id, 'react')
    changed(world, message)
    const guild = guildChan(world, message.channelId)?.guild
    if (guild) {
      // The reaction is already stored and announced by now, so these two run as separate attempts
      // after it. Passing `on` along lets a withdrawn reaction take the role away again.
      attempt(world, 'role menu', () => offerRole(world, guild, message, emoji, me.id, on))
      if (emoji === '⭐') attempt(world, 'starboard', () => star(world, guild, message))
    }
    return { message }
  })

  http.post('/api/channels/:cid/role-menu', ({ me, params, body }) => {
    const { guild } = guildChan(world, params.cid) ?? refuse(404, 'not found')
    if (!guildCan(world, guild, me.id, 'MANAGE_ROLES')) refuse(403, 'need Manage Roles')
    const { messageId, entries } = fields(body)
    const message = messageById(world, text(messageId, 64))
    // The permission was checked for the guild of the channel in the path, so the message must
    // belong to that same channel.
    if (message?.channelId !== params.cid) refuse(404, 'message not found')
    const may = grantable(world, guild, me)
    // One permission beyond the caller's own rules a role out, while a role without permissions
    // passes.
    const mayGive = (role: Role | undefined) =>
      !!role && role.id !== EVERYONE && role.perms.every((permission) => may.includes(permission))
    // Anything but a list counts as an empty one, and entries after the tenth are ignored.
    const given = (Array.isArray(entries) ? entries.slice(0, 10) : []).map(fields)
    const wanted = given.map((entry) => ({ emoji: text(entry.emoji, 12), roleId: text(entry.roleId, 64) }))
    const menu = wanted.filter(({ emoji, roleId }) => emoji && mayGive(guild.roles.find(({ id }) => id === roleId)))
    // Refused only if entries were given and none survived. An empty list gets through and
    // replaces the menu with nothing.
    if (wanted.length && !menu.length)
      refuse(422, 'no grantable roles in that list (blocked: admin powers, @everyone, or powers above yours)')
    message.roleMenu = menu
    changed(world, message)
    return { ok: true, entries: menu }
  })
}
