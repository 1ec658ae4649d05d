// Builds the Game Center: its page, the small emulator package that every world has, and the game that plays on it.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import esbuild from 'esbuild'
import { writeCheats } from '../client/game-center/cheat-tables/tables.js'
import { assemble } from './assemble.js'
import { root } from './setup.js'

const FOLDER = `${root}client/game-center`

export async function buildGameCenter(common, into, define) {
  // A page of its own: it shares no chunks with the app, whose log-in loads as fast as before.
  const page = { entryPoints: { retro: 'client/game-center/main.ts' }, outdir: `${into}/public`, format: 'esm', define }
  const tiny = `${into}/public/vendor/pocket`
  await Promise.all([
    esbuild.build({ ...common, ...page }),
    esbuild.build({
      ...common,
      entryPoints: { loader: 'client/game-center/pocket/loader.ts' },
      outdir: tiny,
      format: 'iife',
    }),
  ])
  const { version } = JSON.parse(readFileSync(`${root}package.json`, 'utf8'))
  writeFileSync(`${tiny}/version.json`, `${JSON.stringify({ version })}\n`)
  writeCheats(`${into}/public/cheats`)
  mkdirSync(`${into}/public/roms`, { recursive: true })
  writeFileSync(`${into}/public/roms/night-boat.ch8`, assemble(readFileSync(`${FOLDER}/pocket/night-boat.asm`, 'utf8')))
}
