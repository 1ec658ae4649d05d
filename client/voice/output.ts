/** Where the sound of calls goes, and how loud each person is. It never depends on what is on screen. */
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { call, type RemoteMedia, stateOf } from './call.ts'

const percent = (value: number, fallback: number, most = 100) =>
  Number.isFinite(value) ? Math.min(most, Math.max(0, value)) : fallback

/** What this device prefers: devices by id, empty for the system's own, and volumes in percent. */
export function audioPrefs() {
  const input = Number(lsGet('bm_in_volume') ?? 100)
  return {
    out: lsGet('bm_out_device') ?? '',
    vol: percent(Number(lsGet('bm_out_volume') ?? 100), 0),
    in: lsGet('bm_in_device') ?? '',
    inv: percent(input < 0 ? 100 : input, 100),
    prof: lsGet('bm_in_profile') ?? 'custom',
  }
}

export const LOUDEST = 150
export const voiceUserVol = (userId: string) => percent(Number(lsGet(`bm_vol_${userId}`) ?? 100), 100, LOUDEST)

const DUCKED = 0.35

/** How loud someone plays here, from 0 to 1. */
export function loudnessOf(userId: string) {
  const ducked = call.priority && call.priority !== userId ? DUCKED : 1
  return Math.min(1, (audioPrefs().vol / 100) * (voiceUserVol(userId) / 100) * ducked)
}

/** Sends an element's sound to the chosen output. What the browser refuses stays on the system's own. */
export function routeMediaEl(element: EventTarget | null) {
  if (!(element instanceof HTMLMediaElement) || !('setSinkId' in element)) return
  const { out } = audioPrefs()
  if (element.sinkId !== out) element.setSinkId(out).catch(() => {})
}

/** One player for each stream that is heard. */
const players = new Map<MediaStream, { userId: string; audio: HTMLAudioElement }>()

const streamsOf = ({ camera, screens }: RemoteMedia) => [...(camera ? [camera] : []), ...screens.values()]

/** Plays who is in the call, at their volume, and stops whoever is gone. */
export function applyAudioOut() {
  const wanted = new Map([...call.remote].flatMap(([userId, media]) => streamsOf(media).map((own) => [own, userId])))
  for (const [stream, { audio }] of players) {
    if (wanted.has(stream)) continue
    audio.srcObject = null
    players.delete(stream)
  }
  for (const [stream, userId] of wanted) {
    if (players.has(stream)) continue
    const audio = Object.assign(new Audio(), { srcObject: stream, autoplay: true })
    players.set(stream, { userId, audio })
  }
  for (const { userId, audio } of players.values()) {
    audio.volume = loudnessOf(userId)
    // A moderator's mute doesn't depend on the page of whoever is muted.
    audio.muted = call.deaf || !!stateOf(userId)?.serverMuted
    routeMediaEl(audio)
    if (audio.paused) audio.play().catch(() => {})
  }
  for (const element of document.querySelectorAll('audio, video')) routeMediaEl(element)
}

/** Plays someone's greeting as they come in. */
export function playGreeting(url: string) {
  if (call.deaf || !S.user) return
  const audio = Object.assign(new Audio(url), { volume: (audioPrefs().vol / 100) * 0.7 })
  routeMediaEl(audio)
  audio.play().catch(() => {})
}

/** Whatever begins to play anywhere in the page follows the chosen output. */
export function followOutput() {
  document.addEventListener('loadstart', ({ target }) => routeMediaEl(target), true)
}
