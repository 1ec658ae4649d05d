/** How the machines that members lend are shown, to them and to the staff. */
import type { FleetBox } from '../../common/records/fleet.ts'

/** What the world tells of a machine. */
export type Box = Omit<FleetBox, 'pairing' | 'pairingExp' | 'boxSecretHash'>

export const FLEET_STATUS: Readonly<Record<Box['status'], string>> = {
  pending: '⏳ pending review',
  probation: '🧪 probation (relay-only)',
  live: '🟢 live',
  paused: '⏸️ paused',
  revoked: '⛔ revoked',
}

export const statusOf = ({ status }: Box) => FLEET_STATUS[status] ?? status
