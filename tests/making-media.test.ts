/** What people make in the page itself: clips, captures and GIFs; what they pick for a message; the language they read. */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const GENERAL = 'c_general'

const openWorld = () => openTestWorld({ publicDir: `${inject('installation')}/public` })
type World = Awaited<ReturnType<typeof openWorld>>

/**
 * Waits on the page may last 15 seconds, unless a call sets its own limit, as the GIF download
 * does with 60. The token is stored before the page's scripts run, so the page opens signed in.
 */
async function visit(world: World, { token }: Member) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(`${world.address}/#c=${GENERAL}`)
  await page.locator('#msg-input').waitFor()
  return page
}

const told = (page: Page, hasText: string) => page.locator('.toast', { hasText }).first().waitFor()
/**
 * Looked up afresh at each call, and undefined while the store is empty. It tells the right
 * message only if nothing else has been posted since, so callers first wait for the notice or
 * poll.
 */
const last = (world: World) => world.store.messages.at(-1)

/** A tool that stands in the sheet behind the header's last button. */
async function openTool(page: Page, name: string) {
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name }).click()
}

test('One panel holds emoji, GIFs and stickers, for a text and as reactions', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { message } = (await bo.post(`/api/channels/${GENERAL}/messages`, { content: 'Morning' })).body
  // Put on ann's shelf before her page loads. It is also what the pack she shares further down is
  // made from.
  ann.record.stickers.push({ id: 's1', url: 'https://stickers.example/boat.webp', name: 'boat' })
  const page = await visit(world, ann)
  const found = { url: 'https://stickers.example/wave.webp', preview: '', source: 'giphy', title: 'wave' }
  // Searches are answered here and not by a service. Sticker searches get one result and others
  // none, so the GIF found for gg below has to come from the world's own collection.
  await page.route('**/api/media/search*', (route) =>
    route.fulfill({ json: route.request().url().includes('type=sticker') ? { results: [found] } : { results: [] } }),
  )
  const picker = page.locator('#emoji-picker')
  const field = page.locator('#msg-input')

  await field.fill('ab')
  // The caret is set between a and b to show that choices go in where it stands, not at the end.
  await field.evaluate((own: HTMLTextAreaElement) => own.setSelectionRange(1, 1))
  await page.locator('#btn-emoji').click()
  await picker.getByTitle('🤔').click()
  // Once used, an emoji may stand in the panel more than once, so the first is taken.
  await picker.getByTitle('🤔').first().click()
  // Each choice moves the caret behind itself: from 1 to 3 to 5, since this emoji takes two units
  // of text. Had it stayed or jumped to the end, the b would not come last.
  expect(await field.inputValue()).toBe('a🤔🤔b')
  expect(await picker.getByTitle('Favorite').count()).toBe(1)
  await picker.getByRole('searchbox').fill('nothing like it')
  await picker.getByText('No match — try "cat", "fire", "party"…').waitFor()

  await picker.getByRole('tab', { name: 'Stickers' }).click()
  await picker.getByTitle('Send as mini sticker').click()
  await told(page, 'Sticker added inline')
  // The panel's search field had the focus in between, yet the caret of the message field was
  // kept: the sticker goes in before the b, with a space to part it from the emoji.
  expect(await field.inputValue()).toBe('a🤔🤔 ![sticker](https://stickers.example/wave.webp)b')
  await picker.getByRole('button', { name: 'Share pack…' }).click()
  await page.locator('#input-field').fill('Boats')
  await page.locator('#input-ok').click()
  // The list of packs may be missing until the first one is shared, hence the optional steps.
  await expect.poll(() => world.store.stickerpacks?.[0]?.name).toBe('Boats')

  await field.fill('Look')
  await page.locator('#btn-emoji').click()
  await picker.getByRole('tab', { name: 'GIFs' }).click()
  await picker.getByRole('searchbox').fill('gg')
  // Waiting for exactly one hit lets the search settle. A click before that could take a GIF from
  // the unfiltered list.
  await expect.poll(() => picker.getByTitle('Send this GIF').count()).toBe(1)
  await picker.getByTitle('Send this GIF').click()
  // A GIF is sent at once and takes the typed words along in the same message.
  await expect.poll(() => last(world)?.content).toMatch(/^Look !\[gif\]\(http.*\/gifs\/gg\.gif\)$/)

  const row = page.locator(`[data-mid="${message.id}"]`)
  await row.hover()
  // Opened from a message, the same panel reacts to it instead of writing. It closes after one
  // choice, as the count below shows, whereas for a text it stayed open for a second emoji.
  await row.getByRole('button', { name: 'React', exact: true }).click()
  await picker.getByRole('tab', { name: 'Stickers' }).click()
  await picker.getByTitle('React with this sticker').click()
  await row.getByAltText('sticker reaction').waitFor()
  expect(await picker.count()).toBe(0)

  // Bo's pack holds a single picture, so redeeming its code must report one sticker.
  const pack = await bo.post('/api/stickerpacks', { name: 'Lights', urls: ['https://stickers.example/lamp.webp'] })
  await page.locator('#btn-emoji').click()
  await picker.getByRole('tab', { name: 'Stickers' }).click()
  await picker.getByRole('button', { name: 'Redeem code…' }).click()
  await page.locator('#input-field').fill(pack.body.code)
  await page.locator('#input-ok').click()
  await told(page, 'Added 1 sticker to your shelf')
})

