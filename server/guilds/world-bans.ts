/** Banning from the whole world: one entry for each account, whoever writes it, and the trap for forged amounts. */
import type { GlobalBan } from '../../common/records/staff.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { banOf, kickUser } from '../people/bans.ts'
import { isStaff } from '../people/staff.ts'

/** Bans someone at once, on every page that they have open. A ban that stands already stays as it is. */
export function banFromWorld(world: World, ban: Omit<GlobalBan, 'at'>) {
  if (!banOf(world, ban.userId)) add(world.store.globalBans, { ...ban, at: now() })
  world.save()
  kickUser(world, ban.userId)
}

/** Bans an account that cheats, for good. Bots and those who run the world are spared. */
export function cheatBan(world: World, userId: string, reason: string) {
  const user = userById(world, userId)
  if (!user || user.bot || isStaff(world, userId)) return false
  banFromWorld(world, { userId, reason: `CHEAT: ${reason}`, by: 'auto', expiresAt: 0 })
  return true
}

/** No page sends such a thing by itself: whatever is no amount at all, or less than nothing. */
function isForged(amount: unknown) {
  if (amount === undefined || amount === null || amount === '') return false
  const number = typeof amount === 'number' || typeof amount === 'string' ? Number(amount) : Number.NaN
  return !Number.isFinite(number) || number < 0
}

/** To be asked before anything else about an amount of diamonds that the caller names. */
export function checkForgery(world: World, me: User, amount: unknown, what: 'gift' | 'donate') {
  if (!isForged(amount)) return
  cheatBan(world, me.id, `forged ${what} amount ${JSON.stringify(amount).slice(0, 60)}`)
  refuse(403, 'banned: diamond tampering (CHEAT recorded, permanent)')
}
