/** The machines that members lend to the world: how they are found, shown and spoken of, and what their owners get. */
import { createHash, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FleetBox, FleetConfig } from '../../../common/records/fleet.ts'
import { userById } from '../../core/look-ups.ts'
import { attempt, type World } from '../../core/world.ts'
import { HELPER, say } from '../../messages/create.ts'
import { ensureDm } from '../../messages/dms.ts'
import { coownerIds, founderId } from '../../people/staff.ts'
import { tellProfile } from '../../people/user.ts'

declare module '../../../common/records/store.ts' {
  interface Store {
    fleetCfg?: FleetConfig
  }
}

export const DAY = 24 * 60 * 60 * 1_000
const BADGE = 'badge_fleet'

export function fleetBoxes({ store }: World): FleetBox[] {
  if (!Array.isArray(store.fleet)) store.fleet = []
  return store.fleet
}

export const boxById = (world: World, id: string) => fleetBoxes(world).find((box) => box.id === id)

export function fleetCfg({ store }: World): FleetConfig {
  const days = store.fleetCfg?.probationDays
  const isDays = typeof days === 'number' && days >= 0
  store.fleetCfg = { probationDays: isDays ? days && Math.max(30, days) : 30 }
  return store.fleetCfg
}

/** With this key, owners may let the operators in. */
export function fleetPubkey({ settings }: World) {
  if (settings.fleetPubkey) return settings.fleetPubkey.slice(0, 2_000)
  try {
    return readFileSync(join(settings.appRoot, 'deploy/fleet/brimlake-fleet.pub'), 'utf8').trim().slice(0, 2_000)
  } catch {
    return ''
  }
}

/** What its owner and the staff see of a machine: nothing by which another could pass for it. */
export const fleetPub = ({ pairing, pairingExp, boxSecretHash, ...shown }: FleetBox) => shown

/** From the built-in helper to one person; whether it arrives changes nothing. */
export const fleetDm = (world: World, userId: string, words: string) =>
  void attempt(
    world,
    'fleet notice',
    () => userById(world, userId) && say(world, ensureDm(world, userId, HELPER).id, words),
  )

export function tellStaff(world: World, words: string) {
  for (const userId of new Set([founderId(world) ?? '', ...coownerIds(world)])) fleetDm(world, userId, words)
}

const SERVES: readonly string[] = ['live', 'probation', 'paused']

/** Whoever has a machine in the fleet wears its badge, and nobody else does. */
export function syncFleetBadge(world: World, userId: string) {
  const user = userById(world, userId)
  if (!user || user.bot) return
  const lends = fleetBoxes(world).some(({ ownerId, status }) => ownerId === userId && SERVES.includes(status))
  if (lends === user.entitlements.includes(BADGE) && lends === user.badges.includes(BADGE)) return
  for (const list of ['entitlements', 'badges'] as const)
    user[list] = [...user[list].filter((perk) => perk !== BADGE), ...(lends ? [BADGE] : [])]
  world.save()
  tellProfile(world, userId)
}

export const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex')

/** Gives a machine what its heartbeats prove themselves with. Only its owner is told, and only now. */
export function issueSecret(box: FleetBox) {
  const secret = `bms_${randomBytes(12).toString('hex')}`
  box.boxSecretHash = hashOf(secret)
  return secret
}

/** A probation lasts as long as the setting says when it begins. */
export function startProbation(world: World, box: FleetBox) {
  const { probationDays } = fleetCfg(world)
  Object.assign(box, {
    ...{ status: 'probation', fails: 0, lastOk: Date.now(), indef: !probationDays },
    probationUntil: probationDays && Date.now() + probationDays * DAY,
  })
}
