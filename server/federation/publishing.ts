/** Announcements: published once, they appear wherever their channel is followed, and in every paired world. */
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { guildById, guildChan, messageById, userById } from '../core/look-ups.ts'
import { fedPeers } from '../core/peers.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel, guildCan } from '../guilds/permissions.ts'
import { tellChannel } from '../guilds/view.ts'
import { createMessage } from '../messages/create.ts'
import { tell } from '../messages/tell.ts'
import { isStaff } from '../people/staff.ts'
import { fedRelay } from './outbox.ts'

interface Place {
  guild: Guild
  channel: GuildChannel
}

/**
 * Refuse throws, so callers get a place or do not go on.
 */
const placeOf = (world: World, channelId: string) => guildChan(world, channelId) ?? refuse(404, 'not found')

/**
 * An unknown channel gives 404 and one that is hidden from this user gives 403.
 */
function visiblePlace(world: World, me: User, channelId: string) {
  const place = placeOf(world, channelId)
  return canSeeChannel(world, place.guild, me.id, place.channel) ? place : refuse(403, 'no access')
}

/** The message that a moderator wants to pass on. */
function passedOn(world: World, me: User, { guild, channel }: Place, body: unknown) {
  // The right is checked before the message is looked up, so someone without it gets the same
  // answer whether or not the message exists.
  if (!guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'mods only')
  const message = messageById(world, raw(fields(body).messageId))
  // A message from another channel counts as not found. The right was checked for this guild and
  // channel only, and must not reach messages elsewhere.
  return message?.channelId === channel.id ? message : refuse(404, 'message not found')
}

/**
 * The channel is searched within the named guild only, so a channel id paired with the wrong guild
 * gives undefined. Callers check rights on the guild and then act on the channel, and rely on the
 * two belonging together.
 */
function channelIn(world: World, guildId: unknown, channelId: unknown): Place | undefined {
  const guild = guildById(world, raw(guildId))
  const channel = guild?.channels.find(({ id }) => id === channelId)
  return guild && channel && { guild, channel }
}

/** Posts a copy as its author, where the filters let it. */
function repost(world: World, to: GuildChannel, { authorId, attachments, content }: Message, heading: string) {
  // When a filter blocks the copy there is no message: nothing is told, and the false that is
  // returned keeps it out of the delivered count.
  const { message } = createMessage(world, authorId, to.id, { attachments, content: `${heading}\n${content}` })
  if (message) tell(world, 'message_create', message)
  return !!message
}

/**
 * The filter does the posting as it goes, and what it keeps are the places where a copy landed.
 * What counts is whether the message's author can see the target now, not who set up the follow.
 * Targets that are gone are passed over but stay in the list.
 */
function tellFollowers(world: World, { guild, channel }: Place, message: Message) {
  const heading = `📢 **${guild.name} — #${channel.name}**`
  const landed = (channel.followers ?? []).filter(({ guildId, channelId }) => {
    const target = channelIn(world, guildId, channelId)
    const isOpen = target && canSeeChannel(world, target.guild, message.authorId, target.channel)
    return isOpen && repost(world, target.channel, message, heading)
  })
  return landed.length
}

/**
 * The copy is posted in the author's name, so nothing is mirrored once their account is gone.
 * Whether it landed is not reported.
 */
function tellMirror(world: World, { guild, channel }: Place, message: Message) {
  const target = guild.mirror && channelIn(world, guild.mirror.guildId, guild.mirror.channelId)
  if (!target || !userById(world, message.authorId)) return
  repost(world, target.channel, message, `🪞 **mirror ${guild.name} — #${channel.name}**`)
}

/**
 * The message's id and the time of this relay travel together, and the receiving world derives its
 * own id from both. Retries repeat the stored pair and are recognised; a second publish has a new
 * time and appears again.
 */
function tellPeers(world: World, { guild, channel }: Place, { id, authorId, content }: Message) {
  const author = userById(world, authorId)?.username ?? 'someone'
  fedRelay(world, {
    ...{ type: 'announce', guild: guild.name, channel: channel.name, author, content, mid: id, at: now() },
  })
}

export function publishing(world: World) {
  const { http } = world

  http.post('/api/channels/:cid/publish', ({ me, params, body }) => {
    const place = visiblePlace(world, me, params.cid)
    if (!place.channel.announce) refuse(400, 'not an announcement channel')
    const message = passedOn(world, me, place, body)
    // Copies are posted before the message is marked, so if posting throws, it is not left marked
    // as published. Filtered or unseen targets do not throw; they only lower the count.
    const delivered = tellFollowers(world, place, message)
    message.published = true
    world.save()
    tell(world, 'message_update', message)
    // Returns without waiting for the peers: the outbox sends in the background and tries again
    // later, so their success can not show in the answer.
    tellPeers(world, place, message)
    tellMirror(world, place, message)
    return { ok: true, delivered }
  })

  http.post('/api/channels/:cid/fed-relay', ({ me, params, body }) => {
    // Staff may pass on from a channel that they can not see, but passedOn still asks them for the
    // right to manage messages. Unlike publish, this route takes any channel and does not mark the
    // message.
    const place = isStaff(world, me.id) ? placeOf(world, params.cid) : visiblePlace(world, me, params.cid)
    const message = passedOn(world, me, place, body)
    tellPeers(world, place, message)
    // The number of paired worlds, not of those that have received it.
    return { ok: true, peers: fedPeers(world).length }
  })

  // Takes two rights on two sides: seeing the source channel, and managing channels in the guild
  // where the copies land.
  http.post('/api/channels/:cid/follow', ({ me, params, body }) => {
    const { guild, channel } = visiblePlace(world, me, params.cid)
    if (!channel.announce) refuse(400, 'only announcement channels can be followed')
    const { guildId, channelId } = fields(body)
    const target = channelIn(world, guildId, channelId) ?? refuse(404, 'target channel not found')
    if (!guildCan(world, target.guild, me.id, 'MANAGE_CHANNELS')) refuse(403, 'need Manage Channels where it lands')
    if (target.channel.id === channel.id) refuse(400, "a channel can't follow itself")
    const followers = channel.followers ?? []
    // A follower is known by its target channel alone. A repeated request saves and tells nothing
    // and answers with the unchanged count.
    if (!followers.some((own) => own.channelId === target.channel.id)) {
      const follower = { guildId: target.guild.id, channelId: target.channel.id, by: me.id, at: now() }
      channel.followers = [...followers, follower]
      world.save()
      tellChannel(world, guild, channel, 'channel_update')
    }
    return { ok: true, followers: channel.followers?.length ?? 0 }
  })

  http.delete('/api/channels/:cid/follow', ({ me, params, body }) => {
    // Visibility is not asked for here, so those who manage the target can end a follow even after
    // losing sight of the source.
    const { guild, channel } = placeOf(world, params.cid)
    const { guildId, channelId } = fields(body)
    const target = guildById(world, raw(guildId))
    // Managing either side is enough. The target guild may no longer exist, and then only the
    // source side can clear the entry.
    const may = [target, guild].some((own) => own && guildCan(world, own, me.id, 'MANAGE_CHANNELS'))
    if (!may) refuse(403, 'mods only')
    const isMeant = (own: { guildId: string; channelId: string }) =>
      own.guildId === guildId && own.channelId === channelId
    // Where nothing matches, the list stays as it was and the answer is still ok.
    channel.followers = (channel.followers ?? []).filter((own) => !isMeant(own))
    world.save()
    tellChannel(world, guild, channel, 'channel_update')
    return { ok: true, followers: channel.followers.length }
  })
}
