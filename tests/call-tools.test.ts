/** What people do together in a call, besides talking. */
import { readFile } from 'node:fs/promises'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { meet, openWorld, sees, visit } from './callers.ts'

/** How many points of a drawing are of that colour. */
const painted = (canvas: Locator, colour: readonly number[]) =>
  canvas.evaluate((own: HTMLCanvasElement, [red, green, blue]) => {
    // Without a 2D context there is no data, and the count is zero instead of an error.
    const { data } = own.getContext('2d')?.getImageData(0, 0, own.width, own.height) ?? { data: [] }
    // Each point takes four bytes: red, green, blue and opacity, the last of which is ignored.
    // Point 2, for example, starts at byte 8. `Array.from` fills the list with real entries,
    // because `filter` would skip the holes of a bare array.
    return Array.from({ length: data.length / 4 }).filter(
      (_, i) => data[4 * i] === red && data[4 * i + 1] === green && data[4 * i + 2] === blue,
    ).length
  }, colour)

/**
 * Draws a diagonal across the middle fifth of the element. The twelve steps make the page see a
 * run of moves, as from a hand, and not a single jump.
 */
async function stroke(page: Page, on: Locator) {
  const { x, y, width, height } = (await on.boundingBox()) ?? expect.fail()
  await page.mouse.move(x + width * 0.4, y + height * 0.4)
  await page.mouse.down()
  await page.mouse.move(x + width * 0.6, y + height * 0.6, { steps: 12 })
  await page.mouse.up()
}

test('What one person draws on a screen and on the whiteboard shows at the others’', async () => {
  const { ann, bo } = await meet()
  await bo.press('screen')
  await bo.page.getByRole('button', { name: 'clearer text' }).click()
  // Ann starts to draw only once the shared picture has arrived at her side.
  await sees(ann.page, '[data-screen]')
  await ann.press('annotate')
  await stroke(ann.page, ann.page.locator('.annot'))
  // A lower bound is enough, since how many points a line covers depends on the size of the canvas
  // at the other end.
  await expect.poll(() => painted(bo.page.locator('.annot'), [0x55, 0xaa, 0xff])).toBeGreaterThan(100)

  for (const { pick } of [ann, bo]) await pick('Whiteboard')
  const board = '#wb-canvas'
  await stroke(ann.page, ann.page.locator(board))
  await expect.poll(() => painted(bo.page.locator(board), [0x58, 0x65, 0xf2])).toBeGreaterThan(100)
  await ann.page.locator(board).hover()
  await bo.page.getByText('👆 ann').waitFor()
  // Choosing a template clears the board for both: no point in the pen's colour is left at bo's.
  await ann.page.locator('#wb-template').selectOption('grid')
  await expect.poll(() => painted(bo.page.locator(board), [0x58, 0x65, 0xf2])).toBe(0)
})

test('A call is recorded in everyone’s sight, and its last moments are posted', async () => {
  const { ann, bo } = await meet()
  // Listening starts before the recording does, because the file is handed over only when ann
  // leaves. Awaiting it here would block the test.
  const download = ann.page.waitForEvent('download')
  await ann.pick('Record full call to a file')
  await bo.tray.getByText('🔴REC').waitFor()
  await bo.page.locator('#messages').getByText('ann started recording this call').waitFor()
  // Picked twice, with a second and a half of call in between. One voice message has to come of
  // it, as the wait below throws on two.
  await ann.pick('Post last-30s clip')
  await ann.page.waitForTimeout(1_500)
  await ann.pick('Post last-30s clip')
  await bo.page.locator('#messages').getByText('Voice message').waitFor()

  await ann.press('leave')
  const file = await download
  // Four digits and then five pairs, for the time from year down to second.
  expect(file.suggestedFilename()).toMatch(/^brimlake-call-\d{4}(-\d\d){5}\.webm$/)
  expect((await readFile(await file.path())).length).toBeGreaterThan(5_000)
  await bo.tray.getByText('🔴REC').waitFor({ state: 'detached' })
})

/** A minute of silence. */
function silence() {
  // One minute at 8,000 samples a second, one byte each.
  const size = 480_000
  // The dots hold the places of the numbers in the 44-byte WAV header, which are written in below
  // by their offset.
  const head = Buffer.from('RIFF....WAVEfmt ....................data....')
  // Some entries fill two 16-bit fields at once. Little-endian, 0x10001 gives format 1 (PCM) and
  // one channel, and 0x80001 gives one byte per sample frame and 8 bits per sample. The length at
  // 4 leaves out the first eight bytes, hence 36 more than the sound.
  for (const [at, value] of Object.entries({
    4: size + 36,
    16: 16,
    20: 0x10001,
    24: 8_000,
    28: 8_000,
    32: 0x80001,
    40: size,
  }))
    head.writeUInt32LE(value, Number(at))
  // Samples of 8 bits are unsigned in WAV, so silence is the midpoint 128, not zero.
  return new Blob([head, Buffer.alloc(size, 128)], { type: 'audio/wav' })
}

