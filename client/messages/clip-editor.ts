/** The clip editor: a stretch of a video from this device, captioned and made smaller, sent as a clip without sound. */
import './clip-editor.css'
import { html } from 'lit-html'
import { Scissors } from 'lucide'
import { canFilm, capMime, filmSurface, writeOver } from '../media/film.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { fieldsOf } from '../page/fields.ts'
import { fmtSize } from '../page/format.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { postingHere } from './made-media.ts'

/**
 * Cuts a stretch out of a chosen video by playing it onto a canvas and filming that canvas, then
 * posts the result. `pick` loads the file and finds its length, the sliders choose the stretch,
 * and `send` leads through rendering, uploading and closing. `status` doubles as the lock: while
 * it holds words the controls are disabled and a second `send` does nothing. `shown` puts the
 * canvas in the preview's place for the time of the render, and both are cleared at the end,
 * whatever the outcome.
 */
const ID = 'clip-editor'
const PLAYABLE = /\.(mp3|wav|ogg|oga|m4a|mp4|webm|mov|m4v|flac|opus)$/i
const UNPLAYABLE = '⚠️ That format lists but browsers cannot play it (use mp3/wav/ogg/m4a/mp4).'
const WIDE = 640
/**
 * The least height of the canvas, also used when the video tells no width.
 */
const LEAST_HIGH = 360
/**
 * Milliseconds between drawings, for about 30 pictures a second.
 */
const FRAME = 1_000 / 30
const PATIENCE = 3_000
/** Fewer bytes than this hold no picture. */
const EMPTY = 2_000
const RATES = [
  [8_000_000, 'Best quality'],
  [4_000_000, 'Balanced'],
  [1_500_000, 'Small file'],
] as const
const BALANCED = 4_000_000

/** The chosen file stays between openings. Its length is 0 until it is known. */
const clipEdit = { url: '', name: '', dur: 0 }
let status = ''
/** What is being recorded stands in for the preview. */
let shown: HTMLCanvasElement | undefined
let range = 'Full clip'

const preview = Object.assign(document.createElement('video'), {
  controls: true,
  playsInline: true,
  ariaLabel: 'Preview',
})

const typed = (id: string) => document.querySelector<HTMLInputElement | HTMLSelectElement>(`#clip-${id}`)?.value ?? ''
const seconds = (value: number) => `${value.toFixed(1)}s`

/**
 * Waits for an event, but an error or three seconds end the wait too. It never rejects, so callers
 * have to look at the player's state afterwards.
 */
const settled = (player: HTMLVideoElement, event: string) =>
  new Promise<void>((done) => {
    player.addEventListener(event, () => done(), { once: true })
    player.addEventListener('error', () => done(), { once: true })
    setTimeout(done, PATIENCE)
  })

function say(words: string) {
  status = words
  repaint()
}

/** The stretch as parts of the whole. The sliders may cross. */
function clipEditRange(): [number, number] {
  // Slider values from 0 to 100 become parts from 0 to 1. With 80 and 30 the result is 0.3 and
  // 0.8, the same as with 30 and 80.
  const ends = [Number(typed('start')) / 100, Number(typed('end')) / 100]
  const [a, b] = [Math.min(...ends), Math.max(...ends)]
  const { dur } = clipEdit
  // For a video of 20 seconds, 0.3 and 0.8 read "6.0s → 16.0s (10.0s)".
  range = dur ? `${seconds(a * dur)} → ${seconds(b * dur)} (${seconds((b - a) * dur)})` : 'Full clip'
  repaint()
  return [a, b]
}

/** Recordings often don't say how long they are: their end has to be looked for. */
async function lengthOf(player: HTMLVideoElement) {
  // Waits only when the metadata is still to come, because an event that has passed would not fire
  // again.
  if (player.readyState < player.HAVE_METADATA) await settled(player, 'loadedmetadata')
  if (player.duration === Number.POSITIVE_INFINITY) {
    player.currentTime = Number.MAX_SAFE_INTEGER
    await settled(player, 'seeked')
    // Back to the beginning, or the preview would stand at its last picture.
    player.currentTime = 0
  }
  // A length that is still infinite or not a number becomes 0, which means unknown.
  return Number.isFinite(player.duration) ? player.duration : 0
}

/**
 * Sets the value itself, because a slider that was moved no longer follows its default value.
 */
function resetSliders() {
  for (const [id, value] of Object.entries({ start: '0', end: '100' })) {
    const slider = document.querySelector<HTMLInputElement>(`#clip-${id}`)
    if (slider) slider.value = value
  }
}

async function pick({ target }: Event) {
  const file = target instanceof HTMLInputElement ? target.files?.[0] : undefined
  if (!file) return
  // Judged by the name alone and only a warning: the file is loaded all the same.
  if (!PLAYABLE.test(file.name)) toast(UNPLAYABLE)
  // Frees the former file, which its address would otherwise hold in memory.
  URL.revokeObjectURL(clipEdit.url)
  const url = URL.createObjectURL(file)
  Object.assign(clipEdit, { url, name: file.name, dur: 0 })
  preview.src = url
  range = 'Full clip'
  resetSliders()
  say('')
  const dur = await lengthOf(preview)
  // Another file was picked during the wait, and this length does not belong to it.
  if (clipEdit.url !== url) return
  clipEdit.dur = dur
  range = dur ? `Full clip (${seconds(dur)})` : 'Full clip'
  repaint()
}

