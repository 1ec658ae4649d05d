/** What people show and tell one another: videos that play on any link, pictures made ready, recorded voices. */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const GENERAL = 'c_general'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * The init script runs again on a reload, so the video test keeps the same link speed and stays
 * signed in after it.
 */
async function visit(world: World, { token }: Member) {
  const page = await openPage()
  await page.addInitScript((token) => {
    localStorage.setItem('brimlake_token', token)
    // Links differ: this one carries the usual copy.
    Object.defineProperty(Navigator.prototype, 'connection', { value: { downlink: 10 } })
  }, token)
  await page.goto(`${world.address}/#c=${GENERAL}`)
  await page.locator('#msg-input').waitFor()
  return page
}

/** Copies of one video that can be told apart by their heights. */
function makeVideo({ settings: { uploadDir } }: World) {
  // The files are laid straight into the upload folder as lake.mp4, lake.360p.mp4 and
  // lake.240p.mp4. Their real heights are 160, 90 and 60, whatever the names say, and there is no
  // 720p copy, which the test below counts on.
  mkdirSync(uploadDir, { recursive: true })
  for (const [ending, height] of [
    ['mp4', 160],
    ['360p.mp4', 90],
    ['240p.mp4', 60],
  ] as const)
    execFileSync('ffmpeg', [
      ...['-v', 'error', '-f', 'lavfi', '-i', `testsrc2=s=160x${height}:d=8:r=10`, '-pix_fmt', 'yuv420p'],
      ...['-c:v', 'libx264', '-movflags', '+faststart', `${uploadDir}/lake.${ending}`],
    ])
  return { url: '/uploads/lake.mp4', name: 'lake.mp4', mime: 'video/mp4', size: 1 }
}

/**
 * The height tells which copy plays. A blob: source tells that it plays from data the page holds
 * and not straight from the world's address.
 */
const shows = (page: Page) =>
  page.locator('.bmv video').evaluate((video: HTMLVideoElement) => [video.videoHeight, video.src.startsWith('blob:')])

test('A video begins light, is kept for later, changes its copy where it stands, and is told of without names', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  await ann.post(`/api/channels/${GENERAL}/messages`, { content: 'From the pier', attachments: [makeVideo(world)] })
  const page = await visit(world, bo)
  // With the link speed that visit sets, the 360p copy is the one to begin with, hence a height of
  // 90.
  await expect.poll(() => shows(page)).toEqual([90, true])

  const video = page.locator('.bmv video')
  await page.locator('.bmv').getByLabel('Position').fill('5')
  const pick = async (name: string) => {
    await page.locator('.bmv').hover()
    await page.locator('[data-bmvq]').click()
    await page.locator('.bmv-row', { hasText: name }).click()
  }
  // No such copy exists, so the player has to say so and go on with 360p instead of stopping.
  await pick('720p')
  await page.locator('#toasts', { hasText: '720p not ready — playing 360p instead' }).waitFor()
  await pick('240p')
  await expect.poll(() => shows(page)).toEqual([60, true])
  // One digit of precision allows less than 0.05 seconds of difference, so the new copy must take
  // up close to where the old one was. Starting over at 0 would fail.
  expect(await video.evaluate((own: HTMLVideoElement) => own.currentTime)).toBeCloseTo(4.5, 1)

  await pick('Original')
  await expect.poll(async () => (await shows(page))[0]).toBe(160)
  await video.press('Space')
  await video.press('Space')
  await expect.poll(() => world.store.mediaStats.length).toBe(1)
  // The poll above makes sure that a record exists; without it, the empty fallback would pass this
  // check with nothing in it.
  expect(Object.keys(world.store.mediaStats[0] ?? {})).not.toContain('userId')

  // What was kept plays when the world has it no more.
  rmSync(world.settings.uploadDir, { recursive: true })
  // The reload empties the page's memory and the files are gone, so the video can come only from
  // what the browser stored. It opens at 160, the copy chosen last.
  await page.reload()
  await expect.poll(() => shows(page)).toEqual([160, true])
})

