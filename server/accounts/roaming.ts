/** Bringing an account over from another world. */
import type { World } from '../core/world.ts'

export function roaming(_world: World) {}
