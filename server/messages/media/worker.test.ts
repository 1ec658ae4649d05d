/*
 * Follows uploaded videos through the queue of media jobs, from the upload's answer to the
 * finished copies on disk and the event that announces them. The recurring job is started by name
 * through `workOnce`, so each test decides when the worker moves on. Further tests cut a job off
 * by closing its world, check the order of the queue, and run the search that follows a start. The
 * encodes are real, so the clips are kept short and small where speed allows.
 */
import { cpSync, existsSync, renameSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { openTestWorld, testSettings } from '../../test-world.ts'
import { fileOf, film, look, media, PLAIN, send, stored, tone } from '../test-uploads.ts'
import { enqueueMediaJob } from './worker.ts'

type World = Awaited<ReturnType<typeof openTestWorld>>

// Programs are started for these, on a machine that may be busy.
vi.setConfig({ testTimeout: 30_000 })
afterAll(() => vi.resetConfig())

/** Has the worker make its next job, and waits until it is through. */
async function workOnce(world: World) {
  // Running 'media' only begins a job and returns. The job leaves the store when its copies are
  // through, so a list shorter by one is the sign that it is done.
  const { length } = world.store.mediaJobs
  await world.run('media')
  await vi.waitFor(() => expect(world.store.mediaJobs).toHaveLength(length - 1), 20_000)
}

test('a video is answered at once, and everyone learns of its lighter copies when they are there', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  // Bob listens before the upload, so the event can't slip by, and he is not the uploader: the
  // news goes to everyone.
  const page = await world.listen(bob)
  // As phones record it: colours that hardly a browser plays.
  const clip = media('a.mp4', ...film(480), ...tone(), '-c:v', 'libx264', '-pix_fmt', 'yuv444p10le')
  const { body } = await send(world, ann, clip, { name: 'a.mp4', type: 'video/mp4' })
  expect(body).toMatchObject({ needsProxy: false, size: clip.length })
  await workOnce(world)
  const copy = (ending: string) => body.url.replace('.mp4', ending)
  // There is no 720p copy, because a copy is only made of a source with more lines, and this one
  // has 480.
  const renditions = ['.360p.mp4', '.240p.mp4', '.144p.mp4', '.audio.mp3'].map(copy)
  expect(await page.hear('renditions_ready')).toEqual({ url: body.url, renditions })
  expect(renditions.map((url) => look(fileOf(world, url)))).toEqual([
    'h264,360,yuv420p aac',
    'h264,240,yuv420p aac',
    'h264,144,yuv420p aac',
    'mp3',
  ])
  // `%23t=1` is an encoded `#t=1`. The sizes must come back under the address without it.
  const { sizes } = (await bob.get(`/api/media/sizes?url=${body.url}%23t=1`)).body
  expect(Object.keys(sizes).sort()).toEqual([body.url, ...renditions].sort())
  expect(sizes[body.url]).toBe(clip.length)
})

// The container alone (mkv) or the codec alone (mpeg4) is enough to need a proxy. The webm plays
// as it is, but is queued for lighter copies like the others.
test.each([
  ['a.mkv', 'video/x-matroska', PLAIN, true],
  ['a.mp4', 'video/mp4', ['-c:v', 'mpeg4'], true],
  ['a.webm', 'video/webm', ['-c:v', 'libvpx', '-c:a', 'libopus'], false],
])('%s with %j waits for its copies: %s', async (name, type, how, needsProxy) => {
  const world = await openTestWorld()
  const clip = media(name, ...film(90), ...tone(), ...how)
  expect((await send(world, await world.member('ann'), clip, { name, type })).body).toMatchObject({ needsProxy })
  expect(world.store.mediaJobs).toHaveLength(1)
})

test('a list that is sent as a video opens no other file', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const other = media('b.ts', ...film(180), ...PLAIN)
  const { url } = (await send(world, ann, other, { name: 'b.ts', type: 'text/plain' })).body
  const name = url.slice('/uploads/'.length)
  // Both lists name the other upload by its bare file name, which would resolve to it in the
  // shared upload folder if the program followed them.
  const lists = [
    `#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:1,\n${name}\n#EXT-X-ENDLIST\n`,
    `ffconcat version 1.0\nfile ${name}\n`,
  ]
  for (const list of lists) {
    const { body } = await send(world, ann, list, { name: 'a.mp4', type: 'video/mp4' })
    await workOnce(world)
    // The slice cuts off `/uploads/` and `.mp4`, so a copy made from the list would show up under
    // the same stem.
    expect(stored(world).filter((own) => own.startsWith(body.url.slice(9, -4)))).toEqual([body.url.slice(9)])
  }
})

