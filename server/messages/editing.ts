/** Changing one's own message, and the marks that a message can carry. */
import { msgLenOf } from '../../common/capacities.ts'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { guildChan, messageById } from '../core/look-ups.ts'
import { fields, raw, texts } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { questTick } from '../wallet/quests.ts'
import { unfurl } from './embeds.ts'
import { isModerator, readable } from './places.ts'
import { tell } from './tell.ts'

/** Saves a changed message and shows it to everyone. */
export function changed(world: World, message: Message) {
  world.save()
  tell(world, 'message_update', message)
  return { message }
}

/** A message whose marks the caller may set: their own, or one that they moderate. */
function markable(world: World, me: User, id: string) {
  // Unlike the edit route, this tells a missing message (404) from one that the caller has no say
  // over (403).
  const message = messageById(world, id) ?? refuse(404, 'not found')
  if (message.authorId !== me.id && !isModerator(world, me, message)) refuse(403, 'author or mods only')
  return message
}

/**
 * Registers the routes. Each checks the caller, alters the stored record in place and hands it to
 * changed, which saves it and tells the others; a change that skipped that call would be neither
 * saved nor shown.
 */
export function editing(world: World) {
  const { http } = world

  http.patch('/api/messages/:mid', ({ me, params, body }) => {
    const message = messageById(world, params.mid)
    // Covers a missing message too: its authorId is undefined, which equals nobody's id. Below
    // this line the message exists and is the caller's.
    if (message?.authorId !== me.id)
      refuse(403, 'cannot edit — only the author can edit a message (mods: delete + repost, or ask them)')
    const content = raw(fields(body).content, msgLenOf(me))
    if (content !== message.content) {
      // Has to be taken before the assignment below overwrites text and time. The date is that of
      // the former text: its last edit, or the creation if there was none.
      const former = { content: message.content, at: message.editedAt ?? message.createdAt }
      // The newest comes first, and at ten entries the oldest makes room for the next.
      message.editHistory = [former, ...(message.editHistory ?? [])].slice(0, 10)
    }
    // The cards are made anew from the new text, so those of links that were taken out disappear.
    Object.assign(message, { content, editedAt: now(), embeds: unfurl(content) })
    return changed(world, message)
  })

  http.post('/api/messages/:mid/sensitive', ({ me, params }) => {
    const message = messageById(world, params.mid)
    if (message?.authorId !== me.id) refuse(403, 'yours only')
    message.sensitive = !message.sensitive
    return changed(world, message)
  })

  http.post('/api/messages/:mid/tags', ({ me, params, body }) => {
    const message = markable(world, me, params.mid)
    // Replaces the whole list, including a solved mark that isn't sent along.
    message.threadTags = texts(fields(body).tags, 100, 20).slice(0, 4)
    return changed(world, message)
  })

  http.post('/api/messages/:mid/solve', ({ me, params }) => {
    const message = markable(world, me, params.mid)
    const tags = message.threadTags ?? []
    const next = tags.includes('solved') ? tags.filter((tag) => tag !== 'solved') : [...tags, 'solved']
    // Next to four other tags the mark would be the fifth and is cut off again. That is why the
    // answer below reads what was stored and not what was asked for.
    message.threadTags = next.slice(0, 4)
    changed(world, message)
    return { ok: true, solved: message.threadTags.includes('solved') }
  })

  http.post('/api/messages/:mid/unarchive', ({ me, params }) => {
    const message = messageById(world, params.mid) ?? refuse(404, 'not found')
    if (!isModerator(world, me, message)) refuse(403, 'mods only')
    Object.assign(message, { threadArchived: false, threadOpenedAt: now() })
    return changed(world, message)
  })

  http.post('/api/messages/:mid/pin', ({ me, params }) => {
    const message = readable(world, me, params.mid)
    // Outside a guild there are no moderators to ask for, so whoever can read the message may pin
    // it.
    const isInGuild = !!guildChan(world, message.channelId)
    if (isInGuild && !isModerator(world, me, message)) refuse(403, 'Need Manage Messages to pin 📌')
    message.pinned = !message.pinned
    // Only pinning counts for the quest; taking a pin off doesn't.
    if (message.pinned) questTick(world, me.id, 'pin')
    return changed(world, message)
  })
}