/** Plays the stretch by itself, so that nobody's hand on the preview gets into the clip. */
async function render(caption: string, rate: number, [from, long]: readonly [number, number]) {
  const { url, dur } = clipEdit
  const player = Object.assign(document.createElement('video'), { muted: true, playsInline: true, src: url })
  await settled(player, 'loadeddata')
  // The wait above also ends on an error, so this is where a file that cannot be decoded is told
  // apart.
  if (player.error) throw new Error(UNPLAYABLE.slice('⚠️ '.length))
  const { videoWidth: width, videoHeight: height } = player
  // Keeps the proportions at a width of 640: 1920 by 1080 gives 360, 1080 by 1920 gives 1138.
  const high = width ? Math.max(LEAST_HIGH, Math.round((WIDE * height) / width)) : LEAST_HIGH
  const surface = Object.assign(document.createElement('canvas'), { width: WIDE, height: high })
  const pen = surface.getContext('2d')
  if (!pen) throw new Error('Recording not supported in this browser')
  const draw = () => {
    // Once the video has stopped, the last picture stays on the canvas.
    if (player.ended || player.paused) return
    pen.drawImage(player, 0, 0, WIDE, high)
    writeOver(pen, caption, [WIDE / 2, high - 26], { font: 'bold 26px system-ui, sans-serif', edge: 5, shade: 0.8 })
  }
  // Listens before the seek begins, so the event cannot be missed.
  const sought = settled(player, 'seeked')
  // Starts at least 0.2 seconds before the end, so there is something to play: in a video of 10
  // seconds, a start at 10 becomes 9.8.
  player.currentTime = Math.min(from, Math.max(0, dur - 0.2))
  await sought
  await player.play().catch(() => {})
  draw()
  shown = surface
  repaint()
  const drawing = setInterval(draw, FRAME)
  try {
    const mimeType = capMime(['video/webm;codecs=vp9', 'video/webm'])
    return await filmSurface(surface, mimeType ? { mimeType, videoBitsPerSecond: rate } : {}, long)
  } finally {
    // Runs after a failed recording too: the timer would otherwise go on drawing, and the player
    // would keep hold of the file.
    clearInterval(drawing)
    player.pause()
    player.removeAttribute('src')
  }
}

async function send() {
  if (shown || status) return undefined
  if (!clipEdit.url) return toast('Pick a video first')
  if (!canFilm()) return toast('⚠️ Recording not supported in this browser')
  const [a, b] = clipEditRange()
  // Half a second is the least, even where both sliders meet. With 0.3 and 0.8 of 20 seconds it is
  // 10.
  const long = Math.max(0.5, (b - a) * clipEdit.dur)
  // Fetched before the long render, so the way to post is settled at the press and not when the
  // clip is ready.
  const post = postingHere()
  preview.pause()
  say(`✂️ Rendering ${seconds(long)}… (keep this open)`)
  try {
    const caption = typed('caption').trim().slice(0, 80)
    // The start goes over in seconds, not as a part of the whole. A quality that cannot be read as
    // a number falls back to the balanced one.
    const clip = await render(caption, Number(typed('rate')) || BALANCED, [a * clipEdit.dur, long])
    if (clip.size < EMPTY) throw new Error('render came out empty — try a shorter segment')
    say(`📤 Uploading (${fmtSize(clip.size)})…`)
    // When posting fails the dialog stays open with its choices, and the `finally` below still
    // unlocks it.
    if (!(await post(new File([clip], 'brimlake-clip.webm', { type: 'video/webm' })))) return undefined
    closeDialog(ID)
    toast('✂️ Clip sent')
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  } finally {
    // Cleared before `say`, whose repaint then brings the preview back.
    shown = undefined
    say('')
  }
  return undefined
}

const { select } = fieldsOf('clip')

/**
 * Binds only the default value, so a repaint while the person drags does not put the handle back.
 */
const slider = (id: string, words: string, value: string) => html`
  <label class="field"><span>${words}</span><input type="range" id="clip-${id}" min="0" max="100" .defaultValue=${value} @input=${clipEditRange}></label>`

const content = () => html`
  <h2>${label('✂️ Clip editor — trim, caption, compress, send', Scissors)}</h2>
  <div class="line">
    <button type="button" ?disabled=${!!status} @click=${() => document.querySelector<HTMLElement>('#clip-file')?.click()}>${label('🎬 Pick a video…')}</button>
    <span class="hint">${clipEdit.name}</span>
    <input type="file" id="clip-file" accept="video/*" hidden @change=${pick}>
  </div>
  <div class="screening" ?hidden=${!clipEdit.url}>${shown ?? preview}</div>
  <fieldset ?disabled=${!!status}>
    <div class="two">${slider('start', 'Start', '0')}${slider('end', 'End', '100')}</div>
    <p id="clip-range" class="hint">${range}</p>
    <div class="two">
      <label class="field"><span>Caption (optional)</span><input id="clip-caption" maxlength="80" autocomplete="off"></label>
      ${select('rate', 'Quality', RATES, BALANCED)}
    </div>
  </fieldset>
  <p id="clip-status" class="hint" role="status">${status}</p>
  <footer>
    ${closeButton(ID, 'Close')}
    <button type="button" id="clip-go" class="main" ?disabled=${!!status} @click=${send}>${label('📤 Process + send')}</button>
  </footer>`

export function openClipEditor() {
  // During a render the text keeps describing the stretch that is being made.
  if (!status) range = clipEdit.dur ? `Full clip (${seconds(clipEdit.dur)})` : 'Full clip'
  return dialog(ID, content)
}
