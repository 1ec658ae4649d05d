import { createHash } from 'node:crypto'
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestShell, serve } from '../test-shell.ts'
import { applyClient } from './apply.ts'
import { checkClient } from './check.ts'
import { checkInstallerUpdate, doFullupdate } from './installer.ts'
import { updateBases } from './sources.ts'
import { revivalScript } from './watchdog.ts'

const hash = (bytes: string | Buffer) => createHash('sha256').update(bytes).digest('hex')

type Files = Readonly<Record<string, string>>

interface Offered {
  version?: string
  files?: Files
  shell?: Files
  /** Hashes that are not those of the files. */
  told?: Files
  cut?: number
  installer?: { version: string; bytes: Buffer; sha256?: string }
  noRanges?: boolean
}

/** A world that offers those files, and what it was asked for. */
async function openSource({ version = '1.2.0', files = {}, shell = {}, told = {}, cut = 0, ...more }: Offered) {
  const asked: string[] = []
  const list = (own: Files) => Object.entries(own).map(([path, text]) => ({ path, sha256: told[path] ?? hash(text) }))
  const { installer, noRanges } = more
  const address = await serve(({ headers, url = '' }, reply) => {
    asked.push(url)
    const json = (value: unknown) => reply.end(JSON.stringify(value))
    if (url === '/api/client/version') return json({ version, files: list(files), shell: list(shell) })
    if (url === '/downloads/manifest.json' && installer) {
      const { bytes, sha256 = hash(bytes) } = installer
      return json({ windows: { version: installer.version, sha256, bytes: bytes.length } })
    }
    if (url === '/dl/windows' && installer) {
      const [, from, to] = /bytes=(\d+)-(\d+)/.exec(headers.range ?? '') ?? []
      if (!from || noRanges) return reply.end(installer.bytes)
      reply.statusCode = 206
      return reply.end(installer.bytes.subarray(Number(from), Number(to) + 1))
    }
    if (!url.startsWith('/api/client/pack')) return reply.writeHead(404).end('{"error":"nothing here"}')
    const entries = list(files).map((entry) => ({ ...entry, size: Buffer.byteLength(files[entry.path] ?? '') }))
    const manifest = JSON.stringify({ version, files: entries })
    const pack = Buffer.from(`RAVADEZO1\n${Buffer.byteLength(manifest)}\n${manifest}${Object.values(files).join('')}`)
    return reply.end(pack.subarray(0, pack.length - cut))
  })
  return { address, asked }
}

const PAGE = 'public/index.html'

test('The page is brought up to date, and what it replaced is kept', async () => {
  const files = { [PAGE]: 'new', 'public/chunks/a.js': 'part' }
  const source = await openSource({ files, shell: { 'desktop/main.js': 'other' } })
  const { read, runtime, shell, write, ...own } = openTestShell({ updateWorlds: [source.address] })
  write(PAGE, 'old')
  write('public/index.html.br', 'old and small')
  write('desktop/main.js', 'mine')

  const checked = await checkClient(shell, source.address)
  expect(checked).toMatchObject({ different: true, differing: Object.keys(files), shellDrift: ['desktop/main.js'] })
  const answer = await applyClient(shell, [source.address], [PAGE, '../server.js'])
  expect(answer).toEqual({ ok: true, version: '1.2.0', files: 2, source: source.address })
  expect(source.asked.at(-1)).toBe('/api/client/pack?only=public%2Findex.html')
  expect([read(PAGE), read('public/chunks/a.js'), read('desktop/main.js')]).toEqual(['new', 'part', 'mine'])
  expect(existsSync(join(own.appRoot, 'public/index.html.br'))).toBe(false)
  const backups = join(runtime.folders.userData, 'backups')
  expect(readdirSync(join(backups, readdirSync(backups)[0] ?? ''))).toEqual(['public_index.html'])
  expect(shell.updateProgress).toMatchObject({ phase: 'done', done: 2 })
  expect((await checkClient(shell, source.address)).different).toBe(false)
})

