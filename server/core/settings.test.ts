/*
 * Reads settings from made-up flags and environments and compares only the fields that each case
 * is about. The table covers precedence, fallbacks and bounds; the two tests after it work on real
 * files, where each step leaves behind what the next one reads.
 */
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { testSettings } from '../test-world.ts'
import { readSettings, type Settings } from './settings.ts'

const folder = () => testSettings().appRoot

// A flag without a value yields to the environment, as in `--port --open`. Zero and text without
// leading digits give the default, while numbers below a minimum are raised to it: a cap of 5
// becomes 10.
test.each<[string, Record<string, string>, Partial<Settings>]>([
  ['', {}, { port: 2828, host: '0.0.0.0', worldCap: 120, maxUploadMb: 25, open: false, publicUrl: '' }],
  ['--port=3000', { PORT: '4000' }, { port: 3000 }],
  ['--port 3000 --port 5000', {}, { port: 3000 }],
  ['--port --open', { PORT: '4000' }, { port: 4000, open: true }],
  ['--port=0', {}, { port: 2828 }],
  ['', { PORT: 'abc' }, { port: 2828 }],
  ['', { PORT: '' }, { port: 2828 }],
  ['', { PORT: '3000 or so' }, { port: 3000 }],
  ['--host=127.0.0.1', { HOST: '10.0.0.1' }, { host: '127.0.0.1' }],
  ['--host=', { HOST: '' }, { host: '0.0.0.0' }],
  ['', { WORLD_CAP: '5', BRIMLAKE_OPEN: '1' }, { worldCap: 10, open: true }],
  ['', { WORLD_CAP: 'abc', MAX_UPLOAD_MB: 'abc' }, { worldCap: 120, maxUploadMb: 25 }],
  ['', { ARCADE_BLOCK_S: '30' }, { arcadeBlockS: 60 }],
  ['', { ARCADE_BLOCK_S: 'abc' }, { arcadeBlockS: 18_000 }],
  ['', { PUBLIC_URL: 'https://a.example//' }, { publicUrl: 'https://a.example/' }],
  ['', { PUBLIC_DIR: 'pages', DATA_FILE: '' }, { publicDir: `${process.cwd()}/pages` }],
])('"%s" with %j', (flags, env, expected) => {
  // With a secret given, however short, none is made or written to disk.
  expect(readSettings(flags.split(' '), { JWT_SECRET: 'short', ...env }, folder())).toMatchObject(expected)
})

test('the token secret is made once and kept to the owner', () => {
  vi.spyOn(console, 'log').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  const server = folder()
  const file = `${server}/data/.jwt_secret`
  const { secret } = readSettings([], {}, server)
  expect(secret).toMatch(/^[\da-f]{96}$/)
  expect(readFileSync(file, 'utf8')).toBe(secret)
  // The mask leaves only the permission bits, without those for the file's type.
  expect(statSync(file).mode & 0o777).toBe(0o600)
  expect(readSettings([], {}, server).secret).toBe(secret)
  // One character short of the 32 that a kept secret needs, so a new one replaces it.
  writeFileSync(file, 'a'.repeat(31))
  expect(readSettings([], {}, server).secret).toMatch(/^[\da-f]{96}$/)
  writeFileSync(file, `${'b'.repeat(40)}\n`)
  expect(readSettings([], {}, server).secret).toBe('b'.repeat(40))
  expect(readSettings([], { JWT_SECRET: 'x' }, server).secret).toBe('x')
})

test('the version is that of the first file that can be read', () => {
  const root = folder()
  const version = () => readSettings([], { JWT_SECRET: 'x' }, root).version
  mkdirSync(root, { recursive: true })
  expect(version()).toBe('1.0.0')
  writeFileSync(`${root}/package.json`, '{"version": "3.2.1"}')
  expect(version()).toBe('3.2.1')
  // A readable file without a version still ends the search, so the 3.2.1 in `package.json` isn't
  // reached.
  writeFileSync(`${root}/version.json`, '{}')
  expect(version()).toBe('1.0.0')
  writeFileSync(`${root}/version.json`, '{"version": "4.0.0"}')
  expect(version()).toBe('4.0.0')
})
