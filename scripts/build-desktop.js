// Adds the desktop application to an installation: desktop/main.js, the bridge script, the splash and the icon.
import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import esbuild from 'esbuild'
import { root } from './setup.js'

/** An .ico file may hold a picture as it is: one entry before it says where it begins. */
function iconOf(picture, size) {
  const header = Buffer.alloc(22)
  header.writeUInt16LE(1, 2)
  header.writeUInt16LE(1, 4)
  header.writeUInt8(size, 6)
  header.writeUInt8(size, 7)
  header.writeUInt16LE(1, 10)
  header.writeUInt16LE(32, 12)
  header.writeUInt32LE(picture.length, 14)
  header.writeUInt32LE(header.length, 18)
  return Buffer.concat([header, picture])
}

const MOST_SOURCES = 4

/** Updates come from the default worlds, encrypted, and from nowhere else. */
const updateWorlds = () =>
  (process.env.DEFAULT_SERVERS ?? '')
    .split(',')
    .map((address) => address.trim().replace(/\/$/, ''))
    .filter((address) => address.startsWith('https://'))
    .slice(0, MOST_SOURCES)

export async function buildDesktop(into) {
  mkdirSync(`${into}/desktop`, { recursive: true })
  const { version } = JSON.parse(readFileSync(`${root}package.json`, 'utf8'))
  const common = {
    absWorkingDir: root,
    bundle: true,
    target: 'node20',
    logLevel: 'warning',
    define: {
      APP_VERSION: JSON.stringify(version),
      UPDATE_WORLDS: JSON.stringify(updateWorlds()),
      DISCOVERY_NAME: JSON.stringify(process.env.DISCOVERY_NAME ?? ''),
    },
  }
  await Promise.all([
    esbuild.build({
      ...common,
      entryPoints: ['desktop/main.ts'],
      outfile: `${into}/desktop/main.js`,
      platform: 'node',
      format: 'esm',
    }),
    esbuild.build({
      ...common,
      entryPoints: ['desktop/preload.ts'],
      outfile: `${into}/desktop/preload.js`,
      format: 'iife',
    }),
  ])
  cpSync(`${root}desktop/splash.html`, `${into}/desktop/splash.html`)
  writeFileSync(`${into}/desktop/icon.ico`, iconOf(readFileSync(`${root}public/icon-192.png`), 192))
}
