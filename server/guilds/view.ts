/** What members see of a guild, and how they hear of its changes. */
import type { Guild, GuildChannel, GuildMember, GuildView } from '../../common/records/guild.ts'
import { guildsOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel, guildCan } from './permissions.ts'
import { refreshRooms } from './rooms.ts'

/** Bridges speak for the channel: their secrets are shown once, when they are made. */
const shownChannel = ({ bridges, ...channel }: GuildChannel): GuildChannel => channel

/** A guild without its moderators' papers, its secrets, and its members and channels. */
function ownFields(guild: Guild) {
  const { invites, auditLog, bans, shiftLog, modTemplates, members, channels, webhooks, ...open } = guild
  return open
}

/** A guild as one member sees it: with the channels that are open to them. */
export function memberView(world: World, guild: Guild, userId: string): GuildView {
  const manages = guildCan(world, guild, userId, 'MANAGE_CHANNELS')
  return {
    ...ownFields(guild),
    webhooks: guild.webhooks.map(({ token, ...webhook }) => (manages ? { ...webhook, token } : webhook)),
    members: guild.members,
    channels: guild.channels.filter((channel) => canSeeChannel(world, guild, userId, channel)).map(shownChannel),
  }
}

/** Tells everyone in a guild that its own fields changed. */
export const tellGuild = (world: World, guild: Guild) =>
  world.emit(`guild:${guild.id}`, 'guild_update', { guild: ownFields(guild) })

/** Tells of someone who joined or is shown differently now. */
export const tellMember = (world: World, guild: Guild, member: GuildMember) =>
  world.emit(`guild:${guild.id}`, 'member_update', { guildId: guild.id, member })

/** Gives someone the whole guild anew, when other channels are open to them now. */
export function tellAnew(world: World, guild: Guild, userId: string) {
  refreshRooms(world, [userId])
  world.emit(`user:${userId}`, 'guild_update', { guild: memberView(world, guild, userId) })
}

/** Tells everyone who may see a channel how it is now. For the others it is gone. */
export function tellChannel(
  world: World,
  guild: Guild,
  channel: GuildChannel,
  event: 'channel_create' | 'channel_update',
) {
  const here = guild.members.filter(({ userId }) => world.gateway.userSockets.has(userId)).map(({ userId }) => userId)
  refreshRooms(world, here)
  for (const userId of here) {
    if (canSeeChannel(world, guild, userId, channel))
      world.emit(`user:${userId}`, event, { guildId: guild.id, channel: shownChannel(channel) })
    else world.emit(`user:${userId}`, 'channel_delete', { id: channel.id })
  }
}

export function guildList(world: World) {
  world.http.get('/api/guilds', ({ me }) => ({
    guilds: guildsOf(world, me.id).map((guild) => memberView(world, guild, me.id)),
  }))
}
