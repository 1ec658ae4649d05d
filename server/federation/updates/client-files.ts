/** The page's files, as installed applications and other worlds fetch them to stay current: which there are, and their bytes. */
import { createHash } from 'node:crypto'
import { readdir, readFile, stat } from 'node:fs/promises'
import { basename, join, relative, sep } from 'node:path'
import { CLIENT_DIRS, CLIENT_FILES } from '../../../common/client-files.ts'
import { refuse } from '../../core/http.ts'
import { raw } from '../../core/read.ts'
import { memory, type World } from '../../core/world.ts'

const BIGGEST = 8 * 2 ** 20
const MOST_BYTES = 60 * 2 ** 20
const MOST_PATHS = 400

export interface ClientFile {
  path: string
  size: number
  sha256: string
}

/** Where a file of the application lies: the page's own may be set apart from the rest. */
export const placeOf = ({ settings }: World, path: string) =>
  path.startsWith('public/') ? join(settings.publicDir, path.slice('public/'.length)) : join(settings.appRoot, path)

/** Compressed copies and source maps are made from the others. */
const isOwn = (path: string) => !/(^|\/)\./.test(path) && !/\.(br|map)$/.test(path)

async function filesIn(world: World, folder: string) {
  const root = placeOf(world, folder)
  const entries = await readdir(root, { recursive: true, withFileTypes: true }).catch(() => [])
  return entries
    .filter((entry) => entry.isFile())
    .map((entry) => relative(root, join(entry.parentPath, entry.name)).replaceAll(sep, '/'))
    .filter(isOwn)
    .sort()
    .map((path) => folder + path)
}

const isFit = (world: World, path: string) =>
  stat(placeOf(world, path)).then(
    (found) => found.isFile() && found.size <= BIGGEST,
    () => false,
  )

/** Every file that may travel, each once. What is too big stays. */
export async function clientBundleFiles(world: World) {
  const found = await Promise.all(CLIENT_DIRS.map((folder) => filesIn(world, folder)))
  const paths = [...new Set([...CLIENT_FILES, ...found.flat()])]
  const fit = await Promise.all(paths.map((path) => isFit(world, path)))
  return paths.filter((_path, i) => fit[i])
}

/** By path, with what the file looked like when it was read. */
const known = memory(() => new Map<string, { state: string; sha256: string }>())

/** Undefined for a file that can't be read. An unchanged file is read once. */
async function described(world: World, path: string): Promise<ClientFile | undefined> {
  try {
    const { size, mtimeMs } = await stat(placeOf(world, path))
    const state = `${size} ${mtimeMs}`
    const before = known(world).get(path)
    if (before?.state === state) return { path, size, sha256: before.sha256 }
    const bytes = await readFile(placeOf(world, path))
    const sha256 = createHash('sha256').update(bytes).digest('hex')
    known(world).set(path, { state, sha256 })
    return { path, size: bytes.length, sha256 }
  } catch {
    return undefined
  }
}

export async function describedAll(world: World, paths: readonly string[]) {
  const files: ClientFile[] = []
  for (const path of paths) {
    const file = await described(world, path)
    if (file) files.push(file)
  }
  return files
}

/** The files that a caller asks for, as many as fit into one answer. Without a list, all of them. */
export async function wantedFiles(world: World, only: unknown) {
  const all = await clientBundleFiles(world)
  const named = raw(only)
    .split(',')
    .map((path) => path.trim())
  const wanted = new Set(named.filter((path) => all.includes(path)).slice(0, MOST_PATHS))
  if (raw(only) && !wanted.size) refuse(400, 'no valid files requested')
  const files = await describedAll(world, wanted.size ? all.filter((path) => wanted.has(path)) : all)
  let total = 0
  const tooMany = files.findIndex(({ size }) => {
    total += size
    return total > MOST_BYTES
  })
  return tooMany < 0 ? files : files.slice(0, tooMany)
}

/** A file's bytes as they were described. One that changed since ends the answer, and the caller asks again. */
export async function bytesOf(world: World, { path, size }: ClientFile) {
  const bytes = await readFile(placeOf(world, path))
  if (bytes.length !== size) throw new Error(`${basename(path)} changed while it was sent`)
  return bytes
}
