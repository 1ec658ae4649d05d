/** The second factor: codes from an authenticator, and backup codes for when it is lost. */
import type { World } from '../core/world.ts'

export function twoFactor(_world: World) {}
