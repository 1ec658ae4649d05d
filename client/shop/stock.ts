/** What the shop has: perks and bundles with today's prices. */
import type { Bundle } from '../../common/perks/bundles.ts'
import type { Perk } from '../../common/perks/perk.ts'
import type { VaultSale } from '../../common/perks/prices.ts'
import { api } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { knowSelf } from '../people/own.ts'
import { knowMade } from '../people/perks.ts'

export interface PricedPerk extends Perk {
  price: number
}
export interface ValuedBundle extends Bundle {
  /** What its perks cost one by one. */
  value: number
}

interface Stock {
  perks: readonly PricedPerk[]
  bundles: readonly ValuedBundle[]
  sale: VaultSale | undefined
}

interface Answer {
  perks: PricedPerk[]
  /** What the person owns. */
  mine: string[]
  /** Perks that would do nothing in this world. */
  idle: string[]
  bundles: ValuedBundle[]
}

export const stock = fetched(async (): Promise<Stock> => {
  // Looking at the sale may start one, which the prices then know of.
  const { sale } = await api<{ sale?: VaultSale }>('GET', '/api/vault').catch(() => ({ sale: undefined }))
  const all = await api<Answer>('GET', '/api/perks')
  knowMade(all.perks)
  knowSelf({ entitlements: all.mine })
  const perks = all.perks.filter(({ id }) => !all.idle.includes(id))
  const offered = new Set(perks.map(({ id }) => id))
  return { perks, sale, bundles: all.bundles.filter(({ items }) => items.every((id) => offered.has(id))) }
})
