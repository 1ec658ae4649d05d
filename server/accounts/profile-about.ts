/** What people say of themselves: each field of a profile, and how it is taken over. */
import { bioMaxOf, statusMaxOf } from '../../common/capacities.ts'
import { PROFILE_TEXTS, type ProfileText, STATUSES, type User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { amongst, fields, flag, link, linkTo, raw, text, texts, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { perkById } from '../people/catalogue.ts'
import { PRIVACY_LEVELS } from '../people/contact.ts'
import { isFounder } from '../people/staff.ts'
import { isSteamId } from './steam.ts'
import { sanitizeThemeCss } from './style-sheets.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** A style sheet for the whole profile. */
    profileCss?: string
  }
}

/** The fields that a value changes; none when it can't be. What must not be is refused. */
export type Take = (value: unknown, user: User, world: World) => Partial<User>

const DAY = 24 * 60 * 60 * 1_000
const LANGS = 'en es fr de pt it nl pl ru uk tr ar hi zh ja ko id ms tl vi th'.split(' ')
const LFG = ['lfg', 'lfm', 'chill', 'comp', 'ranked', 'casual']
const PLATFORMS = ['tw', 'yt', 'twitter', 'tiktok', 'steam']
const CHAINS = ['btc', 'eth', 'sol', 'doge', 'ltc']
const TAG_STYLES = ['plain', 'bracket', 'glow', 'gold']

const LENGTHS: Readonly<Record<ProfileText, number>> = {
  mainGame: 40,
  gameRank: 40,
  favMap: 40,
  sens: 24,
  dpi: 24,
  keybinds: 200,
  crosshair: 120,
  cpu: 60,
  gpu: 60,
  ram: 32,
  monitor: 60,
  peripherals: 200,
  team: 60,
  compTeam: 60,
  compRole: 40,
  compAch: 300,
  compPBs: 300,
  compAvail: 200,
  shelfPlaying: 200,
  shelfBacklog: 200,
  shelfWishlist: 200,
  shelfReviews: 300,
  location: 60,
  mood: 12,
  learning: 80,
}

const words =
  (field: ProfileText): Take =>
  (value) => ({ [field]: raw(value, LENGTHS[field]) })
export const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

/** For these a list or a map is due. Anything else leaves them as they are. */
const LISTS = [
  ...['smsEvents', 'wallets', 'langs', 'lfg', 'countdowns', 'statusList', 'wishlist', 'bannerSlides', 'badges'],
  ...['stickers', 'profileSongs', 'decoExtra'],
]
const MAPS = ['privacy', 'platforms', 'lfgCard', 'friendMemos', 'aliases', 'blockNotes']

export function isGiven(field: string, value: unknown) {
  if (LISTS.includes(field)) return Array.isArray(value)
  return MAPS.includes(field) ? fields(value) === value : value !== undefined
}

const known = (value: unknown, allowed: readonly string[], most: number) =>
  texts(value, 100, 20)
    .filter((entry) => allowed.includes(entry))
    .slice(0, most)

/** Private notes by someone's id. */
const notes = (value: unknown, longest: number, keepsEmpty: boolean) =>
  Object.fromEntries(
    Object.entries(fields(value))
      .map(([id, note]) => [id.slice(0, 32), raw(note, longest)] as const)
      .filter(([, note]) => keepsEmpty || note)
      .slice(0, 200),
  )

type Switch =
  | ('showBirthday' | 'showVisitors' | 'showName' | 'showPlate' | 'hideRanks' | 'hideTyping')
  | ('dmAuto' | 'privateProfile' | 'allowCopy')

export const onOff =
  (field: Switch): Take =>
  (value) => ({ [field]: flag(value) })

function publicKey(value: unknown) {
  const key = raw(value, 3_000)
  const isKey = () => {
    const { kty, n, e } = fields(JSON.parse(key))
    return kty === 'RSA' && typeof n === 'string' && typeof e === 'string'
  }
  try {
    if (!key || isKey()) return key
  } catch {}
  return refuse(400, 'e2eePub must be an RSA public JWK')
}

/** The style of the whole profile. The page holds it to the profile. */
function ownStyle(value: unknown) {
  const given = raw(value)
  if (!given.trim()) return ''
  const screened = sanitizeThemeCss(given)
  return 'css' in screened ? screened.css : refuse(400, `profile CSS: ${screened.error}`)
}

const SOUND = /\.(mp3|ogg|wav|m4a|opus|webm)$/i

