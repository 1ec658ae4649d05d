/** Who runs the world, and who is kept out of it. */

/** One of the ten seats beside the founder. */
export interface CoOwnerSeat {
  userId: string
  /** The founder, or the co-owner who proposed them. */
  grantedBy?: string
  /** The seat's number, 2 to 10, or 0 where all were held: the owner's tag is 0002 to 0010, or 0000. */
  num?: number
  at: string
}

export interface GlobalBan {
  userId: string
  reason: string
  /** A staff member's id, or `auto`. */
  by: string
  /** Epoch milliseconds; 0 or absent for permanent. */
  expiresAt?: number
  at: string
}

/** A scoped token with which a program acts for its owner. */
export interface ApiApp {
  id: string
  name: string
  ownerId: string
  /** SHA-256 of the whole token, in hexadecimal. */
  tokenHash: string
  prefix: string
  scopes?: ('read' | 'write' | 'admin')[]
  /** Requests allowed in a minute; 120 when unset. */
  rpm?: number
  /** Times of the requests of the last minute. */
  hits: number[]
  createdAt: string
}
