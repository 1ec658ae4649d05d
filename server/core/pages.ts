/** What the world serves from disk: the page, its files, and the uploads. */
import type { World } from './world.ts'

export function pages(_world: World) {}
