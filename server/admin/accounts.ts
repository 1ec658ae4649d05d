/** What staff do for an account: a new password, diamonds, and titles. */
import type { User } from '../../common/records/user.ts'
import { peopleCalled } from '../accounts/names.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { hashPassword, setPassword } from '../people/passwords.ts'
import { balanceOf } from '../people/purse.ts'
import { endSessions, killSockets } from '../people/sessions.ts'
import { coownerIds, hasRomTitle, isFounder, isReservedTitle, UNLIMITED } from '../people/staff.ts'
import { tellProfile } from '../people/user.ts'
import { rewardDiamonds } from '../wallet/earning.ts'
import { staffOnly } from './discipline.ts'

/**
 * Finds an account by id for staff to act on. A bot is answered like an unknown id, so the routes
 * that use this never change one. `missing` only alters the wording of the 404.
 */
function person(world: World, id: unknown, missing = 'user not found') {
  const user = userById(world, text(id, 64))
  return user && !user.bot ? user : refuse(404, missing)
}

/** Someone by their id, or by their name with or without its number. */
function personCalled(world: World, target: string) {
  // An id wins over a name. A bot's id counts as no match and the target is then tried as a name;
  // if several people share it, the first one found is taken.
  const user = userById(world, target)
  return (user?.bot ? undefined : user) ?? peopleCalled(world, target)[0] ?? refuse(404, 'user not found')
}

export function accounts(world: World) {
  const { http } = world

  // Both title routes end here, after their own checks: this stores whatever title it is given,
  // then tells others of the changed profile.
  function entitle(user: User, title: string) {
    user.title = title
    world.save()
    tellProfile(world, user.id)
    return { ok: true, title }
  }

  http.post('/api/admin/reset-password', { session: true }, async ({ me, body }) => {
    const given = fields(body)
    const password = raw(given.password, 1_000)
    // Holds every check of the reset, because they run twice: first to refuse before the costly
    // hashing, then again after it, since during that wait the asker may have lost the rank or the
    // account may have gone.
    const resettable = () => {
      staffOnly(world, me)
      const user = person(world, given.userId)
      if (password.length < 4) refuse(400, 'new password (4+) required')
      if (isFounder(world, user.id) && !isFounder(world, me.id)) refuse(403, 'cannot reset the founder 👑')
      return user
    }
    resettable()
    const hash = await hashPassword(password)
    // Taken from the second run, so that the password is set on an account that still exists.
    // Nothing below waits, so the checks stay true to the end.
    const { id } = resettable()
    setPassword(world, id, hash)
    // A new password alone would leave whoever is already logged in where they are, so the
    // sessions and the open sockets end too.
    endSessions(world, id)
    killSockets(world, id)
    world.announce('accountChanged', { userId: id })
    return { ok: true }
  })

  http.post('/api/admin/grant', ({ me, body }) => {
    staffOnly(world, me, 'founder/co-owners only')
    const given = fields(body)
    const target = text(given.target, 100) || refuse(400, 'target (ID, name, or name#1234) required')
    // The bounds reach one past the accepted range on either side, and the fallback is 0, so none
    // of them is a valid amount: `much` and 1,000,000,000 are both refused by the next line and
    // never granted as some nearby number.
    const amount = whole(given.amount, 0, UNLIMITED + 1, 0)
    if (amount < 1 || amount > UNLIMITED) refuse(422, 'amount 1–999,999,999')
    const user = personCalled(world, target)
    // May be less than the amount asked for, as when 300,000 credits 250,000, so the answer
    // reports what was really added.
    const credited = rewardDiamonds(world, user, amount, `admin-grant:${me.username}`)
    return { ok: true, credited, balance: balanceOf(world, user) }
  })

  http.post('/api/admin/users/:id/title', ({ me, params, body }) => {
    staffOnly(world, me, 'staff only')
    const user = person(world, params.id)
    const title = text(fields(body).title, 60)
    // Only the reserved words are checked; an empty title passes and clears the old one.
    if (isReservedTitle(title) && !isFounder(world, me.id))
      refuse(403, 'GOD and FOUNDER are reserved for the founder 👑')
    return entitle(user, title)
  })

  http.post('/api/admin/titles/grant', ({ me, body }) => {
    staffOnly(world, me, 'founder/co-owners only')
    const user = personCalled(world, text(fields(body).target, 100) || refuse(400, 'target username or id required'))
    if (isFounder(world, user.id)) refuse(403, 'founder needs no title')
    // A title that already has the word is answered as it is, without saving. Otherwise the word
    // is appended, and trimming serves accounts without a title: an empty one becomes `ROMs`, with
    // no space in front.
    return hasRomTitle(user) ? { ok: true, title: user.title } : entitle(user, `${user.title} ROMs`.trim())
  })

  http.post('/api/admin/users/:id/diamond-visibility', ({ me, params, body }) => {
    if (!isFounder(world, me.id)) refuse(403, 'founder only')
    const user = person(world, params.id, 'not found')
    if (!coownerIds(world).includes(user.id)) refuse(400, 'co-owners only')
    // Only a literal `false` hides the diamonds; a missing or different value shows them.
    user.showDiamonds = fields(body).show !== false
    world.save()
    tellProfile(world, user.id)
    return { ok: true, showDiamonds: user.showDiamonds }
  })
}
