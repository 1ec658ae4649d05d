/** How quick the page is while people talk: opening a channel, a message coming in, and what the first screen loads. */
import type { Page } from 'playwright-core'
import { caller } from '../server/test-world.ts'
import { type Figure, median } from './crowd.ts'
import { countLoaded, openPages } from './log-in-page.ts'

/** From the press on a channel until its messages are painted. */
const openingTime = (page: Page, name: string) =>
  page.evaluate(async (name) => {
    const rows = [...document.querySelectorAll<HTMLElement>('.channel')]
    const row = rows.find((own) => own.textContent?.trim() === name)
    const began = performance.now()
    row?.click()
    // Both halves are needed. The channel that was open before may already show 80 messages, so
    // the count alone could be met at once; the heading tells that the new channel has taken its
    // place.
    const isThere = () =>
      document.querySelectorAll('.message').length >= 80 &&
      document.querySelector('#chan-name')?.textContent?.startsWith(name)
    while (!isThere()) await new Promise((done) => requestAnimationFrame(done))
    // The timeout is set inside a frame callback, so it runs after that frame had its turn to
    // paint, and the painting counts in the time.
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
    return performance.now() - began
  }, name)

export default async function measure(installation: string): Promise<Figure[]> {
  const { address, browser, close } = await openPages(installation)
  const { body } = await caller(address).post('/api/auth/register', {
    username: 'ann',
    password: 'correct horse',
    email: 'ann@example.org',
  })
  const ann = caller(address, body.token)
  const { guild } = (await ann.post('/api/guilds', { name: 'Lake', template: 'gaming' })).body
  const [first, second] = guild.channels.filter(({ type }: { type: string }) => type === 'text')
  const post = async (id: string, content: string) => {
    const { status, body: answer } = await ann.post(`/api/channels/${id}/messages`, { content })
    if (status !== 200) throw new Error(`refused: ${answer.error}`)
  }
  const fill = async (id: string, count: number) => {
    for (let i = 0; i < count; i++)
      await post(id, `Message **${i}**: twelve minutes of dead calm, then the lake began to shimmer.`)
  }
  await fill(first.id, 500)
  // Exactly the 80 messages that openingTime waits for: with fewer here, its wait would not end.
  await fill(second.id, 80)

  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } })
  const script = await countLoaded(page, 'Script')
  const last = JSON.stringify({ '': { g: guild.id, c: first.id } })
  // Storage is filled before the page's own scripts run, so the very first load finds the token
  // and the last view.
  await page.addInitScript(
    ([token = '', last = '']) => {
      localStorage.setItem('brimlake_token', token)
      localStorage.setItem('bm_lastview', last)
    },
    [body.token, last],
  )
  await page.goto(address)
  // Counted from 0, so this is the 80th message.
  await page.locator('.message').nth(79).waitFor()
  // Taken as a plain number now, because script.bytes keeps growing with whatever the page loads
  // later.
  const loaded = script.bytes

  const openings: number[] = []
  // Even runs open the second channel and odd ones the first, so each press leaves the channel
  // that is open. Of nine runs, five open the second.
  for (let run = 0; run < 9; run++) openings.push(await openingTime(page, run % 2 ? first.name : second.name))

  // Run 8 ended in the second channel, while the arrivals below are posted to the first.
  await openingTime(page, first.name)
  while ((await page.locator('.message').count()) < 480) {
    await page.locator('.older').click()
    await page.waitForTimeout(150)
  }
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  const scripting = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    // The browser gives a running total in seconds, so only the difference of two readings says
    // anything: 0.50 and then 0.56 make 60 ms, or 1.5 ms for each of 40 messages.
    return (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0) * 1_000
  }
  const before = await scripting()
  const arriving = 40
  for (let i = 0; i < arriving; i++) {
    await post(first.id, `And another ${i}`)
    await page.waitForTimeout(30)
  }
  const each = ((await scripting()) - before) / arriving
  await close()
  return [
    { what: 'script for the first chat screen', value: `${(loaded / 1024).toFixed(0)} KB`, how: 'as sent, compressed' },
    {
      what: 'opening a channel of 80 messages',
      value: `${median(openings).toFixed(0)} ms`,
      how: 'median of 9, from the press until it is painted',
    },
    {
      what: 'a message arriving in a list of 500',
      value: `${each.toFixed(1)} ms`,
      how: `scripting for each of ${arriving} messages`,
    },
  ]
}
