/** A way back in for people who lost their password. */
import type { World } from '../core/world.ts'

export function recovery(_world: World) {}
