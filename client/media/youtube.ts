/** Videos of YouTube: recognised by their links, and played in its own frame, which scripts can steer. */

/** What the page needs of the frame's player. */
export interface YouTubePlayer {
  getCurrentTime(): number
  getPlayerState(): number
  seekTo(seconds: number, beyondBuffer: boolean): void
  playVideo(): void
  mute(): void
  unMute(): void
  setVolume(percent: number): void
}

interface YouTube {
  Player: new (
    frame: HTMLElement,
    how: { events: { onReady?(): void; onStateChange?(event: { data: number }): void; onError?(): void } },
  ) => YouTubePlayer
}

declare global {
  var YT: YouTube | undefined
  var onYouTubeIframeAPIReady: (() => void) | undefined
}

export const YOUTUBE_ENDED = 0
export const YOUTUBE_PLAYING = 1

const PATIENCE = 9_000
const LINK = /(?:youtube\.com\/(?:watch\?(?:[^#]*&)?v=|embed\/|shorts\/)|youtu\.be\/)([\w-]{6,})/i

export const ytId = (url: string) => LINK.exec(url)?.[1]

let asked: Promise<boolean> | undefined

/** Loads it once for the page. False when it is blocked or out of reach. */
export function ytApi() {
  asked ??= new Promise<boolean>((done) => {
    if (globalThis.YT?.Player) return done(true)
    globalThis.onYouTubeIframeAPIReady = () => done(true)
    const script = Object.assign(document.createElement('script'), { src: 'https://www.youtube.com/iframe_api' })
    script.onerror = () => done(false)
    setTimeout(() => done(!!globalThis.YT?.Player), PATIENCE)
    document.head.append(script)
  })
  return asked
}
