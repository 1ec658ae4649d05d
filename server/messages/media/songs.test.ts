/*
 * Uploads clips as songs or intros and checks the answer against what then lies on disk. The clips
 * are generated and really converted, so the tests need working ffmpeg programs. They cover the
 * three ways an upload can go: kept or replaced by a playable copy, refused without a trace, or
 * cut off because its world closes.
 */
import { readFileSync } from 'node:fs'
import { afterAll, expect, test, vi } from 'vitest'
import { openTestWorld } from '../../test-world.ts'
import { fileOf, film, look, media, PLAIN, send, stored, tone } from '../test-uploads.ts'

// Programs are started for these, on a machine that may be busy.
vi.setConfig({ testTimeout: 30_000 })
afterAll(() => vi.resetConfig())

// The AVI has 180 lines but comes out with 720, since a conversion scales to that height whatever
// the source. Below 720 lie the copies of 360, 240 and 144 lines, hence three; it has no sound for
// a fourth.
test.each([
  ['a.wma', 'audio/x-ms-wma', [...tone(), '-c:a', 'wmav2'], { mime: 'audio/mpeg', converted: true }, 'mp3'],
  ['a.mp3', 'audio/mpeg', tone(), { needsProxy: false }, 'mp3'],
  ['a.avi', 'video/x-msvideo', film(180), { mime: 'video/mp4', converted: true, copies: 3 }, 'h264,720,yuv420p'],
  // Too long to be converted, and good enough as it is.
  [
    'a.mp4',
    'video/mp4',
    [...film(16, { seconds: 601, rate: 1 }), ...PLAIN],
    { mime: 'video/mp4', copies: 0 },
    'h264,16,yuv420p',
  ],
])('a song sent as %s plays at once', async (name, type, how, expected, streams) => {
  const world = await openTestWorld()
  const { body } = await send(world, await world.member('ann'), media(name, ...how), { name, type, query: 'kind=song' })
  // The addresses of the copies differ from run to run, so only their number is compared.
  expect({ ...body, copies: body.renditions?.length }).toMatchObject(expected)
  expect(look(fileOf(world, body.url))).toBe(streams)
  // After a conversion the size must be that of the copy, not of the bytes that were sent.
  expect(body.size).toBe(readFileSync(fileOf(world, body.url)).length)
  // A converted copy has taken its source's place.
  expect(stored(world).filter((own) => own.endsWith(name.slice(1)))).toHaveLength(body.converted ? 0 : 2)
})

test('a song that can neither play nor be converted is refused, and nothing of it stays', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  // At 601 s it is one second over the limit for converting, and one frame per second keeps it
  // quick to make.
  const long = media('a.mkv', ...film(16, { seconds: 601, rate: 1 }), ...PLAIN)
  for (const clip of ['no film', long])
    expect(await send(world, ann, clip, { name: 'a.mkv', type: 'video/x-matroska', query: 'kind=intro' })).toEqual({
      status: 422,
      body: { error: 'That video could not be converted — export as MP4 (H.264) under 10 minutes and retry' },
    })
  expect(stored(world)).toEqual([])
})

test('a song that is being converted does not hold up the end of its world', async () => {
  const world = await openTestWorld()
  const clip = media('a.avi', ...film(720, { seconds: 10, rate: 30 }), '-c:v', 'mpeg4')
  const sent = send(world, await world.member('ann'), clip, { name: 'a.avi', type: 'video/avi', query: 'kind=song' })
  // The `.part` file shows that the encode has begun. Closing any earlier could pass without a
  // running program to stop.
  await vi.waitFor(() => expect(stored(world).join()).toMatch(/norm.mp4.part/))
  const began = performance.now()
  // The upload may fail when its world closes under it, which is fine here; only the time counts.
  await Promise.all([world.close(), sent.catch(() => {})])
  expect(performance.now() - began).toBeLessThan(1_000)
})
