/** Codes and secrets: how they are drawn, and how they are forgotten in time. */
import { randomInt } from 'node:crypto'

/** Letters and digits that people don't take for one another. */
export const CLEAR = 'ABCDEFGHJKMNPQRSTUVWXYZ234567'

/** So many letters of an alphabet, each by chance. */
export const draw = (alphabet: string, length: number) =>
  Array.from({ length }, () => alphabet[randomInt(alphabet.length)]).join('')

/** Forgets everything whose time is over. */
export function dropExpired(known: Map<string, { exp: number }>) {
  for (const [key, { exp }] of known) if (exp <= Date.now()) known.delete(key)
}
