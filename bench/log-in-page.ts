/** What the log-in screen costs before someone can type their name. */
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { chromium, type Page } from 'playwright-core'
import { openWorld } from '../server/brimlake.ts'
import { type Figure, median, settingsIn } from './crowd.ts'

/**
 * Gives the first match in the order of PATH, or undefined when there is none. The CHROMIUM
 * variable goes before it.
 */
const onPath = () =>
  process.env.PATH?.split(':')
    .map((folder) => `${folder}/chromium`)
    .find((file) => existsSync(file))

/** A new world with the installation's pages, and a browser to open them in. The installation stays as it was built. */
export async function openPages(installation: string) {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-bench-pages-`)
  const world = await openWorld({ ...settingsIn(folder), publicDir: `${installation}/public` })
  // The settings ask for port 0, so the real port is known only once the world listens.
  const address = `http://localhost:${await world.listen()}`
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? onPath() })
  // The folder goes last, when neither the browser nor the world works with it any more.
  const close = async () => {
    await browser.close()
    await world.close()
    rmSync(folder, { recursive: true, force: true })
  }
  return { address, browser, close }
}

/** Counts what a page loads of these kinds, in bytes as sent. */
export async function countLoaded(page: Page, ...wanted: ('Script' | 'Stylesheet')[]) {
  const session = await page.context().newCDPSession(page)
  await session.send('Network.enable')
  // The kind of a file comes with its response, its full size only when loading ends; the
  // request's id joins the two.
  const ids = new Set<string>()
  // An object, so that the caller, who gets it before anything has loaded, sees the sum grow.
  const loaded = { bytes: 0 }
  session.on('Network.responseReceived', ({ requestId, type }) => {
    if (wanted.some((kind) => kind === type)) ids.add(requestId)
  })
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (ids.has(requestId)) loaded.bytes += encodedDataLength
  })
  return loaded
}

export default async function measure(installation: string): Promise<Figure[]> {
  const { address, browser, close } = await openPages(installation)
  const times: number[] = []
  let bytes = 0
  for (let run = 0; run < 7; run++) {
    // A new context has no cache and no storage, which makes each run a first visit.
    const page = await (await browser.newContext()).newPage()
    const loaded = await countLoaded(page, 'Script', 'Stylesheet')
    const began = performance.now()
    // Goes on as soon as the answer begins to arrive. The focus below then waits for the field
    // itself, so the time ends with a usable form and not with the page's load event.
    await page.goto(address, { waitUntil: 'commit' })
    await page.locator('#auth-user').focus()
    times.push(performance.now() - began)
    // Outside the measured time: the remaining files must arrive before the bytes are read. The
    // figure is that of the last run.
    await page.waitForLoadState('networkidle')
    bytes = loaded.bytes
    await page.context().close()
  }
  await close()
  const chunks = readdirSync(`${installation}/public`).length
  return [
    {
      what: 'script and style',
      value: `${(bytes / 1024).toFixed(1)} KB`,
      how: `as sent, compressed; ${chunks} files served`,
    },
    {
      what: 'time to a usable form',
      value: `${median(times).toFixed(0)} ms`,
      how: 'median of 7 first visits: from the request until the name field takes the focus, this machine, no slowed network',
    },
  ]
}
