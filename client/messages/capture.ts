/** Capturing a window or the whole screen: as a film or as pictures, to keep or to post. */
import './capture.css'
import { html, nothing } from 'lit-html'
import { AppWindow, CircleDot, Square } from 'lucide'
import type { CaptureSource } from '../../common/bridge.ts'
import { capTierOf } from '../../common/capacities.ts'
import { capMime, film, release } from '../media/film.ts'
import { desktopStream, pickedStream, pictureOf, type ScreenQuality, type Surface } from '../media/screen.ts'
import { U } from '../page/address.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fieldsOf } from '../page/fields.ts'
import { fmtSize } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { saveFile } from '../page/save-file.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { postingHere } from './made-media.ts'

/**
 * Records a shared window or screen as one WebM file, or saves still pictures, within the limits
 * of the person's capture tier. `start` gets a stream, `beginCapture` films it, and a timer keeps
 * the status line until the longest time is reached. Stopping only ends the filming; the file
 * arrives later in `finished`, through the promise that `film` gave. `running` is the one active
 * recording, `recorded` the last file, and the dialog is drawn from both together with `line` and
 * `sources`, so a change to them needs a repaint to be seen.
 */
interface Spec extends ScreenQuality {
  /** Bits per second. */
  rate: number
  /** Seconds. */
  longest: number
  words: string
}

/** The first is of tier 1. */
const CAP_SPECS: readonly Spec[] = [
  { width: 1280, height: 720, frameRate: 30, rate: 2_500_000, longest: 60, words: 'T1 720p · 60s' },
  { width: 1920, height: 1080, frameRate: 30, rate: 5_000_000, longest: 120, words: 'T2 1080p · 2min' },
  { width: 2560, height: 1440, frameRate: 30, rate: 8_000_000, longest: 300, words: 'T3 1440p · 5min' },
  { width: 3840, height: 2160, frameRate: 30, rate: 12_000_000, longest: 600, words: 'T4 4K · 10min' },
  { width: 7680, height: 4320, frameRate: 60, rate: 40_000_000, longest: 1_200, words: 'T5 8K-request · 20min' },
]

const ID = 'capture'
const FILE = 'brimlake-capture.webm'
const PRESET = 'bm_cappreset'
const TICK = 500
const BETWEEN_SHOTS = 400
/** What is shared takes a moment to show. */
const FIRST_PICTURE = 600

const capTierCli = () => capTierOf(S.user)
/**
 * Tier 1 reads index 0. Tier 0 reads index -1, which is undefined, and callers take that as having
 * no right to capture.
 */
const spec = () => CAP_SPECS[capTierCli() - 1]
const isEco = () => lsGet(PRESET) === 'eco'
/**
 * Eco turns the 5,000,000 bits per second of tier 2 into 2,500,000.
 */
const capPresetMult = () => (isEco() ? 0.5 : 1)

interface Running {
  stream: MediaStream
  stop: () => Promise<Blob>
  timer: number
}
/**
 * Set only while a recording goes on. Late events compare it with their own recording before they
 * act.
 */
let running: Running | undefined
/** The last recording, until the next one takes its place. */
let recorded: File | undefined
let line = ''
/**
 * A text tells how the listing stands, an array holds windows to offer, and an empty text shows
 * nothing.
 */
let sources: readonly CaptureSource[] | string = ''

/**
 * One lasting element, so a repaint puts the same player back and the picture goes on. Being muted
 * also lets it play without a press.
 */
const preview = Object.assign(document.createElement('video'), { muted: true, playsInline: true, ariaLabel: 'Preview' })

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))
const kilobytes = ({ size }: Blob) => `${Math.round(size / 1_024)} KB`

async function play(player: HTMLVideoElement, stream: MediaStream) {
  player.srcObject = stream
  // A refused playback is swallowed, so it does not end the recording or the screenshot that asked
  // for it.
  await player.play().catch(() => {})
}

/** What was recorded so far is kept in every case. */
function stopCapture() {
  // Starting a recording calls this too, so having nothing to stop is ordinary.
  if (!running) return
  clearInterval(running.timer)
  // The answer is not awaited here, since `finished` gets the file by the other promise.
  running.stop()
  // Cleared before the repaint, so that the dialog drops its stop button and preview.
  running = undefined
  preview.pause()
  preview.srcObject = null
  line = ''
  repaint()
}

