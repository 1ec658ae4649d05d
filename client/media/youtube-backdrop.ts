/** A video of YouTube as a backdrop: silent until someone wants to hear it, and its picture alone where it is blocked. */
import { toast } from '../page/notices.ts'
import { type YouTubePlayer, ytApi } from './youtube.ts'

const LOUDNESS = 70

let shown = ''
let player: YouTubePlayer | undefined

/** The largest picture does not exist of every video. */
function pictureOf(id: string) {
  const address = (size: string) => `https://i.ytimg.com/vi/${id}/${size}.jpg`
  const image = Object.assign(new Image(), { src: address('maxresdefault'), alt: '' })
  image.addEventListener('error', () => (image.src = address('hqdefault')), { once: true })
  return image
}

function frameOf(id: string) {
  const how = { autoplay: '1', mute: '1', controls: '0', loop: '1', playlist: id, rel: '0', playsinline: '1' }
  const rest = { disablekb: '1', fs: '0', enablejsapi: '1', origin: location.origin }
  const frame = document.createElement('iframe')
  frame.src = `https://www.youtube.com/embed/${id}?${new URLSearchParams({ ...how, ...rest })}`
  frame.allow = 'autoplay; encrypted-media'
  frame.tabIndex = -1
  return frame
}

/** Shows that video in its place; none without an id. `tell` learns whether there is something to hear. */
export async function playBehind(place: HTMLElement, id: string, tell: (isHeard: boolean) => void) {
  shown = id
  player = undefined
  place.replaceChildren()
  if (!id) return
  const isThere = await ytApi()
  if (shown !== id) return
  const frame = isThere ? frameOf(id) : pictureOf(id)
  place.replaceChildren(frame)
  if (!isThere || !globalThis.YT) return
  const onError = () => {
    toast('⚠️ That YouTube video cannot embed (owner blocked embedding) — try another link')
    place.replaceChildren()
    tell(false)
  }
  const onReady = () => shown === id && tell(true)
  player = new globalThis.YT.Player(frame, { events: { onReady, onError } })
}

export function soundBehind(isOn: boolean) {
  try {
    if (!isOn) return player?.mute()
    player?.unMute()
    player?.setVolume(LOUDNESS)
    player?.playVideo()
  } catch {
    toast('⚠️ Player not ready yet')
  }
}
