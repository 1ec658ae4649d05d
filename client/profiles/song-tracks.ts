/** A profile's playlist: its tracks, and from where each of them may be played. */
import { renditionOf } from '../../common/media.ts'
import { addBust } from '../media/rungs.ts'
import { U } from '../page/address.ts'
import { type KnownUser, S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { bare, bmOracleList, isWeb, ownOrigin } from '../page/worlds.ts'

export const songTracksOf = ({ profileSongs = [], profileSong = '' }: Partial<KnownUser>) => [
  ...new Set((profileSongs.length ? profileSongs : [profileSong]).filter(Boolean)),
]

/** Whether browsers play a file of that name. */
export const isPlayable = (name: string) => /\.(mp3|wav|ogg|oga|m4a|mp4|webm|mov|m4v|flac|opus)$/i.test(name)
export const isVideoTrack = (track: string) => /\.(mp4|webm|mov|m4v)([?#]|$)/i.test(track)
export const isUpload = (track: string) => track.startsWith('/uploads/')
/** Only videos of the world have lighter copies. */
export const hasCopies = (track: string) => isUpload(track) && isVideoTrack(track)

export const SONG_QUALITIES = ['auto', 'orig', '720p', '360p', '240p'] as const
export type SongQuality = (typeof SONG_QUALITIES)[number]

const KEY = 'bm_song_q'
export const songQuality = (): SongQuality => SONG_QUALITIES.find((own) => own === lsGet(KEY)) ?? 'auto'

/** What comes after a choice, round and round; after something unknown, the first. */
export const nextOf = <Choice extends string>(all: readonly [Choice, ...Choice[]], now: string) =>
  all[all.map(String).indexOf(now) + 1] ?? all[0]

export function nextQuality() {
  const next = nextOf(SONG_QUALITIES, lsGet(KEY) ?? 'auto')
  lsSet(KEY, next)
  return next
}

/** By what the link carries, in Mbit/s, where the browser tells. */
function effQ(): Exclude<SongQuality, 'auto'> {
  const chosen = songQuality()
  if (chosen !== 'auto') return chosen
  const { downlink = 0 } = globalThis.navigator?.connection ?? {}
  if (!downlink) return '720p'
  if (downlink <= 0.8) return '240p'
  if (downlink <= 1.5) return '360p'
  return downlink <= 5 ? '720p' : 'orig'
}

/** The other default worlds: they may hold a file that this one lost. */
function siblings() {
  const here = bare(S.apiBase) || ownOrigin()
  return bmOracleList().filter((world) => isWeb(world) && world !== here)
}

/** Where a track is to be played from, in the order in which to try. */
export function attemptsOf(track: string, audioOnly: boolean): string[] {
  const whole = U(track)
  const quality = effQ()
  const copy = audioOnly ? '.audio.mp3' : quality !== 'orig' && `.${quality}.mp4`
  return [
    ...(hasCopies(track) && copy ? [addBust(renditionOf(whole, copy))] : []),
    whole,
    ...(isUpload(track) ? siblings().map((world) => world + track) : []),
  ]
}

const LIGHTER: Readonly<Record<string, string>> = { '720p': '360p', '360p': '240p' }

/** The next lighter copy after one that could not be had; nothing after the lightest. */
export function lighterThan(attempt: string) {
  const rung = /\.(720p|360p|240p)\.mp4(?=[?#]|$)/.exec(attempt)?.[1] ?? ''
  const next = LIGHTER[rung]
  return next && { rung: next, url: attempt.replace(`.${rung}.mp4`, `.${next}.mp4`) }
}
