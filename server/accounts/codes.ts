/** One-time codes that log in without a password: one shown to a new device, one sent by mail. */
import QRCode from 'qrcode'
import type { User } from '../../common/records/user.ts'
import { type Call, refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import { memory, type World } from '../core/world.ts'
import { dlHashIp } from '../people/address-hash.ts'
import { draw, dropExpired } from './secrets.ts'
import { mintLoginFor } from './sign-in.ts'

/**
 * Leaves out I, L, O, 0 and 1, which are easily misread. It has capitals only, so redeem can
 * upper-case what was typed.
 */
const ALPHABET = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'
const HOUR = 60 * 60 * 1_000
const QR_LASTS = 120_000
const MAIL_LASTS = 15 * 60_000
const TRIES_PER_HOUR = 10
const MOST_HITS = 2_000

type Codes = Map<string, { userId: string; exp: number }>
/**
 * Two separate maps for each world: a code from the picture is unknown to the route for mailed
 * codes, and the other way round.
 */
const qrOtts = memory((): Codes => new Map())
const emailCodes = memory((): Codes => new Map())

/**
 * Earlier codes of the same person stay valid until they are spent or run out.
 */
function mint(codes: Codes, userId: string, lasts: number) {
  const code = draw(ALPHABET, 8)
  codes.set(code, { userId, exp: Date.now() + lasts })
  return code
}

export const mintEmailCode = (world: World, { id }: User) => mint(emailCodes(world), id, MAIL_LASTS)

/** Spends a code and signs its owner in. */
function redeem(world: World, codes: Codes, call: Call, given: unknown, refusal: string) {
  const code = text(given, 20).toUpperCase()
  const known = codes.get(code)
  // The sweep runs once a minute, so an expired code may still be in the map; its time has to be
  // checked here.
  if (!known || known.exp <= Date.now()) refuse(401, refusal)
  // Goes before the sign-in, so that a code is spent even when the sign-in is refused, as for a
  // banned owner.
  codes.delete(code)
  return mintLoginFor(world, userById(world, known.userId) ?? refuse(401, 'account gone'), call)
}

/** Requests for mail and tries at its codes count together, by address. */
export function recentHits(world: World) {
  const { recoverHits } = world.store
  // Prunes the stored list in place and returns that same list, not a copy.
  remove(recoverHits, ({ at }) => Date.now() - at >= HOUR)
  return recoverHits
}

export function countHit(world: World, acct: string, ip: string) {
  const { recoverHits } = world.store
  add(recoverHits, { acct, ip, at: Date.now() })
  // With 2,001 hits this picks the single oldest; with 2,000 or fewer the slice is empty and
  // nothing goes.
  const oldest = new Set(recoverHits.slice(0, -MOST_HITS))
  remove(recoverHits, (hit) => oldest.has(hit))
  world.save()
}

export function codes(world: World) {
  const { http } = world

  http.post('/api/auth/qr-ott', { session: true }, async ({ me }) => {
    const ott = mint(qrOtts(world), me.id, QR_LASTS)
    // If drawing the picture fails, the code still goes out as text, with null for the picture.
    const qr = await QRCode.toDataURL(`BRIMLAKE:${ott}`).catch(() => null)
    return { ott, qr, expiresIn: QR_LASTS / 1_000 }
  })

  http.post('/api/auth/qr-redeem', { open: true }, (call) =>
    redeem(world, qrOtts(world), call, fields(call.body).ott, 'code expired or wrong — generate a fresh one'),
  )

  http.post('/api/auth/code-redeem', { open: true }, (call) => {
    const ip = dlHashIp(call.ip)
    // The tenth hit within the hour still passes and the eleventh is refused. The check and the
    // count run without an await between them, so tries that come at once cannot slip past
    // together.
    if (recentHits(world).filter((hit) => hit.ip === ip).length >= TRIES_PER_HOUR)
      refuse(429, 'Too many tries - wait an hour')
    countHit(world, 'code', ip)
    return redeem(world, emailCodes(world), call, fields(call.body).code, 'code expired or wrong - request a fresh one')
  })

  world.every('expire codes', 60_000, () => {
    dropExpired(qrOtts(world))
    dropExpired(emailCodes(world))
  })
}
