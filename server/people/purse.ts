/** Whose diamonds someone spends: their own, or their household's. */
import type { User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { householdMembersOf } from './households.ts'
import { isFounder, isStaff, UNLIMITED } from './staff.ts'

/**
 * The account that holds the money: the household's oldest. `diamonds` is always an account's own money;
 * no copies are kept, so that a household which splits and joins again makes none.
 */
export function walletOf(world: World, user: User): User {
  if (isFounder(world, user.id)) user.diamonds = UNLIMITED
  if (user.bot || isStaff(world, user.id)) return user
  return userById(world, householdMembersOf(world, user.id)[0] ?? '') ?? user
}

/** What someone can spend, as every view shows it. */
export const balanceOf = (world: World, user: User) => walletOf(world, user).diamonds
