/** The vault sale: three perks for less, for a week. The next one is drawn when someone looks after it ended. */
import { PERKS } from '../../common/perks/catalogue.ts'
import type { World } from '../core/world.ts'
import { vaultSale } from './prices.ts'

const WEEK = 7 * 24 * 60 * 60 * 1_000
const MOST = 3

const POOL = PERKS.filter(
  ({ id, kind, hidden }) => !hidden && kind !== 'badge' && /^(banner|glow|frame|deco)_|_t[1-5]$/.test(id),
).map(({ id }) => id)

function draw() {
  const pool = [...POOL]
  return Array.from({ length: MOST }, () => pool.splice(Math.floor(Math.random() * pool.length), 1)).flat()
}

export function vaultTick(world: World) {
  const running = vaultSale(world)
  if (running && Date.now() < running.until) return running
  const sale = { perkIds: draw(), pct: 20, until: Date.now() + WEEK }
  world.store.vaultSale = sale
  world.save()
  return sale
}

export function vault(world: World) {
  world.http.get('/api/vault', () => ({ sale: vaultTick(world) }))
}
