/** A channel's last messages as a public feed, where its moderators allow it. */
import type { World } from '../core/world.ts'

export function feed(_world: World) {}
