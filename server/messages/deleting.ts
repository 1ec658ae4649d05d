/** Deleting messages: one, all of one's own in a place, or a whole channel's. */
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildChan, messageById } from '../core/look-ups.ts'
import { removeMessages } from '../core/messages.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildCan } from '../guilds/permissions.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { isModerator } from './places.ts'

/**
 * Returns quietly when the deletion is allowed and refuses otherwise. The order counts: the
 * founder and staff are protected first, because the line that lets staff and moderators through
 * ends the check.
 */
function checkDeletion(world: World, me: User, message: Message) {
  const { authorId, createdAt } = message
  if (isFounder(world, authorId) && !isFounder(world, me.id)) refuse(403, 'The founder is untouchable 👑')
  if (isStaff(world, authorId) && !isStaff(world, me.id)) refuse(403, 'Co-owner messages are staff-protected 👑')
  if (isStaff(world, me.id) || isModerator(world, me, message)) return
  if (authorId !== me.id) refuse(403, 'cannot delete this message')
  // Reached only by authors without such powers, for their own messages. After 5 minutes and 1
  // second the usual window is over, while with `unsend_plus` it lasts for 30 minutes.
  const minutes = me.entitlements.includes('unsend_plus') ? 30 : 5
  if (Date.now() - Date.parse(createdAt) > minutes * 60_000)
    refuse(403, `unsend window passed (${minutes} min) — ask a mod`)
}

/**
 * Removes the messages of one channel that pass the test and answers how many went. Some may stay,
 * so pages are told the ids that are gone and not just that the channel was cleared.
 */
function clear(world: World, channelId: string, test: (message: Message) => boolean) {
  const gone = removeMessages(world, 'cleared', (message) => message.channelId === channelId && test(message))
  world.emit(`channel:${channelId}`, 'channel_clear', { channelId, ids: gone.map(({ id }) => id) })
  return gone.length
}

export function deleting(world: World) {
  const { http } = world

  http.delete('/api/messages/:mid', ({ me, params }) => {
    const message = messageById(world, params.mid) ?? refuse(404, 'not found')
    checkDeletion(world, me, message)
    // Compares the record itself, so exactly the message that was checked goes.
    removeMessages(world, 'deleted', (own) => own === message)
    const { id, channelId } = message
    world.emit(`channel:${channelId}`, 'message_delete', { id, channelId })
    return { ok: true }
  })

  http.delete('/api/channels/:cid/messages/mine', ({ me, params }) => ({
    ok: true,
    deleted: clear(world, params.cid, ({ authorId }) => authorId === me.id),
  }))

  http.delete('/api/channels/:cid/messages', ({ me, params }) => {
    const guild = guildChan(world, params.cid)?.guild
    // A place outside any guild has no moderators, so it can't be purged.
    if (!guild || !guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'Mods and up can purge history')
    // Messages by staff stay, whoever purges, and aren't in the count that goes to the audit.
    const deleted = clear(world, params.cid, ({ authorId }) => !isStaff(world, authorId))
    audit(world, guild.id, me.id, 'CHANNEL_CLEAR', params.cid, `${deleted} messages`)
    return { ok: true, deleted }
  })
}
