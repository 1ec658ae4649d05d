/** The names with which people log in, and the numbers that tell namesakes apart. */
import { randomInt } from 'node:crypto'
import type { User } from '../../common/records/user.ts'
import { humansNamed } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

/** `name#1234` is a name with its number; anything else is a name as it stands. */
export function parseLoginName(input: string): { name: string; disc: string | null } {
  const text = input.trim()
  const [, name, disc] = /^(.+)#(\d{3,6})$/s.exec(text) ?? []
  return name && disc ? { name, disc } : { name: text, disc: null }
}

/** The people whom a login text may mean: one when it has a number, all namesakes when it has none. */
export function peopleCalled(world: World, input: string): User[] {
  const { name, disc } = parseLoginName(input)
  return humansNamed(world, name).filter((user) => disc === null || user.discriminator === disc)
}

/** A number that no namesake has; nothing when luck finds none. */
export function freeNumber(world: World, name: string) {
  const taken = new Set(humansNamed(world, name).map((user) => user.discriminator))
  for (let draw = 0; draw < 100; draw++) {
    const number = String(randomInt(1_000, 10_000))
    if (!taken.has(number)) return number
  }
  return undefined
}

/** Names whose last owner was sent away for good are closed with every number. */
export const isRetired = (world: World, name: string) =>
  world.store.nameBlacklist.some((handle) => handle.split('#')[0] === name.toLowerCase())
