/** The GIF studio: a painted still, animated here, to be recorded as a clip or made into a GIF. */
import './gif-studio.css'
import { html, nothing } from 'lit-html'
import { CircleDot } from 'lucide'
import { gifTierOf } from '../../common/capacities.ts'
import { canFilm, capMime, filmSurface } from '../media/film.ts'
import { drawGifFrame, drawNote, MOTIONS, type Scene } from '../media/gif-scene.ts'
import type { GifJob } from '../media/gif-worker.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { fieldsOf } from '../page/fields.ts'
import { fmtSize } from '../page/format.ts'
import { type Drawing, iconButton } from '../page/icons.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { onEnter } from '../page/press.ts'
import { saveFile } from '../page/save-file.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { postingHere } from './made-media.ts'

/**
 * One row of quality: size is the side of the square in pixels, frames the count for a GIF; clip
 * matters to recording alone.
 */
interface Spec extends Pick<GifJob, 'size' | 'dither' | 'pop'> {
  frames: number
  /** Seconds of a clip. */
  clip: number
  words: string
}

const FPS = 8
/**
 * The index is the GIF tier. Frame counts are FPS times seconds: 24 make 3 seconds, 64 make 8. The
 * tuple type promises a first row, so that spec() has one to fall back on for a tier outside the
 * table.
 */
const GIF_SPECS: readonly [Spec, ...Spec[]] = [
  { size: 240, frames: 24, clip: 4, dither: 'none', pop: false, words: 'free 240p · 4s clip' },
  { size: 320, frames: 32, clip: 6, dither: 'bayer', pop: false, words: 'T1 320p smooth · 6s clip' },
  { size: 480, frames: 40, clip: 8, dither: 'fs', pop: false, words: 'T2 480p pro · 8s clip' },
  { size: 480, frames: 48, clip: 10, dither: 'fs', pop: true, words: 'T3 480p HD 6s · 10s clip' },
  { size: 480, frames: 64, clip: 15, dither: 'fs', pop: true, words: 'T4 480p HD 8s · 15s clip' },
  { size: 640, frames: 64, clip: 20, dither: 'fs', pop: true, words: 'T5 640p ULTRA 8s · 20s clip' },
]
const spec = () => GIF_SPECS[gifTierOf(S.user)] ?? GIF_SPECS[0]

const GIF_IDEAS = [
  'Anime sunset over a neon city',
  'Cozy cabin in a snowstorm, warm windows',
  'Cyber samurai portrait, rain',
  'Cute blob crew party',
  'Space whale over purple nebula',
  'Retro arcade room, vaporwave',
  'Knight holding a glowing crystal',
  'Sleepy cat astronaut',
  'Cherry blossom storm, petals',
  'Volcano island at dusk, ember',
]

const NEEDS_ART = 'Make AI art first 🎨'
const HICCUP = 'provider hiccup'
const PATIENCE = 90_000
const SIZE = 480
const TOLD_EVERY = 8

/**
 * One state for the whole page, outside the dialog: the still, the last file and running work
 * outlive its closing.
 */
const gifState = {
  scene: { motion: 'kenburns', caption: '', t: 0, parts: [] } as Scene,
  /** Where the still is from. */
  url: '',
  raf: 0,
  busy: '' as '' | 'painting' | 'recording' | 'making' | 'sending',
  lastBlob: undefined as File | undefined,
  sent: false,
}

/**
 * Made once and put into each rendering of the studio, so a repaint doesn't wipe the picture. The
 * pen is null where the browser gives no 2D context, hence the checks for it.
 */
const surface = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE, ariaLabel: 'Preview' })
const pen = surface.getContext('2d')

const field = (id: string) => document.querySelector<HTMLInputElement>(`#gif-${id}`)

/**
 * A new still calls this again; cancelling first keeps a single loop, or t would advance twice for
 * each frame.
 */
function startGifLoop() {
  cancelAnimationFrame(gifState.raf)
  const next = () => {
    // The next frame is asked for before the check, so a loop that finds the canvas out of the
    // page idles, and wakes by itself when the dialog returns. While recording it draws
    // regardless, since the film is taken from this canvas.
    gifState.raf = requestAnimationFrame(next)
    // Nobody sees it while the dialog is closed.
    if (!pen || !(surface.isConnected || gifState.busy === 'recording')) return
    gifState.scene.t += 1 / 30
    drawGifFrame(pen, gifState.scene)
  }
  next()
}

function loadOnce(url: string, crossOrigin: string | null) {
  const image = Object.assign(new Image(), { crossOrigin })
  return new Promise<HTMLImageElement>((done, failed) => {
    image.onload = () => done(image)
    image.onerror = () => failed(new Error('image failed to load (provider hiccup or refused prompt)'))
    image.src = U(url)
  })
}

