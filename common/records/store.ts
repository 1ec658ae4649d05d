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
  guilds: readonly Guild[]
  /** All channels' and conversations' messages, oldest first, the newest 5,000. */
  messages: readonly Message[]
  globalBans: readonly GlobalBan[]
  coowners: readonly CoOwnerSeat[]
  apiApps: readonly ApiApp[]
  /** Handles that nobody may take again: `name#number` in lower case. */
  nameBlacklist: readonly string[]
  /** Requests for codes by mail: the login text and address asked for, and the caller's hashed address. */
  recoverHits: readonly { acct: string; ip: string; at: number }[]
}

export interface Store extends Lists {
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
  'guilds',
  'messages',
  'globalBans',
  'coowners',
  'apiApps',
  'nameBlacklist',
  'recoverHits',
]
