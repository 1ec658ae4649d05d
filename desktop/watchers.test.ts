import { expect, test } from 'vitest'
import type { Pushes } from '../common/bridge.ts'
import { bridgeObjects } from './bridge.ts'
import { scanLan, worldsIn } from './discovery.ts'
import { evictStaleSquatter, listenerIn } from './eviction.ts'
import { watchGame } from './games.ts'
import { openTestShell, serve } from './test-shell.ts'
import { createMain } from './windows.ts'

test('Text records name worlds among other words', () => {
  const words = 'v1 https://a.example http://b.example/'
  expect(worldsIn([[words], ['x', 'HTTPS://c.example']])).toEqual([
    'https://a.example',
    'http://b.example',
    'HTTPS://c.example',
  ])
})

test('The nearest group of a network that holds a world is enough', async () => {
  const far = await serve((_request, reply) => reply.end(), 0, '127.0.0.200')
  const { port } = new URL(far)
  expect(await scanLan(['127.0.0'], Number(port))).toEqual([far])
  const near = await serve((_request, reply) => reply.end(), Number(port), '127.0.0.70')
  expect(await scanLan(['127.0.0'], Number(port))).toEqual([near])
})

test('The page hears of a game once for each change', async () => {
  let list = '"Cemu.exe","12"\n"POE.exe","7"'
  const { seen, shell } = openTestShell({}, { run: async () => list })
  createMain(shell)
  await watchGame(shell)
  await watchGame(shell)
  list = ''
  await watchGame(shell)
  expect(seen.windows[0]?.pushed).toEqual([
    ['game-detected', 'Path of Exile'],
    ['game-detected', null],
  ])
})

test('The process that listens on the port is found in the system’s list', () => {
  const list = '  TCP    0.0.0.0:28280   0.0.0.0:0   LISTENING   11\r\n  TCP    [::]:2828   [::]:0   LISTENING   42\r\n'
  expect([listenerIn(list, 2828), listenerIn(list, 80)]).toEqual([42, 0])
})

test.each([
  ['an older world of ours', '2026-10-20.99', 'brimlake.exe', true],
  ['one that is as new', '2026-10-20.100', 'brimlake.exe', false],
  ['another program', '2026-10-20.99', 'proxy.exe', false],
])('On Windows, %s (%s, %s) makes way: %s', async (_what, build, image, goes) => {
  const address = await serve((_request, reply) => reply.end(JSON.stringify({ app: 'Brimlake', build })))
  const { port } = new URL(address)
  const ran: string[] = []
  const answers: Readonly<Record<string, string>> = {
    'netstat.exe': `  TCP  0.0.0.0:${port}  0.0.0.0:0  LISTENING  42`,
    'tasklist.exe': `"${image}","42"`,
  }
  const run = async (program: string, words: readonly string[]) => {
    ran.push([program, ...words].join(' '))
    return answers[program] ?? ''
  }
  const settings = { port: Number(port), appUrl: address }
  const { shell, write } = openTestShell(settings, { platform: 'win32', run })
  write('build.json', '{"tag":"2026-10-20.100"}')
  await evictStaleSquatter(shell)
  expect(ran.includes('taskkill.exe /PID 42 /F')).toBe(goes)
})

test('Pages reach the shell through eleven objects, and hear what it said before they listened', async () => {
  const listeners: [string, (...values: unknown[]) => void][] = []
  const asked: unknown[][] = []
  const { brimlakeAlerts, brimlakeWidget, brimlakeWorld, ...others } = bridgeObjects({
    invoke: async (...values) => void asked.push(values),
    listen: (channel, run) => void listeners.push([channel, run]),
  })
  expect(Object.keys(others)).toHaveLength(8)
  expect(others.brimlakeDesktop.version).toBe('1.1.0')
  const push = <Name extends keyof Pushes>(name: Name, ...values: Pushes[Name]) => {
    for (const [channel, run] of listeners) if (channel === name) run(...values)
  }
  const heard: unknown[] = []
  push('world-servers', ['https://a.example'])
  brimlakeWorld.onUpdate((urls) => heard.push(urls))
  brimlakeAlerts.onThumb(() => {
    throw new Error('the page’s own')
  })
  brimlakeAlerts.onThumb((which) => heard.push(which))
  push('thumb-voice', 'mute')
  expect(heard).toEqual([['https://a.example'], 'mute'])
  await Promise.all([brimlakeWidget.top(), brimlakeWidget.lock(), brimlakeWidget.voiceCmd('mute')])
  expect(asked).toEqual([
    ['brimlake-widget', 'top', true],
    ['brimlake-widget', 'lock', false],
    ['brimlake-voice-cmd', 'mute', null],
  ])
})
