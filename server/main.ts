/** The server process: one world, until it is told to stop. */
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { openWorld } from './brimlake.ts'
import { newestBackup } from './core/backups.ts'
import { readSettings } from './core/settings.ts'
import { Unreadable } from './core/store.ts'

/** How long connections and running work may take to end once the world is told to stop. */
const PATIENCE = 5_000

function giveUp(...lines: string[]): never {
  for (const line of lines) console.error(line)
  process.exit(1)
}

/**
 * Two processes on one data file would write over each other's changes, so the first takes a name made of its path.
 * The system frees the name when the process ends, however it ends. Where there are no such names, nothing is tested.
 */
const isFree = (dataFile: string) =>
  new Promise<boolean>((answer) => {
    const name = `brimlake-${createHash('sha256').update(dataFile).digest('hex')}`
    createServer()
      .on('listening', () => answer(true))
      .on('error', (error) => answer(!('code' in error) || error.code !== 'EADDRINUSE'))
      .listen(process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`)
      .unref()
  })

/** Shows the world in the system's browser. Where there is none, nothing happens. */
function openBrowser(address: string) {
  const [command, ...words] = { win32: ['cmd', '/c', 'start', '""'], darwin: ['open'] }[String(process.platform)] ?? [
    'xdg-open',
  ]
  spawn(String(command), [...words, address], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref()
}

const settings = readSettings(process.argv.slice(2), process.env, import.meta.dirname)
const { dataFile, serverFolder, version } = settings
if (!(await isFree(dataFile))) giveUp(`${dataFile} belongs to a world that is running already.`)

const world = await openWorld(settings).catch(async (error) => {
  // Of the system, such as a folder that belongs to someone else: its words name the place.
  if (error instanceof Error && 'syscall' in error) giveUp(`The world can't start: ${error.message}`)
  if (!(error instanceof Unreadable)) throw error
  const newest = await newestBackup(serverFolder)
  return giveUp(
    `${error.message}. It was left as it is.`,
    newest ? `The newest backup is ${newest}: copy it over the data file to go on from there.` : 'There is no backup.',
  )
})
const port = await world.listen().catch((error) => giveUp(`No world at port ${settings.port}: ${error.message}`))

const host = settings.host === '0.0.0.0' ? 'localhost' : settings.host
console.log(`⚡ Brimlake v${version} running at http://${host}:${port}  (demo login: see operator)`)
console.log(`   bind: ${settings.host} (home lockdown: run HOST=127.0.0.1 to stay loopback-only)`)
console.log(`   root: ${settings.appRoot}`)
if (settings.updateToken) console.log('   updates: publishing (UPDATE_TOKEN set) — friends can pull from you')
if (settings.open) openBrowser(`http://localhost:${port}`)

process.on('unhandledRejection', (error) => void world.srvErr('unhandledRejection', error))
process.on('uncaughtException', (error) => void world.srvErr('uncaughtException', error))

async function stop() {
  try {
    // What is known by now is safe before anything else takes its time.
    await world.saved()
    await Promise.race([world.close(), sleep(PATIENCE)])
    await world.saved()
  } catch (error) {
    giveUp(`The last changes were not written: ${error instanceof Error ? error.message : error}`)
  }
  process.exit(0)
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, stop)
// Of the desktop application, which has no signals on Windows.
process.once('disconnect', stop)