function finished(blob: Blob) {
  recorded = new File([blob], FILE, { type: 'video/webm' })
  // A newer recording may already be running when this file arrives; the line then belongs to that
  // one's clock.
  if (!running) line = `✅ ${kilobytes(blob)} ready`
  toast(`✅ Capture ready (${kilobytes(blob)})`)
  repaint()
}

function beginCapture(stream: MediaStream, { rate, longest }: Spec) {
  const mimeType = capMime()
  if (!mimeType) {
    // The stream is open by now, so leaving without a release would keep the screen shared.
    release(stream)
    return toast('⚠️ No recorder support in this browser')
  }
  // `start` has stopped the former recording already, but another one may have begun while this
  // one waited for its stream.
  stopCapture()
  const { stop, recorded: ready } = film(stream, {
    mimeType,
    videoBitsPerSecond: Math.floor(rate * capPresetMult()),
  })
  const began = Date.now()
  // Time is read from the clock, not counted in ticks, so late timers add up to no error. At tier
  // 1 a tick after 60.2 seconds floors to 60 and stops the recording.
  const tell = () => {
    const seconds = Math.floor((Date.now() - began) / 1_000)
    if (seconds >= longest) return stopCapture()
    line = `⏺ Recording ${seconds}s / ${longest}s`
    return repaint()
  }
  // This object is the mark of this recording: when an earlier stream ends late, `running` is no
  // longer the same object and the newer recording goes on.
  const own = { stream, stop, timer: window.setInterval(tell, TICK) }
  running = own
  // The person may also end it where the system shows that something is shared.
  stream.getVideoTracks()[0]?.addEventListener('ended', () => running === own && stopCapture())
  // The file comes this way whether the button, the time limit or the end of sharing stopped the
  // recording.
  ready.then(finished)
  play(preview, stream)
  // The first call is made at once, so the dialog changes without waiting for the first tick. It
  // needs `running` to be set.
  return tell()
}

/** Begins with the stream that `ask` answers. */
async function start(ask: (quality: Spec) => Promise<MediaStream>, otherwise: string, name = '') {
  // Read once, so the question to the system and the recording use the same limits even if the
  // tier changes in between.
  const own = spec()
  if (!own) return toast('Screen capture needs Capture Tier 1+ (💎 Shop → Upgrades)')
  // This happens before the person is asked, so a cancelled choice still leaves the former
  // recording ended, with its file kept.
  stopCapture()
  try {
    const stream = await ask(own)
    if (name) toast(html`📹 Capturing <b>${name}</b> natively`)
    return beginCapture(stream, own)
  } catch (error) {
    return toast(`⚠️ ${wordsOf(error) || otherwise}`)
  }
}

const startDesktopCapture = ({ id, name }: CaptureSource) =>
  start((quality) => desktopStream(id, quality), 'desktop capture failed', name)

/**
 * Browsers leave `mediaDevices` out on pages that are not secure, so its presence is looked at
 * first.
 */
const canShare = () => !!navigator.mediaDevices && 'getDisplayMedia' in navigator.mediaDevices

function startCapture(surface: Surface) {
  // Without a tier this check is passed over, and `start` tells about the missing tier instead of
  // the missing HTTPS.
  if (spec() && !canShare())
    return toast('📹 Screen capture needs a secure page (HTTPS) — the desktop app always qualifies')
  return start((quality) => pickedStream(surface, quality), 'capture cancelled')
}

async function saveShot(player: HTMLVideoElement, number: number) {
  // From tier 2 on the name carries a number, even for a single picture, which is number 1.
  saveFile(await pictureOf(player), capTierCli() > 1 ? `brimlake-shot-${number}.png` : 'brimlake-shot.png')
}

/** From what is being recorded: as many as the tier's number. */
async function burst(most: number) {
  for (let number = 1; number <= most && running; number++) {
    // The first picture is taken at once. At tier 3 the other two each follow at least 400 ms
    // after the one before was saved.
    if (number > 1) await wait(BETWEEN_SHOTS)
    await saveShot(preview, number)
  }
  toast(`📸 ${most} ${most === 1 ? 'screenshot' : 'screenshots'} saved`)
}

async function single() {
  if (!canShare()) throw new Error('screenshots need a secure page (HTTPS)')
  // Asked outside the `try`, because a refusal leaves no stream to release.
  const stream = await navigator.mediaDevices.getDisplayMedia({ video: true })
  try {
    const player = Object.assign(document.createElement('video'), { muted: true, playsInline: true })
    await play(player, stream)
    await wait(FIRST_PICTURE)
    await saveShot(player, 1)
  } finally {
    // Runs after a failed picture as well, so that sharing ends in either case.
    release(stream)
  }
  toast('📸 Screenshot saved')
}

