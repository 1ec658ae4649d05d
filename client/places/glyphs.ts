/** How channels are drawn in lists. */
import type { ChannelType, GuildChannel } from '../../common/records/guild.ts'
import type { IconName } from '../page/icons.ts'
import { isPrivate } from './rights.ts'

export const TYPE_GLYPHS: Readonly<Record<ChannelType, IconName>> = {
  text: 'channel',
  voice: 'sound',
  stage: 'stage',
  forum: 'chat',
}

export const channelGlyph = (channel: GuildChannel): IconName => {
  // The lock goes before everything else: a private channel for announcements shows the lock, and
  // a public voice channel for announcements shows the announcement sign, not the sound.
  if (isPrivate(channel)) return 'lock'
  return channel.announce ? 'announce' : (TYPE_GLYPHS[channel.type] ?? 'channel')
}
