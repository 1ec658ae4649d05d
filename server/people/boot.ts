/** What is put in order each time a store is loaded. */
import type { World } from '../core/world.ts'

export function boot(_world: World) {}
