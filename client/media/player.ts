/** Videos that play in the page: they begin light, get lighter where the link is slow, and rest out of sight. */
import { html, nothing } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import { Captions, Expand, Lightbulb, MonitorPlay, Settings } from 'lucide'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { onPress } from '../page/press.ts'
import { notePicture, notePlay, noteStall, teleSend } from './playback-report.ts'
import { boostStepSrc, boostUrl, qualityLabel, rungOf, stemOf, videoBoostOn, videoQ } from './rungs.ts'
import { beginTransport, followTransport, playerKeys, togglePlay, transport, wake } from './transport.ts'
import { changeSource, fallBack, rendSizes, showQuality, startOf } from './video-source.ts'

const PATIENCE = 3_000
/** How near to what is in view a video begins. */
const NEAR = '400px'

const isWatched = (video: HTMLVideoElement) =>
  video === document.pictureInPictureElement || !!document.fullscreenElement?.contains(video)

/** Begins with what this device has kept of it, or else with a light copy. */
async function load(video: HTMLVideoElement, orig: string) {
  const start = startOf(orig)
  showQuality(video.closest('[data-bmv]'), qualityLabel())
  const { playKept } = await import('./video-cache.ts')
  const isKept = await playKept(video, start).catch(() => false)
  if (!isKept && video.isConnected && !video.hasAttribute('src')) video.src = start
}

function comeNear(video: HTMLVideoElement) {
  const { orig, rests } = video.dataset
  if (orig && !video.hasAttribute('src')) load(video, orig)
  else if (video.readyState) loaded(video)
  if (rests) video.play().catch(() => {})
  delete video.dataset.rests
}

/** It can be played: now there is time to fetch the rest of it. */
async function loaded(video: HTMLVideoElement) {
  if (!video.dataset.orig) return
  const [{ watchBmvVideo }, { styleCues }] = await Promise.all([import('./video-cache.ts'), import('./subtitles.ts')])
  styleCues()
  watchBmvVideo(video)
}

/** Out of sight it costs nothing; out of the page it leaves nothing behind. */
async function goAway(video: HTMLVideoElement) {
  if (video.isConnected) {
    if (video.paused || isWatched(video)) return
    video.dataset.rests = '1'
    video.pause()
    return
  }
  sight.unobserve(video)
  teleSend(video)
  // A full download is its own; what is kept may show elsewhere too.
  if (!video.dataset.orig) URL.revokeObjectURL(video.src)
  video.removeAttribute('src')
  video.load()
  if (!document.querySelector('.bmv.lit')) document.body.classList.remove('lights-off')
  const { releaseUnplayed } = await import('./video-cache.ts')
  releaseUnplayed()
}

const sight = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) {
      if (!(target instanceof HTMLVideoElement)) continue
      if (isIntersecting) comeNear(target)
      else goAway(target)
    }
  },
  { rootMargin: NEAR, scrollMargin: NEAR },
)

/** From here on the player's own controls change what it shows, whatever the page paints. */
function begin(video?: Element) {
  if (!video) return
  sight.observe(video)
  beginTransport(video)
}

const pressPicture = ({ target }: Event) => target instanceof HTMLVideoElement && togglePlay(target)
const spread = ({ target }: Event) =>
  target instanceof Element && target.parentElement?.querySelector<HTMLElement>('[data-bmvexpand]')?.click()

const stallTimers = new WeakMap<HTMLVideoElement, number>()

function stopWaiting(video: HTMLVideoElement) {
  clearTimeout(stallTimers.get(video))
  stallTimers.delete(video)
}

function stepDown(video: HTMLVideoElement) {
  stallTimers.delete(video)
  if (video.paused || video.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA) return
  const next = boostStepSrc(video.currentSrc)
  const rung = rungOf(next)
  if (!next || video.dataset.stepped === rung) return
  video.dataset.stepped = rung
  changeSource(video, next, Math.max(0, video.currentTime - 1), true)
  showQuality(video.closest('[data-bmv]'), qualityLabel(videoQ(), rung))
  toast(`📉 Link is slow — dropped to lighter ${rung}`)
}

function waits(video: HTMLVideoElement) {
  noteStall(video)
  if (video.dataset.orig && !stallTimers.has(video))
    stallTimers.set(video, window.setTimeout(stepDown, PATIENCE, video))
}

/** One that plays loads ahead, instead of just in time. */
function plays(video: HTMLVideoElement) {
  notePlay(video)
  if (video.dataset.orig && video.preload !== 'auto') video.preload = 'auto'
}

function playing(video: HTMLVideoElement) {
  notePicture(video)
  stopWaiting(video)
}

