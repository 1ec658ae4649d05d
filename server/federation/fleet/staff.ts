/** The staff's side of the fleet: which machines join it, in which role, and which leave. */
import type { FleetBox } from '../../../common/records/fleet.ts'
import type { User } from '../../../common/records/user.ts'
import { refuse } from '../../core/http.ts'
import { fields, text, whole } from '../../core/read.ts'
import type { World } from '../../core/world.ts'
import { isStaff } from '../../people/staff.ts'
import { relayScore } from '../../voice/relays.ts'
import {
  boxById,
  fleetBoxes,
  fleetCfg,
  fleetDm,
  fleetPub,
  issueSecret,
  startProbation,
  syncFleetBadge,
} from './boxes.ts'

/** What the owner of a machine needs to know once it was let in. */
function admission(world: World, { id, label }: FleetBox, secret: string) {
  // 0 days means a probation without end, which is worded differently. The days come from the
  // current setting, not from the machine.
  const { probationDays } = fleetCfg(world)
  const relay = world.settings.fleetTurnSecret
  const lasts = probationDays
    ? `probation ${probationDays} days, relay-only`
    : 'open-ended probation, relay-only until manually graduated'
  // This message hands the owner the secret. When none is given, its line is left out and the
  // agent keeps the one it has.
  return [
    `🛰️ **"${label}" is live (${lasts}).**`,
    'Heartbeat secret (save into /home/brimlake/agent/box.conf on the box):',
    `\`BOX_ID=${id}\``,
    ...(secret ? [`\`BOX_SECRET=${secret}\``] : []),
    ...(relay
      ? [
          `Voice relay (optional): re-run the script with \`sudo TURN_SECRET=${relay} bash install-contrib.sh turn\` + open UDP/TCP 3478 in your cloud firewall, then add \`TURN_HOST=<this box public IP>\` to box.conf.`,
        ]
      : []),
    'You earned the public **Fleet Supporter** badge — thank you for growing the network! Revoke anytime from Settings → Contribute.',
  ].join('\n')
}

/** 0 for a probation without end, else 30 days or more. */
function daysIn(value: unknown) {
  // These have to be caught before the next line, where a parsed 0 would fall back to 30. The
  // comparison is strict, so other spellings such as 'Never' are not recognised.
  if ([0, '0', 'never', 'indefinite'].some((word) => word === value)) return 0
  // Only leading digits are read, so '90 days' gives 90. Text without a number gives 30, 5 is
  // raised to 30 and 5,000 is cut to 3,650.
  return whole(Number.parseInt(text(value, 20), 10) || 30, 30, 3_650, 30)
}

export function fleetStaff(world: World) {
  const { http } = world
  const staffOnly = (me: User) => isStaff(world, me.id) || refuse(403, 'founder/co-owners only')
  const boxFor = (id: string) => boxById(world, id) ?? refuse(404, 'not found')

  /** Saves a machine's new standing; its owner's badge follows. */
  function settled(box: FleetBox, words = '') {
    // Callers change the box first; the save and the badge then work from its new status. Without
    // words the owner gets no message, as with pausing and resuming.
    world.save()
    syncFleetBadge(world, box.ownerId)
    if (words) fleetDm(world, box.ownerId, words)
    return { ok: true, box: fleetPub(box) }
  }

  http.get('/api/admin/fleet', ({ me }) => {
    staffOnly(me)
    const boxes = fleetBoxes(world).map((box) => ({ ...fleetPub(box), score: relayScore(world, box.id) }))
    return { boxes, cfg: fleetCfg(world), relayStats: world.store.relayStats ?? {} }
  })

  http.post('/api/admin/fleet/config', ({ me, body }) => {
    staffOnly(me)
    // Running probations keep the end date they have. The new length counts from the next time
    // that a probation is started, which includes resuming one.
    world.store.fleetCfg = { probationDays: daysIn(fields(body).probationDays) }
    world.save()
    return { ok: true, cfg: fleetCfg(world) }
  })

  http.post('/api/admin/fleet/:id/approve', ({ me, params }) => {
    staffOnly(me)
    const box = boxFor(params.id)
    // Only a vps has to have paired; a 'lan' machine may be approved without it.
    if (box.kind === 'vps' && !box.pairedAt) refuse(409, 'box has not phoned home yet — approve after pairing')
    startProbation(world, box)
    // One that was in the fleet before keeps the secret that its agent has.
    return settled(box, admission(world, box, box.boxSecretHash ? '' : issueSecret(box)))
  })

  http.post('/api/admin/fleet/:id/reject', ({ me, params, body }) => {
    staffOnly(me)
    const box = boxFor(params.id)
    const reason = text(fields(body).reason, 200) || 'not a fit right now'
    Object.assign(box, { status: 'revoked', note: `rejected: ${reason}` })
    settled(
      box,
      `🛰️ Your box "${box.label}" wasn't accepted: ${reason}. You're welcome to re-apply with a different box anytime.`,
    )
    return { ok: true }
  })

  http.post('/api/admin/fleet/:id/pause', ({ me, params, body }) => {
    staffOnly(me)
    const note = text(fields(body).note, 200) || 'paused by admin'
    // Object.assign returns the stored box itself, so settled() saves and shows the very record
    // that was changed.
    return settled(Object.assign(boxFor(params.id), { status: 'paused' as const, note }))
  })

  http.post('/api/admin/fleet/:id/resume', ({ me, params }) => {
    const box = boxFor(params.id)
    staffOnly(me)
    box.note = ''
    // Time spent paused isn't made up for: a machine whose probation was still running, or has no
    // end, begins a new one. One that had graduated or whose end date has passed goes live with
    // its failures cleared.
    if (box.indef || box.probationUntil > Date.now()) startProbation(world, box)
    else Object.assign(box, { status: 'live', fails: 0 })
    return settled(box)
  })

  http.post('/api/admin/fleet/:id/graduate', ({ me, params }) => {
    staffOnly(me)
    const box = boxFor(params.id)
    if (box.status !== 'probation') refuse(409, `only probation boxes graduate (it is ${box.status})`)
    // Both probation fields are cleared as well, otherwise a later pause and resume would put the
    // machine back on probation.
    Object.assign(box, { status: 'live', indef: false, probationUntil: 0, lastOk: Date.now() })
    return settled(box, `🛰️ **"${box.label}" graduated early by admin decision** — now storage-eligible. Thank you!`)
  })

  http.post('/api/admin/fleet/:id/remove', ({ me, params }) => {
    staffOnly(me)
    const box = boxFor(params.id)
    // The record is kept as revoked, not deleted, so its owner still finds the machine and this
    // note in their own list.
    Object.assign(box, { status: 'revoked', note: 'removed by admin — delete our key from your box to finish' })
    settled(
      box,
      `🛰️ Your box "${box.label}" was removed from the fleet. Please delete our SSH key from your box to finish. Thanks for helping while it lasted!`,
    )
    return { ok: true }
  })
}
