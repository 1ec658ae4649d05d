/** Every perk that this world knows: the built-in ones, and those that its people made. */
import { builtIn } from '../../common/perks/catalogue.ts'
import type { Perk } from '../../common/perks/perk.ts'
import type { World } from '../core/world.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    customPerks?: Perk[]
  }
}

/** Perks made here, oldest first. Their makers add to this list; nothing leaves it. */
export function customPerks({ store }: World): Perk[] {
  if (!Array.isArray(store.customPerks)) store.customPerks = []
  return store.customPerks
}

export const perkById = (world: World, id: string) => builtIn(id) ?? customPerks(world).find((perk) => perk.id === id)
