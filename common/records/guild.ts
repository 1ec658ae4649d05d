/** A community: its roles, members, channels and what belongs to them. */
import type { Permission } from '../permissions.ts'

export interface Role {
  id: string
  name: string
  color: string
  perms: Permission[]
  position: number
  icon?: string
  group?: string
}

export interface GuildMember {
  userId: string
  /** Ids of the roles given to them; everyone's role is never listed. */
  roles: string[]
  joinedAt: string
  /** Leaves when their last connection closes. */
  temporary?: boolean
  bot?: boolean
  nick?: string
  /** Their avatar in this guild. */
  avatar?: string
  savatar?: string
  mutedUntil?: number
}

export type Override = Partial<Record<'VIEW' | 'SEND' | 'VOICE_CONNECT', 'allow' | 'deny'>>

export interface GuildChannel {
  id: string
  guildId: string
  name: string
  type: 'text' | 'voice' | 'forum' | 'stage'
  topic: string
  position: number
  category: string
  userLimit?: number
  /** By role id; `r_everyone` stands for every member. */
  overrides?: Record<string, Override>
  /** Anyone may read the channel's last messages as a feed. */
  rssOut?: boolean
}

export interface Invite {
  code: string
  guildId: string
  uses: number
  /** 0 for no limit. */
  maxUses: number
  createdBy: string
  channelId?: string
  /** Epoch milliseconds; 0 or absent for never. */
  expiresAt?: number
  roles?: string[]
  temporary?: boolean
  createdAt?: string
}

export interface Webhook {
  id: string
  channelId: string
  name: string
  token: string
  createdAt: string
}

export interface GuildBan {
  userId: string
  reason: string
  at: string
  by: string
  /** Their last message here. */
  msg?: { id: string; text: string } | null
}

export interface GuildEvent {
  id: string
  guildId: string
  channelId: string
  name: string
  description: string
  startsAt: string
  creatorId: string
  rsvps: string[]
}

export interface AuditEntry {
  id: string
  /** A user's id, or `auto`. */
  actorId: string
  action: string
  target: string
  detail: string
  at: string
}

export interface Guild {
  id: string
  name: string
  icon: string
  description: string
  ownerId: string
  public: boolean
  private?: boolean
  discoverable: boolean
  tags: string[]
  /** The code that always works; further ones are in `invites`. */
  invite: string
  createdAt: string
  roles: Role[]
  members: readonly GuildMember[]
  channels: readonly GuildChannel[]
  emojis: { id: string; name: string; glyph?: string; url?: string | null }[]
  stickers: { id: string; name: string; glyph?: string; url?: string }[]
  bans: GuildBan[]
  invites: Invite[]
  webhooks: Webhook[]
  bots: { id: string; userId: string; prefix: string; commands: string[] }[]
  automod: { id: string; name: string; keywords: string[]; action: string; enabled: boolean }[]
  /** Newest first. */
  auditLog: AuditEntry[]
  onboarding: { enabled: boolean; questions: string[]; defaults: string[] }
  events: GuildEvent[]
  /** Boosts that the guild holds. */
  boosts?: string[]
}
