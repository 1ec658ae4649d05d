/** Spending diamonds: can it be paid, take it, and write it down. */
import type { User } from '../../common/records/user.ts'
import { now } from '../core/ids.ts'
import type { World } from '../core/world.ts'
import { balanceOf, walletOf } from '../people/purse.ts'
import { isStaff } from '../people/staff.ts'

/** Founder and co-owners spend freely. */
export const canAfford = (world: World, user: User | undefined, amount: number) =>
  !!user && (isStaff(world, user.id) || balanceOf(world, user) >= amount)

/** Puts a transaction first in an account's own list of the last twenty. */
export function note(user: User, amount: number, reason: string) {
  user.diamondTx = [{ amount, reason, at: now() }, ...user.diamondTx].slice(0, 20)
}

/**
 * Takes diamonds and notes what for. To be called with the payer's wallet locked and `canAfford` asked,
 * as the last step of a request.
 */
export function chargeDiamonds(world: World, user: User, amount: number, reason: string) {
  if (!(amount > 0) || !Number.isFinite(amount)) return
  if (!isStaff(world, user.id)) walletOf(world, user).diamonds -= amount
  note(user, -amount, reason)
  world.save()
  tellBalance(world, user)
}

export const tellBalance = (world: World, user: User) =>
  world.emit(`user:${user.id}`, 'wallet', { balance: balanceOf(world, user) })
