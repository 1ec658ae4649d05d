/** One-time codes that log in without a password. */
import type { World } from '../core/world.ts'

export function codes(_world: World) {}