test.each<[string, Offered, string]>([
  ['another hash', { files: { [PAGE]: 'new' }, told: { [PAGE]: hash('else') } }, 'hash mismatch — refused'],
  ['a way out', { files: { 'public/roms/../../server.js': 'evil' } }, 'outside update allowlist — refused'],
  ['a server file', { files: { 'server.js': 'evil' } }, 'outside update allowlist — refused'],
  ['an older version', { version: '0.9.9', files: { [PAGE]: 'new' } }, 'refusing downgrade'],
  ['a broken end', { files: { 'public/app.js': 'whole', [PAGE]: 'new' }, cut: 1 }, 'pack truncated — retry'],
  ['no version', { version: 'soon', files: { [PAGE]: 'new' } }, 'bad update manifest'],
])('A pack with %s changes nothing', async (_what, offered, fault) => {
  const source = await openSource(offered)
  const { appRoot, read, shell, write } = openTestShell({ updateWorlds: [source.address] })
  write(PAGE, 'old')
  write('server.js', 'server')
  await expect(applyClient(shell, source.address)).rejects.toThrow(fault)
  expect([read(PAGE), read('server.js'), existsSync(join(appRoot, 'public/app.js'))]).toEqual(['old', 'server', false])
  expect(shell.updateProgress.phase).toBe('idle')
})

test('Updates come from the default worlds alone, the next one when one fails', async () => {
  const broken = await openSource({ files: { [PAGE]: 'new' }, cut: 1 })
  const sound = await openSource({ files: { [PAGE]: 'new' } })
  const { log, shell } = openTestShell({ updateWorlds: [broken.address, 'https://two.example', sound.address] })
  const strangers = ['http://localhost:1', 'https://else.example']
  expect(updateBases(shell, [`${sound.address}/`, ...strangers, broken.address])).toEqual([
    broken.address,
    sound.address,
  ])
  expect(log()).toContain('update source REFUSED (loopback): http://localhost:1')
  await expect(checkClient(shell, strangers)).rejects.toThrow('no server selected')
  expect(await applyClient(shell, [broken.address, sound.address])).toMatchObject({ source: sound.address })
})

const BIG = Buffer.alloc(8 * 2 ** 20 + 1, 'x')

function openInstalling(updateWorlds: readonly string[]) {
  const start = vi.fn(async () => {})
  const own = openTestShell({ updateWorlds }, { start, version: '1.1.0' })
  own.write('desktop/main.js', 'main')
  own.write('desktop/preload.js', 'bridge')
  // The application quits a moment after the installer began.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  return { ...own, start }
}

test.each([
  ['in parts', { version: '1.2.0', bytes: BIG }, {}],
  ['as one stream', { version: '1.2.0', bytes: BIG }, { noRanges: true }],
  [
    'for a shell that differs',
    { version: '1.1.0', bytes: Buffer.from('setup') },
    { shell: { 'desktop/main.js': 'newer' } },
  ],
])('A checked installer runs, fetched %s', async (_how, installer, more) => {
  const older = await openSource({ installer: { version: '1.0.0', bytes: BIG } })
  const source = await openSource({ installer, ...more })
  const { runtime, seen, shell, start } = openInstalling([older.address, source.address])
  const answer = await doFullupdate(shell, shell.settings.updateWorlds)
  expect(answer).toEqual({ ok: true, version: installer.version, from: source.address, silent: true })
  expect(start).toHaveBeenCalledExactlyOnceWith(join(runtime.folders.temp, 'Brimlake-Setup-new.exe'), ['/S'])
  vi.runAllTimers()
  expect(seen.hasQuit).toBe(true)
})

test('An installer that is not what was promised never runs, and a current shell needs none', async () => {
  const forged = await openSource({ installer: { version: '2.0.0', bytes: Buffer.from('evil'), sha256: hash('good') } })
  const same = { 'desktop/main.js': 'main', 'desktop/preload.js': 'bridge' }
  const current = await openSource({ installer: { version: '1.1.0', bytes: BIG }, shell: same })
  const { seen, shell, start } = openInstalling([forged.address, current.address])
  await expect(doFullupdate(shell, forged.address)).rejects.toThrow('installer hash mismatch — refused')
  expect(await doFullupdate(shell, current.address)).toEqual({ ok: false, current: true, version: '1.1.0' })
  expect([start.mock.calls, shell.updateProgress.phase]).toEqual([[], 'idle'])

  expect(await checkInstallerUpdate(shell)).toBe(true)
  expect(seen.notices).toMatchObject([{ title: 'Download desktop update', body: '2.0.0 (0MB)' }])
})

test('The revival names the program as it is called, whatever signs that holds', () => {
  expect(revivalScript("C:\\O'Neil; calc\\Brimlake.exe", 120)).toContain("-FilePath 'C:\\O''Neil; calc\\Brimlake.exe'")
})
