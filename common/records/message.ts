/** Messages, and the direct conversations that hold them beside the guilds' channels. */
import type { ChatGame } from './game.ts'

export interface Attachment {
  url: string
  name: string
  size: number
  mime: string
  /** A voice note, or a video note. */
  voice?: boolean
  videoNote?: boolean
  /** Some browsers can't play it before a lighter copy is there. */
  needsProxy?: boolean
}

export interface Reaction {
  emoji: string
  userIds: string[]
}

export interface Poll {
  question: string
  options: string[]
  /** By voter: an option, or all in order of preference. */
  votes: Record<string, number | number[]>
  anonymous: boolean
  ranked: boolean
  /** Votes by option, and who cast one, when nobody may know who chose what. */
  anonVotes: Record<string, number>
  anonVoters: string[]
  /** Epoch milliseconds; 0 for never. */
  closesAt: number
  resultsPosted?: boolean
}

/** A link's stub, or the card of a game that was mentioned. */
export type MessageEmbed =
  { url: string; site: string; title: string; desc: string } | { game: string; title: string; desc: string }

export interface Message {
  id: string
  /** A guild channel or a direct conversation. */
  channelId: string
  authorId: string
  content: string
  createdAt: string
  editedAt: string | null
  replyTo: string | null
  threadParent: string | null
  attachments: Attachment[]
  embeds: MessageEmbed[]
  reactions: Reaction[]
  pinned: boolean
  /** Written by someone in quarantine: only moderators and the author read it. */
  quar?: boolean
  poll: Poll | null
  tts?: boolean
  /** The glow that its author gave it. */
  fx?: string | null
  sensitive?: boolean
  webhook?: boolean
  /** Former texts and when each became current, newest first. */
  editHistory?: { content: string; at: string }[]
  threadTags?: string[]
  threadArchived?: boolean
  /** When a moderator last opened it again. */
  threadOpenedAt?: string
  threadAuto?: { at: string; replies: number }
  roleMenu?: { emoji: string; roleId: string }[]
  starred?: boolean
  /** An announcement that was sent to those who follow its channel. */
  published?: boolean
  /** The note of a call: who began it, and when, in epoch milliseconds. */
  callLog?: { by: string; at: number }
  /** A game played in it. */
  game?: ChatGame
  /** An art battle, which the pictures that answer it take part in. */
  battle?: { prompt: string; by: string; at: string; done: boolean }
}

export interface DmChannel {
  id: string
  name: string | null
  isGroup: boolean
  memberIds: string[]
  pinnedIds: string[]
  createdAt: string
  bg?: string
  cozy?: boolean
  /** Messages go after so many days; 0 for never. */
  expireDays?: number
  readReceipts?: boolean
  e2ee?: boolean
  /** The last message that each member has read. */
  readBy?: Record<string, string>
  /** Members who asked to close the conversation, and when. */
  closeReq?: Record<string, string>
}

export interface Friendship {
  id: string
  /** Who asked. */
  userId: string
  friendId: string
  status: 'pending' | 'accepted'
  note?: string
}
