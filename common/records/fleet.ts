/** Machines that members lend to the world. */

export interface FleetBox {
  id: string
  ownerId: string
  /** A rented server with a public address, or a machine at home that only calls out. */
  kind: 'vps' | 'lan'
  label: string
  /** Its public address or host name; empty for a machine at home. */
  host: string
  /** Where its remote shell listens: the health check knocks there. */
  port: number
  sshUser: string
  /** What its owner declared. */
  os: 'ubuntu22' | 'ubuntu24' | 'ol8' | 'ol9' | 'other'
  ramGB: number
  diskGB: number
  /** `probation`: relays calls, but hands out no downloads yet. */
  status: 'pending' | 'probation' | 'live' | 'paused' | 'revoked'
  /** Health checks failed in a row. */
  fails: number
  /** These three in epoch milliseconds; 0 for never. */
  pairedAt: number
  /** When a health check last passed. */
  lastOk: number
  lastBeat: number
  /** The one-time code with which the machine proves to be this one; empty once used. */
  pairing: string
  pairingExp: number
  /** SHA-256 of the secret that every heartbeat carries; empty until one is issued. */
  boxSecretHash: string
  /** Why its status changed last. */
  note: string
  createdAt: string
  /** Epoch milliseconds; 0 for none, or for a probation without end. */
  probationUntil: number
  /** Only staff end this probation. */
  indef?: boolean
  /** What the machine measured when it was paired; the disk's free space. */
  reported?: { os: string; ramGB: number; diskGB: number }
  /** Load in percent, by the last heartbeat. */
  stats?: { cpu: number; mem: number; disk: number; at: string }
  /** SHA-256 of the installers that it hands out. */
  mirror?: { android: string; windows: string }
  /** Where it hands them out, below `/downloads/`. */
  mirrorBase?: string
  /** Whether the last audit found them to be the world's own. */
  mirrorOk?: boolean
  /** Where it relays calls, if it does; `tls` is 0 without a secured port. */
  turn?: { host: string; port: number; tls: number }
}

export interface FleetConfig {
  /** 0 for a probation that only staff end. */
  probationDays: number
}

/** How connections by one way went: how many came about and how many failed, and how long they took in all. */
export interface RelayStat {
  ok: number
  fail: number
  ms: number
  n: number
}
