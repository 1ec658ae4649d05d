/** A way back in for people who lost their password: a code by mail, or a password that the host passes on. */
import { randomInt } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { dlHashIp } from '../people/address-hash.ts'
import { sendMail, smtpCfg } from '../people/mail.ts'
import { hashPassword, setPassword } from '../people/passwords.ts'
import { endSessions, killSockets } from '../people/sessions.ts'
import { handleOf } from '../people/user.ts'
import { countHit, mintEmailCode, recentHits } from './codes.ts'
import { peopleCalled } from './names.ts'
import { draw } from './secrets.ts'

const PER_ACCOUNT = 3
const PER_ADDRESS = 10
const MOST_PENDING = 50
const TEMPORARY = 'abcdefghijklmnopqrstuvwxyz0123456789'

function checkPace(world: World, acct: string, ip: string) {
  const hits = recentHits(world)
  const many = (test: (hit: { acct: string; ip: string }) => boolean, most: number) => hits.filter(test).length >= most
  if (many((hit) => hit.acct === acct, PER_ACCOUNT) || many((hit) => hit.ip === ip, PER_ADDRESS))
    refuse(429, 'Too many recovery tries — wait an hour')
  countHit(world, acct, ip)
}

function mailCode(world: World, user: User) {
  const lines = [
    `A login was requested for ${handleOf(user)}.`,
    '',
    `One-time login code: ${mintEmailCode(world, user)} (15 min, single use)`,
    '',
    "If this wasn't you, ignore this mail — your password still works.",
  ]
  return sendMail(world, user.email, 'Your Brimlake login code', lines.join('\n'))
}

function pendingIn(file: string): readonly unknown[] {
  try {
    const known: unknown = JSON.parse(readFileSync(file, 'utf8'))
    return Array.isArray(known) ? known : []
  } catch {
    return []
  }
}

/** Leaves the temporary password where only the host finds it. */
function handOver({ settings }: World, user: User, temp: string) {
  const file = join(settings.appRoot, 'data', 'recovery-pending.json')
  const entry = { userId: user.id, username: handleOf(user), at: now(), temp }
  const pending = [...pendingIn(file), entry].slice(-MOST_PENDING)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(`${file}.part`, JSON.stringify(pending, null, 2), { mode: 0o600 })
  renameSync(`${file}.part`, file)
}

/** Without mail, the old password and every session end, and a temporary one takes over. */
async function resetPassword(world: World, { id }: User) {
  const temp = `tmp-${draw(TEMPORARY, 4)}${randomInt(1_000, 10_000)}`
  const hash = await hashPassword(temp)
  const user = userById(world, id)
  if (!user) return
  // In one turn, and in this order: a password that nobody can be told would lock its owner out.
  handOver(world, user, temp)
  setPassword(world, id, hash)
  endSessions(world, id)
  killSockets(world, id)
  world.announce('accountChanged', { userId: id })
}

export function recovery(world: World) {
  world.http.post('/api/auth/recover', { open: true }, ({ body, ip }) => {
    const given = fields(body)
    const [login, email] = [text(given.username, 200), text(given.email, 120).toLowerCase()]
    checkPace(world, `${login}|${email}`.toLowerCase(), dlHashIp(ip))

    const [user, namesake] = peopleCalled(world, login)
    const mails = !!smtpCfg(world)
    // What follows goes on after the answer, which so tells nobody whether there was an account.
    if (user && !namesake && email && user.email.toLowerCase() === email)
      (mails ? mailCode(world, user) : resetPassword(world, user)).catch((error) => world.srvErr('recovery', error))
    const message = mails
      ? 'If that account exists, a login code was emailed (15 min).'
      : 'If that account exists, a temporary password was issued. Contact the host — email delivery requires SMTP setup.'
    return { ok: true, message }
  })
}
