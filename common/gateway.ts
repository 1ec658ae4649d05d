/** The gateway's events, in both directions, and what each carries. */
import type { GuildMember } from './records/guild.ts'
import type { Status } from './records/user.ts'

export type Activity = string | { name: string; kind: string } | null

/** How someone shows up right now. Nobody without an entry is online. */
export interface PresenceEntry {
  status: Status
  customStatus: string
  statusEmoji?: string
  activity: Activity
  /** Epoch milliseconds at which the activity began; 0 without one. */
  activitySince?: number
  updatedAt: string
}

/** What the page sends. */
export interface ClientEvents {
  identify: { token: string; deviceId?: string; status?: string; activity?: unknown }
  /** A channel's or conversation's id. */
  subscribe: string
  typing: { channelId: string; how?: string }
  presence: { status?: string; customStatus?: string | null; statusEmoji?: string | null; activity?: unknown }
}

/** What the world sends. */
export interface ServerEvents {
  ready: { presence: Record<string, PresenceEntry> }
  error: 'bad token'
  banned: { reason: 'banned' }
  presence:
    | ({ userId: string } & PresenceEntry)
    | { userId: string; status: 'offline'; customStatus: ''; updatedAt: number }
  typing: { channelId: string; userId: string; how: string }
  member_update: { guildId: string; member: GuildMember }
  member_leave: { userId: string; guildId: string }
}

/** Statuses that count as being there. */
export const isThere = (status: string | undefined) => status === 'online' || status === 'idle' || status === 'dnd'
