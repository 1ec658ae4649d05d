/** Whether one account may reach another: by message, as a friend, or with an invite. */
import type { Friendship } from '../../common/records/message.ts'
import type { Store } from '../../common/records/store.ts'
import type { User } from '../../common/records/user.ts'
import { guildsOf, memberOf } from '../core/look-ups.ts'
import { index } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { isStaff } from './staff.ts'

type Block = Store['blocks'][number]

/**
 * The values each way accepts; only messages can be narrowed to friends or to verified accounts.
 */
export const PRIVACY_LEVELS = {
  dms: ['public', 'servers', 'friends', 'verified', 'nobody'],
  friends: ['public', 'servers', 'nobody'],
  invites: ['public', 'servers', 'nobody'],
} as const
type Way = keyof typeof PRIVACY_LEVELS

/**
 * A setting that isn't on the list for its way counts as public: 'friends' is valid for dms, but
 * for invites it falls back.
 */
export const privacyOf = (user: User, way: Way) =>
  PRIVACY_LEVELS[way].find((level) => level === user.privacy[way]) ?? 'public'

/** Someone's age by the year of birth alone; nothing for bots and for people who gave none that can be. */
function yearsOf({ bot, birthYear }: User) {
  const [year, born] = [new Date().getUTCFullYear(), Number(birthYear)]
  // An empty year becomes 0, which is an integer, so the lower bound is what rejects it.
  const isKnown = !bot && Number.isInteger(born) && born >= 1900 && born <= year
  return isKnown ? year - born : undefined
}
/**
 * An unknown age makes someone neither minor nor adult: 18 stands in here and 0 below, and each
 * makes its test false.
 */
export const isMinor = (user: User) => (yearsOf(user) ?? 18) < 18
export const isAdult = (user: User) => (yearsOf(user) ?? 0) >= 18

const TURNED_OFF = {
  dms: 'has DMs turned off',
  friends: 'is not taking friend requests',
  invites: 'is not taking invites',
} as const

/**
 * Filed under both people, so either one finds it; a block is filed under the person who made it
 * alone.
 */
const friendshipsByPerson = index<Friendship>(({ userId, friendId }) => [userId, friendId])
const blocksByPerson = index<Block>(({ userId }) => [userId])

/** Someone's friendships and requests, both ways. */
export const friendshipsOf = (world: World, userId: string) =>
  friendshipsByPerson(world.store.friends, userId).map((friendship) => world.handOut(friendship))

/**
 * Without the first condition anyone with one accepted friendship would be their own friend, since
 * their id is in it.
 */
export const areFriends = (world: World, a: string, b: string) =>
  a !== b &&
  friendshipsOf(world, a).some(
    ({ userId, friendId, status }) => status === 'accepted' && [userId, friendId].includes(b),
  )

export const blocksOf = (world: World, userId: string) => blocksByPerson(world.store.blocks, userId)

export const hasBlocked = (world: World, userId: string, blockedId: string) =>
  blocksOf(world, userId).some((block) => block.blockedId === blockedId)

export const shareGuild = (world: World, a: string, b: string) => guildsOf(world, a).some((guild) => memberOf(guild, b))

/** Why `actor` may not reach `target` in that way; null when they may. */
export function contactProblem(world: World, actor: User, target: User, way: Way): string | null {
  if (actor.id === target.id) return null
  // A block in either direction counts, and it is tested before the staff exemption, so it holds
  // for staff too.
  if (hasBlocked(world, actor.id, target.id) || hasBlocked(world, target.id, actor.id)) return 'blocked'
  if (isStaff(world, actor.id)) return null
  const friends = areFriends(world, actor.id, target.id)
  const together = shareGuild(world, actor.id, target.id)
  // Stands before the privacy setting, so a minor whose setting is public is still covered.
  // Friends pass, and a shared guild opens the way for friend requests only: an adult from the
  // same guild may send one, but not a message or an invite.
  if (isMinor(target) && isAdult(actor) && !friends && !(way === 'friends' && together)) return 'minor protected'
  switch (privacyOf(target, way)) {
    case 'nobody':
      return TURNED_OFF[way]
    case 'verified':
      return actor.email ? null : 'verified email required'
    case 'friends':
      return friends ? null : 'only takes messages from friends'
    case 'servers':
      return together ? null : 'same servers only'
    default:
      return null
  }
}
