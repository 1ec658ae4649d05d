/** Files that the world keeps for its people beyond their uploads: how much they take, and where they go when it is full. */
import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { attempt, memory, type World } from './world.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** Bytes of these files. */
    storeBytes?: number
  }
}

const FOLDERS = ['roms', 'saves', 'lottie'] as const
export type Managed = (typeof FOLDERS)[number]

export const STORE_CAP = 10 * 1_024 ** 3

export const storeBytes = ({ store }: World) => Math.max(0, store.storeBytes ?? 0)

/** Counts what came or, with a number below 0, what went. */
export function storeAdd(world: World, bytes: number) {
  world.store.storeBytes = Math.max(0, storeBytes(world) + bytes)
}

interface Elsewhere {
  /** Offers a file to the paired worlds and answers its address there, if one took it. */
  storeForward(kind: Managed, content: Buffer, name: string): Promise<string | undefined>
  /** Deletes one that a paired world keeps. */
  storeDelRemote(address: string): Promise<unknown>
}

/** Whoever speaks with the paired worlds takes their place here. Until then no other world takes anything. */
export const elsewhere = memory(
  (): Elsewhere => ({ storeForward: async () => undefined, storeDelRemote: async () => {} }),
)

function sizeOf(folder: string) {
  const files = readdirSync(folder, { withFileTypes: true }).filter((entry) => entry.isFile())
  return files.reduce((sum, { name }) => sum + statSync(join(folder, name)).size, 0)
}

export function managedStorage(world: World) {
  world.when('loaded', () => {
    const sizes = FOLDERS.map((kind) => {
      const folder = join(world.settings.uploadDir, kind)
      return attempt(world, 'count managed files', () =>
        statSync(folder, { throwIfNoEntry: false }) ? sizeOf(folder) : 0,
      )
    })
    world.store.storeBytes = sizes.reduce<number>((sum, size = 0) => sum + size, 0)
  })
}