test('A stretch of a video becomes a small clip with words on it', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const page = await visit(world, ann)
  // The process number in the name keeps test processes that run side by side from writing to the
  // same file.
  const film = `${tmpdir()}/${process.pid}-pier.webm`
  // Ten seconds of a test picture, 160 by 120 and without sound. The figures checked below follow
  // from these.
  execFileSync('ffmpeg', [
    ...['-y', '-v', 'error', '-f', 'lavfi', '-i', 'testsrc2=s=160x120:d=10:r=10'],
    ...['-c:v', 'libvpx', '-deadline', 'realtime', film],
  ])
  await page.locator(`[data-channel-id="${GENERAL}"]`).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Clip editor…' }).click()
  const send = page.getByRole('button', { name: 'Process + send' })
  // Pressed without a film, to see the refusal before anything is rendered.
  await send.click()
  await told(page, 'Pick a video first')
  await page.locator('#clip-file').setInputFiles(film)
  const range = page.locator('#clip-range')
  // The length is known once the browser has read the film's metadata, so the handles are moved
  // after this text appears.
  await expect.poll(() => range.innerText()).toBe('Full clip (10.0s)')
  // The start is set behind the end on purpose. The stretch must still run forward: out of ten
  // seconds, from 5.0 to 5.5, half a second long.
  await page.locator('#clip-start').fill('55')
  await page.locator('#clip-end').fill('50')
  await expect.poll(() => range.innerText()).toBe('5.0s → 5.5s (0.5s)')
  await page.getByLabel('Caption (optional)').fill('Dusk at the pier')
  await send.click()
  // This status stands just while the clip is being made, so it is waited for before the final
  // notice.
  await page.locator('#clip-status', { hasText: 'Rendering 0.5s… (keep this open)' }).waitFor()
  await told(page, 'Clip sent')
  const [clip] = last(world)?.attachments ?? []
  expect(clip).toMatchObject({ name: 'brimlake-clip.webm', mime: 'video/webm' })
  // The last part of the address is the file's name in the upload folder, so the stored file
  // itself can be examined.
  const sent = `${world.settings.uploadDir}/${clip?.url.split('/').at(-1)}`
  const asked = ['-v', 'error', '-show_entries', 'stream=codec_type,width,height', '-of', 'csv=p=0', sent]
  // The single line means one stream, a picture without sound. It grew from 160 × 120 to 640 ×
  // 480, which keeps the shape of 4 to 3.
  expect(String(execFileSync('ffprobe', asked)).trim()).toBe('video,640,480')
})

/** In place of the browser's question and of the desktop application's list: a window that changes its colour. */
function shareLights() {
  // This function runs inside the page as an init script, so it can use nothing from the rest of
  // the module.
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 400 })
  const pen = canvas.getContext('2d')
  // A canvas stream yields a new frame when something is drawn, so a still canvas would give a
  // recorder next to nothing. Drawing every 50 ms matches the 20 frames a second asked for below;
  // the hue goes full circle in 360 × 9 = 3240 ms.
  setInterval(() => {
    if (pen) pen.fillStyle = `hsl(${performance.now() / 9} 80% 50%)`
    pen?.fillRect(0, 0, 640, 400)
  }, 50)
  const { mediaDevices } = navigator
  mediaDevices.getDisplayMedia = async () => canvas.captureStream(20)
  mediaDevices.getUserMedia = async (asked) => {
    // A stream is given just for the window listed below. This shows that the id of the chosen
    // source travels as far as the browser call, and a request without it fails.
    if (!JSON.stringify(asked).includes('"chromeMediaSourceId":"window:7"')) throw new Error('unknown source')
    return canvas.captureStream(20)
  }
  const sources = async () => [{ id: 'window:7', name: 'Lights', thumb: '' }]
  Object.assign(globalThis, { brimlakeCapture: { sources } })
}

