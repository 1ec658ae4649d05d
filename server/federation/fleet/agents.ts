/** What lent machines tell the world by themselves: who they are, by a code that works once, and then how they do. */
import { timingSafeEqual } from 'node:crypto'
import type { FleetBox } from '../../../common/records/fleet.ts'
import { refuse } from '../../core/http.ts'
import { now } from '../../core/ids.ts'
import { fields, raw, text, whole } from '../../core/read.ts'
import { memory, type World } from '../../core/world.ts'
import { isStaff } from '../../people/staff.ts'
import { boxById, fleetBoxes, fleetCfg, fleetDm, hashOf, issueSecret, startProbation, syncFleetBadge } from './boxes.ts'
import { amount, HOST } from './lending.ts'

const MINUTE = 60_000
const TRIES_PER_MINUTE = 5
const MOST_ADDRESSES = 2_000
/** An encrypted address, or a plain one that names the machine itself. */
const MIRROR = /^(https:\/\/[a-z\d.-]+|http:\/\/\d{1,3}(\.\d{1,3}){3})(:\d{1,5})?$/i

/** Times of the last minute's tries, by the caller's address. */
const pairHits = memory(() => new Map<string, readonly number[]>())

/** Every try counts, right or wrong. */
function countTry(world: World, ip: string) {
  const all = pairHits(world)
  const hits = (all.get(ip) ?? []).filter((at) => Date.now() - at < MINUTE)
  if (hits.length >= TRIES_PER_MINUTE) refuse(429, 'too many tries — wait a minute')
  // The latest stand last, so that the ones to forget come first.
  all.delete(ip)
  all.set(ip, [...hits, Date.now()])
  for (const [oldest] of all) if (all.size > MOST_ADDRESSES) all.delete(oldest)
}

/** Machines of those who run the world need nobody's leave. */
function admitOwn(world: World, box: FleetBox) {
  startProbation(world, box)
  const secret = box.boxSecretHash ? '' : issueSecret(box)
  const { probationDays } = fleetCfg(world)
  const lasts = probationDays ? `probation ${probationDays} days` : 'open-ended probation'
  const lines = [
    `🛰️ **"${box.label}" is live (founder fast lane — ${lasts}, relay on).**`,
    'Heartbeat secret (save into the agent config on the box):',
    `\`BOX_ID=${box.id}\``,
    ...(secret ? [`\`BOX_SECRET=${secret}\``] : []),
  ]
  fleetDm(world, box.ownerId, lines.join('\n'))
}

const phonedHome = (label: string) =>
  `🛰️ **Your box "${label}" phoned home** — specs confirmed, now waiting for admin review. You'll get another DM when it's live.`

/** The machine that says to be this one, once its secret has proved it. */
function provenBox(world: World, id: string, secret: string) {
  const box = boxById(world, id)
  const [given, known] = [Buffer.from(hashOf(secret)), Buffer.from(box?.boxSecretHash ?? '')]
  return box && given.length === known.length && timingSafeEqual(given, known) ? box : refuse(404, 'unknown box')
}

/** What it says of where it relays calls, or undefined when that makes no sense. */
function relayIn(value: unknown) {
  const { host, port, tls } = fields(value)
  const name = text(host, 200)
  if (!HOST.test(name)) return undefined
  return { host: name, port: whole(port || 3_478, 1, 65_535, 3_478), tls: whole(tls, 0, 65_535, 0) }
}

function takeStats(box: FleetBox, value: unknown) {
  const { cpu, mem, disk, mirror, mirrorBase, turn } = fields(value)
  const before = JSON.stringify([box.mirror, box.mirrorBase])
  box.stats = { cpu: amount(cpu, 100), mem: amount(mem, 100), disk: amount(disk, 100), at: now() }
  if (typeof mirror === 'object' && mirror !== null) {
    const { android, windows } = fields(mirror)
    box.mirror = { android: raw(android, 64), windows: raw(windows, 64) }
  }
  const base = raw(mirrorBase)
  if (base.length <= 200 && MIRROR.test(base)) box.mirrorBase = base
  // What was found good was another copy.
  if (JSON.stringify([box.mirror, box.mirrorBase]) !== before) delete box.mirrorOk
  const relay = relayIn(turn)
  if (relay) box.turn = relay
}

export function agents(world: World) {
  const { http } = world

  http.post('/api/fleet/pair', { open: true }, ({ ip, body }) => {
    countTry(world, ip)
    const { code, os, ramGB, diskGB } = fields(body)
    const given = text(code, 40).toUpperCase()
    const box = fleetBoxes(world).find(({ pairing, status }) => given && pairing === given && status === 'pending')
    if (!box || box.pairingExp < Date.now()) refuse(404, 'bad or expired pairing code — generate a fresh application')
    const reported = {
      os: raw(os, 80),
      ramGB: amount(ramGB, Number.MAX_SAFE_INTEGER),
      diskGB: amount(diskGB, Number.MAX_SAFE_INTEGER),
    }
    Object.assign(box, { pairedAt: Date.now(), pairing: '', pairingExp: 0, reported })
    if (isStaff(world, box.ownerId)) admitOwn(world, box)
    else fleetDm(world, box.ownerId, phonedHome(box.label))
    world.save()
    syncFleetBadge(world, box.ownerId)
    return { ok: true, boxId: box.id }
  })

  http.post('/api/fleet/beat', { open: true }, ({ body }) => {
    const { id, secret, stats } = fields(body)
    const box = provenBox(world, raw(id, 64), raw(secret, 200))
    if (box.status !== 'live' && box.status !== 'probation') refuse(409, `box is ${box.status}`)
    Object.assign(box, { lastBeat: Date.now(), fails: 0 })
    takeStats(box, stats)
    world.save()
    return { ok: true }
  })
}
