/** The staff's hold on backups. */
import type { World } from '../core/world.ts'

export function backups(_world: World) {}