test('A window is recorded for as long as the tier allows, and posted', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const page = await visit(world, ann)
  await openTool(page, 'Screen capture')
  await page.getByText('Screen capture needs Capture Tier 1+ — see 💎 Shop → Upgrades.').waitFor()
  // Without the entitlement the tool opens and explains itself, but recording is refused.
  await page.getByRole('button', { name: 'Capture window' }).click()
  await told(page, 'Screen capture needs Capture Tier 1+')
  await page.keyboard.press('Escape')

  // The reload does two things: the page picks up the new entitlement, and shareLights takes
  // effect, since an init script runs when a document loads and not in one already open.
  ann.record.entitlements.push('cap_t2')
  await page.addInitScript(shareLights)
  await page.reload()
  await openTool(page, 'Screen capture')
  await page.getByRole('button', { name: 'Capture window' }).click()
  await page.locator('#cap-time', { hasText: 'Recording 1s / 120s' }).waitFor()
  const names: string[] = []
  // Listens before the click, or the first download could be missed. One press saves two pictures,
  // and their names must come in order.
  page.on('download', (download) => names.push(download.suggestedFilename()))
  await page.getByRole('button', { name: 'Screenshot' }).click()
  await told(page, '2 screenshots saved')
  expect(names).toEqual(['brimlake-shot-1.png', 'brimlake-shot-2.png'])
  await page.getByRole('button', { name: 'Stop' }).click()
  await told(page, 'Capture ready')
  await page.getByRole('button', { name: 'Post to chat' }).click()
  await told(page, 'Posted to chat')
  expect(last(world)?.attachments[0]).toMatchObject({ name: 'brimlake-capture.webm', mime: 'video/webm' })

  // This button comes from the list that sources returns, and its recording goes through
  // getUserMedia, while the one before used getDisplayMedia.
  await page.getByRole('button', { name: 'Lights', exact: true }).click()
  await told(page, 'Capturing Lights natively')
  await page.locator('#cap-time', { hasText: 'Recording' }).waitFor()
})

test('A painted still becomes a true GIF, which every viewer reads', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  ann.record.entitlements.push('gif_t1')
  const page = await visit(world, ann)
  // The painting service is replaced by a picture that the world serves itself, so the test needs
  // no outside service and the still is the same each time.
  await page.route('**/api/ai/image*', (route) => route.fulfill({ json: { url: '/gifs/wow.gif', prompt: 'x' } }))
  await openTool(page, 'Chat with BrimAI')
  await page.getByText('GIF Studio — AI paints, Brimlake animates').click()
  await page.getByRole('button', { name: 'Random prompt idea' }).click()
  // Pressed before there is a picture, to see the refusal.
  await page.getByRole('button', { name: 'True GIF' }).click()
  await told(page, 'Make AI art first')
  await page.getByRole('button', { name: 'AI Art' }).click()
  await told(page, 'Art ready')
  await page.getByLabel('Motion').selectOption('snow')
  await page.getByLabel('Caption').fill('First snow')
  await page.locator('#gif-studio').scrollIntoViewIfNeeded()
  // The wait for the download has to begin before the click, so both start together. Rendering may
  // outlast the usual 15 seconds, hence the longer limit.
  const [download] = await Promise.all([
    page.waitForEvent('download', { timeout: 60_000 }),
    page.getByRole('button', { name: 'True GIF' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('brimlake-art.gif')
  const file = readFileSync(await download.path())
  const entries = 'stream=width,height,nb_read_frames'
  const asked = ['-v', 'error', '-count_frames', '-show_entries', entries, '-of', 'csv=p=0']
  // With -count_frames the whole file is decoded, so a broken frame wouldn't pass as counted. The
  // result reads as width, height and frames: 320 × 320 with 32 frames, which a still picture
  // couldn't give.
  expect(String(execFileSync('ffprobe', [...asked, await download.path()])).trim()).toBe('320,320,32')
  await page.getByRole('button', { name: 'Send to chat' }).click()
  await told(page, 'Sent to chat')
  // The posted file must be as long as the downloaded one, so the chat gets the GIF and not the
  // still.
  expect(last(world)?.attachments[0]).toMatchObject({ name: 'brimlake-art.gif', mime: 'image/gif', size: file.length })
})

test('The page speaks the chosen language at once, and turns round for those read from the right', async () => {
  const world = await openWorld()
  const page = await visit(world, await world.member('ann'))
  await page.locator('#you-bar').getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('tab', { name: 'Appearance' }).click()
  const language = page.locator('#set-lang')
  // Waits until the list is filled, since a language can't be chosen before its option exists.
  await expect.poll(() => language.locator('option').count()).toBe(33)
  await language.selectOption('de')
  // The tab is found by its German name without a reload in between, and so is the Arabic one
  // below.
  await page.getByRole('tab', { name: 'Darstellung' }).waitFor()
  expect(await page.locator('#msg-input').getAttribute('placeholder')).toBe('Nachricht…')
  await language.selectOption('ar')
  await page.getByRole('tab', { name: 'المظهر' }).waitFor()
  // The computed style is asked, so it doesn't matter whether an attribute or a style sheet sets
  // the direction.
  const direction = () => page.evaluate(() => getComputedStyle(document.body).direction)
  expect(await direction()).toBe('rtl')
})
