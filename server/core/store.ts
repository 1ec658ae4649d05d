/** The store on disk: read once, and written back whole, a slice at a time, so that nobody waits for it. */
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { type FileHandle, open, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setImmediate as turn } from 'node:timers/promises'
import { LISTS, type Store } from '../../common/records/store.ts'
import type { SrvErr } from './faults.ts'

/** A change is on disk this long after the last one, and at the latest this long after the first. */
const QUIET = 200
const LATEST = 1_000
/** How long one slice of writing may keep the world from answering. */
const SLICE = 4

export interface Keeper {
  store: Store
  /** Has the changes written soon. To be called after every change; never fails. */
  save(): void
  /** Passes on a record that may be changed: one that is just being written is written down first. */
  handOut<Entry extends object>(entry: Entry): Entry
  /** Resolves when everything that was changed is on disk. */
  saved(): Promise<void>
  /** Reads the data file. Without one, the world is new and its store is empty. */
  load(): void
}

const isRecords = (value: unknown): value is readonly object[] =>
  Array.isArray(value) && value.length > 0 && value.every((entry) => typeof entry === 'object' && entry !== null)

/** The store at one moment, as text: the same as `JSON.stringify(store, null, 2)`, but piece by piece. */
class Snapshot {
  private readonly unwritten = new Set<object>()
  private readonly texts = new Map<object, string>()
  private readonly parts: [string, unknown][]

  constructor(store: Store) {
    this.parts = Object.entries(store)
      .filter(([, value]) => value !== undefined)
      .map(([key, value]) => {
        if (!isRecords(value)) return [key, JSON.stringify(value, null, 2).replaceAll('\n', '\n  ')]
        for (const entry of value) this.unwritten.add(entry)
        return [key, [...value]]
      })
  }

  private text(entry: object) {
    return JSON.stringify(entry, null, 2).replaceAll('\n', '\n    ')
  }

  keep(entry: object) {
    if (this.unwritten.delete(entry)) this.texts.set(entry, this.text(entry))
  }

  *pieces() {
    yield '{'
    let between = '\n'
    for (const [key, value] of this.parts) {
      yield `${between}  ${JSON.stringify(key)}: `
      if (isRecords(value)) {
        let gap = '[\n    '
        for (const entry of value) {
          yield gap + (this.texts.get(entry) ?? this.text(entry))
          this.unwritten.delete(entry)
          this.texts.delete(entry)
          gap = ',\n    '
        }
        yield '\n  ]'
      } else yield String(value)
      between = ',\n'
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

/** Collections that a store lacks are empty. */
function completed(store: Partial<Store>): Store {
  const lists = Object.fromEntries(LISTS.map((list) => [list, []]))
  return { ...(lists as unknown as Store), ...store }
}

export function openStore(path: string, srvErr: SrvErr): Keeper {
  mkdirSync(dirname(path), { recursive: true })
  let snapshot: Snapshot | undefined
  let writing: Promise<void> | undefined
  let timer: NodeJS.Timeout | undefined
  let firstChange = 0
  let lastTook = 0

  async function write() {
    const started = performance.now()
    snapshot = new Snapshot(keeper.store)
    const temporary = `${path}.tmp`
    try {
      const file = await open(temporary, 'w', 0o600)
      try {
        await writeSlices(file, snapshot.pieces())
        await file.datasync()
      } finally {
        await file.close()
      }
      await rename(temporary, path)
    } catch (error) {
      console.error('save failed', error instanceof Error ? error.message : error)
      srvErr('save', error)
      await rm(temporary, { force: true }).catch(() => {})
      throw error
    } finally {
      snapshot = undefined
      lastTook = performance.now() - started
    }
  }

  function start() {
    clearTimeout(timer)
    timer = undefined
    firstChange = 0
    writing = write()
      .catch(() => void keeper.save())
      .finally(() => {
        writing = undefined
        if (firstChange) plan()
      })
  }

  function plan() {
    clearTimeout(timer)
    const latest = firstChange + Math.max(LATEST, 4 * lastTook)
    timer = setTimeout(start, Math.max(0, Math.min(QUIET, latest - Date.now())))
  }

  const keeper: Keeper = {
    store: completed({}),
    save() {
      firstChange ||= Date.now()
      if (!writing) plan()
    },
    handOut(entry) {
      snapshot?.keep(entry)
      return entry
    },
    async saved() {
      while (writing || firstChange) {
        if (!writing) start()
        await writing
      }
    },
    load() {
      keeper.store = completed(existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {})
    },
  }
  return keeper
}
