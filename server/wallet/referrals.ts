/** Referrals: everyone has a code, and a friend who redeems it is worth something to both. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { chance, now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { index, rekey } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { householdMembersOf } from '../people/households.ts'
import { walletOf } from '../people/purse.ts'
import { earnDiamonds } from './earning.ts'
import { tellBalance } from './spending.ts'

const BONUS = 200

/**
 * Bots and people without a code give no key, so no lookup by code can find them.
 */
const peopleByCode = index<User>((user) => (user.refCode && !user.bot ? [user.refCode] : []))
const holderOf = (world: World, code: string) => userById(world, peopleByCode(world.store.users, code)[0]?.id ?? '')

/** The account's code, made when it is first asked for. */
export function refCodeOf(world: World, user: User) {
  if (user.refCode) return user.refCode
  // Ten candidates are drawn up front and the first that nobody holds wins. If all ten are taken,
  // the end of the account's id serves instead. Codes are stored in upper case because redeeming
  // raises what was typed to upper case before the lookup.
  const free = Array.from({ length: 10 }, () => chance(6)).find((own) => !holderOf(world, `BRM-${own.toUpperCase()}`))
  const code = `BRM-${(free ?? user.id.slice(-6)).toUpperCase()}`
  // `peopleByCode` is keyed by this field, so the change goes through `rekey` for the new code to
  // be found.
  rekey(world.store.users, user, () => {
    user.refCode = code
  })
  world.save()
  return code
}

export function referrals(world: World) {
  const { http } = world

  http.get('/api/referrals', ({ me }) => ({
    code: refCodeOf(world, me),
    uses: me.refJoins?.length ?? 0,
    earned: me.refEarned ?? 0,
    referredBy: !!me.refBy,
  }))

  // The handler awaits nothing, so no other request can slip in between the check of `refBy` and
  // its setting. Every refusal comes before the first write, which leaves both accounts untouched
  // when one applies.
  http.post('/api/referrals/redeem', { wallet: true }, ({ me, body }) => {
    if (me.refBy) refuse(400, 'you already redeemed a code')
    const host = holderOf(world, text(fields(body).code, 40).toUpperCase()) ?? refuse(404, 'unknown code')
    if (host.id === me.id) refuse(400, 'that is your own code')
    const household = householdMembersOf(world, me.id)
    // The host may use another account's purse, so the owner of that purse must be outside the
    // household too.
    if (household.includes(host.id) || household.includes(walletOf(world, host).id))
      refuse(400, 'same household — invite a real friend instead')

    me.refBy = host.id
    host.refJoins = [...(host.refJoins ?? []), { id: me.id, at: now() }]
    host.refEarned = (host.refEarned ?? 0) + BONUS
    // The newcomer is told what was really credited, which can differ from the bonus: 800 in the
    // test.
    const you = earnDiamonds(world, me.id, BONUS, 'referral-welcome')
    earnDiamonds(world, host.id, BONUS, 'referral-host')
    for (const user of [me, host]) tellBalance(world, user)
    return { ok: true, you, host: host.username }
  })
}
