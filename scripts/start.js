// npm start: sets up, builds what changed, and becomes the world.
import { packages, root } from './setup.js'

packages()
const { build } = await import('./build.js')
await build(`${root}world`)
await import(`${root}world/server.js`)
