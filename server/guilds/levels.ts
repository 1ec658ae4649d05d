/** Server levels: what the boosts of a guild add up to. */
import type { World } from '../core/world.ts'

export function levels(_world: World) {}
