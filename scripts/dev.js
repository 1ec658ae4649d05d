// npm run dev: builds on every change and restarts the world.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { packages, root } from './setup.js'

packages()
const { build } = await import('./build.js')
let world
let waiting
let working = Promise.resolve()

async function stop() {
  // One that ended by itself tells nobody again.
  if (!world || world.exitCode !== null || world.signalCode) return
  const stopped = new Promise((done) => world.once('exit', done))
  world.kill()
  await stopped
}

async function restart() {
  try {
    await build(`${root}world`, { samples: true })
  } catch {
    return // esbuild has printed what is wrong; the world that runs stays
  }
  await stop()
  world = spawn(process.execPath, ['--enable-source-maps', `${root}world/server.js`], { stdio: 'inherit' })
}

/** Changes that come while it builds have their turn afterwards. */
const again = () => {
  working = working.then(restart)
}

for (const folder of ['common', 'server', 'client', 'public'])
  watch(root + folder, { recursive: true }, () => {
    clearTimeout(waiting)
    waiting = setTimeout(again, 100)
  })
again()
