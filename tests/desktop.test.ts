/** The desktop application around a real world and its real pages; only what a screen would show is kept instead. */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import type { Page } from 'playwright-core'
import { expect, inject, onTestFinished, test } from 'vitest'
import { startDesktop } from '../desktop/lifecycle.ts'
import { type Headless, openHeadless } from '../desktop/runtime/headless.ts'
import type { MenuItem } from '../desktop/runtime/runtime.ts'
import { readShellSettings } from '../desktop/shell.ts'
import { openPage } from './browser.ts'
import { chromiumHost } from './desktop-pages.ts'

/**
 * Listening on port 0 lets the system pick a free port. The number is told only once the server
 * has closed, so that the desktop can take the port itself.
 */
const freePort = () =>
  new Promise<number>((tell) => {
    const server = createServer().listen(0, () => {
      const address = server.address()
      server.close(() => tell(typeof address === 'object' && address ? address.port : 0))
    })
  })

async function openDesktop() {
  const appRoot = inject('installation')
  const folder = mkdtempSync(`${tmpdir()}/brimlake-desktop-`)
  const context = (await openPage()).context()
  // The function reads desktop only when a page asks something, by which time the next line has
  // set it. Passing the value itself would fail here.
  const pages = chromiumHost(context, appRoot, () => desktop)
  const desktop: Headless = openHeadless({ folder, host: pages.host })
  const settings = readShellSettings(
    [`--port=${await freePort()}`],
    {},
    { appRoot, updateWorlds: [], discoveryName: '' },
  )
  settings.patience.outside = 10
  // Registered before the start, so it also runs when starting fails. The order matters: quit,
  // wait until nothing answers at the address any more, and only then delete the folder the
  // application was given.
  onTestFinished(async () => {
    desktop.runtime.quit()
    await expect.poll(() => fetch(settings.appUrl).catch(() => 'gone')).toBe('gone')
    rmSync(folder, { recursive: true, force: true })
  })
  const shell = await startDesktop(settings, desktop.runtime)
  // Looks through the windows anew on each call, because some, such as the game chat, open only in
  // the course of the test.
  const window = (title: string) => desktop.seen.windows.find(({ options }) => options.title === title)
  // Waits until the window has a page at the application's address. After that the page is known
  // to exist, which is what the cast relies on.
  const pageOf = async (title: string): Promise<Page> => {
    await expect.poll(() => pages.pageOf(window(title))?.url()).toContain(settings.appUrl)
    return pages.pageOf(window(title)) as Page
  }
  return { desktop, pageOf, settings, shell, window }
}

/**
 * Finds an action by its exact words. Without a menu, or without such an item, the result is
 * undefined and the caller's optional run does nothing.
 */
const chosen = (items: readonly MenuItem[] = [], words: string) =>
  items.find((item): item is Extract<MenuItem, { kind: 'action' }> => item.kind === 'action' && item.words === words)

test('The application starts its world, shows it, and works with its pages', async () => {
  const { desktop, pageOf, settings, window } = await openDesktop()
  const { seen } = desktop
  const main = await pageOf('Brimlake')

  // Registers from inside the page, so the relative address leads to the world that the
  // application started, whatever port it got.
  const { token } = await main.evaluate(async () => {
    const body = JSON.stringify({ username: 'ann', password: 'correct horse 9', email: 'ann@example.org' })
    const headers = { 'content-type': 'application/json' }
    return (await fetch('/api/auth/register', { method: 'POST', headers, body })).json()
  })
  const guild = await main.evaluate(async (token) => {
    const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` }
    // Storage belongs to the browser context and the origin. The reload below signs in with this
    // token, and the game chat window, opened later in the same context, finds it too.
    localStorage.brimlake_token = token
    const body = JSON.stringify({ name: 'Night Sky Club' })
    return (await fetch('/api/guilds', { method: 'POST', headers, body })).json()
  }, token)
  expect(guild.guild.name).toBe('Night Sky Club')
  await main.reload()
  await main.locator('#you-name').waitFor()
  // The tray is filled from outside the page, so its text is polled rather than read once.
  await expect.poll(() => seen.tray?.tip).toContain('server running')

  // The tray reaches into the page.
  chosen(seen.tray?.items, 'Open settings')?.run()
  await main.locator('#settings[open]').waitFor()
  await main.locator('[data-tab=instances]').click()
  await expect.poll(() => main.locator('#local-server-status').textContent()).toContain(`Running at ${settings.appUrl}`)
  expect(await main.locator('#local-server-btn').textContent()).toBe('Stop Server')
  await main.locator('[data-close=settings]').first().click()

  // The window over a game shows the open conversation and writes into it.
  await main.locator('#side a, #side button', { hasText: 'general' }).first().click()
  // Goes through the host's push into the page's listeners, the same way any message from the
  // shell arrives.
  window('Brimlake')?.push('game-detected', 'FFXIV')
  await main.locator('#confirm-title', { hasText: 'FFXIV detected' }).waitFor()
  await main.getByRole('button', { name: 'Pop out' }).click()
  const overlay = await pageOf('Brimlake Game Chat')
  await overlay.locator('#say').fill('Behind you!')
  await overlay.keyboard.press('Enter')
  await overlay.locator('#list li', { hasText: 'Behind you!' }).waitFor()
  await main.locator('#messages', { hasText: 'Behind you!' }).waitFor()
  // The main window moves to another channel first. The overlay shows #events only after it has
  // been told to follow.
  await main.locator('#side a, #side button', { hasText: 'events' }).first().click()
  await overlay.getByLabel("Follow main window's channel").click()
  await overlay.locator('h1', { hasText: '#events' }).waitFor()
  await overlay.getByLabel('Widget settings').click()
  await overlay.getByLabel('Dock tr').click()
  // The place is read from the window the desktop keeps, not from the page, so this shows that the
  // page's button reached the shell through the bridge.
  await expect.poll(() => window('Brimlake Game Chat')?.place).toEqual({ left: 1526, top: 14 })
})