/** A video's own events stay with it: only those who listen on their way down hear them. */
const listen = (event: string, run: (video: HTMLVideoElement) => void) =>
  document.addEventListener(event, ({ target }) => target instanceof HTMLVideoElement && run(target), true)

/** What the controls of a player are marked with. */
const MARKS =
  'offline sysplay bmvq bmvpick bmvhd bmvsd bmvcc bmvccrow bmvccreset bmvctoggle bmvccap bmvcclear bmvexpand bmvlights bmvrpt vq'
    .split(' ')
    .map((mark) => `[data-${mark}]`)
    .join()

export function followVideos() {
  followTransport()
  listen('play', plays)
  listen('playing', playing)
  listen('loadedmetadata', loaded)
  listen('loadeddata', notePicture)
  listen('waiting', waits)
  listen('pause', teleSend)
  addEventListener('pagehide', () => document.querySelectorAll('video').forEach(teleSend))
  onPress(MARKS, async (control, event) => {
    event.preventDefault()
    const { pressControl } = await import('./player-controls.ts')
    pressControl(control)
  })
}

/** The world has made lighter copies: players that still show the uploaded file take one up. */
export function takeLighter(url: string, made: readonly string[]) {
  rendSizes.clear()
  const rung = (['360p', '240p', '144p'] as const).find(
    (own) => !made.length || made.some((copy) => rungOf(copy) === own),
  )
  const stems = [stemOf(url), stemOf(U(url))]
  for (const video of document.querySelectorAll<HTMLVideoElement>('video[data-orig][src]')) {
    const { orig = '' } = video.dataset
    if (!rung || !stems.includes(stemOf(orig)) || video.getAttribute('src') !== orig) continue
    // Who wants the uploaded file keeps it, as far as it plays here.
    if (boostUrl(orig) === orig && !video.error) continue
    video.dataset.stepped = '1'
    // Under the address that nobody asked for before: browsers may remember that the other had no file.
    changeSource(video, `${stemOf(orig)}.${rung}.mp4`)
    toast('⚡ Lighter copy ready — swapped in')
  }
}

interface About {
  /** Stands under the video. */
  facts?: unknown
  /** The message that it came with, which can be reported. */
  messageId?: string
}

const DOWNLOAD = 'Download fully (4 streams), then play from memory — zero buffering'
const HAND_ON = 'Open in system default player (desktop app)'

/**
 * The player of an uploaded video. Its labels and its menu are filled by its own controls: no paint touches them, nor
 * what the video shows.
 */
export const videoPlayer = (url: string, { facts = nothing, messageId }: About = {}) => html`
  <div class="bmv" data-bmv @keydown=${playerKeys} @pointermove=${wake} @pointerdown=${wake}>
    <video data-orig=${U(url)} tabindex="0" preload="metadata" playsinline aria-label="Video" ${ref(begin)} @error=${fallBack} @click=${pressPicture} @dblclick=${spread}></video>
    ${transport()}
    <div class="bmv-top">
      <button type="button" data-bmvq=${U(url)} data-tip="Quality — switch rendition inside this player" aria-label="Quality">${icon(Settings)}<span data-bmvqcur></span></button>
      <button type="button" data-bmvcc data-tip="Subtitle settings" aria-label="Subtitle settings">${icon(Captions)}</button>
    </div>
    <div class="bmv-menu floating" data-bmvmenu hidden></div>
    <footer>
      ${facts}
      <span>
        ${videoBoostOn() ? html`<button type="button" class="bmv-fast" data-vq=${U(url)} data-tip="Fast-start rendition — tap to change quality" aria-label="Fast start">${icon('bolt')}<span data-vqcur></span></button>` : nothing}
        <button type="button" class="icon-button" data-offline=${U(url)} data-tip=${DOWNLOAD} aria-label="Download fully">${icon('download')}</button>
        <button type="button" class="icon-button" data-sysplay=${U(url)} data-tip=${HAND_ON} aria-label="Open in system player">${icon(MonitorPlay)}</button>
        <button type="button" class="icon-button" data-bmvexpand data-tip="Expand to fullscreen" aria-label="Expand to fullscreen">${icon(Expand)}</button>
        <button type="button" class="icon-button" data-bmvlights data-tip="Turn off the lights" aria-label="Turn off the lights">${icon(Lightbulb)}</button>
        ${messageId ? html`<button type="button" class="icon-button" data-bmvrpt=${messageId} data-tip="Report a problem with this video" aria-label="Report a problem with this video">${icon('flag')}</button>` : nothing}
      </span>
    </footer>
  </div>`