/** Where the host refuses what is drawn to be read, it can be seen all the same. */
function loadAiImage(url: string) {
  // One limit for both tries of loading together. The timer isn't cancelled, but a race that is
  // settled ignores its late failure.
  const late = new Promise<never>((_, failed) => {
    setTimeout(() => failed(new Error('load timed out after 90s')), PATIENCE)
  })
  // 'anonymous' asks for a CORS answer, which keeps the canvas readable. If that fails, the same
  // address is loaded without it: the picture shows, but the browser then refuses getImageData.
  return Promise.race([loadOnce(url, 'anonymous').catch(() => loadOnce(url, null)), late])
}

/** One thing at a time: its buttons rest meanwhile. */
async function busy(what: typeof gifState.busy, work: () => Promise<unknown>, failed = '') {
  // Painting sets the same flag, so it too keeps other work from starting; a second call is
  // dropped, not queued.
  if (gifState.busy) return
  gifState.busy = what
  repaint()
  try {
    await work()
  } catch (error) {
    toast(`⚠️ ${failed}${wordsOf(error)}`)
  } finally {
    gifState.busy = ''
    repaint()
  }
}

/**
 * Sets the flag itself instead of going through busy(), because progress and failure are also
 * written on the canvas.
 */
async function paint() {
  const prompt = field('prompt')?.value.trim()
  if (!prompt || !pen || gifState.busy) return
  // The running loop would draw its next frame over the note.
  cancelAnimationFrame(gifState.raf)
  drawNote(pen, '🎨 Painting…', 'free AI, ~30s — hang tight')
  gifState.busy = 'painting'
  repaint()
  try {
    const { url } = await api<{ url?: string }>('GET', path`/api/ai/image?prompt=${prompt}`)
    if (!url) throw new Error('no image URL returned')
    const img = await loadAiImage(url)
    // Only a still that has loaded replaces the former one. Motion and caption stay, while time
    // and parts start afresh.
    gifState.url = url
    Object.assign(gifState.scene, { img, t: 0, parts: [] })
    startGifLoop()
    toast('✅ Art ready — pick motion, then record! Click 🎨 AI Art again for a new variation.')
  } catch (error) {
    const words = wordsOf(error) || HICCUP
    drawNote(pen, '⚠️ Paint failed', words.slice(0, 60), 'Click 🎨 AI Art to try again')
    toast(`⚠️ ${words} — click 🎨 AI Art again for a fresh try.`)
  }
  gifState.busy = ''
  repaint()
}

function suggest() {
  const own = field('prompt')
  if (!own) return
  own.value = GIF_IDEAS[Math.floor(Math.random() * GIF_IDEAS.length)] ?? ''
  own.focus()
}

/**
 * Reads one pixel: the browser throws if a picture from another origin was drawn on the canvas
 * without CORS.
 */
function isReadable() {
  try {
    return !!pen?.getImageData(0, 0, 1, 1)
  } catch {
    return false
  }
}

function keep(blob: Blob, name: string) {
  gifState.lastBlob = new File([blob], name, { type: blob.type })
  gifState.sent = false
}

const kilobytes = ({ size }: Blob) => `${Math.round(size / 1_024)} KB`

function record() {
  if (!gifState.scene.img) return toast(NEEDS_ART)
  if (!isReadable()) return toast('⚠️ AI host blocked capture — screenshot the preview instead')
  if (!canFilm()) return toast('⚠️ Recording not supported in this browser')
  const mimeType = capMime()
  if (!mimeType) return toast('⚠️ No recorder support in this browser')
  return busy('recording', async () => {
    const { clip } = spec()
    toast(`⏺ Recording ${clip}s…`)
    const blob = await filmSurface(surface, { mimeType, videoBitsPerSecond: 4_000_000 }, clip)
    keep(blob, 'brimlake-clip.webm')
    toast(`✅ Clip ready (${kilobytes(blob)}) — download it or send it to chat!`)
  })
}

/**
 * Gives the browser a turn to show the toast and move the preview, which the drawing of frames
 * would otherwise hold up.
 */
const breath = () => new Promise((done) => setTimeout(done))

/** The scene's frames, drawn beside the preview, which goes on by itself. */
async function render({ size, frames }: Spec) {
  const own = Object.assign(document.createElement('canvas'), { width: size, height: size })
  const ownPen = own.getContext('2d', { willReadFrequently: true })
  if (!ownPen) throw new Error('no room to draw')
  // A copy with its own t and parts, so that rendering doesn't disturb the preview's.
  const scene: Scene = { ...gifState.scene, parts: [] }
  const drawn: Uint8ClampedArray[] = []
  for (let i = 0; i < frames; i++) {
    scene.t = gifState.scene.t + i / FPS
    drawGifFrame(ownPen, scene)
    // Raw pixels, 4 bytes each, all held until the GIF is made: 24 frames at 240 take about 5.5
    // MB, 64 at 640 about 105 MB.
    drawn.push(ownPen.getImageData(0, 0, size, size).data)
    // Only i = 7, 15, 23 and so on get past this: frames 8, 16 and 24 are told.
    if (i % TOLD_EVERY !== TOLD_EVERY - 1) continue
    toast(`🎞️ …frame ${i + 1}/${frames}`)
    await breath()
  }
  return drawn
}

