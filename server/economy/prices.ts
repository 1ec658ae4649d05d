/** What a perk costs in this world right now. */
import type { Perk } from '../../common/perks/perk.ts'
import { priceAt, type VaultSale } from '../../common/perks/prices.ts'
import type { World } from '../core/world.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** The last sale that was drawn. It may be over. */
    vaultSale?: VaultSale
  }
}

/** The stored sale, if it is one. */
export function vaultSale({ store: { vaultSale: sale } }: World) {
  return typeof sale?.until === 'number' && Array.isArray(sale.perkIds) ? sale : undefined
}

export const perkPrice = (world: World, perk: Partial<Perk> | undefined) => priceAt(perk, vaultSale(world), Date.now())
