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
  /** How they call and show themselves in this guild. */
  nick?: string
  avatar?: string
  bio?: string
  pronouns?: string
  status?: string
  /** The same from their profile for this server, which `nick` and `avatar` go before. */
  snick?: string
  savatar?: string
  sbanner?: string
  sbio?: string
  /** Until when they may not write, in epoch milliseconds. */
  mutedUntil?: number
  /** They agreed to the welcome screen, and what they answered there: first the quiz, then the questions. */
  acceptedRules?: boolean
  rulesAnswers?: string[]
}

export type Override = Partial<Record<'VIEW' | 'SEND' | 'VOICE_CONNECT', 'allow' | 'deny'>>
/** By role id; `r_everyone` stands for every member. */
export type Overrides = Record<string, Override>

export type ChannelType = 'text' | 'voice' | 'forum' | 'stage'

/** A song, video or file that a channel listens to together. */
export interface JukeboxTrack {
  id: string
  url: string
  title: string
  /** Who queued it. */
  by: string
  at: string
}

/** What a channel looks and sounds like, to be taken back in one go. */
export interface Scene {
  bg: string
  bgv: string
  bgLayer: 'behind' | 'video' | 'image'
  jukebox: boolean
}

export interface GuildChannel {
  id: string
  guildId: string
  name: string
  type: ChannelType
  topic: string
  /** Order within the category; may be a fraction. */
  position: number
  category: string
  /** Seats of a voice channel; 0 or absent for 25. */
  userLimit?: number
  /** Only moderators post; their posts can be published to channels that follow. */
  announce?: boolean
  /** Background picture, video, and which of them lies on top. */
  bg?: string
  bgFit?: 'cover' | 'contain'
  bgv?: string
  bgLayer?: 'behind' | 'video' | 'image'
  scene?: Scene | null
  /** Listed first in its category. */
  pinned?: boolean
  jukebox?: boolean
  /** What its jukebox plays next, and now, since when in epoch milliseconds. */
  queue?: JukeboxTrack[]
  nowPlaying?: (JukeboxTrack & { startedAt: number }) | null
  /** Who wants to hear the next one instead of that track. */
  skipVotes?: { tid: string; by: string[] } | null
  /** New posts get voting reactions. */
  suggest?: boolean
  /** Joining opens a room of one's own. */
  tempLobby?: boolean
  /** Such a room: it goes when the last one leaves. */
  temp?: boolean
  dungeon?: boolean
  dungeonAt?: number
  intro?: string
  /** Members wait, muted, until a moderator lets them in. */
  lobby?: boolean
  stageSlots?: number
  banner?: string
  /** Members whom slow mode leaves alone. */
  slowExempt?: string[]
  slowmode?: number
  /** Slow mode tightened for a moment after a rush. */
  slowBoost?: { secs: number; until: number } | null
  overrides?: Overrides
  /** Anyone may read the channel's last messages as a feed. */
  rssOut?: boolean
  bitrate?: number
  videoQ?: 'auto' | '720p'
  region?: 'auto' | 'us' | 'eu' | 'asia'
  contentVis?: 'default' | 'spoiler' | 'age'
  /** Replies to one message after which its thread is pointed out; 0 for never. */
  autothreadAfter?: number
  archived?: boolean
  voiceStatus?: string
  voiceStatusBy?: string
  voiceStatusAt?: number
  forumTags?: string[]
  postTemplates?: { id: string; title: string; body: string }[]
  /** Where each message is sent on to, and the secret for what comes back. */
  bridges?: { id: string; token: string; name?: string; outUrl?: string; createdAt?: string }[]
  /** Channels in which its published posts appear as well, and who arranged that. */
  followers?: { guildId: string; channelId: string; by: string; at: string }[]
}

export interface Invite {
  code: string
  guildId: string
  uses: number
  /** 0 for no limit. */
  maxUses: number
  createdBy: string
  channelId?: string | null
  /** Epoch milliseconds; 0 or absent for never. */
  expiresAt?: number
  roles?: string[]
  temporary?: boolean
  createdAt?: string
  splash?: string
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
  msg?: { mid: string; text: string } | null
}

