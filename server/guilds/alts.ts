/** How likely an account is somebody's second one: a hint for moderators, never a verdict. */
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

const HOUR = 60 * 60 * 1_000

export function altScore(world: World, userId: string): { score: number; factors: string[] } {
  const user = userById(world, userId)
  if (!user) return { score: 0, factors: [] }
  const devices = new Set(user.deviceIds)
  // The account itself and bots don't count, and an account without device ids has no mates, since
  // its set is empty.
  const mates = world.store.users.filter(
    (other) => other !== user && !other.bot && other.deviceIds.some((device) => devices.has(device)),
  ).length
  // A date that can't be parsed gives NaN, and then neither row about age holds.
  const age = Date.now() - Date.parse(user.createdAt)
  // The two rows about age alone exclude each other. One mate, ten hours of age and no email give
  // 15 + 20 + 10 + 15 = 60.
  const signs: [boolean, number, string][] = [
    [mates > 0, Math.min(40, 15 * mates), `${mates} device-linked account(s)`],
    [age < 24 * HOUR, 20, 'account < 24h old'],
    [age >= 24 * HOUR && age < 168 * HOUR, 10, 'account < 7d old'],
    [!user.email, 10, 'no verified email'],
    [mates > 0 && age < 24 * HOUR, 15, 'new + device-linked'],
  ]
  const seen = signs.filter(([holds]) => holds)
  return {
    score: Math.min(
      100,
      seen.reduce((sum, [, points]) => sum + points, 0),
    ),
    factors: seen.map(([, , factor]) => factor),
  }
}
