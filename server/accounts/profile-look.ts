/** How people look: what they wear must be theirs, or free to everyone. */
import { avaTierOf, songCapOf, songTierOf, stackSlotsOf } from '../../common/capacities.ts'
import {
  AVAFX_TIER,
  AVATAR_FX,
  AVATAR_SHAPES,
  AVATAR_SIZES,
  PLATE_POSITIONS,
  PLATE_SIZES,
  PROFILE_SIZES,
} from '../../common/looks.ts'
import { songPlayable } from '../../common/media.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { fields, flag, link, linkTo, raw, text, texts } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { customPerks } from '../people/catalogue.ts'
import { hasRomTitle, isFounder, isReservedTitle, isStaff } from '../people/staff.ts'
import { list, onOff, type Take } from './profile-about.ts'

const FREE_FRAMES = ['neon', 'gold', 'pixel']
const FRAMES = [
  ...FREE_FRAMES,
  ...'diamond crimson fish butterfly wolf bee petals ghost dragon cat dog fox panda frog lion unicorn storm aurora'.split(
    ' ',
  ),
  ...'obsidian glacier titan ascendant tiger shark phoenix koala owl crab seraph thornveil tidecaller'.split(' '),
  ...'circuit portalborn emberhoop'.split(' '),
]
const PICTURE = /\.(png|jpe?g|gif|webp|avif|apng)$/i
const ANIMATION = /\.json$/i
const MOVING = /\.(png|jpe?g|gif|webp|avif|apng|webm)$/i

const owns = ({ entitlements }: User, perk: string) => entitlements.includes(perk)
const ownsAny = ({ entitlements }: User, ...starts: string[]) =>
  entitlements.some((perk) => starts.some((start) => perk.startsWith(start)))
const makesFrames = (user: User) => ownsAny(user, 'frame_', 'banner_', 'upload_plus')
const makesBanners = (user: User) => ownsAny(user, 'banner_', 'upload_plus')

/** A perk that they own, or nothing. */
const worn = (value: unknown, user: User, before: string) => {
  const perk = text(value, 100)
  return !perk || owns(user, perk) ? perk : before
}

const perk =
  (field: 'glow' | 'deco' | 'deco2' | 'effect' | 'layout'): Take =>
  (value, user) => ({ [field]: worn(value, user, user[field]) })

/** Frames that people of this world made are worn by their pictures. */
const ownsFrame = (world: World, user: User, art: string) =>
  customPerks(world).some((own) => own.kind === 'frame' && own.art === art && owns(user, own.id))

/** Animations of the catalogue are perks, named for their files. */
function ownsAnimation(user: User, address: string) {
  const [, group, name] = /^\/lottie\/([a-z]+)\/([a-z\d-]+)\.json$/i.exec(address) ?? []
  return !!group && owns(user, `lot_${group}_${name}`.replaceAll('-', '_').toLowerCase())
}

