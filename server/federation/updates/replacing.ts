/** Puts an update's files in place: all of them or none, with copies of what they replace. */
import { copyFile, mkdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { now } from '../../core/ids.ts'
import type { World } from '../../core/world.ts'
import { type BundledFile, safeUpdatePath } from './bundle.ts'

interface Step {
  place: string
  /** The new file, until its turn comes. */
  next: string
  /** Where the old one is kept. */
  copy: string
  /** Whether there is an old one. */
  replaces: boolean
}

const isThere = (path: string) =>
  stat(path).then(
    () => true,
    () => false,
  )

async function stage({ content }: BundledFile, { place, next, copy, replaces }: Step) {
  await mkdir(dirname(place), { recursive: true })
  await writeFile(next, Buffer.from(content, 'base64'))
  if (!replaces) return
  await mkdir(dirname(copy), { recursive: true })
  await copyFile(place, copy)
}

async function undo(steps: readonly Step[]) {
  for (const { place, copy, replaces } of steps) await (replaces ? copyFile(copy, place) : rm(place, { force: true }))
}

/** Pages ask for their parts by name, so the page itself comes last, and after it the program. */
const turn = (path: string) => Number(path.endsWith('.html')) + 2 * Number(!path.startsWith('public/'))

/** Answers where the old files are kept, relative to the application. */
export async function replaceFiles(world: World, files: readonly BundledFile[]) {
  const backup = `updates/backup-${now().replace(/[:.]/g, '-')}`
  const steps: Step[] = []
  const done: Step[] = []
  try {
    for (const file of files.toSorted((a, b) => turn(a.path) - turn(b.path))) {
      const place = safeUpdatePath(world, file.path)
      if (!place) continue
      const copy = join(world.settings.appRoot, backup, file.path.replace(/[\\/]/g, '_'))
      const step = { place, next: `${place}.next`, copy, replaces: await isThere(place) }
      steps.push(step)
      await stage(file, step)
    }
    for (const step of steps) {
      done.push(step)
      await rename(step.next, step.place)
      // The world would go on serving the old file's compressed copy.
      await rm(`${step.place}.br`, { force: true })
    }
    return backup
  } catch (error) {
    await undo(done)
    throw error
  } finally {
    for (const { next } of steps) await rm(next, { force: true }).catch(() => {})
  }
}
