/*
 * Checks the fault log against a real file: how a fault becomes one line, how old lines give way,
 * and what happens while the file can't be written. The first test opens the log by itself, the
 * others go through a whole world and read the faults back by the staff's route.
 */
import { mkdirSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openTestWorld, testSettings } from '../test-world.ts'
import { faultLog, openFaults } from './faults.ts'

beforeEach(() => {
  // Each recorded fault also goes to the console, which would clutter the test run. Vitest calls
  // the returned function after each test.
  vi.spyOn(console, 'error').mockReturnValue()
  return () => void vi.restoreAllMocks()
})

test('a fault is one line, and the newest 499 are kept', () => {
  const { appRoot } = testSettings()
  const srvErr = openFaults(appRoot)
  const text = () => readFileSync(faultLog(appRoot), 'utf8')
  // `String()` throws on this object, so even a fault that can't be turned into text must get an
  // id and a line.
  expect(srvErr('upload', { toString: null })).toBe('001')
  expect(srvErr('upload', 'one\ntwo\r\nthree', 'POST /api/upload')).toBe('002')
  expect(text()).toMatch(
    /^\d{4}-\S+Z #001 upload {2}:: unknown\n\S+ #002 upload POST \/api\/upload :: one \| two \| three\n$/,
  )
  writeFileSync(faultLog(appRoot), Array.from({ length: 499 }, (_, i) => `line ${i}\n`).join(''))
  srvErr('save', new Error('no space'))
  const lines = text().split('\n')
  expect([lines.length, lines[0], lines.at(-1)]).toEqual([500, 'line 1', ''])
})

test('a fault that the disk refuses is shown all the same, and written later', async () => {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const log = faultLog(world.settings.appRoot)
  // A folder in the log's place makes both appending and reading fail, so the line shown to staff
  // comes from memory.
  mkdirSync(log)
  expect(world.srvErr('save', new Error('no space'))).toBe('001')
  const { errors } = (await founder.get('/api/admin/errors')).body
  expect(errors).toEqual([expect.stringContaining('#001 save')])
  rmdirSync(log)
  world.srvErr('save', new Error('still none'))
  expect(readFileSync(log, 'utf8')).toMatch(/#001 save.*\n.*#002 save/)
  onTestFinished(() => rmSync(log))
})

test('a fault in a route tells the caller its id, and the log the pattern of the path', async () => {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  vi.spyOn(world, 'handOut').mockImplementationOnce(() => {
    throw new Error('broken')
  })
  expect(await world.anyone.get('/rss/c_general')).toEqual({
    status: 500,
    body: { error: 'Something broke on the server (#001)' },
  })
  const { errors } = (await founder.get('/api/admin/errors')).body
  expect(errors).toEqual([expect.stringContaining('#001 request GET /rss/:cid :: Error: broken')])
})
