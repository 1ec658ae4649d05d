/** Logging in with a name and a password. */
import { refuse } from '../core/http.ts'
import { sessionsOf, userById } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { banOf } from '../people/bans.ts'
import { passwordFits } from '../people/passwords.ts'
import { handleOf } from '../people/user.ts'
import { parseLoginName, peopleCalled } from './names.ts'
import { BANNED, mintLoginFor } from './sign-in.ts'
import { checkLock, loginClear, loginFail } from './throttle.ts'
import { secondFactorPasses } from './two-factor.ts'

/** The one person whom a login text means. */
function personCalled(world: World, ip: string, login: string) {
  // The first two matches are enough to tell nobody, one person and several apart.
  const [person, namesake] = peopleCalled(world, login)
  if (!person) {
    // An unknown name costs a try and gets the same answer as a wrong password, so the reply does
    // not show which names exist.
    loginFail(world, ip, login)
    refuse(401, 'invalid login')
  }
  if (namesake) {
    const { name } = parseLoginName(login)
    refuse(400, `multiple users named "${name}" — please log in with username#numbers (e.g. ${handleOf(person)})`)
  }
  return person
}

export function logIn(world: World) {
  world.http.post('/api/auth/login', { open: true }, async (call) => {
    const body = fields(call.body)
    const login = raw(body.username, 200)
    const { ip, agent } = call
    checkLock(world, ip, login)

    const { id } = personCalled(world, ip, login)
    // Books the failure before the slow password check, so that guesses sent at once already meet
    // the lock. The returned function takes it back where the attempt proves to be no guess.
    const takeBack = loginFail(world, ip, login)
    if (!(await passwordFits(world, id, raw(body.password, 1_000)))) refuse(401, 'invalid login')
    // The account may have gone while the password was being checked.
    const user = userById(world, id) ?? refuse(401, 'invalid login')

    // Comes after the password, so a stranger who guesses does not learn of the ban.
    const ban = banOf(world, id)
    if (ban) {
      // The password was right, so it was no guess.
      takeBack()
      refuse(403, ban.expiresAt ? `banned until ${new Date(ban.expiresAt).toLocaleString()}` : BANNED)
    }
    const code = raw(body.code, 20)
    // A wrong code leaves the failure standing, so guesses at codes run into the same lock as
    // guesses at passwords.
    if (!secondFactorPasses(world, user, code)) {
      // Without a code it was only the first step, and no guess.
      if (!code) takeBack()
      refuse(401, '2FA code required — authenticator or backup code')
    }

    // Must be read before the new session is made, which would otherwise match itself and hide a
    // new place. With no earlier session there is nothing to compare, and the place does not count
    // as new.
    const known = sessionsOf(world, id)
    const newLocation = known.length > 0 && !known.some((session) => session.ip === ip && session.ua === agent)
    const reply = mintLoginFor(world, user, call)
    // Only a log-in that passed every step wipes the failures, including the one booked above.
    loginClear(world, ip, login)
    return { ...reply, newLocation }
  })
}
