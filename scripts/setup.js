// Installs what a fresh checkout lacks: the packages, and for tests the system's programs.
import { spawnSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const run = (command, args) => spawnSync(command, args, { cwd: root, stdio: 'inherit' }).status === 0
const written = (file) => (existsSync(root + file) ? statSync(root + file).mtimeMs : 0)

/** The packages as the lock file names them. */
export function packages() {
  if (written('node_modules/.package-lock.json') >= written('package-lock.json')) return
  console.log('Installing packages…')
  const quiet = ['--no-audit', '--no-fund', '--loglevel=error']
  // Some releases of npm refuse a sound lock file; without one they install the same versions or newer ones.
  if (run('npm', ['ci', ...quiet]) || run('npm', ['install', '--no-package-lock', ...quiet])) return
  console.error('The packages could not be installed: see the lines above.')
  process.exit(1)
}

const onPath = (program) => process.env.PATH.split(':').some((folder) => existsSync(`${folder}/${program}`))

/** Programs of the system, by the Debian package that brings each: installed when root, else named with the command. */
export function programs(needed) {
  const missing = Object.entries(needed).filter(([program]) => !onPath(program))
  if (!missing.length) return
  const debian = [...new Set(missing.map(([, name]) => name))]
  const install = `apt-get install -y --no-install-recommends ${debian.join(' ')}`
  if (process.getuid?.() === 0 && onPath('apt-get')) {
    console.log(`Installing ${debian.join(' and ')}…`)
    process.env.DEBIAN_FRONTEND = 'noninteractive'
    if (run('sh', ['-c', `(apt-get update && ${install}) >/dev/null`])) return
  }
  console.error(
    `Missing: ${missing.map(([program]) => program).join(', ')}. Install with:\n  sudo apt-get update && sudo ${install}`,
  )
  process.exit(1)
}
