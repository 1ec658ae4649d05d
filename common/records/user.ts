/** An account, and what is kept beside it to let its owner in. */
import type {
  AVAFX_TIER,
  AVATAR_FX,
  AVATAR_SHAPES,
  AVATAR_SIZES,
  PLATE_POSITIONS,
  PLATE_SIZES,
  PROFILE_SIZES,
} from '../looks.ts'

export type Status = 'online' | 'idle' | 'dnd' | 'invisible'
export const STATUSES: readonly Status[] = ['online', 'idle', 'dnd', 'invisible']

export type ProfileText = (typeof PROFILE_TEXTS)[number]
/** Free texts of a profile: the gamer card, the competitive card, the shelves and the social lines. */
export const PROFILE_TEXTS = [
  'mainGame',
  'gameRank',
  'favMap',
  'sens',
  'dpi',
  'keybinds',
  'crosshair',
  'cpu',
  'gpu',
  'ram',
  'monitor',
  'peripherals',
  'team',
  'compTeam',
  'compRole',
  'compAch',
  'compPBs',
  'compAvail',
  'shelfPlaying',
  'shelfBacklog',
  'shelfWishlist',
  'shelfReviews',
  'location',
  'mood',
  'learning',
] as const

/** What is known of an account from its first moment. */
export interface Identity {
  id: string
  username: string
  /** Four digits; with the name they are unique among people. */
  discriminator: string
  bot: boolean
  email: string
  avatarColor: string
  bio: string
  createdAt: string
  status: Status
  customStatus: string
}

export interface DiamondTx {
  amount: number
  reason: string
  at: string
}

export interface QuestProgress {
  count: number
  claimed: boolean
  /** The month of the last claim. */
  month?: string
}

export interface Passkey {
  credentialID: string
  credentialPublicKey: string
  counter: number
  transports: string[]
  name: string
  addedAt: string
}

export interface LfgCard {
  game: string
  rank: string
  role: string
  mic: boolean
  note: string
  open: boolean
  until: number
}

/** Fields that every account has once it is completed. */
export interface Completed extends Record<ProfileText, string> {
  /** When each section of the profile last changed, so that copies from several worlds can be merged. */
  pfUpd: Record<string, number>
  /** Perks and tiers that the account owns. */
  entitlements: string[]
  badges: string[]
  banner: string
  glow: string
  frame: string
  avatar: string
  diamonds: number
  /** Diamonds earned over the account's life. */
  earnLife: number
  lastDaily: number
  lastEarn: number
  lastAiChat: number
  lastAiArt: number
  rsvpBonus: string[]
  /** The last 20, newest first. */
  diamondTx: DiamondTx[]
  title: string
  stickers: { id: string; url: string; name: string }[]
  /** The last 5 devices it signed in from; accounts that share one are one household. */
  deviceIds: string[]
  giftDay: { d: string; total: number }
  birthYear: number | ''
  /** Hours that an account must exist before it may ask for friendship. */
  frMinAgeH: number
  hideRanks: boolean
  dmHello: string
  hideTyping: boolean
  /** Digests of the backup codes not yet spent. */
  totpBackup: string[]
  /** When the custom status ends; 0 for never. */
  statusExp: number
  steamChallenge: { code: string; at: string } | null
  steamVerified: string
  pronun: string
  langs: string[]
  lfg: string[]
  /** Month and day, `MM-DD`. */
  birthday: string
  countdowns: { label: string; at: string }[]
  lfgCard: LfgCard
  platforms: Record<string, string>
  commends: { by: string; kind: string; at: string }[]
  commendGiven: Record<string, number>
  wishlist: string[]
  friendMemos: Record<string, string>
  aliases: Record<string, string>
  blockNotes: Record<string, string>
  /** Days in a row with a log-in, and the last day that counted. */
  loginStreak: { n: number; last: string }
  allowCopy: boolean
  statusList: string[]
  profileViews: { count: number; recent: { by: string; at: string }[] }
  lastIp: string
  profileSong: string
  showDiamonds: boolean
  profileSongs: string[]
  songAutoplay: boolean
  songMode: 'all' | 'one' | 'shuffle'
  aiThread: { role: 'user' | 'ai'; text: string; at: number }[]
  profileBg: string
  avatarShape: (typeof AVATAR_SHAPES)[number]
  avatarSize: (typeof AVATAR_SIZES)[number]
  avatarFx: '' | (typeof AVATAR_FX)[number] | keyof typeof AVAFX_TIER
  avatarFx2: string
  avatarFx3: string
  plateSize: (typeof PLATE_SIZES)[number]
  profilePlatePos: (typeof PLATE_POSITIONS)[number]
  profileSize: (typeof PROFILE_SIZES)[number]
  showName: boolean
  showPlate: boolean
  strikes: number
  pronouns: string
  deco: string
  deco2: string
  decoExtra: string[]
  /** Who may write, ask for friendship and invite; a missing or odd value reads as `public`. */
  privacy: Partial<Record<'dms' | 'friends' | 'invites', string>>
  plate: string
  effect: string
  layout: string
}

