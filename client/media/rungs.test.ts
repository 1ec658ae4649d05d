/*
 * Checks how a video's copies are picked and addressed: the automatic choice by link speed, the
 * `bmv=2` mark, the ladder of copies to try and the step to a lighter one. The globals are stubbed
 * before the modules load, and each test starts from the same server address, empty settings and a
 * link of unknown speed.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'

vi.stubGlobal('CLIENT_BUILD', 'test')
vi.stubGlobal('DEFAULT_SERVERS', [])
afterAll(() => {
  Object.assign(S, { apiBase: '', settings: {} })
  vi.unstubAllGlobals()
})
/**
 * Static imports would be evaluated before the stubs above, so both modules are awaited here
 * instead.
 */
const { S } = await import('../page/state.ts')
const { addBust, bmvLadder, bmvUrl, boostStepSrc, boostUrl, qualityLabel, videoQ } = await import('./rungs.ts')

const LAKE = 'https://lake.example'
const link = (downlink?: number) => vi.stubGlobal('navigator', { connection: { downlink } })

beforeEach(() => {
  S.apiBase = LAKE
  S.settings = {}
  link()
})

test.each([
  [0.6, '144p'],
  [0.61, '240p'],
  [1.5, '240p'],
  [1.51, '360p'],
  [undefined, '360p'],
])('A link of %j Mbit/s plays %s', (downlink, rung) => {
  link(downlink)
  // '1080p' is none of the known qualities, so `videoQ` falls back to `auto` and the link alone
  // decides.
  S.settings.videoQ = '1080p'
  expect(videoQ()).toBe('auto')
  expect(qualityLabel()).toBe(`auto·${rung}`)
  expect(boostUrl('/uploads/a.webm')).toBe(`/uploads/a.${rung}.mp4?bmv=2`)
})

test('Addresses of copies: the mark comes once, before a fragment, and only uploads have copies', () => {
  expect(addBust('/uploads/a.360p.mp4#t=5')).toBe('/uploads/a.360p.mp4?bmv=2#t=5')
  for (const same of ['/uploads/a.mp4?bmv=2', `blob:${LAKE}/uploads/1`, 'https://other.example/a.mp4'])
    expect(addBust(same)).toBe(same)
  expect(bmvUrl('/uploads/a.mov?x=1', '240p')).toBe('/uploads/a.240p.mp4?bmv=2')
  expect(bmvUrl('/uploads/a.mov?x=1', 'orig')).toBe('/uploads/a.mov?x=1')
  expect(boostUrl(`${LAKE}/uploads/a.webm?x=1#t=5`)).toBe(`${LAKE}/uploads/a.360p.mp4?x=1&bmv=2#t=5`)
  // Another site's address and one that already names a copy both come back unchanged.
  for (const same of ['https://other.example/uploads/a.mp4', '/uploads/a.240p.mp4']) expect(boostUrl(same)).toBe(same)
  expect(bmvLadder('720p')).toEqual(['720p', '360p', '240p', '144p', 'orig'])
  expect(bmvLadder('orig')).toEqual(['orig'])
})

test.each([
  [`${LAKE}/uploads/a.360p.mp4?bmv=2`, `${LAKE}/uploads/a.240p.mp4?bmv=2`],
  ['/uploads/a.144p.mp4', ''],
  ['/uploads/a.mp4', ''],
  ['https://other.example/uploads/a.360p.mp4', ''],
])('Below %s comes %j', (shown, next) => expect(boostStepSrc(shown)).toBe(next))
