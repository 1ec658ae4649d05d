/** What the world says of guilds, channels and friends, taken into the lists at once. */
import type { GuildChannel, GuildMember, GuildView } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import { quietErr, toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { notifPing } from './alerts.ts'
import { guildOf, placeIds } from './find.ts'
import { isLocked } from './hosting-lock.ts'
import { keepGuilds, knowPeople, refreshDms, refreshFriends, refreshGuilds } from './lists.ts'
import { isOpen, leaveWhatIsGone, reopenGuild } from './open.ts'
import { countMessage } from './unread.ts'

/**
 * Puts a new list with a new record for that guild in place of the old one; an unknown id leaves
 * the guilds as they were. leaveWhatIsGone comes last, when S.guilds already holds the change.
 */
function changeGuild(id: string, change: (guild: GuildView) => GuildView) {
  S.guilds = S.guilds.map((guild) => (guild.id === id ? change(guild) : guild))
  repaint()
  leaveWhatIsGone()
}

/**
 * Replaces the channel where it stands or adds it at the end. That serves creation and update
 * alike, and the same event heard twice makes no second entry.
 */
const keepChannel = ({ guildId, channel }: { guildId: string; channel: GuildChannel }) =>
  changeGuild(guildId, (guild) => ({
    ...guild,
    channels: guild.channels.some(({ id }) => id === channel.id)
      ? guild.channels.map((own) => (own.id === channel.id ? channel : own))
      : [...guild.channels, channel],
  }))

/**
 * Members are matched by userId within their guild, so a member who is already listed is replaced
 * in place.
 */
export const keepMember = (guildId: string, member: GuildMember) =>
  changeGuild(guildId, (guild) => ({
    ...guild,
    members: guild.members.some(({ userId }) => userId === member.userId)
      ? guild.members.map((own) => (own.userId === member.userId ? member : own))
      : [...guild.members, member],
  }))

/** A conversation that the page does not know yet begins with its first message. */
async function arrivesElsewhere(message: Message) {
  // The list is fetched before counting, so that the conversation is there when the message is
  // counted. If fetching fails, counting is skipped.
  if (!placeIds().has(message.channelId)) await refreshDms()
  countMessage(message)
  repaint()
}

export function followLists() {
  hear('guild_update', ({ guild }) => {
    // Has to be read before changeGuild replaces the record, or the change from locked to open
    // could not be noticed.
    const wasLocked = isLocked(S.activeGuild)
    // Spread over the known guild, so fields that the event does not carry keep their values.
    changeGuild(guild.id, (own) => ({ ...own, ...guild }))
    // Until now nothing could be read there.
    if (wasLocked && S.guildId === guild.id && !isLocked(S.activeGuild)) reopenGuild(guild.id)
  })
  hear('channel_create', keepChannel)
  hear('channel_update', keepChannel)
  // Only the channel's id is used, so its guild is looked up first; for a channel in no known
  // guild nothing happens.
  hear('channel_delete', ({ id }) => {
    const guild = guildOf(id)
    if (guild)
      changeGuild(guild.id, (own) => ({ ...own, channels: own.channels.filter((channel) => channel.id !== id) }))
  })

  hear('member_update', ({ guildId, member }) => {
    // keepMember changes only guilds that are already listed, so one's own arrival in a new guild
    // needs the whole list fetched.
    const isMe = member.userId === S.user?.id
    // Joined from another tab or device.
    if (isMe && !S.guilds.some(({ id }) => id === guildId)) return void refreshGuilds().catch(() => {})
    keepMember(guildId, member)
    knowPeople().catch(() => {})
  })
  hear('member_leave', ({ userId, guildId }) => {
    // When someone else leaves, only their member entry goes; when it is the person, the whole
    // guild leaves the list.
    if (userId !== S.user?.id)
      return changeGuild(guildId, (guild) => ({
        ...guild,
        members: guild.members.filter((member) => member.userId !== userId),
      }))
    keepGuilds(S.guilds.filter(({ id }) => id !== guildId))
  })

  // New friends have a conversation at once.
  const friends = () => Promise.all([refreshFriends(), refreshDms()]).catch((error) => quietErr('friends', error))
  hear('friend_request', friends)
  hear('friend_denied', friends)
  hear('dm_closed', () => refreshDms().catch((error) => quietErr('conversations', error)))
  hear('dm_close_request', ({ byName }) => {
    refreshDms().catch((error) => quietErr('conversations', error))
    const who = byName || 'Someone'
    toast(
      `✋ ${who} wants to close your DM once you've read everything — delete it to confirm, or ignore. Refusing after a staff warning can be punished.`,
    )
  })

  hear('message_create', async (message) => {
    // Awaited before the ping because notifPing looks in S.dms to tell whether a message speaks to
    // the person; for a new conversation the answer depends on the refreshed list. A failure is
    // swallowed so that the ping still follows.
    if (!isOpen(message.channelId)) await arrivesElsewhere(message).catch(() => {})
    notifPing(message)
  })
}
