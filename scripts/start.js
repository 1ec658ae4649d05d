// npm start: sets up, builds what changed, and becomes the world.
import { pathToFileURL } from 'node:url'
import { packages, root } from './setup.js'

packages()
const { build } = await import('./build.js')
await build(`${root}world`)
// It would stay beside the world for good, with a quarter of a gigabyte.
await (await import('esbuild')).stop()
await import(pathToFileURL(`${root}world/server.js`).href)
