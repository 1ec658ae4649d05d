/** Paying out: gifts, prizes and refunds. They were someone's before, so that no cap on earning touches them. */
import type { User } from '../../common/records/user.ts'
import type { World } from '../core/world.ts'
import { walletOf } from '../people/purse.ts'
import { note, tellBalance } from './spending.ts'

/** Puts diamonds into the purse that someone spends from. */
export function credit(world: World, user: User, amount: number) {
  walletOf(world, user).diamonds += amount
  world.save()
  tellBalance(world, user)
}

/** The same, written down where the household keeps its purse. */
export function payDiamonds(world: World, user: User, amount: number, reason: string) {
  note(walletOf(world, user), amount, reason)
  credit(world, user, amount)
}
