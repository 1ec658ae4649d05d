// npm run bench [-- name]: speed, memory and size, each figure with how it was measured.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { pathToFileURL } from 'node:url'
import { packages, programs, root } from './setup.js'

// Both calls come before the two imports below, which are dynamic for that reason: static ones
// would load before any line here ran.
packages()
programs({ chromium: 'chromium' })
const esbuild = await import('esbuild')
const { build } = await import('./build.js')

const folder = mkdtempSync(`${tmpdir()}/brimlake-bench-`)
await build(`${folder}/installation`)
const only = process.argv.slice(2)
const benches = readdirSync(`${root}bench`).filter((file) => file.endsWith('.ts') && file !== 'crowd.ts')
// Without names every bench runs; with several, one runs when its file name contains any of them.
for (const file of benches.filter((name) => !only.length || only.some((part) => name.includes(part)))) {
  // Packages stay outside the bundle, so it must lie below the root, where Node finds them in
  // node_modules on its way up.
  const bundle = `${root}node_modules/.cache/bench/${file.replace('.ts', '.js')}`
  await esbuild.build({
    absWorkingDir: root,
    entryPoints: [`bench/${file}`],
    outfile: bundle,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    logLevel: 'error',
  })
  const { default: measure } = await import(pathToFileURL(bundle).href)
  console.log(`\n${file.replace('.ts', '')}`)
  for (const { what, value, how } of await measure(`${folder}/installation`)) {
    console.log(`  ${what.padEnd(56)} ${value}\n      ${how}`)
  }
}
rmSync(folder, { recursive: true, force: true })
// Ends the run even if a bench left a timer or a connection open.
process.exit(0)
