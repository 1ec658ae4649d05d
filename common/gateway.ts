/** The gateway's events, in both directions, and what each carries. */
import type { GuildChannel, GuildMember, GuildView, JukeboxTrack } from './records/guild.ts'
import type { Friendship, Message } from './records/message.ts'
import type { Status } from './records/user.ts'
import type { VoiceSignal, VoiceState } from './records/voice.ts'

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
  voice_join: Partial<VoiceState> & { channelId: string }
  voice_update: { channelId: string; patch: Partial<VoiceState> }
  voice_leave: { channelId: string }
  voice_heartbeat: { channelId: string }
  voice_invite: { channelId: string; to: string }
  voice_decline: { channelId: string }
  signal: VoiceSignal
  soundboard: { channelId: string; sound: string }
  activity: { channelId: string; name: string }
}

/** What the world sends. */
export interface ServerEvents {
  ready: { presence: Record<string, PresenceEntry> }
  error: 'bad token'
  banned: { reason: 'banned' }
  presence:
    | ({ userId: string } & PresenceEntry)
    | { userId: string; status: 'offline'; customStatus: ''; updatedAt: number }
    | { userId: string; status: 'deleted'; updatedAt?: never }
  typing: { channelId: string; userId: string; how: string }
  message_create: Message
  message_update: Message
  message_delete: { id: string; channelId: string }
  /** Many messages of one place are gone. */
  channel_clear: { channelId: string; ids: string[] }
  /** A guild's own fields, or the whole of it for someone to whom other channels are open now. */
  guild_update: { guild: Partial<GuildView> & { id: string } }
  channel_create: { guildId: string; channel: GuildChannel }
  channel_update: { guildId: string; channel: GuildChannel }
  channel_delete: { id: string }
  friend_request: Friendship
  friend_denied: { id: string }
  dm_close_request: { dmId: string; by: string; byName: string }
  /** Everyone agreed: it is out of their lists until the next message. */
  dm_closed: { dmId: string }
  profile_update: { userId: string }
  /** Lighter copies of an uploaded video are there. */
  renditions_ready: { url: string; renditions: string[] }
  queue_update: { channelId: string; now: GuildChannel['nowPlaying']; queue: JukeboxTrack[] }
  wallet: { balance: number }
  /** A line to be shown for a moment. It may hold bold words. */
  toast: { text: string }
  quests: { base: readonly object[]; counters: Record<string, number> }
  questrole: { name: string }
  member_update: { guildId: string; member: GuildMember }
  member_leave: { userId: string; guildId: string }
  /** To the founder: a co-owner proposes someone for a seat beside them. */
  coowner_request: { id: string; userId: string; username: string; requestedBy: string }
  /** A moderator did something about a member, who hears of it as well. */
  moderation: { guildId: string; action: 'ban' | 'kick' | 'timeout' | 'warn'; userId: string }
  /** To a call's own participants, and to everyone who may see the call. */
  voice_state: { channelId: string; states: VoiceState[] }
  voice_state_global: { channelId: string; states: VoiceState[] }
  voice_denied: { channelId: string; reason: string }
  /** The participant is in another room now. */
  voice_move: { from: string; to: string }
  voice_intro: { channelId: string; userId: string; url: string }
  voice_invited: { channelId: string; from: string }
  voice_declined: { channelId: string; by: string }
  voice_muted: { channelId: string; mute: boolean }
  voice_kick: { channelId: string }
  signal: VoiceSignal & { from: string }
  soundboard: { channelId?: string; sound: string; from: string }
  activity: { name: string; from: string }
}

/** Statuses that count as being there. */
export const isThere = (status: string | undefined) => status === 'online' || status === 'idle' || status === 'dnd'