/** Fields that appear when they are first written. */
export interface Extras {
  /** The two-factor secret, while two-factor log-in is on. Never leaves the server. */
  totp?: string
  passkeys?: Passkey[]
  lastActiveAt?: number
  /** The address of the world that the account came from. */
  roamedFrom?: string
  /** Set on copies only: the world where the account is at home, and the diamonds and perks it last spoke of. */
  home?: { url: string; diamonds: number; debt: number; perks: string[] }
  statusEmoji?: string
  /** A clip that is heard when they join a call. */
  voiceIntro?: string
  /** Answers for them while their status says that they are away. */
  dmAuto?: boolean
  /** Their own relay for text messages, and what it should be told of. */
  smsUrl?: string
  smsEvents?: string[]
  smsDay?: { d: string; total: number }
  privateProfile?: boolean
  /** Absent counts as yes. */
  showBirthday?: boolean
  showVisitors?: boolean
  earnMonth?: { m: string; total: number }
  /** Months in which the household earned all that it may. */
  capStreak?: number
  quests?: Record<string, QuestProgress>
  /** How often the account did each thing that counts, over its life. */
  counters?: Record<string, number>
  /** The rank reached on each track. */
  questRoles?: Record<string, number>
  refCode?: string
  /** Whose code the account redeemed. */
  refBy?: string
  /** Who redeemed the account's own code, and when. */
  refJoins?: { id: string; at: string }[]
  /** What the account's own code was worth, before multipliers and caps. */
  refEarned?: number
  /** Moving art over the avatar: a frame, and a picture around it. */
  frameUrl?: string
  decoGif?: string
  /** Drawn animations: one around the avatar, one behind the banner. */
  lottie?: string
  bannerLottie?: string
  /** A companion, which grows with its owner's messages. */
  pet?: { kind: string; xp?: number; lv?: number }
  /** How the number beside the name is drawn. */
  discTheme?: string
  timezone?: { name: string; offsetMin: number }
  /** The public key for sealed conversations, as a JSON Web Key. */
  e2eePub?: string
  wallets?: { chain: string; address: string }[]
  /** Banners that follow the first one. */
  bannerSlides?: string[]
  nameHistory?: { username: string; discriminator: string; at: string }[]
  steamApiKey?: string
  /** Ids of badges and perks that the profile puts forward, in the order chosen. */
  showcase?: string[]
}

export interface User extends Identity, Completed, Extras {}

export interface Credential {
  userId: string
  /** A bcrypt hash of the password. */
  hash: string
}

export interface Session {
  id: string
  userId: string
  ip: string
  /** The browser's own name for itself, as it signed in. */
  ua: string
  at: string
}

/** The account's own view of itself. */
export interface SelfUser extends Omit<User, 'totp' | 'totpBackup' | 'steamApiKey' | 'passkeys'> {
  hasTotp: boolean
  founder: boolean
  coowner: boolean
  stackSlots: number
  stackFx: '' | 'aura' | 'show'
  avaTier: number
  songTier: number
}

/** The answer of every way to log in. */
export interface LoginReply {
  token: string
  user: SelfUser
  loginIp: string
  /** With a password only: the account has sessions, and none from this address and browser. */
  newLocation?: boolean
}
