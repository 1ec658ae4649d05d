/** The account's own view of itself, which only its owner is sent. */
import { avaTierOf, songTierOf, stackFxOf, stackSlotsOf } from '../../common/capacities.ts'
import type { SelfUser, User } from '../../common/records/user.ts'
import type { World } from '../core/world.ts'
import { coownerIds, isFounder, UNLIMITED } from './staff.ts'

export function selfUser(world: World, user: User): SelfUser {
  const { totp, totpBackup, steamApiKey, ...own } = user
  const founder = isFounder(world, user.id)
  return {
    ...own,
    diamonds: founder ? UNLIMITED : user.diamonds,
    hasTotp: !!totp,
    founder,
    coowner: coownerIds(world).includes(user.id),
    stackSlots: stackSlotsOf(user),
    stackFx: stackFxOf(user),
    avaTier: avaTierOf(user),
    songTier: songTierOf(user),
  }
}
