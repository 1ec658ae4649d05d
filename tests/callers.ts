/** People with a microphone and a camera each, for journeys that call. */
import { existsSync } from 'node:fs'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, inject, onTestFinished } from 'vitest'
import type { Settings } from '../server/core/settings.ts'
import { type Member, openTestWorld } from '../server/test-world.ts'

export const LOUNGE = 'v_lounge'

let browser: Browser

beforeAll(async () => {
  const found = ['/usr/bin/chromium', '/usr/bin/google-chrome'].find((file) => existsSync(file))
  // A microphone that beeps once a second, and a camera.
  const args = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', '--disable-quic']
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? found, args })
})
afterAll(() => browser.close())

export const openWorld = (own: Partial<Settings> = {}) =>
  openTestWorld({ publicDir: `${inject('installation')}/public`, ...own })
type World = Awaited<ReturnType<typeof openWorld>>

/** Keeps what the page opens, so that a test can ask it what is sent and heard. */
function keepMedia() {
  const kept = { peers: [] as RTCPeerConnection[], tracks: [] as MediaStreamTrack[] }
  Object.assign(window, { kept })
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(config?: RTCConfiguration) {
      super(config)
      kept.peers.push(this)
    }
  }
  const { mediaDevices } = navigator
  const open = mediaDevices.getUserMedia.bind(mediaDevices)
  mediaDevices.getUserMedia = async (wanted) => {
    if (localStorage.getItem('no_microphone')) throw new DOMException('Permission denied', 'NotAllowedError')
    const stream = await open(wanted)
    kept.tracks.push(...stream.getTracks())
    return stream
  }
}

declare global {
  interface Window {
    kept: { peers: RTCPeerConnection[]; tracks: MediaStreamTrack[] }
  }
}

/** How much sound came in so far, from each person whose connection is up. */
const soundIn = (page: Page) =>
  page.evaluate(async () => {
    const up = window.kept.peers.filter(({ connectionState }) => connectionState === 'connected')
    const reports = (await Promise.all(up.map((peer) => peer.getStats()))).flatMap((stats) => [...stats.values()])
    const sound = reports.filter(({ type, kind }) => type === 'inbound-rtp' && kind === 'audio')
    return sound.map(({ totalAudioEnergy }): number => totalAudioEnergy)
  })

/** From how many people sound comes in, over a little more than the second between two beeps. */
async function heardBy(page: Page) {
  const before = await soundIn(page)
  await page.waitForTimeout(1_300)
  const after = await soundIn(page)
  return after.filter((energy, i) => energy - (before[i] ?? 0) > 1e-5).length
}

export const hears = (page: Page, people: number) => expect.poll(() => heardBy(page), { timeout: 20_000 }).toBe(people)

export const sees = (page: Page, tile: string) =>
  expect
    .poll(() => page.locator(`${tile} video`).evaluate((video: HTMLVideoElement) => video.videoWidth))
    .toBeGreaterThan(0)

export async function visit(world: World, { id, token }: Member, stored: Record<string, string> = {}) {
  const context = await browser.newContext({ viewport: { width: 1440, height: 900 } })
  const page = await context.newPage()
  const faults: unknown[] = []
  page.on('pageerror', (error) => faults.push(error))
  onTestFinished(async () => {
    await context.close()
    expect(faults).toEqual([])
  })
  const storage = { brimlake_token: token, bm_tour: '1', [`bm_lobby_${LOUNGE}`]: String(Date.now()), ...stored }
  await page.addInitScript((all) => {
    for (const [key, value] of Object.entries(all)) localStorage.setItem(key, value)
  }, storage)
  await page.addInitScript(keepMedia)
  await page.goto(`${world.address}/#c=c_general`)
  await page.locator('#msg-input').waitFor()
  await expect.poll(() => world.gateway.connectionsOf(id).length).toBeGreaterThan(0)
  const tray = page.locator('#voice-tray section')
  return {
    page,
    tray,
    card: page.locator('#call-card'),
    notice: (text: string) => page.locator('#toasts', { hasText: text }).waitFor(),
    join: () => page.locator(`[data-channel-id="${LOUNGE}"]`).click(),
    /** A control that waits in the call's menu. */
    async pick(words: string) {
      await tray.getByRole('button', { name: 'More', exact: true }).locator('visible=true').click()
      await page.getByRole('menuitem', { name: words }).click()
    },
    press: (control: string) => tray.locator(`[data-control="${control}"]`).click(),
    /** Microphones and cameras that are still in use. */
    openTracks: () =>
      page.evaluate(() => window.kept.tracks.filter(({ readyState }) => readyState === 'live').map(({ kind }) => kind)),
    /** Who sits in the channel, by the page's sidebar. */
    sitting: () => page.locator('.sitting [dir]').allInnerTexts(),
  }
}

/** Two people who hear each other in the lounge; the first looks after the world. */
export async function meet() {
  const world = await openWorld()
  const [annId, boId] = [await world.member('ann'), await world.member('bo')]
  const [ann, bo] = [await visit(world, annId), await visit(world, boId)]
  await ann.join()
  await ann.tray.waitFor()
  await bo.join()
  await hears(ann.page, 1)
  return { world, annId, boId, ann, bo }
}
