/** Times and ids of records. */
import { randomInt } from 'node:crypto'

/** Now, as records keep it. */
export const now = () => new Date().toISOString()

/** So many letters and digits of chance, at most nine. */
export const chance = (length: number) =>
  randomInt(36 ** length)
    .toString(36)
    .padStart(length, '0')

/** A new record id: what it is, when it was made, and seven characters of chance. */
export const uid = (prefix: string) => `${prefix}_${Date.now().toString(36)}${chance(7)}`