const animation = (value: unknown) => {
  const address = text(value, 500)
  return /^\/lottie\/[^?#]+\.json([?#].*)?$/i.test(address) ? address : linkTo(value, ANIMATION)
}

/** Art of their own making, for those who may show some. Anyone may take it down. */
const art =
  (
    field: 'frameUrl' | 'decoGif' | 'lottie' | 'bannerLottie' | 'profileBg',
    read: (value: unknown) => string | undefined,
    may: (user: User, address: string, world: World) => boolean,
  ): Take =>
  (value, user, world) => {
    const address = read(value)
    return address === '' || (address && may(user, address, world)) ? { [field]: address } : {}
  }

/** One of a fixed set; nothing stands for its usual one. */
const choice =
  <Value extends string>(field: keyof User, values: readonly Value[], usual: Value, what: string): Take =>
  (value) => ({ [field]: values.find((own) => own === (raw(value) || usual)) ?? refuse(400, what) })

const MOTIONS = [...AVATAR_FX, ...Object.keys(AVAFX_TIER)]
const tierOfMotion = (motion: string) => Object.entries(AVAFX_TIER).find(([name]) => name === motion)?.[1] ?? 0

const motion =
  (field: 'avatarFx' | 'avatarFx2' | 'avatarFx3', place: string, needed: number): Take =>
  (value, user) => {
    const chosen = raw(value, 20)
    if (chosen && !MOTIONS.includes(chosen)) refuse(400, 'unknown avatar fx')
    const tier = tierOfMotion(chosen)
    if (avaTierOf(user) < tier) refuse(402, `${chosen} needs Avatar FX Tier ${tier} 💎`)
    if (chosen && avaTierOf(user) < needed) refuse(402, `${place} FX slot needs Avatar FX Tier ${needed} 💎`)
    return { [field]: chosen }
  }

const badgesMost = (user: User) => (owns(user, 'badge_pro') ? 20 : owns(user, 'badge_plus') ? 10 : 5)

function isBadge(user: User, badge: string) {
  const sticker = badge.startsWith('stk_') ? badge.slice(4) : ''
  if (!sticker) return owns(user, badge)
  return owns(user, 'art_studio') && user.stickers.some(({ id }) => id === sticker)
}

const title: Take = (value, user, world) => {
  if (!owns(user, 'title_flair') && !owns(user, 'title_flair2')) return {}
  const words = raw(value, owns(user, 'title_flair2') ? 120 : 60)
  if (isReservedTitle(words) && !isFounder(world, user.id))
    refuse(403, 'GOD and FOUNDER are reserved for the founder 👑')
  if (hasRomTitle({ title: words }) && !isStaff(world, user.id))
    refuse(403, 'ROMs is a staff-granted title — ask staff')
  return { title: words }
}

const shelfMost = (user: User) => {
  if (owns(user, 'class_ascendant')) return 75
  if (owns(user, 'class_titan')) return 50
  return owns(user, 'art_studio_plus') ? 30 : 12
}

const freshId = () => Math.random().toString(36).slice(2, 10).padEnd(8, '0')

/** The shelf anew. Badges of stickers that left it come off. */
const stickers: Take = (value, user) => {
  if (!ownsAny(user, 'art_studio')) return {}
  const taken = new Set<string>()
  const shelf = list(value)
    .slice(0, shelfMost(user))
    .flatMap((entry) => {
      const given = fields(entry)
      const url = link(given.url)
      if (!url) return []
      const wanted = raw(given.id, 40)
        .replace(/[^a-z0-9]/gi, '')
        .slice(0, 12)
      const id = wanted && !taken.has(wanted) ? wanted : freshId()
      taken.add(id)
      return [{ id, url, name: text(given.name, 24) || 'sticker' }]
    })
  return {
    stickers: shelf,
    badges: user.badges.filter((badge) => !badge.startsWith('stk_') || taken.has(badge.slice(4))),
  }
}

/** Tracks that can't play, so that their owner can be told. */
export const unplayable = (value: unknown) =>
  [value]
    .flat()
    .map((track) => raw(track, 500))
    .filter((track) => track && !songPlayable(track))
    .map((track) => track.slice(0, 80))

const profileSong: Take = (value, user) => {
  const track = raw(value, 500)
  if (!track) return { profileSong: '', profileSongs: [] }
  if (!songPlayable(track)) return {}
  const { profileSongs } = user
  if (profileSongs.includes(track)) return { profileSong: track }
  return { profileSong: track, profileSongs: [track, ...profileSongs].slice(0, songCapOf(user)) }
}

const profileSongs: Take = (value, user) => {
  const tracks = [...new Set(texts(value, 100, 500))].filter(songPlayable).slice(0, songCapOf(user))
  return { profileSongs: tracks, profileSong: tracks[0] ?? '' }
}

const songMode: Take = (value, user) => {
  const mode = raw(value) || 'all'
  if (mode !== 'all' && mode !== 'one' && mode !== 'shuffle') return refuse(400, 'bad mode')
  if (mode === 'one' && songTierOf(user) < 3) refuse(402, 'Loop-one needs Music Tier 3 🎵')
  if (mode === 'shuffle' && songTierOf(user) < 4) refuse(402, 'Shuffle needs Music Tier 4 🎵')
  return { songMode: mode }
}

const sizes = (names: readonly string[]) => names.join(', ')

export const LOOK: Readonly<Record<string, Take>> = {
  frameUrl: art(
    'frameUrl',
    (value) => linkTo(value, MOVING),
    (user, address, world) => makesFrames(user) || ownsFrame(world, user, address),
  ),
  decoGif: art('decoGif', (value) => linkTo(value, PICTURE), makesFrames),
  lottie: art('lottie', animation, (user, address) => makesFrames(user) || ownsAnimation(user, address)),
  bannerLottie: art('bannerLottie', animation, makesBanners),
  frame: (value, user) => {
    const name = text(value, 40)
    const isOwn = FREE_FRAMES.includes(name) || (FRAMES.includes(name) && owns(user, `frame_${name}`))
    return !name || isOwn ? { frame: name } : {}
  },
  avatar: (value, { avatar }) => ({ avatar: link(value) ?? avatar }),
  banner: (value, user) => {
    const banner = raw(value, 500)
    const isOwn = owns(user, banner) || (!!link(banner) && makesBanners(user))
    return !banner || isOwn ? { banner } : {}
  },
  bannerSlides: (value, user) => ({
    bannerSlides: texts(value, 50, 500)
      .filter((slide) => owns(user, slide) || (!!link(slide) && makesBanners(user)))
      .slice(0, 5),
  }),
  glow: perk('glow'),
  badges: (value, user) => ({
    badges: texts(value, 200, 60)
      .filter((badge) => isBadge(user, badge))
      .slice(0, badgesMost(user)),
  }),
  title,
  avatarShape: choice('avatarShape', AVATAR_SHAPES, 'circle', 'unknown avatar shape'),
  avatarSize: choice('avatarSize', AVATAR_SIZES, 'M', `avatar size must be ${sizes(AVATAR_SIZES)}`),
  avatarFx: motion('avatarFx', 'First', 0),
  avatarFx2: motion('avatarFx2', 'Second', 4),
  avatarFx3: motion('avatarFx3', 'Third', 5),
  plateSize: choice('plateSize', PLATE_SIZES, 'M', `plate size must be ${sizes(PLATE_SIZES)}`),
  profilePlatePos: choice(
    'profilePlatePos',
    PLATE_POSITIONS,
    'name',
    `plate position must be ${sizes(PLATE_POSITIONS)}`,
  ),
  profileSize: choice('profileSize', PROFILE_SIZES, 'M', `profile size must be ${sizes(PROFILE_SIZES)}`),
  showName: onOff('showName'),
  showPlate: onOff('showPlate'),
  stickers,
  profileBg: art('profileBg', link, (user) => owns(user, 'art_studio')),
  profileSong,
  profileSongs,
  songAutoplay: (value, user) => {
    if (flag(value) && songTierOf(user) < 2) refuse(402, 'Autoplay needs Music Tier 2 🎵')
    return { songAutoplay: flag(value) }
  },
  songMode,
  deco: perk('deco'),
  deco2: perk('deco2'),
  plate: (value, user) => {
    const address = link(value)
    return { plate: address && owns(user, 'art_studio') ? address : worn(value, user, user.plate) }
  },
  effect: perk('effect'),
  layout: perk('layout'),
  decoExtra: (value, user) => ({
    decoExtra: texts(value, 100, 100)
      .filter((own) => owns(user, own))
      .slice(0, Math.max(0, stackSlotsOf(user) - 2)),
  }),
}
