/** The showcase: a few badges and perks that someone puts forward on their profile. */
import { fields, texts } from '../core/read.ts'
import type { World } from '../core/world.ts'

const MOST = 5

export function showcase(world: World) {
  world.http.post('/api/auth/showcase', ({ me, body }) => {
    const owned = new Set([...me.badges, ...me.entitlements])
    me.showcase = texts(fields(body).badges, MOST, 100).filter((id) => owned.has(id))
    world.save()
    return { ok: true, showcase: me.showcase }
  })
}
