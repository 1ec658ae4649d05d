/*
 * Checks quiet hours, levels, mutes, watch words and unread counts against a Map that stands in
 * for localStorage and one small guild with a text and a voice channel. Each test writes settings
 * through the setters and reads them back through the functions that judge them, so storing and
 * parsing are covered too. The Map is emptied before every test, while the mocked state object is
 * shared by them all.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Message } from '../../common/records/message.ts'

const stored = new Map<string, string>()
vi.stubGlobal('window', {
  localStorage: {
    // Real storage answers null for a missing key, so the Map's undefined is turned into that.
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  },
})
vi.mock('../page/views.ts', () => ({ repaint: () => {}, view: () => () => {}, paintNow: () => {} }))
vi.mock('../page/state.ts', () => ({
  S: {
    guilds: [
      {
        id: 'g',
        channels: [
          { id: 'c', category: 'Pier' },
          { id: 'v', type: 'voice' },
        ],
      },
    ],
    ...{ dms: [], blocks: [], mentions: [], unreadCh: {}, users: {}, settings: {} },
  },
}))
/**
 * Loaded dynamically because static imports are evaluated before the body of this file, and so
 * before the window is stubbed.
 */
const { effNotif, inQuietHours, isMuted, setCatNotif, setMute, setNotif, setQuietHours, setWatchwords, wordHit } =
  await import('./attention.ts')
const { countMessage, unreadOf } = await import('./unread.ts')

beforeEach(() => stored.clear())

test('Quiet hours wrap around midnight', () => {
  const at = (hour: number, minute = 0) => new Date(2026, 0, 1, hour, minute)
  const cases: [number, number, Date, boolean][] = [
    [0, 6, at(3, 30), true],
    [0, 6, at(6), false],
    [22, 7, at(23), true],
    [22, 7, at(6, 59), true],
    [22, 7, at(12), false],
    [9, 9, at(9), false],
  ]
  for (const [start, end, now, quiet] of cases) {
    setQuietHours({ start, end })
    // The hours stand on both sides so that a failing case shows which one it was.
    expect([start, end, now.getHours(), inQuietHours(now)]).toEqual([start, end, now.getHours(), quiet])
  }
})

test('A channel follows its category only when it was told to, and a mute ends by itself', () => {
  // The category says all, yet the channel stays at mentions until its own level is set to
  // default.
  setCatNotif('g', 'Pier', 'all')
  expect(effNotif('c')).toBe('mentions')
  setNotif('c', 'default')
  expect(effNotif('c')).toBe('all')

  setMute('c', 60_000)
  expect(isMuted('c')).toBe(true)
  // One millisecond past the end of the mute, without waiting for it.
  vi.useFakeTimers({ now: Date.now() + 60_001 })
  expect(isMuted('c')).toBe(false)
  vi.useRealTimers()
})

test('Watch words match whole words', () => {
  setWatchwords(' Aurora , x, pier')
  // The hyphen parts the words and case is ignored; x was dropped on saving because it has a
  // single letter.
  expect(wordHit({ content: 'Did the AURORA-watch start?' })).toBe('aurora')
  expect(wordHit({ content: 'auroras are piers' })).toBe('')
})

test('Nothing waits in a voice channel, which nobody opens to read', () => {
  const message = { id: 'm', authorId: 'u_bo', content: 'Hi @everyone', createdAt: '' }
  for (const channelId of ['c', 'v']) countMessage({ ...message, channelId } as Message)
  expect([unreadOf('c'), unreadOf('v')]).toEqual([1, 0])
})
