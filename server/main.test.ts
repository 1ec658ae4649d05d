/** The server as owners run it: a process that is stopped, killed and started again. */
import { type ChildProcess, spawn } from 'node:child_process'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { caller, PASSWORD } from './test-world.ts'

// Beside the packages, which the program finds from there.
const cache = fileURLToPath(new URL('../node_modules/.cache/', import.meta.url))
/**
 * The folder of the bundled server, set once by beforeAll; each installation copies the bundle
 * from it.
 */
let program = ''

beforeAll(async () => {
  mkdirSync(cache, { recursive: true })
  program = mkdtempSync(`${cache}server-`)
  await build({
    entryPoints: [fileURLToPath(new URL('./main.ts', import.meta.url))],
    outfile: `${program}/server.js`,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    logLevel: 'error',
  })
})
afterAll(() => rmSync(program, { recursive: true, force: true }))

/** An installation without a page. */
function installation(content?: string) {
  // Each test gets a folder of its own, so no two of them share a data file by accident.
  const folder = mkdtempSync(`${cache}world-`)
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  copyFileSync(`${program}/server.js`, `${folder}/server.js`)
  writeFileSync(`${folder}/package.json`, '{"type": "module"}')
  mkdirSync(`${folder}/data/backups`, { recursive: true })
  // Without content no data file is written, and the world begins with none.
  if (content !== undefined) writeFileSync(`${folder}/data/db.json`, content)
  return { folder, dataFile: `${folder}/data/db.json` }
}

/**
 * Gives the exit code, or the name of the signal that ended the process, or waits for its end. The
 * first two are needed because the exit event does not come again for those who ask late. A code
 * of 0 counts, as ?? passes over null and undefined only.
 */
const ended = (process: ChildProcess) =>
  process.exitCode ?? process.signalCode ?? new Promise((done) => process.once('exit', done))

/**
 * Starts the server without waiting for it, so it also suits a start that is meant to fail. Both
 * output streams flow into one text, and said is a function so that callers read what has come so
 * far.
 */
function run(folder: string, ...flags: string[]) {
  const server = spawn(process.execPath, [`${folder}/server.js`, '--host=127.0.0.1', ...flags])
  // Whatever a test does or fails to do, its process does not outlive it.
  onTestFinished(() => void server.kill('SIGKILL'))
  let said = ''
  for (const stream of [server.stdout, server.stderr]) stream.on('data', (part) => (said += part))
  return { server, said: () => said, code: async () => ended(server) }
}

/**
 * Resolves once the server has printed its address, and throws with the server's own words if it
 * exits before that. The port is drawn from 21000 to 31999.
 */
async function start(folder: string) {
  // Below the ports that the system hands out to the other tests' servers and connections.
  const port = 21_000 + Math.floor(Math.random() * 11_000)
  const { server, said, code } = run(folder, `--port=${port}`)
  while (!said().includes('running at')) {
    if (server.exitCode !== null) throw new Error(`The world did not start: ${said()}`)
    await sleep(5)
  }
  const anyone = caller(`http://127.0.0.1:${port}`)
  const register = async (username: string) =>
    anyone.post('/api/auth/register', { username, password: PASSWORD, email: `${username}@example.org` })
  return { server, said, code, anyone, register }
}

/**
 * Reads the disk and not the server. A file that was only half written would make JSON.parse
 * throw, and so fail the test.
 */
const usersIn = (dataFile: string): { username: string }[] => JSON.parse(readFileSync(dataFile, 'utf8')).users

test('a world killed in the middle of writing starts again with what was saved', { timeout: 60_000 }, async () => {
  // About 8 MB of sessions make each write last long enough to be interrupted.
  const padding = Array.from({ length: 20_000 }, (_, i) => ({ id: `s_${i}`, userId: '', ip: '', ua: 'x'.repeat(400) }))
  const { folder, dataFile } = installation(JSON.stringify({ users: [], sessions: padding }))
  // How many users the file held after the last kill; the next start must find at least as many.
  let least = 0
  for (let round = 0; round < 3; round++) {
    const { server, code, anyone, register } = await start(folder)
    const { users } = (await anyone.get('/api/health')).body
    expect(users).toBeGreaterThanOrEqual(least)
    // Settled and not simply awaited, since the kill breaks off requests and their failures must
    // not fail the test.
    const load = Promise.allSettled(Array.from({ length: 40 }, (_, i) => register(`member${round}x${i}`)))
    // One write is finished, and the next under way.
    while (usersIn(dataFile).length <= users) await sleep(20)
    const more = Promise.allSettled(Array.from({ length: 20 }, (_, i) => register(`late${round}x${i}`)))
    // The temporary file beside the data file shows that a write is going on.
    while (!existsSync(`${dataFile}.tmp`)) await sleep(1)
    // Waits 0, 8 and 16 milliseconds in the three rounds, so the kill falls at different moments
    // of the write.
    await sleep(round * 8)
    server.kill('SIGKILL')
    await Promise.all([code(), load, more])
    least = usersIn(dataFile).length
    // A write with new users was finished before the kill, so the count must have grown.
    expect(least).toBeGreaterThan(users)
  }
})

test.each(['SIGTERM', 'SIGINT', 'SIGHUP'] as const)('%s loses nothing', async (signal) => {
  const { folder, dataFile } = installation()
  const { server, register, code } = await start(folder)
  expect((await register('ann')).status).toBe(200)
  server.kill(signal)
  // Exit code 0 means that the server handled the signal itself; a process ended by the signal
  // would have no exit code.
  expect(await code()).toBe(0)
  expect(usersIn(dataFile)).toContainEqual(expect.objectContaining({ username: 'ann' }))
})

test('a world that can write no more says so when it stops', async () => {
  const { folder, dataFile } = installation('{}')
  const { server, said, code, register } = await start(folder)
  await sleep(400)
  // Writing to /dev/full fails with ENOSPC. The link stands where the temporary file goes, so the
  // disk seems full for this one file.
  symlinkSync('/dev/full', `${dataFile}.tmp`)
  await register('ann')
  // Sends SIGTERM, the default. The failed write then surfaces while the server stops, which makes
  // it exit with 1.
  server.kill()
  expect(await code()).toBe(1)
  expect(said()).toMatch(/The last changes were not written: ENOSPC/)
})

test('a data file that can not be read stops the start, and is left as it is', async () => {
  const { folder, dataFile } = installation('{"users": [{"id": "u_1"')
  const newest = `${folder}/data/backups/db-2026-10-20T12-34-56-789Z-auto.json`
  // Two backups a year apart, of which the message has to name the later one.
  for (const file of [newest, newest.replace('2026', '2025')]) writeFileSync(file, '{}')
  // Not start, which would throw when the server exits before it is running.
  const { said, code } = run(folder)
  expect(await code()).toBe(1)
  expect(said()).toContain(`${dataFile} can't be read`)
  expect(said()).toContain(newest)
  expect(readFileSync(dataFile, 'utf8')).toBe('{"users": [{"id": "u_1"')
})

test('a second process leaves the data file of the first alone', async () => {
  const { folder } = installation()
  const { anyone } = await start(folder)
  // A port other than the first one's, so that the refusal can only come from the shared data
  // file.
  const second = run(folder, '--port=20001')
  expect(await second.code()).toBe(1)
  expect(second.said()).toContain('belongs to a world that is running already')
  expect((await anyone.get('/api/health')).status).toBe(200)
})
