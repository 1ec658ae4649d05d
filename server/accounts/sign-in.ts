/** The end of every way to log in: the account comes online, and its page gets a token. */
import { dayKey } from '../../common/calendar.ts'
import type { LoginReply, User } from '../../common/records/user.ts'
import { type Call, refuse } from '../core/http.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { joinHeadquarters } from '../guilds/members.ts'
import { isBanned } from '../people/bans.ts'
import { recordDevice } from '../people/households.ts'
import { selfUser } from '../people/self.ts'
import { sign } from '../people/sessions.ts'
import { isFounder, UNLIMITED } from '../people/staff.ts'

export const BANNED = 'banned from this instance'
const DAY = 24 * 60 * 60 * 1_000

/** Counts the days in a row on which someone logs in; thirty of them earn a badge. */
function countDay(user: User) {
  const { last, n } = user.loginStreak
  if (last === dayKey()) return
  user.loginStreak = { n: last === dayKey(Date.now() - DAY) ? n + 1 : 1, last: dayKey() }
  if (user.loginStreak.n < 30 || user.bot || user.entitlements.includes('badge_supporter')) return
  user.entitlements.push('badge_supporter')
  if (!user.badges.includes('badge_supporter')) user.badges.push('badge_supporter')
}

/** Signs the account in for this caller. Banned accounts are refused. */
export function mintLoginFor(world: World, user: User, { ip, agent, body }: Call): LoginReply {
  if (isBanned(world, user.id)) refuse(403, BANNED)
  user.status = 'online'
  user.lastActiveAt = Date.now()
  if (isFounder(world, user.id)) user.diamonds = UNLIMITED
  countDay(user)
  recordDevice(world, user, text(fields(body).deviceId, 64), ip)
  joinHeadquarters(world, user.id)
  world.save()
  return { token: sign(world, user.id, { ip, agent }), user: selfUser(world, user), loginIp: ip }
}