test('a job that the end of its world cuts off is done after the next start, wherever the world lies by then', async () => {
  const settings = testSettings()
  const world = await openTestWorld(settings)
  const clip = media('a.mp4', ...film(720, { seconds: 10, rate: 30 }), ...PLAIN, '-preset', 'ultrafast')
  const { body } = await send(world, await world.member('ann'), clip, { name: 'a.mp4', type: 'video/mp4' })
  await world.run('media')
  // With 720 lines the source gets no 720p copy, so 360p is the first encode to appear.
  await vi.waitFor(() => expect(stored(world).join()).toMatch(/360p.mp4.part/))
  const began = performance.now()
  await world.close()
  expect(performance.now() - began).toBeLessThan(1_000)
  expect(stored(world).join()).not.toMatch('.part')

  const moved = testSettings()
  cpSync(settings.appRoot, moved.appRoot, { recursive: true })
  // With the old folder gone, the job can only succeed if its file is looked up in the new world's
  // upload folder.
  renameSync(settings.uploadDir, `${settings.uploadDir}-gone`)
  const again = await openTestWorld(moved)
  // A clip of 160 lines takes the upload's place: only the 144p copy lies below that, so the job
  // ends quickly.
  writeFileSync(fileOf(again, body.url), media('a.mp4', ...film(160)))
  await workOnce(again)
  expect(existsSync(fileOf(again, body.url.replace('.mp4', '.144p.mp4')))).toBe(true)
})

test('the newest upload goes first, before it what browsers can not play, and old finds last', async () => {
  const world = await openTestWorld()
  enqueueMediaJob(world, '/uploads/old.mp4')
  enqueueMediaJob(world, '/uploads/hostile.mkv', { first: true })
  enqueueMediaJob(world, '/uploads/new.mp4')
  enqueueMediaJob(world, '/uploads/found.mp4', { low: true })
  // This address is waiting already, so the call changes nothing: `old.mp4` does not become
  // urgent. The next one is a copy itself and is never queued.
  enqueueMediaJob(world, '/uploads/old.mp4', { first: true })
  enqueueMediaJob(world, '/uploads/old.360p.mp4')
  const order = []
  while (world.store.mediaJobs.length) {
    const before = world.store.mediaJobs.map(({ url }) => url)
    await workOnce(world)
    // None of these files exist, so each job ends without copies, and the address that is missing
    // afterwards is the one that was taken.
    order.push(before.find((url) => !world.store.mediaJobs.some((job) => job.url === url)))
  }
  expect(order).toEqual(['hostile.mkv', 'new.mp4', 'old.mp4', 'found.mp4'].map((name) => `/uploads/${name}`))
})

test('the start clears away stale pieces and queues videos without light copies, pushing nothing out', async () => {
  const world = await openTestWorld()
  const put = (name: string, age = 0) => {
    const file = join(world.settings.uploadDir, name)
    writeFileSync(file, 'x')
    utimesSync(file, new Date(), new Date(Date.now() - age * 60_000))
  }
  // 98 waiting jobs leave room for two more below the limit of 100.
  for (let n = 0; n < 98; n++) enqueueMediaJob(world, `/uploads/waiting-${n}.mp4`)
  // Pieces older than an hour are cleared away; one of ten minutes may still be in the making and
  // stays.
  put('1-1.mp4.part', 120)
  put('1-2.mp4.part', 10)
  for (const name of [
    '2-1.MOV',
    '2-2.mp4',
    '2-2.240p.mp4',
    '2-2.144p.mp4',
    '2-3.norm.mp4',
    '2-4.png',
    '2-5.mp4',
    '2-6.mp4',
  ])
    put(name)
  await world.run('media backfill')
  expect(stored(world).filter((name) => name.endsWith('.part'))).toEqual(['1-2.mp4.part'])
  const { mediaJobs } = world.store
  expect([mediaJobs.length, mediaJobs[0]?.url]).toEqual([100, '/uploads/waiting-0.mp4'])
  const found = mediaJobs.filter(({ low }) => low).map(({ url }) => url)
  // Three videos lack light copies but only two fit, and which two depends on the order the folder
  // is read in. So the check runs the other way round: whatever was queued must be among the
  // three.
  expect(['/uploads/2-1.MOV', '/uploads/2-5.mp4', '/uploads/2-6.mp4']).toEqual(expect.arrayContaining(found))
})
