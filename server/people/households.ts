/** Households: people who share an address or a device, and with them one purse. */
import type { User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'
import { isStaff } from './staff.ts'

interface Household {
  /** Oldest account first: it holds the purse. */
  members: string[]
  /** Founder and co-owners keep their own purses, and so does everyone in their household. */
  exempt: boolean
}

/** By user id. Made at the first question after a change, and forgotten at the next one. */
const grouping = memory(() => ({ households: undefined as Map<string, Household> | undefined }))

/** To be called whenever addresses, devices, accounts or co-owners change. */
export const bumpHousehold = (world: World) => {
  grouping(world).households = undefined
}

/** What ties a person to others: an address, a device. */
const ties = (user: User) => [
  ...(user.email ? [`mail ${user.email.toLowerCase()}`] : []),
  ...user.deviceIds.map((device) => `device ${device}`),
]

function group(world: World) {
  const people = world.store.users.filter((user) => !user.bot)
  const parent = new Map(people.map((user) => [user.id, user.id]))
  const root = (id: string): string => {
    const above = parent.get(id) ?? id
    if (above === id) return id
    const top = root(above)
    parent.set(id, top)
    return top
  }
  const claimed = new Map<string, string>()
  for (const user of people) {
    for (const tie of ties(user)) {
      const other = claimed.get(tie)
      if (other) parent.set(root(user.id), root(other))
      else claimed.set(tie, user.id)
    }
  }
  const groups = new Map<string, User[]>()
  for (const user of people) groups.set(root(user.id), [...(groups.get(root(user.id)) ?? []), user])

  const households = new Map<string, Household>()
  for (const accounts of groups.values()) {
    const members = accounts.sort((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt)).map(({ id }) => id)
    const household = { members, exempt: members.some((id) => isStaff(world, id)) }
    for (const id of members) households.set(id, household)
  }
  return households
}

function householdOf(world: World, userId: string): Household {
  const state = grouping(world)
  state.households ??= group(world)
  return state.households.get(userId) ?? { members: [userId], exempt: false }
}

export const householdSizeOf = (world: World, userId: string) => householdOf(world, userId).members.length

/** Oldest first. In an exempt household only the oldest account answers for all. */
export function householdMembersOf(world: World, userId: string) {
  const { members, exempt } = householdOf(world, userId)
  return exempt && members[0] !== userId ? [userId] : members
}

/** Remembers where someone signed in from. */
export function recordDevice(world: World, user: User, deviceId: string, ip: string) {
  if (user.bot) return
  const device = deviceId.slice(0, 64)
  if (device && !user.deviceIds.includes(device)) {
    user.deviceIds = [...user.deviceIds, device].slice(-5)
    bumpHousehold(world)
  }
  if (ip) user.lastIp = ip.slice(0, 64)
  world.save()
}

/** The household's oldest account that still exists. */
export const oldestMemberOf = (world: World, userId: string) =>
  householdMembersOf(world, userId)
    .map((id) => userById(world, id))
    .find((user) => !!user)
