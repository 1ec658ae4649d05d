/** How videos play here: their start and their stalls, told to the world without a word on who watched what. */
import { S } from '../page/state.ts'
import { rungOf, stemOf } from './rungs.ts'

interface PlaybackView {
  t0: number
  /** When it was first played. */
  t0mark?: number
  q: string
  stem: string
  stalls: number
  /** From there to the first picture, in milliseconds. */
  ttfbMs?: number
  offlineMs?: number
  offlineBytes?: number
  sent?: boolean
}

const views = new WeakMap<HTMLVideoElement, PlaybackView>()

/** The record of what an element plays, made once. What plays from memory has none. */
export function teleView(video: HTMLVideoElement, extra: Partial<PlaybackView> = {}) {
  const source = video.src || video.currentSrc
  const isCounted = source.startsWith('/uploads/') || source.startsWith('http')
  const view = views.get(video) ?? (isCounted ? begun(source) : undefined)
  if (view) views.set(video, Object.assign(view, extra))
  return view
}

const begun = (source: string): PlaybackView => ({
  t0: Date.now(),
  q: rungOf(source),
  stem: stemOf(source).split('/').at(-1) ?? '',
  stalls: 0,
})

/** Goes its own way: a lost report says nothing about the world, and it has to outlive the page. */
export function teleSend(video: HTMLVideoElement) {
  const view = views.get(video)
  if (!view || view.sent) return
  view.sent = true
  const { stem, q, ttfbMs = 0, stalls, offlineBytes: bytes = 0, offlineMs = 0 } = view
  if (!stem) return
  const headers = { 'content-type': 'application/json', authorization: `Bearer ${S.token}` }
  const body = JSON.stringify({ stem, q, ttfbMs, stalls, bytes, offlineMs })
  fetch(`${S.apiBase}/api/media/stats`, { method: 'POST', headers, body, keepalive: true }).catch(() => {})
}

export function notePlay(video: HTMLVideoElement) {
  const view = teleView(video)
  if (view) view.t0mark ??= Date.now()
}

export function notePicture(video: HTMLVideoElement) {
  const view = views.get(video)
  if (view) view.ttfbMs ??= Date.now() - (view.t0mark ?? view.t0)
}

export function noteStall(video: HTMLVideoElement) {
  const view = views.get(video)
  if (view) view.stalls++
}