function makeTrueGif() {
  if (!gifState.scene.img) return toast(NEEDS_ART)
  return busy('making', async () => {
    const own = spec()
    toast(`🎞️ Rendering true GIF (${own.frames} frames @ ${own.size}px, ${own.words})…`)
    const { makeGif } = await import('../media/gif-worker.ts')
    // The frames must follow the spread: the pixels take the place of the count. The delay is in
    // hundredths of a second, 100 / 8 = 12.5 cut to 12.
    const job = { ...own, frames: await render(own), delay: Math.floor(100 / FPS) }
    const gif = await makeGif(job, toast)
    keep(gif, 'brimlake-art.gif')
    saveFile(gif, 'brimlake-art.gif')
    toast(`✅ True GIF saved (${kilobytes(gif)}, ${own.words}) — send it to chat or keep the download!`)
  })
}

function send() {
  const file = gifState.lastBlob
  if (!file) return toast('Record a clip or export a GIF first 🎞️')
  const post = postingHere()
  const work = async () => {
    toast(`📤 Uploading ${file.name} (${fmtSize(file.size)})…`)
    // Without a truthy answer the file counts as unsent, and its button stays.
    if (!(await post(file))) return
    gifState.sent = true
    toast('✅ Sent to chat')
  }
  return busy('sending', work, 'Send failed: ')
}

function download() {
  const { lastBlob } = gifState
  if (lastBlob) saveFile(lastBlob, lastBlob.name)
}

function choose({ target }: Event) {
  // The change bubbles up from the select. Only an id found in MOTIONS is taken, and its parts
  // start empty.
  const motion = MOTIONS.find(([id]) => target instanceof HTMLSelectElement && id === target.value)?.[0]
  if (motion) Object.assign(gifState.scene, { motion, parts: [] })
}

function write({ target }: Event) {
  // No repaint is needed: the running loop draws from the same scene object.
  if (target instanceof HTMLInputElement) gifState.scene.caption = target.value
}

const { select } = fieldsOf('gif')

/** `wear` puts a picture behind the person's profile. */
export const gifStudio = (wear: (url: string) => unknown) => {
  const { busy: what, lastBlob, sent, scene } = gifState
  const { words, clip } = spec()
  const behind = () => (gifState.url ? wear(gifState.url) : toast(NEEDS_ART))
  // The parameter own names the work that this button starts. While painting, AI Art stays enabled
  // and is marked busy, and the others are disabled; a button without it is disabled during any
  // work.
  const button = (id: string, text: string, run: () => unknown, own = '', drawing?: Drawing) => html`
    <button type="button" id="gif-${id}" ?disabled=${!!what && what !== own} aria-busy=${!!own && what === own} @click=${run}>${label(text, drawing)}</button>`
  return html`
    <p id="gif-tier" class="hint">🎞️ Your GIF quality: ${words} (GIF Tiers raise res, dither, palette, length — 💎 Shop)</p>
    <div class="line">
      <input id="gif-prompt" maxlength="400" autocomplete="off" aria-label="What to paint" placeholder="A picture of…" @keydown=${onEnter(paint)}>
      ${iconButton('sparkles', 'Random prompt idea', suggest)}
      ${button('paint', '🎨 AI Art', paint, 'painting')}
    </div>
    <div class="stage">
      <div ?hidden=${!scene.img && !what}>${surface}</div>
      <div class="controls">
        <div @change=${choose}>${select('motion', 'Motion', MOTIONS, scene.motion)}</div>
        <label class="field"><span>Caption</span><input id="gif-caption" maxlength="60" autocomplete="off" .defaultValue=${scene.caption} @input=${write}></label>
        ${button('record', `⏺ Record ${clip}s clip`, record, 'recording', CircleDot)}
        ${button('true', '🎞️ True GIF', makeTrueGif, 'making', 'clip')}
        ${lastBlob ? button('download', '⬇ Download', download) : nothing}
        ${lastBlob && !sent ? button('send', '📤 Send to chat', send, 'sending') : nothing}
        ${button('behind', 'Still → background', behind)}
      </div>
    </div>
    <small>Clips save as .webm — upload them into chat like a GIF. Tip: .gif avatars/banners upload as-is, no Studio needed.</small>`
}
