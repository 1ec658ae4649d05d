/** What people see of one another: the public profile, who looked at it, and praise. */
import { avaTierOf, songTierOf, stackFxOf, stackSlotsOf } from '../../common/capacities.ts'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { peopleBefore, userById } from '../core/look-ups.ts'
import { fields, word } from '../core/read.ts'
import { index } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { isMinor, privacyOf } from '../people/contact.ts'
import { balanceOf } from '../people/purse.ts'
import { coownerIds, isFounder, isStaff } from '../people/staff.ts'
import { isStillWanted } from '../people/user.ts'

/**
 * One day in milliseconds, as Date.now() counts.
 */
const DAY = 24 * 60 * 60 * 1_000

/**
 * Finds messages by their author, so that a profile can give their number without a search through
 * the whole store.
 */
const messagesByAuthor = index<Message>(({ authorId }) => [authorId])

/** Someone's place among all people, by when they came; 0 for bots. */
const placeOf = (world: World, user: User) => (user.bot ? 0 : 1 + peopleBefore(world, user.createdAt))

/** What stands on the profile as it was set. */
const SHOWN = [
  ...[
    'id',
    'username',
    'discriminator',
    'avatarColor',
    'createdAt',
    'bot',
    'avatar',
    'banner',
    'glow',
    'frame',
    'title',
  ],
  ...['pronouns', 'deco', 'deco2', 'plate', 'effect', 'layout', 'avatarFx', 'avatarFx2', 'avatarFx3', 'profileBg'],
  ...['profileSong', 'dmHello', 'pronun', 'location', 'mood', 'learning', 'steamVerified', 'badges', 'stickers'],
  ...['profileSongs', 'langs', 'lfg', 'countdowns', 'decoExtra', 'pfUpd', 'platforms', 'lfgCard', 'avatarShape'],
  ...['avatarSize', 'plateSize', 'profileSize', 'profilePlatePos', 'songMode', 'showDiamonds', 'hideRanks'],
  ...['songAutoplay', 'allowCopy', 'frMinAgeH', 'showName', 'showPlate'],
] as const satisfies readonly (keyof User)[]

/** What may have been set, with what it is when it was not. */
const EXTRAS = {
  frameUrl: '',
  decoGif: '',
  lottie: '',
  profileCss: '',
  steamId: '',
  discTheme: '',
  bannerLottie: '',
  statusEmoji: '',
  voiceIntro: '',
  e2eePub: '',
  showcase: [],
  wallets: [],
  bannerSlides: [],
  linked: {},
  decoTints: {},
  timezone: null,
  lastActiveAt: 0,
}

/**
 * These names become the 'gamer' part of a profile, and those in COMP the 'comp' part; as const
 * lets pick check each of them against User.
 */
const GAMER = [
  ...['mainGame', 'gameRank', 'favMap', 'sens', 'dpi', 'keybinds', 'crosshair', 'cpu', 'gpu', 'ram', 'monitor'],
  ...['peripherals', 'team'],
] as const
const COMP = ['compTeam', 'compRole', 'compAch', 'compPBs', 'compAvail'] as const

/**
 * Copies the named fields as they are. One that was never set stays undefined, unlike those in
 * EXTRAS, which have a value to fall back on.
 */
const pick = <Field extends keyof User>(user: User, names: readonly Field[]) =>
  Object.fromEntries(names.map((name) => [name, user[name]]))

/**
 * The ending must be followed by ?, # or nothing: 'a.mp4?x' is a video, 'a.mp4.png' is not.
 */
