import { existsSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { freePlace, startDesktop } from './lifecycle.ts'
import { ensureServer } from './local-server.ts'
import { openHeadless } from './runtime/headless.ts'
import type { MenuItem } from './runtime/runtime.ts'
import { readShellSettings } from './shell.ts'
import { openTestShell, serve } from './test-shell.ts'

const freePort = () =>
  new Promise<number>((tell) => {
    const server = createServer().listen(0, () => {
      const address = server.address()
      server.close(() => tell(typeof address === 'object' ? (address?.port ?? 0) : 0))
    })
  })

/** A world in a few lines, which counts how often it was started. */
const WORLD = `
import { createServer } from 'node:http'
import { appendFileSync } from 'node:fs'
appendFileSync(process.env.DATA_FILE.replace('data/db.json', 'starts'), 'x')
createServer(({ url }, reply) => reply.end(url === '/api/version'
  ? '{"app":"Brimlake","version":"1.2.3","build":"2026-10-20.219"}' : 'page')).listen(process.env.PORT)`

async function openOn(port: number, program = WORLD) {
  const { appRoot, ...own } = openTestShell()
  own.write('server.js', program)
  own.write('package.json', '{"type":"module"}')
  const settings = { ...own.shell.settings, port, appUrl: `http://localhost:${port}` }
  const start = () => startDesktop(settings, own.runtime)
  const starts = () => join(own.runtime.folders.userData, 'starts')
  return { ...own, appRoot, settings, start, starts }
}

const words = (items: readonly MenuItem[] = []) => items.flatMap((item) => ('words' in item ? [item.words] : []))
const press = (items: readonly MenuItem[] = [], own: string) => {
  const item = items.find((each) => 'words' in each && each.words === own)
  if (item?.kind !== 'action') throw new Error(`no ${own}`)
  return item.run()
}

test('The application runs its own world from start to quit', async () => {
  const { ask, folder, seen, settings, start } = await openOn(await freePort())
  const shell = await start()
  const { main } = shell?.windows ?? {}
  await vi.waitFor(() => expect(seen.tray?.tip).toBe('Brimlake — server running (v1.2.3 · build 219)'))
  expect(seen.windows.map(({ options, isShown }) => [options.title, isShown])).toEqual([['Brimlake', true]])
  const page = seen.windows[0]
  if (!page || !shell) throw new Error('no main window')

  const status = { running: true, url: settings.appUrl, version: '1.2.3', build: '2026-10-20.219', managed: true }
  expect(await ask(page, 'brimlake-server', 'status')).toEqual(status)
  const first = shell.serverProc?.pid
  expect(await ask(page, 'brimlake-server', 'restart')).toEqual(status)
  expect(shell.serverProc?.pid).not.toBe(first)
  await expect(ask(page, 'brimlake-server', 'erase')).rejects.toThrow('unknown server action')

  main?.close()
  expect([main?.isOpen, page.isShown]).toEqual([true, false])
  const second = openHeadless({ folder })
  expect([await startDesktop(settings, second.runtime), second.seen.windows]).toEqual([undefined, []])
  expect(page.isShown).toBe(true)

  press(seen.tray?.items, 'Quit Brimlake')
  expect([seen.windows, seen.tray]).toEqual([[], undefined])
  await vi.waitFor(() => expect(fetch(settings.appUrl)).rejects.toThrow())
})

test('A world that answers already is used, and stays when the application goes', async () => {
  const address = await serve((_request, reply) => reply.end('{}'))
  const { ask, seen, start, starts } = await openOn(Number(new URL(address).port))
  const shell = await start()
  await vi.waitFor(() => expect(words(seen.tray?.items)).toContain('Server: Running (external)'))
  expect(words(seen.tray?.items)).toContain('Restart Server')
  expect(words(seen.tray?.items)).not.toContain('Stop Server')
  const page = seen.windows[0]
  if (!page) throw new Error('no main window')
  await expect(ask(page, 'brimlake-server', 'restart')).rejects.toThrow('started outside the app')
  shell?.runtime.quit()
  expect([(await fetch(address)).status, existsSync(starts())]).toEqual([200, false])
})

test('When no world can be had, the person is told and the application ends', async () => {
  const { seen, start } = await openOn(await freePort(), 'process.exit(3)')
  expect(await start()).toBeUndefined()
  expect(seen.errors).toEqual([
    { title: 'Brimlake', text: 'Could not start the Brimlake server:\nserver exited early' },
  ])
  expect([seen.hasQuit, seen.tray, seen.windows]).toEqual([true, undefined, []])
})

test('Two starts at once make one world', async () => {
  const { settings, shell, starts } = await openOn(await freePort())
  Object.assign(shell.settings, settings)
  await Promise.all([ensureServer(shell), ensureServer(shell)])
  shell.serverProc?.kill()
  const { readFileSync } = await import('node:fs')
  expect(readFileSync(starts(), 'utf8')).toBe('x')
})

test.each([
  [['--port=3000'], {}, 3000],
  [['--port=0', '--port=abc'], { PORT: '4000' }, 4000],
  [['--port', '3000'], { PORT: 'x' }, 2828],
])('%j with %j means port %i', (argv, env, port) => {
  const built = { appRoot: '/', updateWorlds: [], discoveryName: '' }
  expect(readShellSettings(argv, env, built)).toMatchObject({ port, appUrl: `http://localhost:${port}` })
})

test('A download never leaves its folder, nor takes the place of a file', () => {
  const { folder } = openTestShell()
  writeFileSync(join(folder, 'cat.png'), '')
  const names = ['cat.png', '../../.bashrc', '..\\evil.exe', '..', ''].map((name) => freePlace(folder, name))
  const expected = ['cat (1).png', '.bashrc', 'evil.exe', 'download', 'download'].map((name) => join(folder, name))
  expect(names).toEqual(expected)
})
