/*
 * Checks over HTTP how playback figures are kept and summed, which urls have sizes, and what
 * converting a track does to the profiles and messages that use it. Each test opens a world of its
 * own, acts through its members and compares the replies with the store or the uploaded files. The
 * first member stands in as staff, which the tests of figures and of tracks both use. Order
 * matters within a test, since later expectations build on what earlier requests stored.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { openTestWorld } from '../test-world.ts'
import { fileOf, media, send, stored, tone } from './test-uploads.ts'

test('reports of how videos played name nobody, are held within bounds, and only staff read their sum', async () => {
  const world = await openTestWorld()
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  const report = (stats: object) => ann.post('/api/media/stats', { stem: 'a secret name', ...stats })
  // Figures out of range are still accepted but stored at the nearest bound: 500_000 becomes
  // 120_000 and -5 becomes 0.
  expect(await report({ q: '360p', ttfbMs: 500_000, stalls: 1, bytes: -5 })).toEqual({
    status: 200,
    body: { ok: true },
  })
  // A figure that is no number counts as 0, so the 360p averages become (120_000 + 0) / 2 = 60_000
  // and (1 + 1_000) / 2 = 500.5.
  await report({ q: '360p', ttfbMs: 'soon', stalls: 4_000 })
  await report({ ttfbMs: 7, stalls: 1 })
  await report({ ttfbMs: 8, stalls: 1 })
  await report({ ttfbMs: 8 })
  // Without a stem nothing is recorded, which is why the total below is 5 and no quality named
  // none appears.
  await report({ stem: '', q: 'none' })
  expect(world.store.mediaStats[0]).toEqual({
    ...{ at: expect.any(String), q: '360p', ttfbMs: 120_000, stalls: 1, bytes: 0, offlineMs: 0 },
  })
  expect(await ann.get('/api/media/stats')).toEqual({ status: 403, body: { error: 'staff only' } })
  expect((await founder.get('/api/media/stats')).body).toEqual({
    total: 5,
    byQuality: [
      { q: '360p', views: 2, avgTtfbMs: 60_000, avgStalls: 500.5 },
      { q: 'orig', views: 3, avgTtfbMs: 8, avgStalls: 0.67 },
    ],
  })
  const { mediaStats } = world.store
  const [, second] = mediaStats
  // Five reports are there already, so this fills the list to exactly 1_000 and the next report
  // has to push out the first.
  for (let n = 5; n < 1_000; n++) add(mediaStats, { at: '', q: 'filler', ttfbMs: 0, stalls: 0, bytes: 0, offlineMs: 0 })
  await report({ q: 'newest' })
  expect([mediaStats.length, mediaStats[0], mediaStats.at(-1)?.q]).toEqual([1_000, second, 'newest'])
})

// The first six fail the pattern of a single name under /uploads/, while the last fits it but
// matches no stored file.
test.each(['', '/uploads/', '/uploads/../data/db.json', '/uploads/.hashes/a', '/roms/a.gb', 'a', '/uploads/none.mp4'])(
  'there are no sizes for %j',
  async (url) => {
    const world = await openTestWorld()
    const ann = await world.member('ann')
    await send(world, ann, 'x', { name: 'a.mp4' })
    expect((await ann.get(`/api/media/sizes?url=${encodeURIComponent(url)}`)).body).toEqual({ sizes: {} })
  },
)

test('a converted track goes by its new name with everyone, and a message keeps the old one', async () => {
  const world = await openTestWorld()
  const [founder, ann, bob] = [await world.member('founder'), await world.member('ann'), await world.member('bob')]
  const song = media('a.wma', ...tone(), '-c:a', 'wmav2')
  const upload = async () => (await send(world, ann, song, { name: 'a.wma' })).body
  const [one, two] = [await upload(), await upload()]
  Object.assign(ann.record, { profileSong: one.url, profileSongs: [two.url, one.url], voiceIntro: two.url })
  bob.record.profileSongs = [one.url]
  const compress = (who: typeof ann, url: string) => who.post('/api/songs/compress', { url })

  const mine = { status: 403, body: { error: 'your own tracks only' } }
  expect(await compress(founder, 'https://example.org/a.mp3')).toMatchObject({ status: 400 })
  expect(await compress(founder, '/uploads/../data/db.json')).toEqual({ status: 400, body: { error: 'bad path' } })
  expect(await compress(founder, '/uploads/none.mp3')).toEqual({ status: 404, body: { error: 'file gone' } })
  expect(await compress(bob, two.url)).toEqual(mine)

  const converted = (url: string) => url.replace('.wma', '.norm.mp3')
  // Both requests run at once, one with a query string, and still have to agree on a single new
  // name.
  const both = await Promise.all([compress(ann, `${one.url}?v=1`), compress(founder, one.url)])
  expect(both).toEqual(Array(2).fill({ status: 200, body: { ok: true, url: converted(one.url) } }))
  expect(ann.record).toMatchObject({ profileSong: converted(one.url), profileSongs: [two.url, converted(one.url)] })
  expect(bob.record.profileSongs).toEqual([converted(one.url)])
  // The slice takes off the nine characters of /uploads/, leaving the bare file name to look for.
  expect(stored(world).join()).not.toMatch(one.url.slice(9))
  expect(await compress(ann, converted(one.url))).toMatchObject({ status: 422 })

  const { dm } = (await ann.post('/api/dms', { memberIds: [bob.id] })).body
  const message = await ann.post(`/api/channels/${dm.id}/messages`, { attachments: [two] })
  expect(message.status).toBe(200)
  expect(await compress(ann, two.url)).toMatchObject({ status: 200 })
  expect(ann.record.voiceIntro).toBe(converted(two.url))
  // The message still links to the old name, so the file has to stay although the profile has
  // moved on.
  expect(existsSync(fileOf(world, two.url))).toBe(true)
})

test('a file that others play too is still theirs once someone has their own copy of it', async () => {
  const world = await openTestWorld()
  const [ann, thief] = [await world.member('ann'), await world.member('thief')]
  const upload = async () =>
    (await send(world, ann, media('a.wav', ...tone(), '-c:a', 'pcm_mulaw'), { name: 'a.wav', type: '' })).body.url
  // Each upload is used in a different place: a soundpack, the pronun field of a profile, and
  // plain message text.
  const [sound, clip, linked] = [await upload(), await upload(), await upload()]
  const { guild, dm } = {
    ...(await ann.post('/api/guilds', { name: 'Den' })).body,
    ...(await ann.post('/api/dms', { memberIds: [] })).body,
  }
  expect((await ann.post(`/api/guilds/${guild.id}/soundpacks`, { name: 'Gong', sound })).status).toBe(200)
  await ann.patch('/api/auth/me', { pronun: clip })
  await ann.post(`/api/channels/${dm.id}/messages`, { content: `listen: ${linked}` })
  for (const url of [sound, clip, linked]) {
    // Listing the url among their own songs gets the member past the ownership check, so what
    // keeps the file has to be its use elsewhere.
    await thief.patch('/api/auth/me', { profileSongs: [url] })
    expect(await thief.post('/api/songs/compress', { url })).toMatchObject({ status: 200 })
    expect(existsSync(fileOf(world, url))).toBe(true)
  }
})
