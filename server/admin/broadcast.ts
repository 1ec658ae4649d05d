/** The banner that staff put at the top of every page for a while. */
import { uid } from '../core/ids.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { staffOnly } from './discipline.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** `until` in epoch milliseconds; `by` is a staff member's id. */
    announce?: { id: string; text: string; until: number; by: string } | null
  }
}

const WEEK = 7 * 24 * 60

export function broadcast(world: World) {
  const { http } = world

  http.get('/api/announce', { open: true }, () => {
    const { announce } = world.store
    return { announce: announce && announce.until > Date.now() ? { id: announce.id, text: announce.text } : null }
  })

  http.post('/api/admin/announce', ({ me, body }) => {
    staffOnly(world, me, 'founder + co-owners only')
    const given = fields(body)
    const words = text(given.text, 200)
    const minutes = Math.max(5, whole(given.minutes, -1, WEEK, 0) || 60)
    const announce = words ? { id: uid('an'), text: words, until: Date.now() + minutes * 60_000, by: me.id } : null
    world.store.announce = announce
    world.save()
    return { ok: true, announce }
  })
}
