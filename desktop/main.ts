/** Starts the application without a screen: it looks after this computer's world until it is told to stop. */
import { homedir } from 'node:os'
import { join } from 'node:path'
import { startDesktop } from './lifecycle.ts'
import { openHeadless } from './runtime/headless.ts'
import { readShellSettings } from './shell.ts'

// Written in by the build.
declare const APP_VERSION: string
declare const UPDATE_WORLDS: readonly string[]
declare const DISCOVERY_NAME: string

const settings = readShellSettings(process.argv.slice(2), process.env, {
  appRoot: join(import.meta.dirname, '..'),
  updateWorlds: UPDATE_WORLDS,
  discoveryName: DISCOVERY_NAME,
})
const { runtime, seen } = openHeadless({
  folder: process.env.BRIMLAKE_DESKTOP || join(homedir(), '.brimlake-desktop'),
  version: APP_VERSION,
  tell: (line) => console.log(line),
})
runtime.onQuit(() => setTimeout(() => process.exit(seen.errors.length ? 1 : 0), 100))
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => runtime.quit())

await startDesktop(settings, runtime)
