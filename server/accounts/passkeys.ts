/** Passkeys: logging in with a device instead of a password. */
import type { World } from '../core/world.ts'

export function passkeys(_world: World) {}
