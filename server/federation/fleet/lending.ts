/** Lending a machine to the world, following how it does, and taking it back. */
import { randomBytes } from 'node:crypto'
import type { FleetBox } from '../../../common/records/fleet.ts'
import type { User } from '../../../common/records/user.ts'
import { refuse } from '../../core/http.ts'
import { now, uid } from '../../core/ids.ts'
import { fields, text, whole, word } from '../../core/read.ts'
import type { World } from '../../core/world.ts'
import { reportsOn } from '../../guilds/reports.ts'
import { isBanned } from '../../people/bans.ts'
import { boxById, DAY, fleetBoxes, fleetCfg, fleetPub, fleetPubkey, hashOf, syncFleetBadge } from './boxes.ts'

const MOST_BOXES = 5
const MOST_REPORTS = 5
/** How long a pairing code is good for. */
const CODE_LASTS = 15 * 60_000
const SYSTEMS = ['ubuntu22', 'ubuntu24', 'ol8', 'ol9', 'other'] as const
/**
 * Checks the characters only, not whether such a host exists. Spaces, colons and slashes don't
 * fit, so neither a port nor an IPv6 address can be part of it, and an empty text fails.
 */
export const HOST = /^[a-z\d.-]+$/i

/** Why someone may not lend machines, if there is a reason. */
export function fleetEligible(world: World, user: User | undefined) {
  if (!user || user.bot) return 'login required'
  const age = Date.now() - (Date.parse(user.createdAt) || 0)
  // An account of exactly 30 days is still refused.
  if (age <= 30 * DAY) return 'accounts must be 30+ days old to contribute'
  if (isBanned(world, user.id)) return 'banned accounts cannot contribute'
  if (reportsOn(world, user.id).length >= MOST_REPORTS) return 'too many reports against this account to contribute'
  return null
}

/** A number that may have decimals, within 0 and a most. */
export function amount(value: unknown, most: number) {
  // Objects, arrays and null go straight to 0, so [5] isn't read as 5. With a most of 1,024, 9,999
  // gives 1,024, -1 gives 0, '1.5' gives 1.5 and 'abc' gives 0.
  const number = Number(typeof value === 'object' ? Number.NaN : value)
  return Number.isNaN(number) ? 0 : Math.min(most, Math.max(0, number))
}

/** The machine that someone offers, as they describe it. */
function offered(me: User, body: unknown): FleetBox {
  const given = fields(body)
  const kind = given.kind === 'lan' ? 'lan' : 'vps'
  const host = kind === 'vps' ? text(given.host, 200) : ''
  if (kind === 'vps' && !HOST.test(host)) refuse(400, 'host must be an IP or hostname')
  // Nothing is stored yet; the caller adds the record once the quota allows it. The pairing code
  // is three random bytes written as six upper-case hex digits after 'BM-'.
  return {
    ...{ id: uid('bm'), ownerId: me.id, kind, host },
    label: text(given.label, 40) || (kind === 'lan' ? 'Home relay' : 'VPS box'),
    port: whole(given.port || 22, 1, 65_535, 22),
    sshUser: text(given.sshUser, 64) || 'brimlake',
    os: word(given.os, SYSTEMS, 'other'),
    ramGB: amount(given.ramGB, 1_024),
    diskGB: amount(given.diskGB, 65_536),
    ...{ status: 'pending', fails: 0, pairedAt: 0, lastOk: 0, lastBeat: 0 },
    pairing: `BM-${randomBytes(3).toString('hex').toUpperCase()}`,
    pairingExp: Date.now() + CODE_LASTS,
    ...{ boxSecretHash: '', note: '', createdAt: now(), probationUntil: 0 },
  }
}

/** Machines from before secrets were hashed. */
function hashOldSecrets(world: World) {
  for (const box of fleetBoxes(world)) {
    // The record's type no longer knows this field, hence Reflect.
    const plain: unknown = Reflect.get(box, 'boxSecret')
    if (plain === undefined) continue
    // A hash that is already there wins over the plain secret. Deleting the plain one afterwards
    // keeps it out of the saved data and makes the next start skip this machine.
    if (!box.boxSecretHash) box.boxSecretHash = typeof plain === 'string' && plain ? hashOf(plain) : ''
    Reflect.deleteProperty(box, 'boxSecret')
    world.save()
  }
}

export function lending(world: World) {
  const { http } = world
  const ownedBy = (userId: string) => fleetBoxes(world).filter(({ ownerId }) => ownerId === userId)

  http.get('/api/fleet/pubkey', { open: true }, () => ({
    pubkey: fleetPubkey(world) || refuse(503, 'fleet key not configured yet — ask an admin'),
  }))

  http.post('/api/fleet/apply', ({ me, body }) => {
    const reason = fleetEligible(world, me)
    if (reason) refuse(403, reason)
    const box = offered(me, body)
    // Counting and adding happen without a wait in between, so two offers at the same time can't
    // both take the last place.
    if (ownedBy(me.id).filter(({ status }) => status !== 'revoked').length >= MOST_BOXES)
      refuse(429, '5 boxes max per account')
    fleetBoxes(world).push(box)
    world.save()
    // The code is handed over beside the box, because the public view of a box leaves it out.
    return { ok: true, box: fleetPub(box), pairing: box.pairing }
  })

  http.get('/api/fleet/mine', ({ me }) => ({
    boxes: ownedBy(me.id).map(fleetPub),
    probationDays: fleetCfg(world).probationDays,
  }))

  http.post('/api/fleet/:id/revoke', ({ me, params }) => {
    const box = boxById(world, params.id)
    // A machine that doesn't exist and one of somebody else get the same answer. Past this line
    // the box is known to exist.
    if (box?.ownerId !== me.id) refuse(404, 'not found')
    Object.assign(box, { status: 'revoked', note: 'revoked by owner' })
    world.save()
    syncFleetBadge(world, me.id)
    return { ok: true }
  })

  world.when('loaded', () => hashOldSecrets(world))
  // Nobody is left to answer for them.
  world.when('accountErased', ({ userId }) => {
    // The records stay in the fleet as revoked, a status that health checks and graduations pass
    // over.
    for (const box of ownedBy(userId)) Object.assign(box, { status: 'revoked', note: 'owner gone' })
  })
}
