/** Rooms: a page of one's own with a background and some decorations on it, for others to visit. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, link, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'

interface RoomItem {
  decoId: string
  /** Where it hangs, in percent of the room's width and height. */
  x: number
  y: number
}

interface Room {
  bg: string
  items: RoomItem[]
  /** Views by others. */
  visitors: number
}

declare module '../../common/records/user.ts' {
  interface Extras {
    room?: Room
  }
}

const MOST = 12

const roomOf = (user: User): Room => user.room ?? { bg: '', items: [], visitors: 0 }
const percent = (value: unknown) => Math.min(100, Math.max(0, Number(typeof value === 'object' ? 0 : value) || 0))

/** Only what its owner has hangs in a room. */
const itemsOf = ({ entitlements }: User, given: readonly unknown[]) =>
  given
    .slice(0, MOST)
    .map(fields)
    .map(({ decoId, x, y }): RoomItem => ({ decoId: raw(decoId, 40), x: percent(x), y: percent(y) }))
    .filter(({ decoId }) => entitlements.includes(decoId))

export function rooms(world: World) {
  const { http } = world

  http.get('/api/users/:id/room', ({ me, params }) => {
    const owner = userById(world, params.id)
    if (!owner || owner.bot) return refuse(404, 'not found')
    const room = roomOf(owner)
    if (owner.id !== me.id) {
      owner.room = { ...room, visitors: room.visitors + 1 }
      world.save()
    }
    return { room: roomOf(owner), owner: owner.username }
  })

  http.post('/api/auth/room', ({ me, body }) => {
    const given = fields(body)
    const room = roomOf(me)
    me.room = {
      ...room,
      bg: given.bg === undefined ? room.bg : (link(given.bg) ?? room.bg),
      items: Array.isArray(given.items) ? itemsOf(me, given.items) : room.items,
    }
    world.save()
    return { ok: true, room: me.room }
  })
}
