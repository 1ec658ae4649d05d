/** The only way into and out of the store's lists, and the indexes that this keeps true. */

interface Watcher<Entry> {
  entered(entry: Entry): void
  left(entry: Entry): void
  /** An entry's keys may be about to change: answers what to do once they have. */
  changes(entry: Entry): () => void
}

const watchers = new WeakMap<readonly unknown[], unknown[]>()

// A list's watchers take its own type of entry, which the map can't say: `watch` is where they come from.
const watchersOf = <Entry>(list: readonly Entry[]) => (watchers.get(list) ?? []) as Watcher<Entry>[]

/** Answers how to stop. */
function watch<Entry>(list: readonly Entry[], watcher: Watcher<Entry>) {
  watchers.set(list, [...watchersOf(list), watcher])
  return () =>
    void watchers.set(
      list,
      watchersOf(list).filter((own) => own !== watcher),
    )
}

/** Puts a record at the end of one of the store's lists, or of a guild's members or channels. */
export function add<Entry>(list: readonly Entry[], entry: Entry) {
  ;(list as Entry[]).push(entry)
  for (const watcher of watchersOf(list)) watcher.entered(entry)
  return entry
}

/** Takes out every record that the test picks, and answers them. */
export function remove<Entry>(list: readonly Entry[], test: (entry: Entry) => boolean) {
  // All are tested before any is moved: a test that throws leaves the list whole.
  const gone = list.filter((entry) => test(entry))
  if (!gone.length) return gone
  const own = list as Entry[]
  let [kept, left] = [0, 0]
  for (const entry of list) {
    if (entry === gone[left]) left++
    else own[kept++] = entry
  }
  own.length = kept
  for (const watcher of watchersOf(list)) for (const entry of gone) watcher.left(entry)
  return gone
}

/** Takes out the first records, so many of them, and answers them. */
export function removeFirst<Entry>(list: readonly Entry[], count: number) {
  const gone = list.slice(0, count)
  // One by one they leave at once; `splice` would move all that stay.
  for (const _ of gone) (list as Entry[]).shift()
  for (const watcher of watchersOf(list)) for (const entry of gone) watcher.left(entry)
  return gone
}

/** Changes a field by which a record is found, such as a name. */
export function rekey<Entry>(list: readonly Entry[], entry: Entry, change: () => void) {
  const changed = watchersOf(list).map((watcher) => watcher.changes(entry))
  try {
    change()
  } finally {
    for (const follow of changed) follow()
  }
}

class Found<Entry> extends Map<string, Set<Entry>> {
  put(key: string, entry: Entry) {
    const entries = this.get(key)
    if (entries) entries.add(entry)
    else this.set(key, new Set([entry]))
  }
  drop(key: string, entry: Entry) {
    const entries = this.get(key)
    entries?.delete(entry)
    if (!entries?.size) this.delete(key)
  }
}

type Fill<Entry> = (list: readonly Entry[], found: Found<Entry>) => Watcher<Entry>

/** An index is built at a list's first question and follows its changes from then on. */
function indexed<Entry>(fill: Fill<Entry>) {
  const built = new WeakMap<readonly Entry[], Found<Entry>>()
  return (list: readonly Entry[], key: string): readonly Entry[] => {
    let found = built.get(list)
    if (!found) {
      found = new Found<Entry>()
      const watcher = fill(list, found)
      for (const entry of list) watcher.entered(entry)
      watch(list, watcher)
      built.set(list, found)
    }
    return [...(found.get(key) ?? [])]
  }
}

/** Finds a list's entries by the keys that each has. */
export const index = <Entry>(keysOf: (entry: Entry) => readonly string[]) =>
  indexed<Entry>((_list, found) => {
    const entered = (entry: Entry) => keysOf(entry).forEach((key) => void found.put(key, entry))
    return {
      entered,
      left: (entry) => keysOf(entry).forEach((key) => void found.drop(key, entry)),
      changes(entry) {
        const before = [...keysOf(entry)]
        return () => {
          // Under a key that it keeps, it keeps its place as well.
          const after = keysOf(entry)
          for (const key of before) if (!after.includes(key)) found.drop(key, entry)
          entered(entry)
        }
      },
    }
  })

const watcher = <Entry>(entered: (entry: Entry) => void, left: (entry: Entry) => void): Watcher<Entry> => ({
  entered,
  left,
  changes(entry) {
    left(entry)
    return () => entered(entry)
  },
})

/** Finds a list's entries by what lies in a list of their own, such as guilds by their members. */
export const indexWithin = <Entry, Part>(partsOf: (entry: Entry) => readonly Part[], keyOf: (part: Part) => string) =>
  indexed<Entry>((_list, found) => {
    const ends = new Map<Entry, () => void>()
    return watcher(
      (entry) => {
        for (const part of partsOf(entry)) found.put(keyOf(part), entry)
        const parts = watcher<Part>(
          (part) => found.put(keyOf(part), entry),
          (part) => found.drop(keyOf(part), entry),
        )
        ends.set(entry, watch(partsOf(entry), parts))
      },
      (entry) => {
        for (const part of partsOf(entry)) found.drop(keyOf(part), entry)
        ends.get(entry)?.()
        ends.delete(entry)
      },
    )
  })

/** How many of these, which are in order, come before that one. */
function countBefore(keys: readonly string[], key: string) {
  let [low, high] = [0, keys.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if ((keys[middle] ?? '') < key) low = middle + 1
    else high = middle
  }
  return low
}

/** Counts the keys of a list's entries that come before another. */
export function ranking<Entry>(keysOf: (entry: Entry) => readonly string[]) {
  const ranked = new WeakMap<readonly Entry[], string[]>()
  return (list: readonly Entry[], key: string) => {
    let keys = ranked.get(list)
    if (!keys) {
      const own = list.flatMap(keysOf).sort()
      const entered = (entry: Entry) => {
        for (const key of keysOf(entry)) own.splice(countBefore(own, key), 0, key)
      }
      const left = (entry: Entry) => {
        for (const key of keysOf(entry)) own.splice(countBefore(own, key), 1)
      }
      watch(list, watcher(entered, left))
      ranked.set(list, own)
      keys = own
    }
    return countBefore(keys, key)
  }
}
