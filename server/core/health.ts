/** How the world is doing, for pages that choose one and people who wonder. */
import { isThere } from '../../common/gateway.ts'
import { userById } from './look-ups.ts'
import type { World } from './world.ts'

/** People who are here for all to see; invisible ones and bots don't count. */
export const presenceOnlineIds = (world: World) =>
  [...world.gateway.presence]
    .filter(([id, { status }]) => isThere(status) && !userById(world, id)?.bot)
    .map(([id]) => id)

export function health(world: World) {
  world.http.get('/api/health', { open: true }, () => ({ ok: true, online: presenceOnlineIds(world).length }))
}
