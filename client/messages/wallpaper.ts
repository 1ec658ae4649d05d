/** What lies behind the messages of a place: a picture, and something that moves beneath it or in its stead. */
import { html, nothing } from 'lit-html'
import { VolumeX } from 'lucide'
import { ytId } from '../media/youtube.ts'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { isStill } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { isLottie, lottieSlot } from '../people/lottie.ts'

const isFilm = (address: string) => /\.(mp4|webm)/i.test(address)

/** What moves there. The wallpaper itself may be a film. */
function ambience() {
  const { bg = '' } = S.activeDM ?? S.activeChannel ?? {}
  const { bgv = '', bgLayer } = S.activeChannel ?? {}
  return isFilm(bg) ? bg : bgLayer === 'image' ? '' : bgv
}

function still() {
  const { bg = '' } = S.activeDM ?? S.activeChannel ?? {}
  return isFilm(bg) || S.activeChannel?.bgLayer === 'video' ? '' : bg
}

/** A video of YouTube has a frame of its own, which painting leaves alone. */
const frame = Object.assign(document.createElement('div'), { className: 'from-youtube' })
let framed = ''
/** It can be blocked, or refuse to play here: then there is a still picture at most. */
let plays = false

const youTube = () => import('../media/youtube-backdrop.ts')

function keepFrame(id: string) {
  if (id === framed) return
  framed = id
  plays = false
  const tell = (isHeard: boolean) => {
    plays = isHeard
    repaint()
  }
  youTube().then(
    ({ playBehind }) => playBehind(frame, id, tell),
    () => {},
  )
}

/** The film whose sound is on. Every other one is silent. */
let heard = ''

function moving(address: string) {
  const id = ytId(address) ?? ''
  keepFrame(id)
  if (id) return frame
  if (isLottie(address)) return lottieSlot(address)
  if (!isFilm(address)) return nothing
  return html`<video src=${U(address)} .muted=${heard !== address} loop ?autoplay=${!isStill()} playsinline></video>`
}

export const wallpaper = () => {
  const picture = still()
  return html`
    ${moving(ambience())}
    ${picture ? html`<img src=${U(picture)} alt="" style=${S.activeChannel?.bgFit === 'contain' ? 'object-fit: contain; object-position: top' : ''}>` : nothing}`
}

function toggleSound() {
  const address = ambience()
  heard = heard === address ? '' : address
  if (framed) youTube().then(({ soundBehind }) => soundBehind(!!heard))
  toast(heard ? '🔊 Ambient sound on' : '🔇 Ambient muted')
  repaint()
}

/** Stands in the header for as long as there is something to hear. */
export const ambientButton = () => {
  const address = ambience()
  if (ytId(address) ? !plays : !isFilm(address)) return nothing
  const isOn = heard === address
  return html`
    <button type="button" id="btn-ambient" class="icon-button" aria-label="Ambient sound" data-tip="Ambient sound" aria-pressed=${isOn} @click=${toggleSound}>${icon(isOn ? 'sound' : VolumeX)}</button>`
}
