/** Making an account. */
import { randomInt } from 'node:crypto'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { humansWithEmail } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { joinHeadquarters } from '../guilds/members.ts'
import { bumpHousehold, recordDevice } from '../people/households.ts'
import { hashPassword, setPassword } from '../people/passwords.ts'
import { selfUser } from '../people/self.ts'
import { sign } from '../people/sessions.ts'
import { isStaff } from '../people/staff.ts'
import { ensureUserFields } from '../people/user.ts'
import { freeNumber, isRetired } from './names.ts'

const COLOURS = ['#5865F2', '#57F287', '#EB459E', '#FEE75C', '#ED4245', '#00AFF4'] as const
const ALTS_PER_EMAIL = 50

/** An address: no blanks, one @, and a dot with something on each side after it. */
const isEmail = (address: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address)

function checkEmail(world: World, email: string) {
  const others = humansWithEmail(world, email)
  if (!others.length) return
  if (!others.some(({ id }) => isStaff(world, id))) refuse(409, 'email already registered')
  if (others.length >= ALTS_PER_EMAIL) refuse(409, 'alt cap reached (50 per email)')
}

export function registration(world: World) {
  world.http.post('/api/auth/register', { open: true }, async ({ body, ip, agent }) => {
    const given = fields(body)
    const password = raw(given.password, 1_000)
    if (!raw(given.username, 1) || password.length < 4) refuse(400, 'username + password (4+) required')
    const username = text(given.username, 24) || refuse(400, 'username required')
    if (username.includes('#'))
      refuse(
        400,
        'username cannot contain # — numbers are assigned automatically (e.g. register pelloran, you may become pelloran#4821)',
      )
    const email =
      text(given.email, 120) || refuse(400, 'email required — one main account per email (also used for recovery)')
    if (!isEmail(email)) refuse(400, 'invalid email')
    checkEmail(world, email)

    // What follows happens in one turn: two people asking at once can't both get the address or the number.
    const hash = await hashPassword(password)
    checkEmail(world, email)
    if (isRetired(world, username)) refuse(403, 'that name is permanently retired 👑')
    const discriminator = freeNumber(world, username) ?? refuse(409, 'name is full here (all numbers taken)')
    const user = add(
      world.store.users,
      ensureUserFields(world, {
        id: uid('u'),
        username,
        discriminator,
        bot: false,
        avatarColor: COLOURS[randomInt(COLOURS.length)] ?? COLOURS[0],
        bio: raw(given.bio, 500),
        email,
        createdAt: now(),
        status: 'online',
        customStatus: '',
      }),
    )
    setPassword(world, user.id, hash)
    recordDevice(world, user, text(given.deviceId, 64), ip)
    bumpHousehold(world)
    joinHeadquarters(world, user.id)
    return { token: sign(world, user.id, { ip, agent }), user: selfUser(world, user), emailed: false }
  })
}
