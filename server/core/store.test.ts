/*
 * Runs the store against real files and compares what lands on disk with what memory held. `keep`
 * seeds a data file, loads it and collects the places of reported faults, while the tests for
 * unreadable files open the store by hand, because there `load()` has to throw. A change is made
 * in `keeper.store`, announced by `save()`, and reaches the disk through a timer or at once
 * through `saved()`. The last test takes the way through a whole world and looks at what closing
 * it leaves behind.
 */
import { readdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { setTimeout as sleep, setImmediate as turn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Store } from '../../common/records/store.ts'
import { openTestWorld, testSettings } from '../test-world.ts'
import { add, remove } from './records.ts'
import { openStore, Unreadable } from './store.ts'

const written = (path: string) => readFileSync(path, 'utf8')
const asText = (store: Store) => JSON.stringify(store, null, 2)

/** A store of its own with that content, and the faults that it reported. */
function keep(content?: object) {
  const { dataFile } = testSettings()
  const faults: string[] = []
  const keeper = openStore(dataFile, (place) => {
    faults.push(place)
    return '001'
  })
  // This comes after `openStore`, which makes the directory. An empty object still counts as
  // content and is written as `{}`; only a call without an argument leaves no file, and `load()`
  // then starts a new world.
  if (content) writeFileSync(dataFile, JSON.stringify(content))
  keeper.load()
  return { keeper, dataFile, faults }
}

test('the file is one moment of the store, whatever changes while it is written', async () => {
  // The quote, the line break and the wide characters must come out escaped and encoded as usual.
  // With 500 letters each, 12,000 sessions make more than 6 MB, which takes many slices to write.
  const session = (i: number) => ({ id: `s_${i}`, userId: `u_${i % 7}`, ip: 'é💎"\n', ua: 'x'.repeat(500), at: '' })
  const { keeper, dataFile } = keep({
    sessions: Array.from({ length: 12_000 }, (_, i) => session(i)),
    nameBlacklist: ['one#0001', 'two#0002'],
    xp: { g_1: { u_1: 7 }, g_2: {}, 'odd "key"': null },
    founderId: 'u_1',
    storeBytes: 12,
  })
  // A file can't hold `undefined`, so these are set after loading. `JSON.stringify` leaves out
  // such keys at both levels, and the pieces have to do the same.
  Object.assign(keeper.store, { season: null, ascendants: undefined, gquest: { left: undefined, month: '2026-12' } })
  const before = asText(keeper.store)

  // Without this mark, `saved()` would find no change and write nothing.
  keeper.save()
  let isDone = false
  const done = keeper.saved().then(() => {
    isDone = true
  })
  let turns = 0
  for (; !isDone; turns++) {
    await turn()
    const { sessions } = keeper.store
    // One index runs from the front and one from the back, so that records are changed both before
    // and after their turn to be written.
    for (const at of [turns, sessions.length - 1 - turns]) {
      const one = sessions[at]
      // The record is handed out before it changes: if it is still unwritten, its old text is kept
      // for the file.
      if (one) keeper.handOut(one).ip = 'changed'
    }
    add(sessions, session(-1))
    remove(sessions, ({ id }) => id === `s_${10_000 + turns}`)
    keeper.store.nameBlacklist = []
  }
  await done
  // Had the write ended within a few turns, the changes above would hardly have met it.
  expect(turns).toBeGreaterThan(5)
  // Comparing first keeps a mismatch from printing megabytes of text.
  expect(written(dataFile) === before).toBe(true)

  keeper.save()
  await keeper.saved()
  expect(written(dataFile) === asText(keeper.store)).toBe(true)
})

test('a burst of changes is written once, and a steady stream within about a second', async () => {
  const { keeper, dataFile } = keep({})
  const states = new Set<string>()
  // Each write renames a new file into place, so inode and time together tell one write from the
  // next.
  const look = setInterval(() => states.add(`${statSync(dataFile).ino} ${statSync(dataFile).mtimeMs}`), 1)
  onTestFinished(() => clearInterval(look))
  for (let i = 0; i < 50; i++) {
    keeper.store.founderId = `u_${i}`
    keeper.save()
    await sleep(1)
  }
  await sleep(400)
  // The seeded file is one state, and the single write after 200 quiet milliseconds is the other.
  expect(states.size).toBe(2)
  expect(JSON.parse(written(dataFile)).founderId).toBe('u_49')

  // Pauses of 50 ms never reach the 200 quiet ones, so only the limit of a second can bring about
  // a write within these 1,400 ms.
  for (let i = 0; i < 28; i++) {
    keeper.store.founderId = `again ${i}`
    keeper.save()
    await sleep(50)
  }
  expect(written(dataFile)).toContain('again')
  await keeper.saved()
})

test('a full disk costs nothing: it is reported once, left alone for a while, and tried again', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'log').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  const { keeper, dataFile, faults } = keep({ founderId: 'u_1' })
  // The write opens its temporary file through this link, and `/dev/full` answers with ENOSPC.
  const fill = () => symlinkSync('/dev/full', `${dataFile}.tmp`)

  fill()
  keeper.store.founderId = 'u_2'
  keeper.save()
  await expect(keeper.saved()).rejects.toThrow('ENOSPC')
  // The failed attempt removed the temporary name, so the next one needs a new link.
  fill()
  await expect(keeper.saved()).rejects.toThrow('ENOSPC')
  expect(faults).toEqual(['save'])
  expect(keeper.isRefused).toBe(true)
  expect(JSON.parse(written(dataFile))).toEqual({ founderId: 'u_1' })

  // There is room again. Further changes don't have it tried sooner.
  keeper.save()
  // This is longer than the usual 200 ms, but after a refusal the timer waits for the rest of 15
  // seconds.
  await sleep(300)
  expect(JSON.parse(written(dataFile))).toEqual({ founderId: 'u_1' })
  // `saved()` doesn't wait for that rest to end; it starts a write at once.
  await keeper.saved()
  expect(JSON.parse(written(dataFile))).toMatchObject({ founderId: 'u_2' })
  expect(keeper.isRefused).toBe(false)
})

test.each([
  ['an empty file', ''],
  ['half a store', '{"users": ['],
  ['no store at all', '[]'],
  ['nothing', 'null'],
  ['users that are no list', '{"users": {}}'],
])('%s is neither taken for a new world nor written over', async (_what, content) => {
  const { dataFile } = testSettings()
  const keeper = openStore(dataFile, () => '001')
  writeFileSync(dataFile, content)
  expect(() => keeper.load()).toThrow(Unreadable)
  // A failed `load()` never marks the store as loaded, so this does nothing and the file stays as
  // it was.
  keeper.save()
  await keeper.saved()
  expect(written(dataFile)).toBe(content)
})

test('a data file that leads to a missing disk is no new world either', () => {
  const { dataFile } = testSettings()
  const keeper = openStore(dataFile, () => '001')
  // Reading through this link fails as if there were no file, which is why `load()` looks at the
  // link itself.
  symlinkSync('/mnt/not-there/db.json', dataFile)
  expect(() => keeper.load()).toThrow(Unreadable)
})

test('closing writes what is waiting, and leaves nothing half written', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  await ann.get('/api/auth/me')
  // Closing waits for `saved()`, so the file can be read right away.
  await world.close()
  const { dataFile, appRoot } = world.settings
  expect(JSON.parse(written(dataFile)).users).toContainEqual(expect.objectContaining({ username: 'ann' }))
  expect(readdirSync(`${appRoot}/data`).filter((name) => name.endsWith('.tmp'))).toEqual([])
})
