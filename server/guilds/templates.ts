/** What a new guild can start with. */
import type { ChannelType } from '../../common/records/guild.ts'

/**
 * One channel to be made with the guild. The category is a plain label, and channels belong
 * together by carrying the same one.
 */
interface TemplateChannel {
  name: string
  type: ChannelType
  category: string
  topic: string
}

/**
 * The icon and desc present the template to someone choosing; the channels are what it sets up.
 */
export interface GuildTemplate {
  icon: string
  desc: string
  channels: readonly TemplateChannel[]
}

/**
 * Takes the type first and returns a builder for channels of that type, so the lists below read as
 * one short call per channel. For example, text('clips', 'CHAT', 'Sick plays') gives a channel
 * with the name clips, the type text, the category CHAT and that topic.
 */
const kind =
  (type: ChannelType) =>
  (name: string, category: string, topic: string): TemplateChannel => ({ name, type, category, topic })
const text = kind('text')
const forum = kind('forum')
const voice = kind('voice')
const stage = kind('stage')

/**
 * The keys are the names by which a template is asked for, such as the friends that a test passes
 * when it opens a guild. The type promises blank by name, so it can serve as a default without a
 * check, while any other string may have no template. The order of channels matters: the
 * statistics test takes the first three of friends to be general, media and events. Channels of
 * one category stand next to each other in each list. The objects are shared by whoever reads
 * them, and the readonly types guard them only at compile time, so a new guild needs its own
 * copies.
 */
export const GUILD_TEMPLATES: Readonly<Record<string, GuildTemplate> & { blank: GuildTemplate }> = {
  blank: {
    icon: '💬',
    desc: 'A fresh start',
    channels: [text('general', 'CHAT', 'Say hi! 👋'), voice('Lounge', 'VOICE', 'Hang out')],
  },
  gaming: {
    icon: '🎮',
    desc: 'Squad up',
    channels: [
      text('welcome', 'INFO', 'Rules + roles'),
      text('general', 'CHAT', 'Trash talk (nicely)'),
      text('clips', 'CHAT', 'Sick plays 📎'),
      forum('looking-for-group', 'PLAY', 'Find a squad'),
      text('events', 'PLAY', 'Game nights 📅'),
      voice('Lobby', 'VOICE', 'Pre-game'),
      stage('Go Live Stage', 'VOICE', 'Streams'),
    ],
  },
  friends: {
    icon: '💛',
    desc: 'Your people',
    channels: [
      text('general', 'CHAT', 'The group chat'),
      text('media', 'CHAT', 'Pics, clips, memes'),
      text('events', 'PLANS', 'What are we doing? 📅'),
      voice('Hangout', 'VOICE', 'Come chill'),
    ],
  },
  study: {
    icon: '📚',
    desc: 'Lock in together',
    channels: [
      text('general', 'INFO', 'Welcome, scholars'),
      text('resources', 'STUDY', 'Notes + links 📎'),
      forum('homework-help', 'STUDY', 'Ask anything'),
      voice('Focus Room', 'VOICE', 'Silent study 🤫'),
      voice('Break Room', 'VOICE', 'Touch grass'),
    ],
  },
  club: {
    icon: '🏫',
    desc: 'Run your community',
    channels: [
      text('announcements', 'INFO', 'Official news 📢'),
      text('general', 'CHAT', 'Say hi! 👋'),
      text('events', 'CLUB', 'Meetups 📅'),
      voice('Main Hall', 'VOICE', 'Weekly hang'),
      stage('Stage', 'VOICE', 'Talks + showcases'),
    ],
  },
  esports: {
    icon: '🏆',
    desc: 'Run your team',
    channels: [
      text('announcements', 'INFO', 'Matches + results 📢'),
      text('general', 'CHAT', 'Team talk'),
      forum('looking-for-team', 'PLAY', 'Recruit + tryouts'),
      text('strats', 'PLAY', 'Plays + VODs 📎'),
      text('scrims', 'PLAY', 'Schedule + results 📅'),
      voice('Team Voice', 'VOICE', 'Comms'),
      stage('Match Stage', 'VOICE', 'Casting'),
    ],
  },
  art: {
    icon: '🎨',
    desc: 'Share creations',
    channels: [
      text('welcome', 'INFO', 'Rules + prompts'),
      text('showcase', 'ART', 'Finished work 🖼️'),
      text('works-in-progress', 'ART', 'WIPs + feedback'),
      forum('feedback', 'ART', 'Critique requests'),
      voice('Chill Room', 'VOICE', 'Draw together'),
    ],
  },
  music: {
    icon: '🎵',
    desc: 'Jam together',
    channels: [
      text('general', 'CHAT', 'Say hi! 👋'),
      text('share-songs', 'MUSIC', 'Drop tracks 🎵'),
      forum('playlists', 'MUSIC', 'Collaborative lists'),
      voice('Listening Party', 'VOICE', 'Press play together'),
      stage('Live Stage', 'VOICE', 'Performances'),
    ],
  },
}