test('Pictures are turned and stamped before they leave; the rest goes as it is, and a change of mind loses no words', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const page = await visit(world, ann)
  // A picture of 60 × 30 whose values are all zero, so that whatever the editor adds can be told
  // from it.
  const buffer = PNG.sync.write(new PNG({ width: 60, height: 30, fill: true }))
  const give = () =>
    page.locator('#file-input').setInputFiles([
      { name: 'lake.png', mimeType: 'image/png', buffer },
      { name: 'plain.png', mimeType: 'image/png', buffer },
    ])
  const composer = page.locator('#msg-input')
  await composer.fill('Two views')
  await give()
  // Closing the stage drops the files, but the words typed before must be back in the field.
  await page.locator('#stage [data-close]').click()
  await expect.poll(() => composer.inputValue()).toBe('Two views')

  await give()
  await page.getByRole('button', { name: 'Rotate 90°' }).click()
  await page.getByRole('button', { name: 'Stickers' }).click()
  await page.locator('.palette').getByText('🔥').click()
  // The stamp can be moved with the keyboard too, and has to stay on the picture after it.
  await page.locator('.stamp').press('ArrowUp')
  await page.getByLabel('Caption').press('Enter')
  await expect.poll(() => world.store.messages.at(-1)?.content).toBe('Two views')
  const { attachments = [] } = world.store.messages.at(-1) ?? {}
  // The attachments keep the order in which they were picked: the edited picture first, the
  // untouched one second.
  const [turned, plain] = attachments.map(({ url }) => readFileSync(url.replace('/uploads', world.settings.uploadDir)))
  const picture = PNG.sync.read(turned ?? Buffer.of())
  // A quarter turn swaps the sides, so 60 × 30 becomes 30 × 60.
  expect([picture.width, picture.height]).toEqual([30, 60])
  // The source held zeros, so a value above 200 was brought in by the editing.
  expect(picture.data.some((value) => value > 200)).toBe(true)
  // Compared byte for byte: a picture nobody edited must not be encoded anew on its way.
  expect(plain?.equals(buffer)).toBe(true)
})

test('A voice is recorded with one press and sent with the next, and others hear it', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const [anns, bos] = [await visit(world, ann), await visit(world, bo)]
  // A steady tone takes the place of a microphone. Replacing the call after the page has loaded is
  // early enough, because the page asks for sound when the button is pressed.
  await anns.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      const sound = new AudioContext()
      const [tone, out] = [sound.createOscillator(), sound.createMediaStreamDestination()]
      tone.connect(out)
      tone.start()
      return out.stream
    }
  })
  await anns.locator('#msg-input').fill('Listen')
  await anns.locator('#btn-voice').click()
  // Bo's page must learn of the recording while it is still going on, before anything is posted.
  await bos.locator('#typing', { hasText: 'ann is recording 🎤' }).waitFor()
  // The pattern fits 0:01 but not 0:00, so the second press waits until at least one second has
  // been recorded.
  await anns.locator('#btn-voice', { hasText: /0:\d[1-9]/ }).click()
  const card = bos.locator('.message', { hasText: 'Listen' }).locator('.sound')
  await card.getByRole('button', { name: 'Play' }).click()
  // The position must have passed 0.3 seconds, which shows that the sound really plays and that
  // the button did more than change its look.
  const heard = () => card.locator('audio').evaluate((sound: HTMLAudioElement) => sound.currentTime > 0.3)
  await expect.poll(heard).toBe(true)
  expect(world.store.messages.at(-1)?.attachments).toMatchObject([{ name: 'voice-message.webm', voice: true }])
  // The typed words went out with the recording, so the field has to be empty again.
  expect(await anns.locator('#msg-input').inputValue()).toBe('')
})
