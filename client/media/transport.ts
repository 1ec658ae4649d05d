/** The controls of sound and video: one bar that follows its element. */
import { html, nothing, render } from 'lit-html'
import { Pause, PictureInPicture2, Play, Volume2, VolumeX } from 'lucide'
import { icon, iconButton } from '../page/icons.ts'

/**
 * In the order of the button's presses: after 2 comes 0.75, then 1 again.
 */
const SPEEDS = [1, 1.25, 1.5, 2, 0.75]
const LEAP = 5
const LOUDER = 0.1
/** How long the controls stay over a video that plays once nobody moves. */
const STAYS = 2_500

/**
 * Hours appear only when there are some: 65 seconds read `1:05`, and 3725 read `1:02:05`.
 */
const clock = (seconds: number) => {
  const whole = Math.floor(seconds)
  const [hours, minutes] = [Math.floor(whole / 3_600), Math.floor(whole / 60) % 60]
  const end = String(whole % 60).padStart(2, '0')
  return hours ? `${hours}:${String(minutes).padStart(2, '0')}:${end}` : `${minutes}:${end}`
}

/**
 * Looks only among the direct children of the element's parent, so a bar nested deeper isn't taken
 * for its own. Without a bar, an element is left alone by `pauseOthers`, `show` and `findEnd`.
 */
const barOf = (media: Element) => media.parentElement?.querySelector<HTMLElement>(':scope > .transport')

/** One at a time. */
function pauseOthers(media: HTMLMediaElement) {
  for (const other of document.querySelectorAll<HTMLMediaElement>('video, audio'))
    if (other !== media && !other.paused && barOf(other)) other.pause()
}

export function togglePlay(media: HTMLMediaElement) {
  if (!media.paused) return media.pause()
  pauseOthers(media)
  // The promise is rejected when the browser refuses to play or a pause comes in between; the bar
  // needs no word of it, as it follows the element's events.
  media.play().catch(() => {})
  return undefined
}

/**
 * The duration is NaN before the metadata is there and infinite for some recordings. Both count as
 * 0, so until a length is known `moveTo` can only go to the start.
 */
const lengthOf = ({ duration }: HTMLMediaElement) => (Number.isFinite(duration) ? duration : 0)

const moveTo = (media: HTMLMediaElement, seconds: number) => {
  media.currentTime = Math.min(lengthOf(media), Math.max(0, seconds))
}

function nextSpeed(media: HTMLMediaElement) {
  // A rate that isn't in the list has index -1, so the next press sets it to 1.
  media.playbackRate = SPEEDS[(SPEEDS.indexOf(media.playbackRate) + 1) % SPEEDS.length] ?? 1
}

function mute(media: HTMLMediaElement) {
  media.muted = !media.muted
}

const asideButton = (video: HTMLVideoElement) => html`
  <span class="aside">${iconButton(PictureInPicture2, 'Play beside other windows', () => video.requestPictureInPicture().catch(() => {}))}</span>`

/**
 * Drawn wholly from the element's present state. The buttons change only the element, whose events
 * then bring `show` here again, so the bar keeps no state that could differ.
 */
const bar = (media: HTMLMediaElement) => {
  const { currentTime, paused, muted, playbackRate } = media
  const isVideo = media instanceof HTMLVideoElement
  const length = lengthOf(media)
  const toggle = () => togglePlay(media)
  const seek = ({ target }: Event) => target instanceof HTMLInputElement && moveTo(media, Number(target.value))
  const says = paused ? 'Play' : 'Pause'
  return html`
    ${isVideo && paused ? html`<button type="button" class="first-play" tabindex="-1" aria-hidden="true" @click=${toggle}>${icon(Play)}</button>` : nothing}
    <div>
      ${iconButton(paused ? Play : Pause, says, toggle)}
      <input type="range" min="0" max=${length || 1} step="0.1" .value=${String(currentTime)} aria-label="Position" aria-valuetext="${clock(currentTime)} of ${clock(length)}" @input=${seek}>
      <time>${clock(currentTime)}${length ? ` / ${clock(length)}` : ''}</time>
      <button type="button" class="speed" aria-label="Speed" data-tip="Speed" @click=${() => nextSpeed(media)}>${playbackRate}×</button>
      ${isVideo ? iconButton(muted ? VolumeX : Volume2, muted ? 'Sound on' : 'Sound off', () => mute(media)) : nothing}
      ${isVideo && document.pictureInPictureEnabled ? asideButton(media) : nothing}
    </div>`
}

