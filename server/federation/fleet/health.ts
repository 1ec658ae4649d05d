/** Looks after the fleet: machines that stay away are paused, and those whose probation is over take on more. */
import { connect } from 'node:net'
import type { FleetBox } from '../../../common/records/fleet.ts'
import { addressesOf } from '../../core/fetch-public.ts'
import type { World } from '../../core/world.ts'
import { fleetBoxes, fleetDm, syncFleetBadge, tellStaff } from './boxes.ts'

/**
 * Milliseconds for one connection attempt. Machines are checked one after another, so ten silent
 * ones can hold up a round for 80 seconds.
 */
const PATIENCE = 8_000
/** How long a machine that can't be called may be silent. */
const SILENCE = 15 * 60_000
/**
 * Failures in a row, as one good check sets the count back to 0. The texts in pause() spell out
 * the 3 and have to change with it.
 */
const MOST_FAILS = 3

/** Whether something listens there. Its owner chose the address, so it must be a public one. */
async function answers(world: World, { host, port }: FleetBox) {
  const found = await addressesOf(world, new URL(`http://${host}`))
  return new Promise<boolean>((done) => {
    // For a host name, the socket gets the addresses that addressesOf has just answered, so a
    // second lookup can't lead it somewhere else.
    const socket = connect({ host, port: port || 22, lookup: (_host, _options, tell) => tell(null, found) })
    const end = (isThere: boolean) => {
      socket.destroy()
      done(isThere)
    }
    socket
      .setTimeout(PATIENCE, () => end(false))
      .on('connect', () => end(true))
      .on('error', () => end(false))
  })
}

/**
 * A failed lookup or a refused address counts as not answering. Machines without a host to call
 * are judged by their last heartbeat, and a lastBeat of 0 is long past.
 */
const isWell = async (world: World, box: FleetBox) =>
  box.kind === 'vps' && box.host ? answers(world, box).catch(() => false) : Date.now() - box.lastBeat < SILENCE

const isServing = ({ status }: FleetBox) => status === 'live' || status === 'probation'

function pause(world: World, box: FleetBox) {
  const { label, kind, host, lastOk, ownerId } = box
  Object.assign(box, { status: 'paused', note: 'auto-paused: 3 failed health checks' })
  syncFleetBadge(world, ownerId)
  const seen = lastOk ? new Date(lastOk).toLocaleString() : 'never'
  tellStaff(
    world,
    `🔴 **Fleet box "${label}" (${host ? `${kind} ${host}` : kind}) failed 3 health checks — auto-paused.** Last OK: ${seen}. Resume from Admin → Fleet when healthy.`,
  )
  fleetDm(
    world,
    ownerId,
    `🛰️ Your box "${label}" was auto-paused after 3 failed health checks. Fix it and an admin can resume it — no harm done.`,
  )
}

/**
 * A machine that had failed twice goes from 2 to 3 here and is paused. Saving is left to
 * fleetHealth, which does it once after the whole round.
 */
async function check(world: World, box: FleetBox) {
  const well = await isWell(world, box)
  // Its owner or the staff may have taken it out meanwhile.
  if (!isServing(box)) return
  if (well) Object.assign(box, { fails: 0, lastOk: Date.now() })
  else if (++box.fails >= MOST_FAILS) pause(world, box)
}

function graduate(world: World) {
  // A probationUntil of 0 stands for a probation without end. It has to be ruled out first,
  // because 0 also lies before the present.
  const isOver = ({ status, probationUntil }: FleetBox) =>
    status === 'probation' && !!probationUntil && probationUntil <= Date.now()
  const ready = fleetBoxes(world).filter(isOver)
  for (const box of ready) {
    Object.assign(box, { status: 'live', lastOk: Date.now() })
    fleetDm(world, box.ownerId, `🛰️ **"${box.label}" graduated probation** — now storage-eligible. Thank you!`)
  }
  if (ready.length) world.save()
}

export function fleetHealth(world: World) {
  world.every('fleet health', 5 * 60_000, async () => {
    const serving = fleetBoxes(world).filter(isServing)
    // The list was made before the first wait, and a round may take long, so the status is looked
    // at again when a machine's turn comes.
    for (const box of serving) if (isServing(box)) await check(world, box)
    if (serving.length) world.save()
  })
  world.every('fleet graduations', 60 * 60_000, () => graduate(world))
}
