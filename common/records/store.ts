/** A world's whole database: one object of plain records. */
import type { Guild } from './guild.ts'
import type { DmChannel, Friendship, Message } from './message.ts'
import type { ApiApp, CoOwnerSeat, GlobalBan } from './staff.ts'
import type { Credential, Session, User } from './user.ts'

/** Lists of records. Only `add` and `remove` change them, and so keep the look-ups true. */
export interface Lists {
  users: readonly User[]
  credentials: readonly Credential[]
  sessions: readonly Session[]
  friends: readonly Friendship[]
  blocks: readonly { userId: string; blockedId: string; at: string }[]
  dms: readonly DmChannel[]
  /** Conversations that someone does not see until the next message. */
  dmHides: readonly { userId: string; dmId: string; at: string }[]
  /** People whose messages notify someone no longer. */
  mutes: readonly { userId: string; mutedId: string; at: string }[]
  guilds: readonly Guild[]
  /** All channels' and conversations' messages, oldest first, the newest 5,000. */
  messages: readonly Message[]
  globalBans: readonly GlobalBan[]
  /** Browsers and phones to which notices are pushed. */
  pushSubs: readonly PushSubscription[]
  fcmTokens: readonly { userId: string; token: string; platform: string; at: string }[]
  /** Videos that wait for their lighter copies. */
  mediaJobs: readonly MediaJob[]
  /** How videos played, without a word on who watched what. */
  mediaStats: readonly MediaStat[]
  coowners: readonly CoOwnerSeat[]
  /** The hall of fame: nobody leaves it. */
  ascendants: readonly { userId: string; at: string }[]
  apiApps: readonly ApiApp[]
  bookmarks: readonly Bookmark[]
  reminders: readonly Reminder[]
  /** Handles that nobody may take again: `name#number` in lower case. */
  nameBlacklist: readonly string[]
  /** Requests for codes by mail: the login text and address asked for, and the caller's hashed address. */
  recoverHits: readonly { acct: string; ip: string; at: number }[]
}

/** What a message said when someone marked it: it may be gone by now. */
export interface Bookmark {
  userId: string
  messageId: string
  channelId: string
  content: string
  /** The author's name then. */
  author: string
  at: string
}

export interface Reminder {
  id: string
  userId: string
  channelId: string
  what: string
  /** Epoch milliseconds. */
  dueAt: number
  done: boolean
}

/** What a member wrote to a guild's moderators, and how it went on. */
export interface ModTicket {
  id: string
  guildId: string
  /** Who opened it. */
  userId: string
  /** What is closed stays closed. */
  open: boolean
  at: string
  /** Oldest first. */
  messages: { by: string; text: string; at: string }[]
}

export interface PushSubscription {
  userId: string
  /** As the browser gave it. */
  sub: { endpoint: string; keys: { p256dh: string; auth: string } }
  at: string
}

export interface MediaJob {
  id: string
  /** Its address, `/uploads/…`: where the file lies follows from it. */
  url: string
  at: string
  tries: number
  /** Found at start rather than just uploaded. */
  low: boolean
}

export interface MediaStat {
  at: string
  q: string
  ttfbMs: number
  stalls: number
  bytes: number
  offlineMs: number
}

/** One game on the Game Center's shelf for everyone: its name, the system it runs on, and its address. */
export interface StarterSlot {
  n: string
  s: string
  u: string
}

export interface Store extends Lists {
  /** That shelf, place by place; absent for the built-in one. */
  retroStarters?: (StarterSlot | null)[]
  /** When each person's automatic reply last went to each other person. */
  dmAutoLog?: Record<string, number>
  /** What people keep for themselves, by person: snippets by name, notes by guild, drafts by where they are written. */
  snips?: Record<string, Record<string, string>>
  pnotes?: Record<string, Record<string, string>>
  drafts?: Record<string, Record<string, { text: string; at: string }>>
  tickets?: ModTicket[]
  /** The founder's account, once it is known. */
  founderId?: string
  polls: readonly unknown[]
  soundboard: readonly { id: string; name: string; glyph: string; sound: string }[]
  activities: readonly { id: string; name: string; glyph: string; url: string; desc: string }[]
  voiceRegions: readonly { id: string; name: string; ping: number }[]
}

export const LISTS: readonly (keyof Lists)[] = [
  'users',
  'credentials',
  'sessions',
  'friends',
  'blocks',
  'dms',
  'dmHides',
  'mutes',
  'pushSubs',
  'fcmTokens',
  'mediaJobs',
  'mediaStats',
  'guilds',
  'messages',
  'globalBans',
  'coowners',
  'ascendants',
  'apiApps',
  'bookmarks',
  'reminders',
  'nameBlacklist',
  'recoverHits',
]
