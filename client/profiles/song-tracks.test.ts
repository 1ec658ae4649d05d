/*
 * Checks in which order the copies of a track are tried, how a failed copy gives way to a lighter
 * one, and what a playlist keeps. The globals are stubbed before the modules are loaded, hence the
 * awaited imports instead of plain ones. The stubs read the shared link and map when called, so a
 * case can change both just before it asks.
 */
import { afterAll, expect, test, vi } from 'vitest'

const link = { downlink: 0 }
const stored = new Map<string, string>()
vi.stubGlobal('CLIENT_BUILD', 'test')
// The second ends in a slash and POND has none after its host, so the expected lists hold only if
// that slash is dropped.
vi.stubGlobal('DEFAULT_SERVERS', ['https://lake.example', 'https://pond.example/'])
vi.stubGlobal('location', { protocol: 'https:', origin: 'https://lake.example' })
vi.stubGlobal('requestAnimationFrame', () => 1)
vi.stubGlobal('navigator', { connection: link })
vi.stubGlobal('window', { localStorage: { getItem: (key: string) => stored.get(key) ?? null } })
const { S } = await import('../page/state.ts')
const { attemptsOf, lighterThan, songTracksOf } = await import('./song-tracks.ts')

const { apiBase } = S
S.apiBase = 'https://lake.example'
afterAll(() => {
  // Other tests use the same state.
  S.apiBase = apiBase
  vi.unstubAllGlobals()
})

const FILM = '/uploads/film.mp4'
const HERE = 'https://lake.example/uploads/film'
const POND = `https://pond.example${FILM}`

test.each([
  ['by the link', FILM, false, 'auto', 0, [`${HERE}.720p.mp4?bmv=2`, `${HERE}.mp4`, POND]],
  ['on a slow link', FILM, false, 'auto', 0.7, [`${HERE}.240p.mp4?bmv=2`, `${HERE}.mp4`, POND]],
  ['as it is', FILM, false, 'orig', 0.7, [`${HERE}.mp4`, POND]],
  ['for the ear alone', FILM, true, 'orig', 0, [`${HERE}.audio.mp3?bmv=2`, `${HERE}.mp4`, POND]],
  ['from elsewhere', 'https://a.example/b.mp4', true, 'auto', 0, ['https://a.example/b.mp4']],
])('A track is tried %s', (_how, track, audioOnly, quality, downlink, expected) => {
  stored.set('bm_song_q', quality)
  // Under 'auto', 0 counts as untold and gives 720p, while 0.7 falls under the 0.8 limit and gives
  // 240p.
  link.downlink = downlink
  expect(attemptsOf(track, audioOnly)).toEqual(expected)
})

test('A copy that fails makes way for the next lighter one, down to the lightest', () => {
  const next = lighterThan('/uploads/film.720p.mp4?bmv=2')
  expect(next).toEqual({ rung: '360p', url: '/uploads/film.360p.mp4?bmv=2' })
  expect(lighterThan('/uploads/film.240p.mp4')).toBeFalsy()
  // The blank and the second 'a' drop out; 'c' counts only when the list is empty.
  expect(songTracksOf({ profileSongs: ['a', '', 'a', 'b'], profileSong: 'c' })).toEqual(['a', 'b'])
})
