/** Times and ids of records. */
import { randomInt } from 'node:crypto'

/** Now, as records keep it. */
export const now = () => new Date().toISOString()

/** A new record id: what it is, when it was made, and seven characters of chance. */
export function uid(prefix: string) {
  const chance = randomInt(36 ** 7)
    .toString(36)
    .padStart(7, '0')
  return `${prefix}_${Date.now().toString(36)}${chance}`
}
