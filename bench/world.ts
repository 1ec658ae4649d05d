/** How soon a world answers, what it needs, and how long it ever keeps people waiting. */
import { spawn } from 'node:child_process'
import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { setTimeout as sleep } from 'node:timers/promises'
import { Worker } from 'node:worker_threads'
import { openWorld } from '../server/brimlake.ts'
import { makeWorld } from '../server/core/world.ts'
import { hashPassword } from '../server/people/passwords.ts'
import { sign } from '../server/people/sessions.ts'
import { crowd, type Figure, median, settingsIn, writeData } from './crowd.ts'

const ACCOUNTS = 5_000
const MESSAGES = 5_000

/** From the process's start to its first answer, five times. */
async function start(installation: string, folder: string): Promise<Figure[]> {
  // The copy goes into the folder that already holds data/db.json, so the server starts beside
  // that data and the installation itself is left alone.
  cpSync(installation, folder, { recursive: true })
  const times: number[] = []
  let memory = 0
  for (let run = 0; run < 5; run++) {
    // A new port from 20,000 to 39,999 for each run.
    const port = 20_000 + Math.floor(Math.random() * 20_000)
    const began = performance.now()
    const world = spawn(process.execPath, [`${folder}/server.js`, `--port=${port}`, '--host=127.0.0.1'], {
      stdio: 'ignore',
    })
    // Until the server listens, fetch fails and the catch turns that into undefined, so it is
    // asked again after 5 ms. The start time is no finer than that step.
    while (!(await fetch(`http://127.0.0.1:${port}/api/health`).catch(() => undefined))?.ok) await sleep(5)
    times.push(performance.now() - began)
    await sleep(1_000)
    // Linux states VmRSS in kB, so dividing by 1,024 gives MB. Each run overwrites the value, and
    // the last one is shown.
    memory = Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${world.pid}/status`, 'utf8'))?.[1]) / 1024
    // Listens for the exit before the kill, so that it cannot be missed; the next run begins only
    // when this process is gone.
    const stopped = new Promise((done) => world.once('exit', done))
    world.kill()
    await stopped
  }
  const held = `${ACCOUNTS} accounts and ${MESSAGES} messages stored`
  return [
    {
      what: 'start to first answer',
      value: `${median(times).toFixed(0)} ms`,
      how: `median of 5 process starts, ${held}`,
    },
    {
      what: 'memory after start',
      value: `${memory.toFixed(0)} MB`,
      how: `resident, 1 s after the first answer, ${held}`,
    },
  ]
}

/** Callers in a thread of their own, so that only the world's own pauses are seen. */
const callers = (script: string, data: object) =>
  new Worker(`const { workerData: given, parentPort } = require('node:worker_threads');(async () => {${script}})()`, {
    eval: true,
    workerData: data,
  })

/**
 * The world runs in this same thread, so its longest block shows up as a late event loop. The
 * histogram counts in nanoseconds: 12,300,000 becomes 12.3 ms.
 */
async function longestPause(work: () => Promise<void>) {
  const delay = monitorEventLoopDelay({ resolution: 1 })
  delay.enable()
  await work()
  delay.disable()
  return `${(delay.max / 1e6).toFixed(1)} ms`
}

async function pauses(folder: string): Promise<Figure[]> {
  const world = await openWorld(settingsIn(folder))
  const address = `http://127.0.0.1:${await world.listen()}`
  const token = sign(world, 'u_1', { ip: '', agent: '' })
  // A request every 5 ms makes the 200 a second that the figure names. It goes on through both
  // measurements.
  const steady = callers(
    `setInterval(() => fetch(given.address + '/api/auth/me', { headers: { authorization: 'Bearer ' + given.token } }).then((a) => a.text()), 5)`,
    { address, token },
  )
  // Two seconds for the start and the first requests to settle before the measuring begins.
  await sleep(2_000)
  const saving = await longestPause(async () => {
    for (let i = 0; i < 50; i++) {
      // Changes users 0, 7, 14 and so on up to 343, so the changes are spread over the list. Fifty
      // of them, 100 ms apart, make the 5 s.
      const user = world.store.users[i * 7]
      if (user) user.bio = `Changed for the ${i}th time`
      world.save()
      await sleep(100)
    }
    // Waits inside the measured work, so that the last write counts too.
    await world.saved()
  })

  // Hashed once, before the measuring, and shared by the first 50 users, whose names member0 to
  // member49 are the ones that log in below.
  const hash = await hashPassword('correct horse')
  world.store.credentials = world.store.users.slice(0, 50).map(({ id: userId }) => ({ userId, hash }))
  const logIns = await longestPause(async () => {
    const crowdOfCallers = callers(
      `await Promise.all(Array.from({ length: 50 }, (_, i) => fetch(given.address + '/api/auth/login', {
        method: 'POST', headers: { 'content-type': 'application/json' },
        body: JSON.stringify({ username: 'member' + i, password: 'correct horse' }) }).then((answer) => {
          if (!answer.ok) throw new Error('log-in refused: ' + answer.status) })))
      parentPort.postMessage('done')`,
      { address },
    )
    await new Promise((done, failed) => crowdOfCallers.once('message', done).once('error', failed))
  })
  await steady.terminate()
  await world.close()
  return [
    {
      what: 'longest pause while saving',
      value: saving,
      how: `event loop delay over 5 s: a change every 100 ms, 200 requests a second, ${ACCOUNTS} accounts and ${MESSAGES} messages`,
    },
    { what: 'longest pause while 50 people log in at once', value: logIns, how: 'the same world and traffic' },
  ]
}

export default async function measure(installation: string): Promise<Figure[]> {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-bench-world-`)
  const blank = makeWorld(settingsIn(folder))
  writeData(folder, crowd(blank, ACCOUNTS, MESSAGES))
  try {
    // One after the other, since both use the same folder: the last server process has exited
    // before the world is opened here.
    return [...(await start(installation, folder)), ...(await pauses(folder))]
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}
