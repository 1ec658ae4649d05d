/** Households: people who share an address or a device, and with them one purse. */
import type { User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'
import { isStaff } from './staff.ts'

/** Ids of its accounts, the oldest first: it holds the purse. */
type Household = readonly string[]

/** By user id, for everyone who shares something. Made at the first question after a change, forgotten at the next. */
const grouping = memory(() => ({ households: undefined as Map<string, Household> | undefined }))

/** To be called whenever addresses, devices or accounts change. */
export const bumpHousehold = (world: World) => {
  grouping(world).households = undefined
}

/** People who share an address or a device, directly or through others. */
function sharers(people: readonly User[]): Set<User[]> {
  const groups = new Map<User, User[]>()
  const groupOf = (user: User) => {
    const group = groups.get(user) ?? [user]
    groups.set(user, group)
    return group
  }
  function join(user: User, other: User) {
    const [one, two] = [groupOf(user), groupOf(other)]
    if (one === two) return
    const [large, small] = one.length > two.length ? [one, two] : [two, one]
    for (const moved of small) {
      large.push(moved)
      groups.set(moved, large)
    }
  }
  const share = (firsts: Map<string, User>, user: User, key: string) => {
    const first = firsts.get(key)
    if (first) join(user, first)
    else firsts.set(key, user)
  }
  const [byEmail, byDevice] = [new Map<string, User>(), new Map<string, User>()]
  for (const user of people) {
    if (user.email) share(byEmail, user, user.email.toLowerCase())
    for (const device of user.deviceIds) share(byDevice, user, device)
  }
  return new Set(groups.values())
}

function group(world: World) {
  const people = world.store.users.filter((user) => !user.bot)
  const households = new Map<string, Household>()
  for (const accounts of sharers(people)) {
    accounts.sort((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt) || people.indexOf(a) - people.indexOf(b))
    const household = accounts.map(({ id }) => id)
    for (const id of household) households.set(id, household)
  }
  return households
}

function householdOf(world: World, userId: string): Household {
  const state = grouping(world)
  state.households ??= group(world)
  return state.households.get(userId) ?? [userId]
}

export const householdSizeOf = (world: World, userId: string) => householdOf(world, userId).length

/**
 * Oldest first. Founder and co-owners keep their own purses, and so does everyone in their household:
 * there only the oldest account answers for all.
 */
export function householdMembersOf(world: World, userId: string): Household {
  const household = householdOf(world, userId)
  const isExempt = household[0] !== userId && household.some((id) => isStaff(world, id))
  return isExempt ? [userId] : household
}

/** Remembers where someone signed in from. */
export function recordDevice(world: World, user: User, deviceId: string, ip: string) {
  if (user.bot) return
  const [device, address] = [deviceId.slice(0, 64), ip.slice(0, 64)]
  if (device && !user.deviceIds.includes(device)) {
    user.deviceIds = [...user.deviceIds, device].slice(-5)
    bumpHousehold(world)
    world.save()
  }
  // Most connections come from where the last one came from, and there is nothing to write.
  if (!address || address === user.lastIp) return
  user.lastIp = address
  world.save()
}

/** The household's oldest account that still exists. */
export const oldestMemberOf = (world: World, userId: string) =>
  householdMembersOf(world, userId)
    .map((id) => userById(world, id))
    .find((user) => !!user)
