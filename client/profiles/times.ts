/** How long things last on a profile: a status, and the wait for a day. */
import type { Options } from '../page/fields.ts'

const HOUR = 3_600
const TOMORROW = 'tomorrow'
/** After how many seconds a status ends. */
export const CLEAR_AFTER: Options = [
  [0, 'Never'],
  [HOUR / 2, '30 minutes'],
  [HOUR, '1 hour'],
  [4 * HOUR, '4 hours'],
  [TOMORROW, 'Tomorrow'],
]

/** The choice that comes nearest to what is left. */
export function clearAfter(until: number, now = Date.now()) {
  const left = (until - now) / 1_000
  return left <= 0 ? 0 : (CLEAR_AFTER.find(([after]) => Number(after) >= left)?.[0] ?? TOMORROW)
}

/** When the chosen span ends; 0 for never. */
export function statusExpCli(chosen: string, now = Date.now()) {
  if (chosen === TOMORROW) return new Date(now).setHours(24, 0, 0, 0)
  return Number(chosen) ? now + Number(chosen) * 1_000 : 0
}

export function timeLeft(at: string, now = Date.now()) {
  const minutes = Math.floor((Date.parse(at) - now) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (!(Date.parse(at) > now)) return 'LIVE NOW 🔴'
  return `${Math.floor(hours / 24)}d ${hours % 24}h ${minutes % 60}m left`
}
