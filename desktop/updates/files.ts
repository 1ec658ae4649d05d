/** Files of the application: what they are, and whether a path leads to one. */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { isAbsolute, join, relative } from 'node:path'
import type { Shell } from '../shell.ts'

export const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

/** Where a path of the application lies, or undefined when it leads out. */
export function placeOf({ settings }: Shell, path: string) {
  const place = join(settings.appRoot, path)
  const way = relative(settings.appRoot, place)
  return way && !way.startsWith('..') && !isAbsolute(way) ? place : undefined
}

/** Empty for one that can't be read. */
export async function hashOf(shell: Shell, path: string) {
  const place = placeOf(shell, path)
  if (!place) return ''
  return readFile(place).then(sha256, () => '')
}