/**
 * Takes anything with a `target`, so that `beginTransport` can call it without an event. Elements
 * that have no bar are passed over.
 */
function show({ target: media }: { target: EventTarget | null }) {
  const place = media instanceof HTMLMediaElement && barOf(media)
  if (!place) return
  place.classList.toggle('plays', !media.paused)
  render(bar(media), place)
}

/** Recordings don't say how long they are until someone has looked up their end. */
function findEnd({ target: media }: Event) {
  if (!(media instanceof HTMLMediaElement) || !barOf(media) || media.duration !== Number.POSITIVE_INFINITY) return
  // Listening starts before the jump below, which makes the browser look for the end. Once it
  // finds a length, the recording goes back to its start; `once` keeps later changes of length
  // from rewinding it.
  media.addEventListener('durationchange', () => moveTo(media, 0), { once: true })
  media.currentTime = Number.MAX_SAFE_INTEGER
}

/** What keys do while a player has the focus. Its own buttons and sliders keep theirs. */
export function playerKeys(event: KeyboardEvent) {
  const { currentTarget, target, key } = event
  const media = currentTarget instanceof Element && currentTarget.querySelector<HTMLMediaElement>('video, audio')
  // Arrows in a slider move that slider, and combinations with Ctrl, Meta or Alt are left to the
  // browser.
  if (
    !media ||
    event.ctrlKey ||
    event.metaKey ||
    event.altKey ||
    (target instanceof HTMLInputElement && /^Arrow/.test(key))
  )
    return
  // Held between 0 and 1, as the browser throws on a volume outside that range.
  const volume = (by: number) => () => (media.volume = Math.min(1, Math.max(0, media.volume + by)))
  const keys: Readonly<Record<string, () => unknown>> = {
    k: () => togglePlay(media),
    m: () => mute(media),
    f: () => media.parentElement?.querySelector<HTMLElement>('[data-bmvexpand]')?.click(),
    ArrowLeft: () => moveTo(media, media.currentTime - LEAP),
    ArrowRight: () => moveTo(media, media.currentTime + LEAP),
    ...(target === media && {
      ' ': () => togglePlay(media),
      // Space, Enter and the volume arrows count only while the element itself has the focus. On a
      // button inside the player, Space and Enter must still press that button.
      Enter: () => togglePlay(media),
      ArrowUp: volume(LOUDER),
      ArrowDown: volume(-LOUDER),
    }),
  }
  const run = keys[key]
  // Leaves before the event is stopped, so keys without a meaning here work as usual.
  if (!run) return
  event.preventDefault()
  event.stopPropagation()
  run()
}

/**
 * Held weakly, so a player that left the page isn't kept in memory by its timer's entry.
 */
const timers = new WeakMap<Element, number>()

/** Someone is there: the controls show. */
export function wake({ currentTarget: player }: Event) {
  if (!(player instanceof HTMLElement)) return
  player.dataset.awake = ''
  // Each sign of life starts the 2.5 seconds anew; an older timer left running would hide the
  // controls too early.
  clearTimeout(timers.get(player))
  timers.set(
    player,
    window.setTimeout(() => delete player.dataset.awake, STAYS),
  )
}

/** Where the controls of the element before it stand. */
export const transport = () => html`<div class="transport"></div>`

/** For an element that was just put in the page. */
export const beginTransport = (media?: Element) => media && show({ target: media })

const TOLD = [
  'play',
  'pause',
  'ended',
  'timeupdate',
  'seeking',
  'durationchange',
  'volumechange',
  'ratechange',
  'emptied',
]

export function followTransport() {
  // Media events don't bubble, so one listener on the document hears them only in the capture
  // phase. That also covers players added later.
  for (const event of TOLD) document.addEventListener(event, show, true)
  document.addEventListener('loadedmetadata', findEnd, true)
}
