/** Relays for calls between people who can't reach one another: the owner's, or the best of those that members lend. */
import { createHmac } from 'node:crypto'
import type { FleetBox, RelayStat } from '../../common/records/fleet.ts'
import { refuse } from '../core/http.ts'
import { fields, raw, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** Lent machines, in the order in which they were offered. */
    fleet?: FleetBox[]
    /** By a relay's id, or by the way that a connection found without one. */
    relayStats?: Record<string, RelayStat>
  }
}

const DAY = 86_400
const MOST_SAMPLES = 500
const MOST_KEYS = 1_000
/** For reports that name no way: the relay of last resort, which is open to all. */
const PUBLIC = 'public'

const statsOf = (world: World) => {
  world.store.relayStats ??= {}
  return world.store.relayStats
}

/** How well connections by that way go; null without any. */
export function relayScore(world: World, key: string) {
  const stats = statsOf(world)
  const stat = Object.hasOwn(stats, key || 'none') ? stats[key || 'none'] : undefined
  const n = stat ? stat.ok + stat.fail : 0
  return stat && n ? { rate: stat.ok / n, ms: Math.round(stat.ms / n), n } : null
}

/** Old samples weigh less and less. */
function fade(stat: RelayStat) {
  for (const part of ['ok', 'fail', 'ms'] as const) stat[part] = Math.round(stat[part] / 2)
  stat.n = stat.ok + stat.fail
}

function note(world: World, key: string, ok: boolean, ms: number) {
  const stats = statsOf(world)
  if (!Object.hasOwn(stats, key) && Object.keys(stats).length >= MOST_KEYS) return
  const stat = Object.hasOwn(stats, key) ? stats[key] : undefined
  const next = stat ?? { ok: 0, fail: 0, ms: 0, n: 0 }
  next[ok ? 'ok' : 'fail']++
  next.ms += ms
  next.n++
  if (next.n > MOST_SAMPLES) fade(next)
  stats[key] = next
  world.save()
}

/** A new machine gets a fair chance. */
const UNTRIED = { rate: 1, ms: 1_500, n: 0 }

/** What counts, most first; the smaller figure wins. */
function rank(world: World, { id, status, fails, lastOk }: FleetBox) {
  const { rate, ms, n } = relayScore(world, id) ?? UNTRIED
  const isPoor = rate < 0.4 && n >= 10
  return [isPoor ? 1 : 0, status === 'live' ? 0 : 1, -rate, ms, fails || 0, -(lastOk || 0)]
}

function bestRelay(world: World) {
  const boxes = (world.store.fleet ?? []).flatMap((box) =>
    box.turn?.host && (box.status === 'live' || box.status === 'probation')
      ? [{ id: box.id, turn: box.turn, rank: rank(world, box) }]
      : [],
  )
  const order = (a: readonly number[], b: readonly number[]) =>
    a.map((figure, i) => figure - (b[i] ?? 0)).find((difference) => difference) ?? 0
  return boxes.sort((a, b) => order(a.rank, b.rank))[0]
}

function addressesOf({ host, port, tls }: NonNullable<FleetBox['turn']>) {
  const plain = `turn:${host}:${whole(port, 1, 65_535, 3_478)}`
  return [plain, `${plain}?transport=tcp`, ...(tls ? [`turns:${host}:${tls}?transport=tcp`] : [])]
}

export function relays(world: World) {
  const { http, settings } = world

  http.post('/api/voice/path', ({ body }) => {
    const { box, ok, ms } = fields(body)
    note(world, raw(box, 64) || PUBLIC, !!ok, whole(ms, 0, 60_000, 0))
    return { ok: true }
  })

  http.get('/api/voice/turn', ({ me }) => {
    const { urls, username, credential } = settings.ownRelay
    if (urls.length && username && credential) return { urls, username, credential, ttl: DAY, box: 'operator' }
    if (!settings.fleetTurnSecret) refuse(503, 'no fleet relay configured on this world')
    const { id, turn } = bestRelay(world) ?? refuse(503, 'no fleet relay online right now')
    // The relay knows the same secret, and so can tell that the name was given out here and until when it is good.
    const name = `${Math.floor(Date.now() / 1_000) + DAY}:${me.id}`
    const proof = createHmac('sha1', settings.fleetTurnSecret).update(name).digest('base64')
    return { urls: addressesOf(turn), username: name, credential: proof, ttl: DAY, box: id }
  })
}
