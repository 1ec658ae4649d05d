/** The account's own view of itself, which only its owner is sent. */
import { avaTierOf, songTierOf, stackFxOf, stackSlotsOf } from '../../common/capacities.ts'
import type { SelfUser, User } from '../../common/records/user.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from './purse.ts'
import { coownerIds, isFounder } from './staff.ts'

export function selfUser(world: World, user: User): SelfUser {
  // What is named here stays on the server, and everything else on the record is sent. A new
  // secret field must be added to this list. Of totp, the owner learns only whether it is set.
  const { totp, totpBackup, steamApiKey, passkeys, modNotes, ...own } = user
  return {
    ...own,
    diamonds: balanceOf(world, user),
    hasTotp: !!totp,
    founder: isFounder(world, user.id),
    coowner: coownerIds(world).includes(user.id),
    stackSlots: stackSlotsOf(user),
    stackFx: stackFxOf(user),
    avaTier: avaTierOf(user),
    songTier: songTierOf(user),
  }
}
