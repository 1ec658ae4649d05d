/** Backups: rotating copies of the data file, and encrypted snapshots for keeping elsewhere. */
import { createCipheriv, randomBytes, scrypt } from 'node:crypto'
import { createReadStream, createWriteStream, existsSync } from 'node:fs'
import { copyFile, mkdir, open, readdir, readFile, rename, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { readStore } from './store.ts'
import { attempt, memory, type World } from './world.ts'

const KEPT = 20
/** How the names of files begin that are still being written. */
const UNFINISHED = 'unfinished-'

type Reason = 'auto' | 'boot' | 'pre-restore'

export const backupFolder = (serverFolder: string) => join(serverFolder, 'data', 'backups')

/** Copies and snapshots, newest first: their names begin with their time. */
export async function backupNames(serverFolder: string) {
  const names = await readdir(backupFolder(serverFolder)).catch((error) => {
    if (error.code === 'ENOENT') return []
    throw error
  })
  return names
    .filter((name) => name.startsWith('db-'))
    .sort()
    .reverse()
}

/** The copy that an owner would put back, as a path. */
export async function newestBackup(serverFolder: string) {
  const newest = (await backupNames(serverFolder).catch(() => [])).find((name) => name.endsWith('.json'))
  return newest && join(backupFolder(serverFolder), newest)
}

/** The name of a backup made now. */
const stamped = (ending: string) => `db-${new Date().toISOString().replace(/[:.]/g, '-')}${ending}`

/** Has a file written under a name that no backup has, so that half a backup never looks like a whole one. */
async function putInPlace(folder: string, name: string, write: (path: string) => Promise<unknown>) {
  const unfinished = join(folder, UNFINISHED + name)
  try {
    await mkdir(folder, { recursive: true })
    await write(unfinished)
    await rename(unfinished, join(folder, name))
    return join(folder, name)
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {})
    throw error
  }
}

async function rotate(serverFolder: string) {
  const names = await backupNames(serverFolder)
  await Promise.all(names.slice(KEPT).map((name) => rm(join(backupFolder(serverFolder), name), { force: true })))
}

/** Copies the data file as it is on disk, and answers the copy's path, or nothing if that failed. */
export async function backupDb({ settings }: World, reason: Reason) {
  const { dataFile, serverFolder } = settings
  try {
    const { mtime } = await stat(dataFile)
    const copy = await putInPlace(backupFolder(serverFolder), stamped(`-${reason}.json`), async (path) => {
      await copyFile(dataFile, path)
      await utimes(path, mtime, mtime)
    })
    await rotate(serverFolder)
    return copy
  } catch (error) {
    console.error('backup failed', error instanceof Error ? error.message : error)
    return undefined
  }
}

/** A copy has the time of what it was copied from, so that most files need not be read to know. */
async function isSame(one: string, other: string) {
  const [a, b] = await Promise.all([stat(one), stat(other)])
  if (a.size !== b.size) return false
  return a.mtime.getTime() === b.mtime.getTime() || (await readFile(one)).equals(await readFile(other))
}

/** Copies the data file as the world finds it. To be called before anything can write to it. */
export async function bootBackup(world: World) {
  const { dataFile, serverFolder } = world.settings
  const folder = backupFolder(serverFolder)
  for (const name of await readdir(folder).catch(() => []))
    if (name.startsWith(UNFINISHED)) await rm(join(folder, name), { force: true })
  const newest = await newestBackup(serverFolder)
  if (!existsSync(dataFile)) {
    if (newest) console.log(`There is no ${dataFile}, so a new world begins. The last one's newest backup is ${newest}`)
    return
  }
  // A world that starts again and again must not push out the copies of better days.
  if (newest && (await isSame(dataFile, newest).catch(() => false))) return
  await backupDb(world, 'boot')
}

/** Puts a backup in place of the whole store. When that fails, nothing has changed. */
export async function restore(world: World, name: string) {
  // Read first: the copy made next may push out the one that is wanted.
  const chosen = readStore(join(backupFolder(world.settings.serverFolder), name))
  await world.saved()
  if (!(await backupDb(world, 'pre-restore'))) throw new Error('the present state could not be backed up')
  const present = world.store
  const become = (store: typeof present) => {
    world.store = store
    world.announce('loaded', {})
    world.save()
  }
  become(chosen)
  await world.saved().catch((error) => {
    become(present)
    throw error
  })
}

const derive = promisify<string, string, number, Buffer>(scrypt)
/** The same in every world, so that the pass phrase is all that opening a snapshot takes. */
const SALT = 'quorin-lanterns'

const backupKey = memory(({ settings }) => ({
  current: settings.backupPassphrase ? derive(settings.backupPassphrase, SALT, 32) : undefined,
}))

/** Takes effect once the key is made, and lasts until the world closes. */
export async function setBackupKey(world: World, passphrase: string) {
  const key = await derive(passphrase, SALT, 32)
  backupKey(world).current = Promise.resolve(key)
}

/** Vector, tag, and the data file encrypted with AES-256-GCM. The tag is known last, so its place is left free. */
async function encrypt(dataFile: string, key: Buffer, path: string) {
  const vector = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', key, vector)
  await pipeline(createReadStream(dataFile), cipher, createWriteStream(path, { start: 28, mode: 0o600 }))
  const file = await open(path, 'r+')
  await file.write(Buffer.concat([vector, cipher.getAuthTag()]), 0, 28, 0).finally(() => file.close())
}

/** Sends a snapshot to the owner's other place. Nobody waits for it, but a failure is recorded. */
async function push(world: World, path: string) {
  const { backupPushUrl } = world.settings
  if (!backupPushUrl) return
  const headers = { 'content-type': 'application/octet-stream' }
  const answer = await fetch(backupPushUrl, { method: 'POST', headers, body: await readFile(path) }).catch(() => {})
  // The address may hold a secret, and so may the error that names it.
  if (!answer?.ok) throw new Error(`a snapshot was not taken: ${answer ? `status ${answer.status}` : 'no answer'}`)
}

/** Makes an encrypted snapshot of the data file, and answers its name or why there is none. */
export async function encSnapshot(world: World): Promise<{ file: string } | { error: string }> {
  try {
    const key = await backupKey(world).current
    if (!key) return { error: 'no key — set a passphrase first' }
    const { dataFile, serverFolder } = world.settings
    const file = stamped('.enc')
    const path = await putInPlace(backupFolder(serverFolder), file, (unfinished) => encrypt(dataFile, key, unfinished))
    attempt(world, 'backup push', () => push(world, path))
    return { file }
  } catch (error) {
    return { error: `snapshot failed: ${error instanceof Error ? error.message : error}` }
  }
}
