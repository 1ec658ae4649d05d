/** The server process: one world, until it is told to stop. */
import { openWorld } from './brimlake.ts'
import { readSettings } from './core/settings.ts'

const settings = readSettings(process.argv.slice(2), process.env, import.meta.dirname)
const world = await openWorld(settings)
const port = await world.listen()

const host = settings.host === '0.0.0.0' ? 'localhost' : settings.host
console.log(`⚡ Brimlake v${settings.version} running at http://${host}:${port}  (demo login: see operator)`)
console.log(`   bind: ${settings.host} (home lockdown: run HOST=127.0.0.1 to stay loopback-only)`)
console.log(`   root: ${settings.appRoot}`)

process.on('unhandledRejection', (error) => void world.srvErr('unhandledRejection', error))
process.on('uncaughtException', (error) => void world.srvErr('uncaughtException', error))

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await world.close()
    process.exit(0)
  })
}
