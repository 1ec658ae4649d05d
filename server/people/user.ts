/** The user record: what every account has once it is completed. */
import {
  AVAFX_TIER,
  AVATAR_FX,
  AVATAR_SHAPES,
  AVATAR_SIZES,
  PLATE_POSITIONS,
  PLATE_SIZES,
  PROFILE_SIZES,
} from '../../common/looks.ts'
import {
  type Completed,
  type Extras,
  type Identity,
  PROFILE_TEXTS,
  type ProfileText,
  type User,
} from '../../common/records/user.ts'
import { EVERYONE_HERE } from '../core/gateway.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { perkById } from './catalogue.ts'
import { isFounder } from './staff.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** An account is new, or its owner's data or password changed: copies of it elsewhere are out of date. */
    accountChanged: { userId: string }
  }
}

/** An account as it was made or read, with some fields still to come. */
export type Unfinished = Identity & Partial<Completed> & Extras

/** What a new account starts with. */
export const SIGN_UP_DIAMONDS = 200

const CHOICES: Partial<Record<keyof Completed, readonly string[]>> = {
  songMode: ['all', 'one', 'shuffle'],
  avatarShape: AVATAR_SHAPES,
  avatarSize: AVATAR_SIZES,
  avatarFx: ['', ...AVATAR_FX, ...Object.keys(AVAFX_TIER)],
  plateSize: PLATE_SIZES,
  profilePlatePos: PLATE_POSITIONS,
  profileSize: PROFILE_SIZES,
}

const NO_TEXTS = Object.fromEntries(PROFILE_TEXTS.map((field) => [field, ''])) as Record<ProfileText, string>

const defaults = (user: Pick<Unfinished, 'diamonds' | 'profileSong'>): Completed => ({
  pfUpd: {},
  entitlements: [],
  badges: [],
  banner: '',
  glow: '',
  frame: '',
  avatar: '',
  diamonds: SIGN_UP_DIAMONDS,
  earnLife: user.diamonds ?? SIGN_UP_DIAMONDS,
  lastDaily: 0,
  lastEarn: 0,
  lastAiChat: 0,
  lastAiArt: 0,
  rsvpBonus: [],
  diamondTx: [],
  title: '',
  stickers: [],
  deviceIds: [],
  giftDay: { d: '', total: 0 },
  birthYear: '',
  frMinAgeH: 0,
  hideRanks: false,
  dmHello: '',
  hideTyping: false,
  totpBackup: [],
  statusExp: 0,
  steamChallenge: null,
  steamVerified: '',
  pronun: '',
  ...NO_TEXTS,
  langs: [],
  lfg: [],
  birthday: '',
  countdowns: [],
  lfgCard: { game: '', rank: '', role: '', mic: false, note: '', open: false, until: 0 },
  platforms: {},
  commends: [],
  commendGiven: {},
  wishlist: [],
  friendMemos: {},
  aliases: {},
  blockNotes: {},
  loginStreak: { n: 0, last: '' },
  allowCopy: false,
  statusList: [],
  profileViews: { count: 0, recent: [] },
  lastIp: '',
  profileSong: '',
  showDiamonds: true,
  profileSongs: user.profileSong ? [user.profileSong] : [],
  songAutoplay: false,
  songMode: 'all',
  aiThread: [],
  profileBg: '',
  avatarShape: 'circle',
  avatarSize: 'M',
  avatarFx: '',
  avatarFx2: '',
  avatarFx3: '',
  plateSize: 'M',
  profilePlatePos: 'name',
  profileSize: 'M',
  showName: true,
  showPlate: true,
  strikes: 0,
  pronouns: '',
  deco: '',
  deco2: '',
  decoExtra: [],
  privacy: { dms: 'public', friends: 'public', invites: 'public' },
  plate: '',
  effect: '',
  layout: '',
})

const isMap = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)

/** How a field's stored value shows that it may stay: a list or map where one is due, one of the choices if there are any. */
function testOf(field: keyof Completed, fallback: unknown): (value: unknown) => boolean {
  const choices = CHOICES[field]
  if (choices) return (value) => choices.some((choice) => choice === value)
  if (Array.isArray(fallback)) return Array.isArray
  if (isMap(fallback)) return isMap
  if (field === 'avatarFx2' || field === 'avatarFx3') return (value) => typeof value === 'string'
  return (value) => value !== undefined
}

const BLANK = defaults({})
const TESTS = (Object.keys(BLANK) as (keyof Completed)[]).map((field) => ({ field, fits: testOf(field, BLANK[field]) }))

/** Old worlds kept a bare list of visits. */
function countVisits(user: Unfinished) {
  const visits: unknown = user.profileViews
  if (Array.isArray(visits)) user.profileViews = { count: visits.length, recent: visits.slice(-20) }
}

function own(user: User, perk: string) {
  if (!user.entitlements.includes(perk)) user.entitlements.push(perk)
}

/** Wishes come true, and perks that people made may go. */
export const isStillWanted = (world: World, { entitlements }: User, perk: string) =>
  !!perkById(world, perk) && !entitlements.includes(perk)

/** Completes the record in place: fields that are missing or odd get their defaults. Doing it twice changes nothing. */
export function ensureUserFields(world: World, unfinished: Unfinished): User {
  countVisits(unfinished)
  // Every account passes through here at each start, and most lack nothing.
  const lacking = TESTS.filter(({ field, fits }) => !fits(unfinished[field]))
  if (lacking.length) {
    const fallbacks = defaults(unfinished)
    for (const { field } of lacking) Object.assign(unfinished, { [field]: fallbacks[field] })
  }
  const user = unfinished as User
  if (!user.bot && !user.entitlements.includes('badge_early')) {
    own(user, 'badge_early')
    if (!user.badges.includes('badge_early')) user.badges.push('badge_early')
  }
  // Perks that were sold in one tier only.
  if (user.entitlements.includes('upload_plus')) own(user, 'upload_t1')
  if (user.entitlements.includes('emoji_plus')) own(user, 'emoji_t1')
  if (user.wishlist.length) user.wishlist = user.wishlist.filter((id) => isStillWanted(world, user, id))
  // Who the founder is may be settled only among accounts that the store already holds.
  const named = user.username.toLowerCase() === world.settings.founderName.toLowerCase()
  if (named && userById(world, user.id) && isFounder(world, user.id)) own(user, 'appicon_owner')
  return user
}

/** Has every page and every other world look at an account anew. */
export function tellProfile(world: World, userId: string) {
  world.emit(EVERYONE_HERE, 'profile_update', { userId })
  world.announce('accountChanged', { userId })
}

/** The name with its number, which together belong to one person. */
export const handleOf = (user: Pick<User, 'username' | 'discriminator'>) => `${user.username}#${user.discriminator}`
