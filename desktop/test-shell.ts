/** A shell for tests, with a folder of its own that goes when the test ends. */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { onTestFinished } from 'vitest'
import { type HeadlessOptions, openHeadless } from './runtime/headless.ts'
import { openShell, readShellSettings, type ShellSettings } from './shell.ts'

/** Serves for as long as the test runs, and answers its address. */
export async function serve(answer: RequestListener, port = 0, host = '127.0.0.1') {
  // Binds to the loopback address unless a test names another host.
  const server = createServer(answer)
  // Port 0 lets the system choose a free one, so the address can be put together only once the
  // server listens.
  await new Promise<void>((ready) => server.listen(port, host, ready))
  onTestFinished(() => {
    // `close()` alone stops new connections but waits for open ones, so those are cut first.
    server.closeAllConnections()
    server.close()
  })
  const at = server.address()
  return `http://${host}:${typeof at === 'object' ? at?.port : ''}`
}

export function openTestShell(settings: Partial<ShellSettings> = {}, options: Partial<HeadlessOptions> = {}) {
  // The random ending that `mkdtempSync` adds keeps tests that run side by side out of each
  // other's files.
  const folder = mkdtempSync(join(tmpdir(), 'brimlake-shell-'))
  const appRoot = join(folder, 'app')
  const write = (path: string, content: string | Buffer) => {
    mkdirSync(dirname(join(appRoot, path)), { recursive: true })
    writeFileSync(join(appRoot, path), content)
  }
  const read = (path: string) => readFileSync(join(appRoot, path), 'utf8')
  const desktop = openHeadless({ folder, ...options })
  // No arguments and an empty environment: the port is 2828 and autostart is off, whatever is set
  // on the machine.
  const usual = readShellSettings([], {}, { appRoot, updateWorlds: [], discoveryName: '' })
  const shell = openShell({ ...usual, patience: { outside: 20, managed: 8_000 }, ...settings }, desktop.runtime)
  onTestFinished(() => {
    // The runtime quits before the folder that it works in is removed.
    desktop.runtime.quit()
    rmSync(folder, { recursive: true, force: true })
  })
  // Throws while nothing has been logged, because `updLog` creates the file with its first line.
  const log = () => readFileSync(join(desktop.runtime.folders.userData, 'logs', 'updater.log'), 'utf8')
  return { ...desktop, appRoot, folder, log, read, shell, write }
}
