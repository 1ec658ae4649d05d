/** This computer's world: one that answers already is used, else the application starts the one that it brings along. */
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { ServerStatus } from '../common/bridge.ts'
import { evictStaleSquatter } from './eviction.ts'
import { quietly, type Shell } from './shell.ts'
import { askVersion, health } from './world-probes.ts'

const OUTSIDE_EVERY = 2_000
const MANAGED_EVERY = 500
/** How long a stopped world may take to write what it holds. */
const ENDING = 15_000

const isRunning = ({ serverProc }: Shell) => !!serverProc && serverProc.exitCode === null

function startManaged(shell: Shell) {
  const { appRoot, port } = shell.settings
  const { userData } = shell.runtime.folders
  shell.serverProc = shell.runtime.startServer(join(appRoot, 'server.js'), ['--port', String(port)], {
    PORT: String(port),
    DATA_FILE: join(userData, 'data', 'db.json'),
    UPLOAD_DIR: join(userData, 'uploads'),
    PUBLIC_DIR: join(appRoot, 'public'),
  })
  return shell.serverProc
}

async function manage(shell: Shell) {
  if (shell.isQuitting) throw new Error('the app is closing')
  const child = startManaged(shell)
  const until = Date.now() + shell.settings.patience.managed
  while (Date.now() < until) {
    if (child.exitCode) throw new Error('server exited early')
    if (await health(shell)) return
    await sleep(MANAGED_EVERY)
  }
  throw new Error('server did not become ready')
}

/** One that others are starting wins, so that no second world begins on other data beside it. */
async function waitForOutside(shell: Shell) {
  const until = Date.now() + shell.settings.patience.outside
  while (Date.now() < until && !shell.isQuitting) {
    await sleep(Math.min(OUTSIDE_EVERY, shell.settings.patience.outside))
    if (await health(shell)) return true
  }
  return false
}

async function findOrStart(shell: Shell) {
  if (await health(shell)) {
    await evictStaleSquatter(shell)
    if (await health(shell)) return
  }
  if (!(await waitForOutside(shell))) await manage(shell)
}

/** One start at a time: whoever asks meanwhile gets the same one. */
function once(shell: Shell, start: () => Promise<void>) {
  shell.starting ??= start().finally(() => {
    delete shell.starting
  })
  return shell.starting
}

/** Done once a world answers. */
export const ensureServer = (shell: Shell) => once(shell, () => findOrStart(shell))

export async function startServer(shell: Shell): Promise<true> {
  if (await health(shell)) return true
  if (!isRunning(shell)) delete shell.serverProc
  await ensureServer(shell)
  return true
}

/** A world that others started is theirs. */
export function stopServer(shell: Shell) {
  const { serverProc } = shell
  if (serverProc && !serverProc.killed) quietly(() => serverProc.kill())
  delete shell.serverProc
}

async function restart(shell: Shell) {
  const { serverProc } = shell
  if (!serverProc || !isRunning(shell)) {
    if (await health(shell)) throw new Error('this world was started outside the app — restart it there')
    return findOrStart(shell)
  }
  stopServer(shell)
  // The next one must not find the last one's data half written, or its port taken.
  const until = Date.now() + ENDING
  while (serverProc.exitCode === null && Date.now() < until) await sleep(100)
  if (serverProc.exitCode === null) throw new Error('the server did not stop')
  return manage(shell)
}

export async function restartServer(shell: Shell) {
  await shell.starting?.catch(() => {})
  await once(shell, () => restart(shell))
}

export async function serverStatus(shell: Shell): Promise<ServerStatus> {
  const running = await health(shell)
  const { version, build } = running ? await askVersion(shell) : {}
  const { appUrl: url } = shell.settings
  return { running, url, version: version ?? null, build: build ?? null, managed: isRunning(shell) }
}

export const reloadMain = ({ windows }: Shell) => quietly(() => windows.main?.reload())
