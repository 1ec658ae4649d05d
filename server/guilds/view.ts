/** What members see of a guild, and how they hear of its changes. */
import type { Guild, GuildChannel, GuildMember, GuildView, Welcome } from '../../common/records/guild.ts'
import { guildsOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel, channelsSeen, guildCan } from './permissions.ts'
import { followChannel, refreshRooms } from './rooms.ts'

/** Bridges speak for the channel: their secrets are shown once, when they are made. */
export const shownChannel = ({ bridges, ...channel }: GuildChannel): GuildChannel => channel

/** What someone answered at the door is for those who manage the guild. */
const shownMember = ({ rulesAnswers, ...member }: GuildMember): GuildMember => member

/** The right answers of the entry quiz are for those who manage the guild. */
const shownWelcome = ({ quiz, ...welcome }: Welcome): Welcome => ({
  ...welcome,
  quiz: quiz.map(({ q }) => ({ q, a: '' })),
})

/** A guild without its moderators' papers, its secrets, who bets on what, its channels and who ever joined. */
function ownFields(guild: Guild) {
  const { invites, auditLog, bans, shiftLog, modTemplates, members, channels, webhooks, ...open } = guild
  const { bounties, raffles, preds, customCmds, customBots, feeds, cron, rewardedJoins, ...shown } = open
  return { ...shown, ...(guild.welcome && { welcome: shownWelcome(guild.welcome) }) }
}

/** A guild's webhooks, with their secrets for those who manage channels. */
export function shownWebhooks(world: World, guild: Guild, userId: string) {
  const manages = guildCan(world, guild, userId, 'MANAGE_CHANNELS')
  return guild.webhooks.map(({ token, ...webhook }) => (manages ? { ...webhook, token } : webhook))
}

/** A guild as one member sees it: with the channels that are open to them. */
export function memberView(world: World, guild: Guild, userId: string): GuildView {
  const { welcome, members } = guild
  const manages = !welcome || guildCan(world, guild, userId, 'MANAGE_GUILD')
  return {
    ...ownFields(guild),
    ...(welcome && manages && { welcome }),
    webhooks: shownWebhooks(world, guild, userId),
    members: manages ? members : members.map(shownMember),
    channels: channelsSeen(world, guild, userId).map(shownChannel),
  }
}

/** Tells everyone in a guild that its own fields changed. */
export function tellGuild(world: World, guild: Guild) {
  const { id, welcome, members } = guild
  const shown = ownFields(guild)
  world.emit(`guild:${id}`, 'guild_update', { guild: shown })
  if (!welcome?.quiz.length) return
  for (const { userId } of members)
    if (world.gateway.userSockets.has(userId) && guildCan(world, guild, userId, 'MANAGE_GUILD'))
      world.emit(`user:${userId}`, 'guild_update', { guild: { ...shown, welcome } })
}

/** Tells of someone who joined or is shown differently now. */
export const tellMember = (world: World, guild: Guild, member: GuildMember) =>
  world.emit(`guild:${guild.id}`, 'member_update', { guildId: guild.id, member: shownMember(member) })

/** Gives someone the whole guild anew, when other channels are open to them now. */
export function tellAnew(world: World, guild: Guild, userId: string) {
  if (!world.gateway.userSockets.has(userId)) return
  refreshRooms(world, [userId])
  world.emit(`user:${userId}`, 'guild_update', { guild: memberView(world, guild, userId) })
}

/** Tells of a member whose roles changed, and gives them what they see now. */
export function tellRoles(world: World, guild: Guild, member: GuildMember) {
  tellMember(world, guild, member)
  tellAnew(world, guild, member.userId)
}

/** Tells everyone who may see a channel how it is now. For those who no longer may it is gone. */
export function tellChannel(
  world: World,
  guild: Guild,
  channel: GuildChannel,
  event: 'channel_create' | 'channel_update',
) {
  followChannel(world, guild, channel.id, (userId) => canSeeChannel(world, guild, userId, channel))
  world.emit(`channel:${channel.id}`, event, { guildId: guild.id, channel: shownChannel(channel) })
}

export function guildList(world: World) {
  // After a restore, people may see what they did not, and no longer what they did.
  world.when('loaded', () => refreshRooms(world, [...world.gateway.userSockets.keys()]))

  world.http.get('/api/guilds', ({ me }) => ({
    guilds: guildsOf(world, me.id).map((guild) => memberView(world, guild, me.id)),
  }))
}
