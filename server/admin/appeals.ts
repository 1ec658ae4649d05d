/** Appeals: the one thing that a banned account can still send, and how staff decide on it. */
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { fields, text } from '../core/read.ts'
import { remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { isFounder } from '../people/staff.ts'
import { handle, staffOnly } from './discipline.ts'

interface BanAppeal {
  id: string
  userId: string
  text: string
  at: string
  status: 'open' | 'unbanned' | 'dismissed' | 'expired'
  /** Epoch milliseconds. */
  deadline: number
  /** The staff members who acted on it. */
  reviewers: string[]
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** Newest first. */
    appeals?: BanAppeal[]
  }
}

const MOST = 100
/** Whoever has more than these makes room for others before anyone else does. */
const FAIR = 3
const HOUR = 60 * 60 * 1_000
const WEEK = 7 * 24 * HOUR

/** The oldest appeal makes room, but nobody pushes others out with a burst of their own. */
function within(appeals: BanAppeal[], userId: string) {
  if (appeals.length <= MOST) return appeals
  const own = appeals.filter((appeal) => appeal.userId === userId)
  const last = own.length > FAIR ? own.at(-1) : appeals.at(-1)
  return appeals.filter((appeal) => appeal !== last)
}

export function appeals(world: World) {
  const { http } = world
  const all = () => world.store.appeals ?? []

  http.post('/api/appeals', ({ me, body }) => {
    const words = text(fields(body).text, 500) || refuse(400, 'say something')
    const appeal: BanAppeal = {
      ...{ id: uid('ap'), userId: me.id, text: words, at: now() },
      ...{ status: 'open', deadline: Date.now() + WEEK, reviewers: [] },
    }
    world.store.appeals = within([appeal, ...all()], me.id)
    world.save()
    return { ok: true }
  })

  http.get('/api/admin/appeals', ({ me }) => {
    staffOnly(world, me)
    return { appeals: all().map((appeal) => ({ ...appeal, username: handle(world, appeal.userId) })) }
  })

  http.post('/api/admin/appeals/:id', ({ me, params, body }) => {
    staffOnly(world, me)
    const appeal = all().find(({ id }) => id === params.id) ?? refuse(404, 'not found')
    if (appeal.status !== 'open') refuse(400, 'already decided')
    appeal.reviewers = [...new Set([...appeal.reviewers, me.id])]
    world.save()
    if (fields(body).action !== 'unban') {
      appeal.status = 'dismissed'
      return { ok: true }
    }
    if (appeal.reviewers.length < 2 && !isFounder(world, me.id))
      return { ok: true, pending: true, note: 'first vote recorded — a second staffer must confirm' }
    remove(world.store.globalBans, ({ userId }) => userId === appeal.userId)
    appeal.status = 'unbanned'
    return { ok: true }
  })

  world.every('appeal deadlines', HOUR, () => {
    const late = all().filter(({ status, deadline }) => status === 'open' && deadline < Date.now())
    for (const appeal of late) appeal.status = 'expired'
    if (late.length) world.save()
  })
}
