/** What the log-in screen costs before someone can type their name. */
import { existsSync, readdirSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { openWorld } from '../server/brimlake.ts'
import { readSettings } from '../server/core/settings.ts'
import type { Figure } from './crowd.ts'

const onPath = () =>
  process.env.PATH?.split(':')
    .map((folder) => `${folder}/chromium`)
    .find((file) => existsSync(file))

export default async function measure(installation: string): Promise<Figure[]> {
  const settings = readSettings([], { JWT_SECRET: 'the secret of a world on the bench' }, installation)
  const world = await openWorld({ ...settings, port: 0, host: '127.0.0.1' })
  const address = `http://localhost:${await world.listen()}`
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? onPath() })
  const times: number[] = []
  let bytes = 0
  for (let run = 0; run < 7; run++) {
    const page = await (await browser.newContext()).newPage()
    const session = await page.context().newCDPSession(page)
    await session.send('Network.enable')
    const kinds = new Map<string, string>()
    bytes = 0
    session.on('Network.responseReceived', ({ requestId, type }) => void kinds.set(requestId, type))
    session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
      if (/Script|Stylesheet/.test(kinds.get(requestId) ?? '')) bytes += encodedDataLength
    })
    const began = performance.now()
    await page.goto(address, { waitUntil: 'commit' })
    await page.locator('#auth-user').focus()
    times.push(performance.now() - began)
    await page.waitForLoadState('networkidle')
    await page.context().close()
  }
  await browser.close()
  await world.close()
  const chunks = readdirSync(`${installation}/public`).length
  return [
    {
      what: 'script and style',
      value: `${(bytes / 1024).toFixed(1)} KB`,
      how: `as sent, compressed; ${chunks} files served`,
    },
    {
      what: 'time to a usable form',
      value: `${times.sort((a, b) => a - b)[3]?.toFixed(0)} ms`,
      how: 'median of 7 first visits: from the request until the name field takes the focus, this machine, no slowed network',
    },
  ]
}