async function capShot({ currentTarget }: Event) {
  const tier = capTierCli()
  if (!tier) return toast('Screenshots need Capture Tier 1+ (💎 Shop)')
  return attempt(() => (running ? burst(tier) : single()), currentTarget)
}

async function post({ currentTarget }: Event) {
  // Held in a constant, since a new recording may replace `recorded` while this one uploads.
  const file = recorded
  if (!file) return toast('Record something first 📹')
  const send = postingHere()
  return attempt(async () => {
    toast(html`⏫ Uploading <b>${file.name}</b> (${fmtSize(file.size)})…`)
    if (await send(file, '')) toast('📤 Posted to chat')
  }, currentTarget)
}

async function refreshCapSources() {
  // Without the desktop bridge `sources` stays empty, and the dialog offers only the two general
  // buttons.
  if (!globalThis.brimlakeCapture) return
  sources = 'Loading windows…'
  try {
    const found = await globalThis.brimlakeCapture.sources()
    sources = found.length ? found : 'No windows found.'
  } catch {
    sources = '⚠️ Could not list windows'
  }
  repaint()
}

const tile = (source: CaptureSource) => html`
  <button type="button" @click=${() => startDesktopCapture(source)}>
    ${source.thumb ? html`<img src=${U(source.thumb)} alt="">` : html`<i>${icon('device')}</i>`}<span>${source.name}</span>
  </button>`

const grid = () => {
  if (!sources) return nothing
  return typeof sources === 'string'
    ? html`<p class="hint">${label(sources)}</p>`
    : html`<div id="cap-sources">${sources.map(tile)}</div>`
}

function choosePreset({ target }: Event) {
  if (!(target instanceof HTMLSelectElement)) return
  lsSet(PRESET, target.value)
  // The stored choice is read back for the words. It counts from the next recording on, as the
  // rate is worked out when filming begins.
  toast(isEco() ? '🌱 Eco preset — half bitrate' : '📹 Max preset — full tier bitrate')
}

const PRESETS = [
  ['max', 'Max (tier bitrate)'],
  ['eco', 'Eco (half bitrate, small files)'],
] as const
const { select } = fieldsOf('cap')

const content = () => {
  const own = spec()
  // An older file is kept during a new recording, but its buttons are hidden until that one stops.
  const isDone = !running && !!recorded
  return html`
    <h2>${label('📹 Capture — record your screen', 'camera')}</h2>
    <p id="cap-tier" class="hint">${own ? `📹 Your quality: ${own.words} (Capture Tiers raise it — 💎 Shop)` : 'Screen capture needs Capture Tier 1+ — see 💎 Shop → Upgrades.'}</p>
    ${grid()}
    <div class="screening" ?hidden=${!running}>${preview}</div>
    <div class="line" ?hidden=${!line}>
      <p id="cap-time" role="status">${label(line, running ? CircleDot : undefined)}</p>
      ${running ? html`<button type="button" id="cap-stop" class="danger" @click=${stopCapture}>${label('⏹ Stop', Square)}</button>` : nothing}
    </div>
    <div class="line">
      <button type="button" id="cap-window" @click=${() => startCapture('window')}>${label('🪟 Capture window', AppWindow)}</button>
      <button type="button" id="cap-screen" @click=${() => startCapture('monitor')}>${label('🖥️ Capture screen')}</button>
      <button type="button" id="cap-shot" @click=${capShot}>${label('📸 Screenshot', 'camera')}</button>
    </div>
    ${
      isDone
        ? html`<div class="line" id="cap-done">
          <button type="button" id="cap-save" @click=${() => recorded && saveFile(recorded, FILE)}>${label('⬇ Download')}</button>
          <button type="button" id="cap-post" class="main" @click=${post}>${label('📤 Post to chat')}</button>
        </div>`
        : nothing
    }
    <div @change=${choosePreset}>${select('preset', 'Preset', PRESETS, isEco() ? 'eco' : 'max')}</div>
    <small>Your browser asks what to share — pick a window or the whole screen there too. Needs HTTPS or localhost. Quality + max length follow your Capture Tier.</small>
    <footer>${closeButton(ID, 'Close')}</footer>`
}

export function openCapture() {
  // Not awaited: the dialog opens at once and the windows appear when they are found.
  refreshCapSources()
  return dialog(ID, content)
}
