import { expect, test } from 'vitest'
import { answerPages } from './channels.ts'
import { guardWin, inAppUrl, isBlocked, mayBridge } from './guard.ts'
import { openTestShell } from './test-shell.ts'
import { setupTray } from './tray.ts'
import { createMain } from './windows.ts'

function openMain() {
  const own = openTestShell()
  const { runtime, seen, shell } = own
  runtime.blockBrowser((url) => isBlocked(shell, url))
  runtime.onEveryWindow((window) => guardWin(shell, window))
  answerPages(shell)
  createMain(shell)
  const [main] = seen.windows
  if (!main) throw new Error('no main window')
  const ask = (channel: string, ...values: unknown[]) => own.ask(main, channel, ...values)
  const window = (title: string) => seen.windows.find(({ options }) => options.title === title)
  return { ...own, ask, askFrom: own.ask, main, window }
}

const HOME = 'http://localhost:2828'

test.each([
  [`${HOME}/retro.html`, true, true],
  [`blob:${HOME}/1234`, true, false],
  ['http://127.0.0.1:2828/', true, true],
  ['http://[::ffff:127.0.0.1]:9000/', true, false],
  ['https://localhost/', false, false],
  [`${HOME}.evil.example/`, false, false],
  ['http://127.0.0.2:2828/', false, false],
  ['about:blank', false, false],
  ['nonsense', false, false],
])('%s: in the app %s, with the bridge %s', (url, isIn, isBridged) => {
  const { shell } = openTestShell()
  expect([inAppUrl(shell, url), mayBridge(shell, url)]).toEqual([isIn, isBridged])
})

test('Pages of this computer stay in the app, all others go to the browser', () => {
  const { log, main, seen } = openMain()
  expect(main.ask('navigate', 'https://localhost:9/')).toEqual([true])
  expect(main.ask('navigate', 'https://lake.example/a')).toEqual([false])
  expect(main.ask('redirect', 'file:///etc/passwd')).toEqual([false])
  expect(main.openPopup('http://127.0.0.1:4000/')?.options).toMatchObject({ width: 1100, bridged: true })
  expect(main.openPopup('https://lake.example/b')).toBeUndefined()
  expect(seen.browsed).toEqual(['https://lake.example/a', 'https://lake.example/b'])
  expect(log()).toContain('popup-kept-in-app http://127.0.0.1:4000/')
})

test('Only pages of this very world reach the computer', async () => {
  const { askFrom, main, seen, shell, runtime } = openMain()
  const popup = main.openPopup('http://localhost:4000/')
  const plain = runtime.openWindow({ width: 1, height: 1 })
  plain.load(HOME).catch(() => {})
  for (const window of seen.windows.filter((own) => own !== main))
    await expect(askFrom(window, 'brimlake-server', 'status')).rejects.toThrow()
  expect([popup?.options.bridged, shell.serverProc]).toEqual([true, undefined])
})

test('The window over a game docks, stays and lets clicks through', async () => {
  const { ask, main, window } = openMain()
  const overlay = () => window('Brimlake Game Chat')
  expect(await ask('brimlake-voice-state', { channelId: 'c' })).toBe(true)
  await ask('brimlake-widget', 'open', { cid: 'a b', name: '' })
  expect(overlay()?.address).toBe(`${HOME}/game-overlay.html#cid=a%20b&name=%23chat`)
  const places = { tl: [14, 14], br: [1526, 506], mt: [770, 14], nowhere: [14, 506] }
  for (const [spot, [left, top]] of Object.entries(places)) {
    await ask('brimlake-widget', 'dock', spot)
    expect(overlay()?.place).toEqual({ left, top })
  }
  await ask('brimlake-widget', 'lock', true)
  expect([overlay()?.passesClicks, await ask('brimlake-widget', 'top')]).toEqual([true, true])
  await ask('brimlake-widget', 'open', { cid: 'c2', name: '#two' })
  await ask('brimlake-voice-cmd', 'join', 'v1')
  expect(overlay()?.pushed).toEqual([['widget-ctx', { cid: 'c2', name: '#two' }]])
  expect(main.pushed).toEqual([['voice-cmd', 'join', 'v1']])
  await ask('brimlake-widget', 'close')
  expect(await ask('brimlake-widget', 'isOpen')).toBe(false)
  await expect(ask('brimlake-widget', 'fly')).rejects.toThrow('unknown widget action')
})

test('Games wait for the Game Center, which only another world interrupts', async () => {
  const { ask, window } = openMain()
  for (const name of ['1', '2', '3', '4', '5']) await ask('brimlake-retro', 'sendRom', { name, dataUrl: 'data:' })
  expect(await ask('brimlake-retro', 'takeRom')).toEqual({ name: '2', dataUrl: 'data:' })
  await expect(ask('brimlake-retro', 'sendRom', { dataUrl: 'x'.repeat(94_371_841) })).rejects.toThrow('ROM too big')
  for (const world of ['https://a.example/', 'https://a.example', 'https://b.example'])
    await ask('brimlake-retro', 'open', world)
  const { address, loads } = window('Brimlake Retro Room') ?? {}
  expect([address, loads]).toEqual([`${HOME}/retro.html#api=https%3A%2F%2Fb.example`, 2])
})

test('Tray and taskbar show what waits', async () => {
  const { ask, main, seen, shell } = openMain()
  setupTray(shell)
  await ask('brimlake-alerts', 'unread', 100)
  await ask('brimlake-alerts', 'mic', { muted: true, inCall: true })
  expect(main.badge).toMatchObject({ words: '100 unread', drawing: expect.stringContaining('>99+<') })
  await expect.poll(() => seen.tray?.tip).toBe('Brimlake — server stopped · 🎙️ in call · 📬 100 unread')
  await ask('brimlake-alerts', 'unread', 'many')
  expect(main.badge).toBeNull()

  await ask('brimlake-alerts', 'notify', { title: '', body: 'b'.repeat(500) })
  expect(seen.notices).toMatchObject([{ title: 'Brimlake', body: 'b'.repeat(300) }])
  expect(main.flashes).toBe(true)
  await ask('brimlake-alerts', 'incall', true)
  main.buttons[1]?.run()
  expect(main.pushed).toEqual([['thumb-voice', 'leave']])
  await expect(ask('brimlake-alerts', 'mic')).rejects.toThrow('unknown alerts action')
})

test('Other addresses get a window without a bridge, or a reason', async () => {
  const { ask, seen } = openMain()
  const open = (url: string) => ask('brimlake-open-window', url)
  await expect(open('ftp://lake.example')).rejects.toThrow('http(s) URLs only')
  await expect(open('http://a b.example')).rejects.toThrow('bad URL')
  await expect(open('http://127.0.0.1:1/')).rejects.toThrow('could not open 127.0.0.1')
  expect(seen.windows).toHaveLength(1)
})