export const ABOUT: Readonly<Record<string, Take>> = {
  bio: (value, user) => ({ bio: raw(value, bioMaxOf(user)) }),
  customStatus: (value, user) => {
    const customStatus = raw(value, statusMaxOf(user))
    return customStatus ? { customStatus } : { customStatus, statusExp: 0 }
  },
  statusExp: (value) => {
    const at = whole(value, 0, Number.MAX_SAFE_INTEGER, 0)
    return { statusExp: at > Date.now() && at < Date.now() + 8 * DAY ? at : 0 }
  },
  statusEmoji: (value) => ({ statusEmoji: raw(value, 12) }),
  hideRanks: onOff('hideRanks'),
  discTheme: (value) => (TAG_STYLES.includes(raw(value)) ? { discTheme: raw(value) } : {}),
  timezone: (value) => {
    const { name, offsetMin } = fields(value)
    return { timezone: { name: text(name, 40), offsetMin: whole(offsetMin, -720, 840, 0) } }
  },
  showBirthday: onOff('showBirthday'),
  showVisitors: onOff('showVisitors'),
  e2eePub: (value) => ({ e2eePub: publicKey(value) }),
  smsUrl: (value, { smsUrl }) => {
    const address = text(value, 500)
    return { smsUrl: !address || /^https:\/\//i.test(address) ? address : smsUrl }
  },
  smsEvents: (value) => ({ smsEvents: known(value, ['mention', 'dm'], 2) }),
  wallets: (value) => ({
    wallets: list(value)
      .slice(0, 5)
      .map(fields)
      .map(({ chain, address }) => {
        const own = text(chain, 10).toLowerCase()
        return { chain: CHAINS.includes(own) ? own : 'other', address: text(address, 100) }
      })
      .filter(({ address }) => address.length >= 8),
  }),
  profileCss: (value) => ({ profileCss: ownStyle(value) }),
  voiceIntro: (value, { voiceIntro }) => ({ voiceIntro: linkTo(value, SOUND) ?? voiceIntro }),
  dmAuto: onOff('dmAuto'),
  status: (value) => ({ status: STATUSES.find((status) => status === value) ?? 'online' }),
  avatarColor: (value, { avatarColor }) => ({
    avatarColor: /^#[0-9a-f]{6}$/i.test(raw(value)) ? raw(value) : avatarColor,
  }),
  privateProfile: onOff('privateProfile'),
  showDiamonds: (value, user, world) => {
    if (!isFounder(world, user.id)) refuse(403, 'Only the founder controls diamond display')
    return { showDiamonds: flag(value) }
  },
  privacy: (value, { privacy }) => {
    const given = fields(value)
    const ways = Object.entries(PRIVACY_LEVELS).flatMap(([way, levels]) => {
      const level = levels.find((own) => own === given[way])
      return level ? [[way, level]] : []
    })
    return { privacy: { ...privacy, ...Object.fromEntries(ways) } }
  },
  pronouns: (value) => ({ pronouns: raw(value, 40) }),
  ...Object.fromEntries(PROFILE_TEXTS.map((field) => [field, words(field)])),
  langs: (value) => ({ langs: known(value, LANGS, 6) }),
  lfg: (value) => ({ lfg: known(value, LFG, 6) }),
  birthday: (value) => ({ birthday: /^\d\d-\d\d$/.test(raw(value)) ? raw(value) : '' }),
  platforms: (value) => {
    const given = fields(value)
    const linked = PLATFORMS.map((name) => [name, text(given[name], 120)] as const)
    return { platforms: Object.fromEntries(linked.filter(([, address]) => /^(https?:\/\/|\/)/.test(address))) }
  },
  countdowns: (value) => ({
    countdowns: list(value)
      .map(fields)
      .map(({ label, at }) => ({ label: text(label, 40), at: text(at, 40) }))
      .filter(({ label, at }) => label && !Number.isNaN(Date.parse(at)))
      .slice(0, 3),
  }),
  lfgCard: (value) => {
    const { game, rank, role, mic, note, open, until } = fields(value)
    return {
      lfgCard: {
        game: text(game, 40),
        rank: text(rank, 40),
        role: text(role, 40),
        mic: flag(mic),
        note: text(note, 120),
        open: flag(open),
        until: whole(until, 0, Date.now() + 7 * DAY, 0),
      },
    }
  },
  statusList: (value, user) => ({ statusList: texts(value, 100, statusMaxOf(user)).slice(0, 8) }),
  wishlist: (value, user, world) => ({
    wishlist: texts(value, 200, 100)
      .filter((id) => !user.entitlements.includes(id) && perkById(world, id))
      .slice(0, 20),
  }),
  allowCopy: onOff('allowCopy'),
  birthYear: (value) => {
    const year = whole(value, 0, 9_999, 0)
    return { birthYear: year >= 1900 && year <= new Date().getFullYear() ? year : '' }
  },
  frMinAgeH: (value) => ({ frMinAgeH: amongst(value, [0, 24, 168], 0) }),
  dmHello: (value) => ({ dmHello: raw(value, 140) }),
  hideTyping: onOff('hideTyping'),
  pronun: (value, { pronun }) => ({ pronun: link(value) ?? pronun }),
  steamId: (value) => {
    const steamId = text(value, 32)
    if (steamId && !isSteamId(steamId)) refuse(400, 'Steam ID: 17-digit ID or custom URL name')
    return { steamId }
  },
  steamKey: (value) => {
    const steamApiKey = text(value, 64)
    if (steamApiKey && !/^[\da-f]{32}$/i.test(steamApiKey)) refuse(400, 'Steam API key looks wrong (32 hex chars)')
    return { steamApiKey }
  },
  friendMemos: (value) => ({ friendMemos: notes(value, 200, true) }),
  aliases: (value) => ({ aliases: notes(value, 24, false) }),
  blockNotes: (value) => ({ blockNotes: notes(value, 200, true) }),
}
