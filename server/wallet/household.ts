/** A household shares one purse: who belongs to it, and who keeps the purse when the account that held it goes. */
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { householdMembersOf } from '../people/households.ts'
import { walletOf } from '../people/purse.ts'

/**
 * To be called while the account still stands. Whoever shared its purse earned part of what is in it, and what they
 * used up of its limits stays used up.
 */
export function passOnPurse(world: World, userId: string) {
  const holder = userById(world, userId)
  const heir = householdMembersOf(world, userId)
    .filter((id) => id !== userId)
    .map((id) => userById(world, id))
    .find((user) => user && walletOf(world, user).id === userId)
  if (!holder || !heir) return
  const { earnMonth, capStreak, lastDaily, giftDay } = holder
  Object.assign(heir, { earnMonth, capStreak, lastDaily, giftDay, diamonds: heir.diamonds + holder.diamonds })
  holder.diamonds = 0
}

export function household(world: World) {
  world.http.get('/api/household', ({ me }) => {
    const holder = walletOf(world, me).id
    return {
      household: householdMembersOf(world, me.id)
        .map((id) => userById(world, id))
        .filter((user) => !!user)
        .map(({ id, username, discriminator }) => ({ id, username, discriminator, main: id === holder })),
    }
  })
}
