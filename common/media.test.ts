/*
 * Pins the verdicts of media.ts on links, codecs and containers, with capitals among the inputs
 * because codecs, containers and file endings are compared without regard to case.
 */
import { expect, test } from 'vitest'
import { isSafeAudio, isSafeVideo, songPlayable } from './media.ts'

// The refusals fall at three gates: how the link starts, whether it is a player page, and whether
// a known ending is followed by ?, # or nothing.
test.each([
  ['/uploads/lake.MP3', true],
  ['https://music.example/lake.ogg?from=page', true],
  ['http://music.example/lake.webm#t=10', true],
  ['/songs/lake.mp3', false],
  ['https://music.example/lake.mp3.exe', false],
  ['https://music.example/lake', false],
  ['https://www.YouTube.com/watch?v=lake.mp3', false],
  ['https://youtu.be/lake.mp3', false],
  ['https://soundcloud.com/ann/lake.mp3', false],
  ['https://open.spotify.com/lake.mp3', false],
  ['javascript:play("https://music.example/lake.mp3")', false],
])('%s as a profile song: %s', (link, playable) => {
  expect(songPlayable(link)).toBe(playable)
})

test.each([
  [{ video: 'H264', audio: 'aac' }, 'MP4', true],
  [{ video: 'vp9' }, 'webm', true],
  [{ video: 'h264', audio: 'aac' }, 'mkv', false],
  [{ video: 'hevc', audio: 'aac' }, 'mp4', false],
  [{ video: 'h264', audio: 'ac3' }, 'mp4', false],
  [{ audio: 'aac' }, 'mp4', false],
])('browsers play %j in %s: %s', (codecs, extension, plays) => {
  expect(isSafeVideo(codecs, extension)).toBe(plays)
})

test('browsers play the common kinds of sound', () => {
  // An absent codec passes, just as it does for a video without sound.
  expect([{ audio: 'FLAC' }, {}, { audio: 'wmav2' }].map(isSafeAudio)).toEqual([true, true, false])
})
