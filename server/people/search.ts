/** Finding people, and the card with which someone is found. */
import type { World } from '../core/world.ts'

export function search(_world: World) {}
