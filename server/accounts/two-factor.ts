/** The second factor: codes from an authenticator, and backup codes for when it is lost. */
import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import type { User } from '../../common/records/user.ts'
import { refuse, type SignedIn } from '../core/http.ts'
import { credentialOf, userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { passwordFits } from '../people/passwords.ts'
import { handleOf } from '../people/user.ts'
import { CLEAR, draw, dropExpired } from './secrets.ts'
import { checkLock, loginClear, loginFail } from './throttle.ts'

const BASE32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const BACKUP_CODES = 8
const STEP = 30_000
const ALREADY_ON = '2FA already on — disable first to re-key'

/** Twenty bytes of chance, as authenticators take them. */
const totpSecret = () => draw(BASE32, 32)

function bytesOf(secret: string) {
  const bits = [...secret].map((letter) => BASE32.indexOf(letter).toString(2).padStart(5, '0')).join('')
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)))
}

/** The six digits that belong to a secret at a time. */
function totpCode(secret: string, at: number) {
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(Math.floor(at / STEP)))
  const digest = createHmac('sha1', bytesOf(secret)).update(counter).digest()
  const number = digest.readUInt32BE((digest.at(-1) ?? 0) & 15) & 0x7fffffff
  return String(number % 1_000_000).padStart(6, '0')
}

/** Whether the code is right now, or was or will be within half a minute. */
function totpVerify(secret: string, code: string) {
  const digits = code.replace(/\s/g, '')
  if (!/^\d{6}$/.test(digits)) return false
  const near = [0, -1, 1].map((steps) => totpCode(secret, Date.now() + steps * STEP))
  return near.some((right) => timingSafeEqual(Buffer.from(right), Buffer.from(digits)))
}

const makeBackupCodes = () => Array.from({ length: BACKUP_CODES }, () => `${draw(CLEAR, 4)}-${draw(CLEAR, 4)}`)

const bare = (code: string) => code.toUpperCase().replace(/[^A-Z2-7]/g, '')

const backupHash = (code: string, userId: string) =>
  createHash('sha256')
    .update(`${bare(code)}|${userId}`)
    .digest('hex')

/** Spends one of the account's backup codes. */
function consumeBackupCode(world: World, user: User, code: string) {
  const hash = backupHash(code, user.id)
  if (bare(code).length !== 8 || !user.totpBackup.includes(hash)) return false
  user.totpBackup = user.totpBackup.filter((own) => own !== hash)
  world.save()
  return true
}

/** Whether an account's second factor is satisfied: it has none, or the code is right. A backup code is spent. */
export const secondFactorPasses = (world: World, user: User, code: string) =>
  !user.totp || totpVerify(user.totp, code) || consumeBackupCode(world, user, code)

/**
 * Asks for the account's password, where it has one, and answers the account as it is after the wait.
 * Guesses count like those at the log-in.
 */
export async function confirmPassword(
  world: World,
  { me, ip, body }: SignedIn,
  refusal = 'confirm your password first',
) {
  if (!credentialOf(world, me.id)) return me
  const login = handleOf(me)
  checkLock(world, ip, login)
  loginFail(world, ip, login)
  if (!(await passwordFits(world, me.id, raw(fields(body).password, 1_000)))) refuse(401, refusal)
  loginClear(world, ip, login)
  return userById(world, me.id) ?? refuse(401, 'account gone — log in again')
}

const OFFER_LASTS = 60 * 60_000

/** The secret that each account was last shown, until it is confirmed with a code. */
const offered = memory(() => new Map<string, { secret: string; exp: number }>())

export function twoFactor(world: World) {
  const { http } = world

  http.post('/api/auth/2fa/setup', { session: true }, async (call) => {
    const me = await confirmPassword(world, call)
    if (me.totp) refuse(400, ALREADY_ON)
    const secret = totpSecret()
    offered(world).set(me.id, { secret, exp: Date.now() + OFFER_LASTS })
    const otpauth = `otpauth://totp/Brimlake:${encodeURIComponent(me.username)}?secret=${secret}&issuer=Brimlake`
    return { secret, otpauth }
  })

  http.post('/api/auth/2fa/enable', { session: true }, ({ me, body }) => {
    if (me.totp) refuse(400, ALREADY_ON)
    const { secret, code } = fields(body)
    const own = offered(world).get(me.id)
    // Only the secret that was shown after the password was given: no stolen session brings its own.
    const isOwn = own && own.exp > Date.now() && text(secret, 64) === own.secret
    if (!isOwn || !totpVerify(own.secret, raw(code, 20)))
      refuse(400, 'wrong code — check the authenticator and try again')
    offered(world).delete(me.id)
    me.totp = own.secret
    world.save()
    return { ok: true }
  })

  http.post('/api/auth/2fa/disable', { session: true }, async (call) => {
    const me = await confirmPassword(world, call)
    me.totp = ''
    me.totpBackup = []
    world.save()
    return { ok: true }
  })

  http.post('/api/auth/2fa/backup', { session: true }, async (call) => {
    if (!call.me.totp) refuse(400, 'enable 2FA first')
    const me = await confirmPassword(world, call)
    const codes = makeBackupCodes()
    me.totpBackup = codes.map((code) => backupHash(code, me.id))
    world.save()
    return { codes }
  })

  http.get('/api/auth/2fa/backup', { session: true }, ({ me }) => ({
    enabled: !!me.totp,
    remaining: me.totpBackup.length,
  }))

  world.every('authenticator secrets', 60_000, () => {
    dropExpired(offered(world))
  })
}
