/** Machines that members lend to the world. */

export interface FleetBox {
  id: string
  ownerId: string
  status: 'pending' | 'probation' | 'live' | 'paused' | 'revoked'
  /** Health checks failed in a row. */
  fails: number
  /** When one last passed, in epoch milliseconds; 0 for never. */
  lastOk: number
  /** Where it relays calls, if it does; `tls` is 0 without a secured port. */
  turn?: { host: string; port: number; tls: number }
}

/** How connections by one way went: how many came about and how many failed, and how long they took in all. */
export interface RelayStat {
  ok: number
  fail: number
  ms: number
  n: number
}
