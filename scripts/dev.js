// npm run dev: builds on every change and restarts the world.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { packages, root } from './setup.js'

packages()
const { build } = await import('./build.js')
let world
let waiting

async function restart() {
  try {
    await build(`${root}world`, { samples: true })
  } catch {
    return // esbuild has printed what is wrong; the world that runs stays
  }
  const stopped = world && new Promise((done) => world.once('exit', done))
  world?.kill()
  await stopped
  world = spawn(process.execPath, ['--enable-source-maps', `${root}world/server.js`], { stdio: 'inherit' })
}

for (const folder of ['common', 'server', 'client', 'public'])
  watch(root + folder, { recursive: true }, () => {
    clearTimeout(waiting)
    waiting = setTimeout(restart, 100)
  })
await restart()
