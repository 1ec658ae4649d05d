/** A real Chromium for the journeys: one for each test file, a fresh profile for each person. */
import { existsSync } from 'node:fs'
import { type Browser, type BrowserContextOptions, chromium } from 'playwright-core'
import { afterAll, onTestFinished } from 'vitest'

const found = process.env.PATH?.split(':')
  .flatMap((folder) => [`${folder}/chromium`, `${folder}/google-chrome`])
  .find((file) => existsSync(file))

let browser: Promise<Browser> | undefined

afterAll(async () => (await browser)?.close())

/** A page of someone's own browser, closed when the test ends. Faults in the page's scripts fail the test. */
export async function openPage(options: BrowserContextOptions = {}) {
  browser ??= chromium.launch({
    executablePath: process.env.CHROMIUM ?? found,
    args: ['--disable-quic', '--disable-background-networking', '--disable-component-update', '--disable-sync'],
  })
  const context = await (await browser).newContext({ viewport: { width: 1440, height: 900 }, ...options })
  // They know their way around. Frames without an origin keep nothing.
  await context.addInitScript(
    () => self.origin === 'null' || Object.assign(localStorage, { bm_tour: '1', bm_tools_hidden: '0' }),
  )
  const page = await context.newPage()
  const faults: unknown[] = []
  page.on('pageerror', (error) => faults.push(error))
  onTestFinished(async () => {
    await context.close()
    if (faults.length) throw new AggregateError(faults, `The page failed: ${faults.join('; ')}`)
  })
  return page
}
