import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { deflateRawSync } from 'node:zlib'
import { expect, test, vi } from 'vitest'
import { openTestShell, serve } from '../test-shell.ts'
import { unpack } from './archive.ts'
import { playExternal } from './media.ts'
import { launchNative } from './packs.ts'
import { isSafeWay } from './private-address.ts'

/** A zip archive of those files, packed, as archivers write it. */
function zip(files: Readonly<Record<string, string>>) {
  const bodies: Buffer[] = []
  const list: Buffer[] = []
  let at = 0
  for (const [name, text] of Object.entries(files)) {
    const packed = deflateRawSync(text)
    const local = Buffer.alloc(30)
    local.writeUInt32LE(0x04034b50)
    local.writeUInt16LE(Buffer.byteLength(name), 26)
    const entry = Buffer.alloc(46)
    entry.writeUInt32LE(0x02014b50)
    entry.writeUInt16LE(8, 10)
    entry.writeUInt32LE(packed.length, 20)
    entry.writeUInt32LE(Buffer.byteLength(text), 24)
    entry.writeUInt16LE(Buffer.byteLength(name), 28)
    entry.writeUInt32LE(at, 42)
    bodies.push(local, Buffer.from(name), packed)
    list.push(entry, Buffer.from(name))
    at += 30 + Buffer.byteLength(name) + packed.length
  }
  const end = Buffer.alloc(22)
  end.writeUInt32LE(0x06054b50)
  end.writeUInt16LE(Object.keys(files).length, 10)
  end.writeUInt32LE(at, 16)
  return Buffer.concat([...bodies, ...list, end])
}

const PACK = zip({ 'Dolphin.exe': 'program', 'lib/a.dll': 'library' })

const openWorld = (sha256 = createHash('sha256').update(PACK).digest('hex')) =>
  serve(({ url = '' }, reply) => {
    if (url === '/downloads/manifest.json') return reply.end(JSON.stringify({ dolphin: { sha256 } }))
    if (url === '/dl/dolphin') return reply.end(PACK)
    if (url.startsWith('/uploads/')) return reply.end('sound')
    return reply.writeHead(404).end()
  })

const rom = { name: 'a:b?.iso', data: new Uint8Array([1, 2]) }

test('A game starts in the emulator, which is fetched once and checked', async () => {
  const start = vi.fn(async () => {})
  const world = await openWorld()
  const { runtime, seen, shell } = openTestShell({ appUrl: world }, { start })
  const folder = join(runtime.folders.userData, 'native', 'dolphin')
  expect(await launchNative(shell, world, 'dolphin', rom)).toEqual({ ok: true, launched: true })
  expect(readFileSync(join(folder, 'lib', 'a.dll'), 'utf8')).toBe('library')
  const staged = readdirSync(folder).find((name) => name.startsWith('rom-')) ?? ''
  expect(staged).toMatch(/^rom-\w+-ab\.iso$/)
  expect(start).toHaveBeenCalledWith(join(folder, 'Dolphin.exe'), ['/b', '/e', join(folder, staged)], folder)
  expect(seen.questions).toEqual([])
  // What is installed needs no world any more.
  await launchNative(shell, 'https://gone.example', 'dolphin', rom)
  for (const [given, fault] of [
    [{ ...rom, name: 'a.zip' }, 'GameCube ROMs only'],
    [{ name: 'a.iso' }, 'bad ROM bytes'],
    ['http://10.evil.example/a.iso', 'ROM URLs must be https'],
    ['/etc/passwd', 'pick a local ROM file'],
  ] as const)
    await expect(launchNative(shell, world, 'dolphin', given)).rejects.toThrow(fault)
})

test('No program runs that is not what was promised, or that the person did not want', async () => {
  const start = vi.fn(async () => {})
  const forged = await openWorld('0'.repeat(64))
  const { seen, shell } = openTestShell({ appUrl: forged }, { start })
  await expect(launchNative(shell, forged, 'dolphin', rom)).rejects.toThrow('pack hash mismatch — refused')
  seen.agrees = false
  await expect(launchNative(shell, 'https://stranger.example', 'dolphin', rom)).rejects.toThrow('declined')
  await expect(launchNative(shell, 'http://10.evil.example', 'dolphin', rom)).rejects.toThrow('world must be https')
  await expect(launchNative(shell, forged, '__proto__', rom)).rejects.toThrow('unknown native pack')
  expect([start.mock.calls, seen.questions]).toMatchObject([[], [expect.stringContaining('stranger.example')]])
  await expect(unpack(zip({ '../out.txt': 'x' }), '/tmp/nowhere')).rejects.toThrow('outside of the folder')
})

test('The system plays media of known worlds and nothing else', async () => {
  const { seen, shell } = openTestShell()
  const world = await openWorld()
  expect(await playExternal(shell, `${world}/uploads/song.MP3?x=1`)).toEqual({ ok: true })
  expect(seen.opened).toEqual([expect.stringMatching(/brimlake-\w+-song\.MP3$/)])
  for (const url of [
    'https://else.example/uploads/a.mp3',
    `${world}/a.mp3`,
    `${world}/uploads/a.mkv`,
    `${world}/uploads/a.mp3.exe`,
  ])
    await expect(playExternal(shell, url)).rejects.toThrow('world media files only')
})

test.each([
  ['https://lake.example', true],
  ['http://172.20.1.1:2828', true],
  ['http://172.32.1.1', false],
  ['http://192.168.evil.example', false],
])('%s is a safe way: %s', (url, isSafe) => expect(isSafeWay(url)).toBe(isSafe))
