/** Watching together: whoever has been in the call longest tells where the jukebox is, and the others keep up. */
import type { WatchBeacon } from '../../common/records/voice.ts'
import { YOUTUBE_ENDED, YOUTUBE_PLAYING, type YouTubePlayer, ytApi } from '../media/youtube.ts'
import { S } from '../page/state.ts'
import { call, patchVoice, states } from './call.ts'
import { targetOf } from './figures.ts'

const TELL_EVERY = 5_000
/** Seconds that someone may be off. */
const TOLERANCE = 3

let youtube: YouTubePlayer | undefined

export const jukeHost = () => states()[0]?.userId ?? null

/** Binds the player of the track that was just put in: its end brings the next one, for everyone. */
export async function followTrack(place: HTMLElement, ended: (trackId: string) => void) {
  youtube = undefined
  const frame = place.querySelector('iframe')
  const { tid = '' } = place.dataset
  if (!frame || !(await ytApi()) || !frame.isConnected || !globalThis.YT) return
  youtube = new globalThis.YT.Player(frame, {
    events: { onStateChange: ({ data }) => data === YOUTUBE_ENDED && ended(tid) },
  })
}

const mediaIn = (place: HTMLElement) => place.querySelector<HTMLMediaElement>('video, audio')

/** Where the player is; undefined while it can't tell. */
function positionOf(place: HTMLElement): Pick<WatchBeacon, 'pos' | 'playing'> | undefined {
  const media = mediaIn(place)
  if (media) return { pos: Math.floor(media.currentTime), playing: !media.paused }
  try {
    return (
      youtube && { pos: Math.floor(youtube.getCurrentTime()), playing: youtube.getPlayerState() === YOUTUBE_PLAYING }
    )
  } catch {
    return undefined
  }
}

const isTogether = () => !!call.channel && !!S.activeChannel?.jukebox

function beacon(place: HTMLElement) {
  const { tid } = place.dataset
  if (!isTogether() || jukeHost() !== S.user?.id || !tid) return
  const at = positionOf(place)
  if (at) patchVoice({ watch: { tid, ...at, at: Date.now() } })
}

export const watchBeaconKick = (place: HTMLElement) => setInterval(beacon, TELL_EVERY, place)

/** Those who follow only jump: they pause for themselves. */
export function watchFollow(place: HTMLElement) {
  const watch = states()[0]?.watch
  if (!isTogether() || jukeHost() === S.user?.id || typeof watch !== 'object') return
  if (!watch.tid || watch.tid !== place.dataset.tid) return
  const target = targetOf(watch, Date.now())
  const media = mediaIn(place)
  const now = media?.currentTime ?? positionOf(place)?.pos ?? -1
  if (now < 0 || Math.abs(now - target) <= TOLERANCE) return
  if (media) media.currentTime = target
  else youtube?.seekTo(target, true)
}
