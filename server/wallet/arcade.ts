/** Play that pays: what an hour at the games is worth, and how far someone is. */
import type { World } from '../core/world.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Seconds of play that were not paid yet, and all there ever were. */
    arcadeBank?: number
    arcadeLife?: number
  }
}

/** Diamonds for each block of play. */
export const ARCADE_BLOCK_PAY = 1_000

export function arcade(world: World) {
  world.http.get('/api/arcade/status', ({ me }) => ({
    banked: me.arcadeBank ?? 0,
    lifetime: me.arcadeLife ?? 0,
    block: world.settings.arcadeBlockS,
    rate: ARCADE_BLOCK_PAY,
  }))
}
