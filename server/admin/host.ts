/** What staff see of the machine: faults, and what changed in this version. */
import type { World } from '../core/world.ts'

export function host(_world: World) {}
