/** Files that the world keeps for its people beyond their uploads: how much they take, and where they go when it is full. */
import { readdirSync, statSync } from 'node:fs'
import { mkdir, rm, stat, unlink, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { refuse } from './http.ts'
import { chance } from './ids.ts'
import { attempt, memory, type World } from './world.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** Bytes of these files. */
    storeBytes?: number
  }
}

export const FOLDERS = ['roms', 'saves', 'lottie'] as const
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

/** The beginning of a file's name here: nobody guesses the whole of it. */
export const managedName = (prefix: string) => `${prefix}_${Date.now().toString(36)}_${chance(6)}`

/** Where a kept file is, below the uploads or in another world, and the address that pages load it by. */
export interface Kept {
  file: string
  url: string
}

/** Writes a file here and counts it. */
export async function keepHere(world: World, kind: Managed, content: Buffer, name: string): Promise<Kept> {
  const file = join(world.settings.uploadDir, kind, name)
  // It counts before it is written, so that several at once do not pass the cap together.
  storeAdd(world, content.length)
  try {
    await mkdir(join(file, '..'), { recursive: true })
    await writeFile(file, content)
  } catch (error) {
    storeAdd(world, -content.length)
    await rm(file, { force: true }).catch(() => {})
    throw error
  }
  return { file: `${kind}/${name}`, url: `/uploads/${kind}/${name}` }
}

/** The same, or has another world take the file when this one is full: there its name ends in the hint. */
export async function keepFile(world: World, kind: Managed, content: Buffer, name: string, hint = name): Promise<Kept> {
  if (storeBytes(world) + content.length <= STORE_CAP) return keepHere(world, kind, content, name)
  const address = await elsewhere(world).storeForward(kind, content, hint)
  return address ? { file: address, url: address } : refuse(507, 'this world is full — try another world')
}

/** Deletes a file of this world that may be there, and says whether it was. */
export async function dropHere(world: World, kind: Managed, name: string) {
  const file = join(world.settings.uploadDir, kind, basename(name))
  try {
    const { size } = await stat(file)
    await unlink(file)
    storeAdd(world, -size)
    return true
  } catch {
    return false
  }
}

/** Deletes a file wherever it is kept. What can't be deleted stays, and fails nobody. */
export async function dropFile(world: World, kind: Managed, file: string) {
  if (/^https?:/i.test(file)) await elsewhere(world).storeDelRemote(file)
  else await dropHere(world, kind, file)
}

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
