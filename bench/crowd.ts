/** What the benches share: a world that has been lived in, with so many accounts and messages, and their figures. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Store } from '../common/records/store.ts'
import { readSettings } from '../server/core/settings.ts'
import type { World } from '../server/core/world.ts'
import { blankMessage } from '../server/messages/create.ts'
import { ensureUserFields } from '../server/people/user.ts'

/**
 * Values are finished text with their unit, so whatever compares numbers must do it before a
 * figure is made.
 */
export interface Figure {
  what: string
  value: string
  how: string
}

/**
 * Sorts the caller's own array in place. An even count gives the upper of the two middle values,
 * so 1, 2, 3, 4 gives 3, and an empty list gives NaN.
 */
export const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN

/** Settings of a world in that folder, on a free port. */
export const settingsIn = (folder: string) => ({
  ...readSettings([], { JWT_SECRET: 'the secret of a world on the bench' }, folder),
  port: 0,
  host: '127.0.0.1',
})

/**
 * One minute lies between neighbours, so 1,440 of them fill a day.
 */
const at = (i: number) => new Date(Date.UTC(2026, 0, 1) + i * 60_000).toISOString()

/**
 * Everything follows from the index, so two runs get the same world. With 5,000 accounts, message
 * 9 is by u_9 in c_9, says its sentence twice and has a reaction from u_10. Messages need at least
 * one account, as the author is a remainder by that count.
 */
export function crowd(world: World, accounts: number, messages: number): Partial<Store> {
  const users = Array.from({ length: accounts }, (_, i) =>
    ensureUserFields(world, {
      id: `u_${i}`,
      username: `member${i}`,
      discriminator: '1234',
      bot: false,
      email: `member${i}@example.org`,
      avatarColor: '#5865F2',
      bio: `I am member number ${i}, and I like lakes at night.`,
      createdAt: at(i),
      status: 'online',
      customStatus: '',
    }),
  )
  return {
    users,
    messages: Array.from({ length: messages }, (_, i) => ({
      ...blankMessage(
        `u_${i % accounts}`,
        `c_${i % 40}`,
        `Message ${i}: ${'just barely, twelve minutes of dead calm. '.repeat(1 + (i % 8))}`,
      ),
      id: `m_${i}`,
      createdAt: at(i),
      reactions: [{ emoji: '🌌', userIds: [`u_${(i + 1) % accounts}`] }],
    })),
  }
}

export function writeData(folder: string, store: Partial<Store>) {
  mkdirSync(join(folder, 'data'), { recursive: true })
  writeFileSync(join(folder, 'data', 'db.json'), JSON.stringify(store, null, 2))
}