const isVideo = (address: string) => /\.(mp4|webm)([?#]|$)/i.test(address)

/**
 * Builds the profile field by field, so a new field of User stays private until it is named here
 * or in one of the lists above. What a viewer gets depends on whether they are close, which means
 * the person themselves or staff.
 */
function publicProfile(world: World, user: User, viewer: User) {
  const close = viewer.id === user.id || isStaff(world, viewer.id)
  // Missing while the person has no connection. The status is then 'offline' for people, and the
  // custom status comes from the record.
  const live = world.gateway.presence.get(user.id)
  const coowner = coownerIds(world).includes(user.id)
  // Only null and undefined give way to the default; an empty text or a 0 that was set stays.
  const extras = Object.entries(EXTRAS).map(([name, none]) => [name, Reflect.get(user, name) ?? none])
  // The answer's privateProfile carries this too, so it says whether the bio was withheld from
  // this viewer, not how the owner has set it.
  const hidesBio = !!user.privateProfile && !close
  return {
    ...pick(user, SHOWN),
    ...Object.fromEntries(extras),
    videoBg: isVideo(user.profileBg) && user.entitlements.includes('pvbg_video'),
    wishlist: user.wishlist.filter((id) => isStillWanted(world, user, id)),
    pet: user.pet ? { kind: user.pet.kind, lv: user.pet.lv ?? 0 } : null,
    avaTier: avaTierOf(user),
    songTier: songTierOf(user),
    stackSlots: stackSlotsOf(user),
    stackFx: stackFxOf(user),
    founder: isFounder(world, user.id),
    coowner,
    // Bots never connect: they are as they were made.
    status: live?.status ?? (user.bot ? user.status : 'offline'),
    customStatus: live?.customStatus ?? user.customStatus,
    activity: live?.activity ?? null,
    bio: hidesBio ? '' : user.bio,
    privateProfile: hidesBio,
    privacy: { dms: privacyOf(user, 'dms'), friends: privacyOf(user, 'friends'), invites: privacyOf(user, 'invites') },
    minor: isMinor(user),
    birthday: user.showBirthday === false || (isMinor(user) && !close) ? '' : user.birthday,
    commendCount: user.commends.length,
    views: user.profileViews.count,
    visitors: user.showVisitors && close ? user.profileViews.recent : [],
    gamer: pick(user, GAMER),
    comp: pick(user, COMP),
    shelves: {
      playing: user.shelfPlaying,
      backlog: user.shelfBacklog,
      wishlist: user.shelfWishlist,
      reviews: user.shelfReviews,
    },
    ...((close || (coowner && user.showDiamonds)) && { diamonds: balanceOf(world, user) }),
    msgCount: messagesByAuthor(world.store.messages, user.id).length,
    nameHistory: user.nameHistory?.slice(0, 10) ?? [],
    streak: user.loginStreak.n,
    verifiedHuman: !!user.email && !!user.totp,
    joinPos: placeOf(world, user),
  }
}

/** Puts a visit first among the last two hundred. */
function countView(world: World, user: User, by: string) {
  // The count grows with each call, while the list keeps one entry per visitor, the latest. Three
  // visits by the same person give a count of 3 and one entry.
  const { count, recent } = user.profileViews
  user.profileViews = {
    count: count + 1,
    recent: [{ by, at: now() }, ...recent.filter((own) => own.by !== by)].slice(0, 200),
  }
  world.save()
}

/**
 * Treats a bot like someone who does not exist, so bots can be neither visited nor praised.
 */
const personOr404 = (world: World, id: string) => {
  const user = userById(world, id)
  return user && !user.bot ? user : refuse(404, 'not found')
}

export function publicProfiles(world: World) {
  const { http } = world

  http.get('/api/users/:id', ({ me, params, query }) => {
    const user = userById(world, params.id) ?? refuse(404, 'not found')
    // Counted before the profile is built, so the answer already includes this visit. There is no
    // daily limit here, unlike in the route below.
    if (query.view === '1' && user.id !== me.id && !user.bot) countView(world, user, me.id)
    return { user: publicProfile(world, user, me) }
  })

  http.post('/api/profile/:id/view', ({ me, params }) => {
    const user = personOr404(world, params.id)
    // The list has at most one entry for each visitor, so the one found is their latest visit.
    const last = user.profileViews.recent.find(({ by }) => by === me.id)
    // Counts again only after more than a day. A look with view=1 renews the entry as well, and so
    // puts off the next visit counted here. The answer is the same either way.
    if (user.id !== me.id && (!last || Date.now() - Date.parse(last.at) > DAY)) countView(world, user, me.id)
    return { ok: true }
  })

  http.get('/api/users/:id/views', ({ me, params }) => {
    const { id, profileViews } = userById(world, params.id) ?? refuse(404, 'not found')
    const staff = isStaff(world, me.id)
    // Comes before the question of perks, so a stranger hears 403 whatever they have bought.
    if (id !== me.id && !staff) refuse(403, 'your own profile only')
    const owns = (perk: string) => me.entitlements.includes(perk)
    // The perks are those of whoever asks, who can only be the owner of the profile by now, or
    // staff, who need none.
    if (!staff && !owns('views_t1') && !owns('views_t2')) refuse(402, 'Profile Views lives in 💎 Shop → Upgrades')
    const { count, recent } = profileViews
    // The full list holds up to 200 visitors; the newest 50 are given out.
    return staff || owns('views_t2') ? { count, views: recent.slice(0, 50) } : { count }
  })

  http.post('/api/users/:id/commend', ({ me, params, body }) => {
    const user = personOr404(world, params.id)
    if (user.id === me.id) refuse(400, 'commend others, not yourself')
    // Kept on the person praised, with the giver first, so that the wait holds for each pair and
    // not for the giver as a whole.
    const key = `${me.id}:${user.id}`
    // Someone who never gave praise here counts from 0, which is long past any week.
    if (Date.now() - (user.commendGiven[key] ?? 0) < 7 * DAY) refuse(429, 'one commend per player per week')
    // An unknown or missing kind becomes 'gg' and is not refused.
    const kind = word(fields(body).kind, ['gg', 'shot', 'whole'], 'gg')
    // The list holds at most 200, and the number answered below stops there too.
    user.commends = [...user.commends, { by: me.id, kind, at: now() }].slice(0, 200)
    // The new time stands last, so it wins over an older one under the same key; the hundred
    // latest entries are kept.
    user.commendGiven = Object.fromEntries([...Object.entries(user.commendGiven), [key, Date.now()]].slice(-100))
    world.save()
    return { ok: true, commends: user.commends.length }
  })
}