export interface GuildEvent {
  id: string
  guildId: string
  channelId?: string
  name: string
  description: string
  startsAt: string
  /** The latest event of a series repeats; those before it no longer do. */
  repeat?: 'none' | 'daily' | 'weekly'
  cover?: string
  /** Dates on which the series takes place without them, `YYYY-MM-DD`. */
  skipped?: string[]
  creatorId: string
  /** Ids of those who are going. */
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

export interface AutomodRule {
  id: string
  name: string
  keywords: string[]
  match?: 'keyword' | 'wildcard' | 'regex'
  action: string
  enabled: boolean
}

export interface GuildBot {
  id: string
  userId: string
  /** What it is for, such as `mod` or `welcome`; the built-in helper has none. */
  kind?: string
  enabled?: boolean
  prefix?: string
  commands?: string[]
}

/** What newcomers read and answer before they look around. */
export interface Welcome {
  message: string
  rules: string[]
  /** Shown to members who have not accepted it yet. */
  screening: boolean
  questions: string[]
  /** Questions, each with what its answer should hold, in lower case. */
  quiz: { q: string; a: string }[]
  /** A wrong answer takes the member out again. */
  quizKick: boolean
}

/** A reason that moderators often give, ready to be picked. */
export interface ModTemplate {
  id: string
  name: string
  text: string
  /** How long a timeout for this should last; 0 for none. */
  minutes: number
}

/** What one moderator leaves for the next. */
export interface ShiftNote {
  by: string
  text: string
  at: string
}

/** The look that a guild gives its visitors. */
export interface ThemePack {
  theme: string
  glow: string
  plate: string
  effect: string
}

export interface GuildEmoji {
  id: string
  name: string
  /** Shown where it has no picture. */
  glyph?: string
  url?: string | null
}

/** Sounds that members play in calls. */
export interface SoundPack {
  id: string
  name: string
  sounds: { id: string; name: string; url: string; glyph: string }[]
}

export interface Guild {
  id: string
  name: string
  icon: string
  description: string
  /** The host: passes every permission test. */
  ownerId: string
  public: boolean
  /** By invite only, and never listed. */
  private?: boolean
  discoverable: boolean
  tags: string[]
  /** The code that always works; further ones are in `invites`. */
  invite: string
  createdAt: string

  /** Rent: whether it renews itself, who pays, until when it is paid, and what is owed. */
  hostingAuto?: boolean
  hostingSplit?: 'host' | 'cohost' | 'half' | 'all'
  cohostId?: string | null
  hostingDueAt?: number
  hostingDebt?: number
  hostingDebtSince?: number
  /** It lost its privacy for not paying; having it back costs a fee. */
  privateLapsed?: boolean
  /** What its host should know of its upkeep. */
  hostingNotice?: { text: string; at: string } | null

  roles: Role[]
  members: readonly GuildMember[]
  channels: readonly GuildChannel[]
  /** Categories in the order in which they are shown. */
  catOrder?: string[]
  emojis: GuildEmoji[]
  stickers: { id: string; name: string; glyph?: string; url?: string }[]
  bans: GuildBan[]
  invites: Invite[]
  webhooks: Webhook[]
  bots: GuildBot[]
  automod: AutomodRule[]
  /** Newest first. */
  auditLog: AuditEntry[]
  onboarding: {
    enabled: boolean
    questions: string[]
    defaults: string[]
    drip?: { id?: string; text?: string; delayH?: number }[]
  }
  events: GuildEvent[]
  /** Boosts and levels that the guild holds. */
  boosts?: string[]
  timedRoles?: { userId: string; roleId: string; until: number; by: string }[]
  roleShop?: { roleId: string; price: number }[]
  soundpacks?: SoundPack[]
  /** Diamonds of the guild's own: what its role shop takes, and its games pay out. */
  treasury?: { balance: number }
  /** Roles that members get by themselves after so many days. */
  tenureRoles?: { days: number; roleId: string }[]
  /** Who may queue for its jukeboxes; empty for everyone. */
  djRole?: string

  mediaFilter?: 'off' | 'friends' | 'all'
  /** Idle threads lock after so many hours; 0 for never. */
  threadArchiveH?: number
  themePack?: ThemePack | null
  bannerVideo?: string
  inviteBg?: string
  starboard?: { channelId: string; threshold: number }
  compliance?: Partial<Record<'takeout' | 'deleteme' | 'rules' | 'contact', string>>
  afk?: { channelId: string; minutes: number } | null
  linkmode?: 'open' | 'allowlist' | 'blocklist'
  links?: string[]
  imgblock?: string[]
  /** Where members under a mute may still read. */
  jailChannel?: string
  slowmode?: { secs: number; by?: string; at?: string }
  /** Tighten slow mode by itself when messages rush in. */
  slowEsc?: boolean
  adultOnly?: boolean
  /** 1 to 3: what an account must have before it may write. */
  verification?: number
  welcome?: Welcome
  /** Where its published announcements are posted again. */
  mirror?: { guildId: string; channelId: string } | null
  /** Diamonds that people gave it, by which it is ranked among others. */
  donated?: number

  /** Members whose messages only moderators see. */
  quarantine?: string[]
  raidLock?: boolean
  raidLevel?: number
  shiftLog?: ShiftNote[]
  modTemplates?: ModTemplate[]
  inviteReward?: { count: number; roleId: string } | null
  /** Members whose first join already paid the owner. */
  rewardedJoins?: string[]
}

/** A guild as its members get to see it: without the moderators' papers and the secrets. */
export type GuildView = Omit<Guild, 'webhooks' | 'invites' | 'auditLog' | 'bans' | 'shiftLog' | 'modTemplates'> & {
  /** With a token for those who manage channels. */
  webhooks: (Omit<Webhook, 'token'> & Partial<Pick<Webhook, 'token'>>)[]
}
