/** Making an account. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { humansWithEmail } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { joinHeadquarters } from '../guilds/members.ts'
import { sendMail, smtpCfg } from '../people/mail.ts'
import { hashPassword } from '../people/passwords.ts'
import { selfUser } from '../people/self.ts'
import { sign } from '../people/sessions.ts'
import { isStaff } from '../people/staff.ts'
import { handleOf } from '../people/user.ts'
import { mintEmailCode } from './codes.ts'
import { freeNumber, isRetired } from './names.ts'
import { addAccount, isEmail, isEmailFree } from './new-account.ts'

/**
 * Returns quietly if the address can still be used and otherwise only picks the wording. Where one
 * of the accounts on it belongs to staff, the refusal speaks of the cap on accounts per address.
 */
function checkEmail(world: World, email: string) {
  if (isEmailFree(world, email)) return
  const shared = humansWithEmail(world, email).some(({ id }) => isStaff(world, id))
  refuse(409, shared ? 'alt cap reached (50 per email)' : 'email already registered')
}

/** Welcomes by mail, with a code as a spare key. */
async function welcome(world: World, user: User) {
  // Comes before the code is made, so without mail no code exists that nobody would receive. The
  // false ends up as `emailed` in the answer.
  if (!smtpCfg(world)) return false
  const lines = [
    'Welcome to Brimlake!',
    '',
    `Username: ${handleOf(user)}`,
    `One-time login code: ${mintEmailCode(world, user)} (15 min, single use)`,
    '',
    'Log in with your password anytime — the code is a spare key. Nobody from Brimlake will ever ask for either.',
  ]
  return sendMail(world, user.email, 'Your Brimlake login', lines.join('\n'))
}

const NO_NUMBER =
  'username cannot contain # — numbers are assigned automatically (e.g. register pelloran, you may become pelloran#4821)'

export function registration(world: World) {
  world.http.post('/api/auth/register', { open: true }, async (call) => {
    const given = fields(call.body)
    const password = raw(given.password, 1_000)
    if (!raw(given.username) || password.length < 4) refuse(400, 'username + password (4+) required')
    const username = text(given.username, 24) || refuse(400, 'username required')
    // A handle is the name, a # and the number, so a name with a # in it could be read as somebody
    // else's handle.
    if (username.includes('#')) refuse(400, NO_NUMBER)
    const email =
      text(given.email, 120) || refuse(400, 'email required — one main account per email (also used for recovery)')
    if (!isEmail(email)) refuse(400, 'invalid email')
    // Turns a taken address away before the costly hash.
    checkEmail(world, email)

    // What follows happens in one turn: two people asking at once can't both get the address or the number.
    const hash = await hashPassword(password)
    // Asked again, because another request may have taken the address during the wait for the
    // hash. From here to `addAccount` there must be no `await`, or the number just found free
    // could go to two people.
    checkEmail(world, email)
    if (isRetired(world, username)) refuse(403, 'that name is permanently retired 👑')
    const discriminator = freeNumber(world, username) ?? refuse(409, 'name is full here (all numbers taken)')
    const newcomer = { username, discriminator, email, bio: raw(given.bio, 500) }
    const user = addAccount(world, newcomer, hash, call)
    joinHeadquarters(world, user.id)
    world.announce('accountChanged', { userId: user.id })
    // The account is already complete and announced at this point. The answer waits for the mail
    // so that it can tell whether one went out.
    const emailed = await welcome(world, user)
    // The token logs the newcomer in right away, without the mailed code.
    return { token: sign(world, user.id, call), user: selfUser(world, user), emailed }
  })
}
