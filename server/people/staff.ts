/** Who runs the world: the founder, the co-owners beside them, and the legends they honour. */
import type { DiamondTx, User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

/** Owns the first guild of every world, and is never its founder. */
export const DEMO = 'u_demo'

/** What the founder's wallet always holds. */
export const UNLIMITED = 999_999_999

/** Perks that staff may give to a legend, on top of what the legend bought. */
export const LEGEND_GRANTABLE = [
  'banner_aurora',
  'banner_lava',
  'banner_nebula2',
  'banner_prism',
  'banner_galaxy',
  'glow_rainbow',
  'glow_gold',
  'glow_neon',
  'frame_dragon',
  'frame_unicorn',
  'frame_diamond',
  'deco_starburst',
  'deco_prism',
  'plate_royal',
  'plate_gold',
  'fx_galaxy',
  'appicon_legend',
  'appicon_crown',
] as const

/** Titles that only the founder may bear. */
export const isReservedTitle = (title: string) => /\b(god|founder)\b/i.test(title)
/** Staff give this word to people who may share games. */
export const hasRomTitle = ({ title }: Pick<User, 'title'>) => /\broms\b/i.test(title)

/** Nobody whom another world brought here can end up running this one. */
const isPerson = (user: User | undefined): user is User => !!user && !user.bot && user.id !== DEMO && !user.home

function oldestPerson(world: World) {
  let oldest: User | undefined
  for (const user of world.store.users) {
    if (isPerson(user) && (!oldest || user.createdAt < oldest.createdAt)) oldest = user
  }
  return oldest
}

/** The configured name's account, else the oldest person's: settled once, and moved only when that account is gone. */
export function founderId(world: World): string | null {
  const { store, settings } = world
  const pinned = store.founderId === DEMO ? undefined : store.founderId
  if (pinned && isPerson(userById(world, pinned))) return pinned
  const named = (user: User) => isPerson(user) && user.username.toLowerCase() === settings.founderName.toLowerCase()
  const founder = (!pinned && settings.founderName && store.users.find(named)) || oldestPerson(world)
  if (!founder) return null
  store.founderId = founder.id
  world.save()
  return founder.id
}

export const isFounder = (world: World, userId: string) => !!userId && userId === founderId(world)
export const coownerIds = (world: World) => world.store.coowners.map((seat) => seat.userId)
/** The founder and the co-owners. */
export const isStaff = (world: World, userId: string) =>
  isFounder(world, userId) || (!!userId && world.store.coowners.some((seat) => seat.userId === userId))

export function isLegend(world: World, userId: string) {
  const user = userById(world, userId)
  return !!user && !user.bot && user.entitlements.includes('class_legend')
}

export const founderBal = (world: World) => (founderId(world) ? UNLIMITED : 0)
export const coownerName = (world: World, userId: string) => userById(world, userId)?.username ?? userId

/** What an account sees of its transactions: the founder's gifts stay quiet. */
export const publicHistory = (world: World, user: User): DiamondTx[] =>
  isFounder(world, user.id) ? user.diamondTx.filter(({ reason }) => !reason.startsWith('gift-sent:')) : user.diamondTx
