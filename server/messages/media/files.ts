/** Where uploads lie, and how they go. */
import { rm, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { memory, type World } from '../../core/world.ts'

/** An address without what may follow its path. */
export const bare = (url: string) => url.replace(/[?#].*$/s, '')

/** Where an upload lies, whatever machine the world runs on now. */
export const fileOf = (world: World, url: string) => join(world.settings.uploadDir, basename(bare(url)))

/** Where the hash of an upload lies, which was taken while it came in. */
export const hashFile = (world: World, url: string) => join(world.settings.uploadDir, '.hashes', basename(bare(url)))

/** Bytes of a file; 0 when it isn't there or is none. */
export const sizeOf = (file: string) =>
  stat(file).then(
    (found) => (found.isFile() ? found.size : 0),
    () => 0,
  )

/** Deletes a file that may be there. What can't be deleted stays, and fails nobody. */
export const clear = (file: string) => rm(file, { force: true }).catch(() => {})

/** Deletes an upload with what was kept of it. */
export const discard = (world: World, url: string) =>
  Promise.all([clear(fileOf(world, url)), clear(hashFile(world, url))])

/** For work that is never done twice at once: whoever asks for it meanwhile gets the same answer. */
export function together<Answer>() {
  const runs = memory(() => new Map<string, Promise<Answer>>())
  return (world: World, name: string, work: () => Promise<Answer>) => {
    const known = runs(world)
    const run = known.get(name) ?? work().finally(() => known.delete(name))
    known.set(name, run)
    return run
  }
}
