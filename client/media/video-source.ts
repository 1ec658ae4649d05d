/** Which copy of its video a player shows, and how it goes on from one to the next. */
import { boostUrl } from './rungs.ts'

/** Sizes of copies by their addresses, as far as they were learned; 0 for one that wasn't there, until the world makes some. */
export const rendSizes = new Map<string, number>()

/** What a player of that upload begins with. */
export function startOf(origUrl: string) {
  const light = boostUrl(origUrl)
  return rendSizes.get(light) === 0 ? origUrl : light
}

/** Gives a player another copy of its video, which goes on from there. */
export function changeSource(video: HTMLVideoElement, source: string, at = video.currentTime, plays = !video.paused) {
  video.src = source
  video.load()
  if (at > 0) video.currentTime = at
  if (plays) video.play().catch(() => {})
}

/** A copy that can't be had makes way for the uploaded file. */
export function fallBack({ target: video }: Event) {
  if (!(video instanceof HTMLVideoElement)) return
  const { orig } = video.dataset
  const source = video.getAttribute('src')
  if (!orig || !source || source === orig) return
  const wasKept = source.startsWith('blob:')
  if (!wasKept && navigator.onLine) rendSizes.set(source, 0)
  video.dataset.boosted = '1'
  delete video.dataset.blobbed
  changeSource(video, wasKept ? startOf(orig) : orig)
}

/** The copy that a player was asked for, on all of its labels. */
export function showQuality(player: Element | null, words: string) {
  for (const label of player?.querySelectorAll('[data-bmvqcur], [data-vqcur]') ?? []) label.textContent = words
}
