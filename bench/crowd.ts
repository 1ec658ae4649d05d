/** A world that has been lived in: so many accounts and messages, as a data file. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Store } from '../common/records/store.ts'
import type { World } from '../server/core/world.ts'
import { ensureUserFields } from '../server/people/user.ts'

export interface Figure {
  what: string
  value: string
  how: string
}

const at = (i: number) => new Date(Date.UTC(2026, 0, 1) + i * 60_000).toISOString()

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
      id: `m_${i}`,
      channelId: `c_${i % 40}`,
      authorId: `u_${i % accounts}`,
      content: `Message ${i}: ${'just barely, twelve minutes of dead calm. '.repeat(1 + (i % 8))}`,
      createdAt: at(i),
      editedAt: null,
      replyTo: null,
      threadParent: null,
      attachments: [],
      embeds: [],
      reactions: [{ emoji: '🌌', userIds: [`u_${(i + 1) % accounts}`] }],
      pinned: false,
      poll: null,
    })),
  }
}

export function writeData(folder: string, store: Partial<Store>) {
  mkdirSync(join(folder, 'data'), { recursive: true })
  writeFileSync(join(folder, 'data', 'db.json'), JSON.stringify(store, null, 2))
}