test('A channel hears its jukebox together, and who calls keeps to the same second', async () => {
  const world = await openWorld()
  const channel = world.store.guilds.flatMap(({ channels }) => channels).find(({ id }) => id === 'c_general')
  // Set before anyone visits, so both pages load the channel with its jukebox.
  Object.assign(channel ?? {}, { jukebox: true })
  const [annId, boId] = [await world.member('ann'), await world.member('bo')]
  const form = new FormData()
  form.append('file', silence(), 'quiet.wav')
  // No content type is given, because `fetch` has to add the form's boundary to it.
  const headers = { authorization: `Bearer ${annId.token}` }
  const { url } = await (await fetch(`${world.address}/api/upload`, { method: 'POST', headers, body: form })).json()
  const [ann, bo] = [await visit(world, annId), await visit(world, boId)]
  for (const { join, tray } of [ann, bo]) {
    await join()
    await tray.waitFor()
  }

  await ann.page.locator('#juke-url').fill(url)
  await ann.page.locator('#juke-add').click()
  const at = (page: Page) => page.locator('#juke-player audio').evaluate((own: HTMLAudioElement) => own.currentTime)
  await expect.poll(() => at(bo.page)).toBeGreaterThan(0)
  // A jump to second 40 leaves 20 of the 60 seconds, enough for the other page to follow before
  // the track ends.
  await ann.page.locator('#juke-player audio').evaluate((own: HTMLAudioElement) => {
    own.currentTime = 40
  })
  // Bo's player was not touched, so it can pass 39 this soon only by following ann's.
  await expect.poll(() => at(bo.page)).toBeGreaterThan(39)

  await ann.page.locator('#juke-skip').click()
  await bo.page.getByText('Nothing playing').waitFor()
})

/** Stands in for the media server's library: notes what is asked of it. */
function standIn() {
  // The function is sent to the page as source text, so it can use nothing from outside its own
  // body.
  const asked: string[] = []
  const publications = new Map<string, object>()
  const localParticipant = {
    trackPublications: publications,
    publishTrack: async (track: MediaStreamTrack, { source }: { source: string }) => {
      asked.push(`publish ${source}`)
      // Makes a method that just notes its call, such as "mute microphone".
      const note = (what: string) => async () => void asked.push(`${what} ${source}`)
      publications.set(source, {
        source,
        track: { mediaStreamTrack: track },
        mute: note('mute'),
        unmute: note('unmute'),
      })
    },
    unpublishTrack: async () => {},
  }
  const room = {
    localParticipant,
    remoteParticipants: new Map(),
    on: () => room,
    connect: async (url: string) => void asked.push(`connect ${url}`),
    disconnect: async () => void asked.push('disconnect'),
  }
  // A plain function, since an arrow function can't be called with `new`. As it returns an object,
  // `new Room()` gives that one shared room.
  const Room = function Room() {
    return room
  }
  Object.assign(window, { asked, LivekitClient: { Room } })
}

test('Calls go through the world’s media server where there is one, and without it when it is out of reach', async () => {
  const livekit = { livekitUrl: 'wss://media.example', livekitKey: 'key', livekitSecret: 'secret' }
  const world = await openWorld(livekit)
  const ann = await visit(world, await world.member('ann'))
  const asked = () => ann.page.evaluate(() => (window as unknown as { asked: string[] }).asked)

  // With the library's download cut off, the call has to come about directly between the browsers.
  await ann.page.route('**/livekit-client*/**', (route) => route.abort())
  await ann.join()
  await ann.notice('LiveKit unreachable — mesh fallback')
  await ann.press('leave')

  // The download stays blocked, so this second join works with the library that was just put on
  // the window.
  await ann.page.evaluate(standIn)
  await ann.join()
  await ann.notice('Joined voice via LiveKit SFU')
  expect(await asked()).toEqual(expect.arrayContaining(['connect wss://media.example', 'publish microphone']))
  await ann.press('mute')
  // Looks at the newest entry, so the mute must reach the published track and not merely change
  // the button.
  await expect.poll(async () => (await asked()).at(-1)).toBe('mute microphone')
  // Encryption can't be switched on in the middle of this call: the page asks for a fresh join
  // instead.
  await ann.pick('E2EE')
  await ann.notice('E2EE needs a fresh encrypted join')
  await ann.press('leave')
  await expect.poll(async () => (await asked()).at(-1)).toBe('disconnect')
})
