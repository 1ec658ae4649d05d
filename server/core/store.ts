/** The store on disk: read once, and written back whole, a slice at a time, so that nobody waits for it. */
import { lstatSync, mkdirSync, readFileSync } from 'node:fs'
import { type FileHandle, open, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setImmediate as turn } from 'node:timers/promises'
import type { Store } from '../../common/records/store.ts'
import type { SrvErr } from './faults.ts'
import { completed, defaultDB } from './seed.ts'

/** A change is on disk this long after the last one, and at the latest this long after the first. */
const QUIET = 200
const LATEST = 1_000
/** How long one slice of writing may keep the world from answering. */
const SLICE = 4
/** A disk that refused is left alone for so long. */
const REST = 15_000

export interface Keeper {
  store: Store
  /** Has the changes written soon. To be called after every change; never fails. */
  save(): void
  /** Passes on a record that may be changed: one that is just being written is written down first. */
  handOut<Entry extends object>(entry: Entry): Entry
  /** Resolves when everything that was changed until now is on disk, and fails when the disk refuses it. */
  saved(): Promise<void>
  /** Whether the disk refused the last changes, so that only memory holds them. */
  readonly isRefused: boolean
  /** Reads the data file. Without one, the world is new and gets its first guild. */
  load(): void
}

/** Thrown for a data file that holds no store. */
export class Unreadable extends Error {}

/** The store in a data file, or a fault that names the file: one that can't be read is never taken for an empty one. */
export function readStore(path: string): Store {
  try {
    const store = JSON.parse(readFileSync(path, 'utf8'))
    const isStore = Object(store) === store && !Array.isArray(store) && Array.isArray(store.users ?? [])
    if (!isStore) throw new Error('it holds no store')
    return completed(store)
  } catch (error) {
    const why = error instanceof Error ? error.message : String(error)
    throw new Unreadable(`${path} can't be read: ${why}`, { cause: error })
  }
}

/** A value as it stands two levels deep in the file. */
const NESTED = { before: '[\n  [\n    '.length, after: '\n  ]\n]'.length }
const nested = (value: unknown) => JSON.stringify([[value]], null, 2).slice(NESTED.before, -NESTED.after)

/** One collection of the store as it is at this moment: its entries, and their names if it is a map. */
interface Collection {
  key: string
  names?: readonly string[]
  entries: readonly unknown[]
}

/** Everyone waits for this: names and entries apart take a third of the time that pairs of them would. */
function collection(key: string, value: object): Collection {
  if (Array.isArray(value)) return { key, entries: [...value] }
  const own = value as Readonly<Record<string, unknown>>
  const names = Object.keys(own).filter((name) => own[name] !== undefined)
  return { key, names, entries: names.map((name) => own[name]) }
}

/** The store at one moment, as text: the same as `JSON.stringify(store, null, 2)`, but piece by piece. */
class Snapshot {
  private readonly unwritten = new Set<unknown>()
  private readonly texts = new Map<unknown, string>()
  private readonly parts: readonly (Collection | string)[]

  constructor(store: Store) {
    this.parts = Object.entries(store)
      .filter(([, value]) => value !== undefined)
      .map(([key, value]) => {
        if (typeof value !== 'object' || value === null) return `${JSON.stringify(key)}: ${JSON.stringify(value)}`
        const part = collection(key, value)
        for (const entry of part.entries) if (typeof entry === 'object') this.unwritten.add(entry)
        return part
      })
  }

  /** Writes a record down before it changes. */
  keep(entry: object) {
    if (this.unwritten.delete(entry)) this.texts.set(entry, nested(entry))
  }

  private *entries({ key, names, entries }: Collection) {
    yield `${JSON.stringify(key)}: ${names ? '{' : '['}`
    let between = '\n    '
    for (const [i, entry] of entries.entries()) {
      const name = names ? `${JSON.stringify(names[i])}: ` : ''
      yield between + name + (this.texts.get(entry) ?? nested(entry))
      this.unwritten.delete(entry)
      this.texts.delete(entry)
      between = ',\n    '
    }
    const close = names ? '}' : ']'
    yield entries.length ? `\n  ${close}` : close
  }

  *pieces() {
    let between = '{\n  '
    for (const part of this.parts) {
      yield between
      if (typeof part === 'string') yield part
      else yield* this.entries(part)
      between = ',\n  '
    }
    yield '\n}'
  }
}

async function writeSlices(file: FileHandle, pieces: Iterable<string>) {
  let slice = ''
  let started = performance.now()
  for (const piece of pieces) {
    slice += piece
    if (performance.now() - started < SLICE) continue
    await file.appendFile(slice)
    await turn()
    slice = ''
    started = performance.now()
  }
  await file.appendFile(slice)
}

/** Replaces the file in one step, once its new content is safe: whoever reads it finds the old one or the new one. */
async function replaceFile(path: string, pieces: Iterable<string>) {
  const temporary = `${path}.tmp`
  try {
    const file = await open(temporary, 'w', 0o600)
    try {
      await writeSlices(file, pieces)
      await file.datasync()
    } finally {
      await file.close()
    }
    await rename(temporary, path)
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {})
    throw error
  }
}

export function openStore(path: string, srvErr: SrvErr): Keeper {
  mkdirSync(dirname(path), { recursive: true })
  /** Nothing is written before the data file was read: it may hold a world. */
  let loaded = false
  let snapshot: Snapshot | undefined
  let writing: Promise<void> | undefined
  let timer: NodeJS.Timeout | undefined
  /** When the first change came that no write has taken up. */
  let changedAt: number | undefined
  let lastTook = 0
  /** Until when the disk is left alone; 0 while it takes what it is given. */
  let restsUntil = 0

  async function write() {
    const started = performance.now()
    try {
      snapshot = new Snapshot(keeper.store)
      await replaceFile(path, snapshot.pieces())
      if (restsUntil) console.log('saving works again')
      restsUntil = 0
    } catch (error) {
      const why = error instanceof Error ? error.message : error
      console.error('save failed', why)
      // Once is enough for a disk that stays full.
      if (!restsUntil) srvErr('save', `${path} can't be written, so new changes are only in memory: ${why}`)
      restsUntil = performance.now() + REST
      changedAt ??= started
      throw error
    } finally {
      snapshot = undefined
      lastTook = performance.now() - started
    }
  }

  function start() {
    clearTimeout(timer)
    changedAt = undefined
    writing = write().finally(() => {
      writing = undefined
      plan()
    })
    // Whoever waits for it hears of a failure as well.
    writing.catch(() => {})
  }

  function plan() {
    if (writing || changedAt === undefined) return
    clearTimeout(timer)
    const time = performance.now()
    const latest = changedAt + Math.max(LATEST, 4 * lastTook)
    timer = setTimeout(start, Math.max(0, restsUntil ? restsUntil - time : Math.min(QUIET, latest - time)))
  }

  const keeper: Keeper = {
    store: defaultDB(),
    save() {
      if (!loaded) return
      changedAt ??= performance.now()
      plan()
    },
    handOut(entry) {
      snapshot?.keep(entry)
      return entry
    },
    async saved() {
      // A write that is under way may have begun before the last change.
      await writing?.catch(() => {})
      if (changedAt !== undefined && !writing) start()
      await writing
    },
    get isRefused() {
      return restsUntil > 0
    },
    load() {
      // A link to a disk that isn't there is no new world.
      const isNew = !lstatSync(path, { throwIfNoEntry: false })
      keeper.store = isNew ? defaultDB() : readStore(path)
      loaded = true
      if (isNew) keeper.save()
    },
  }
  return keeper
}
