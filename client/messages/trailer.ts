/** A server's trailer: the newest pictures and clips in view, cut to one short silent film and posted. */
import { html, nothing } from 'lit-html'
import type { Attachment } from '../../common/records/message.ts'
import { canFilm, film } from '../media/film.ts'
import { U } from '../page/address.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { fmtSize } from '../page/format.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { postingHere } from './made-media.ts'

interface TrailerPick {
  url: string
  mime: string
  label: string
}

const MOST = 5
/** How long each one shows, in milliseconds. */
const EACH = 3_000
/**
 * About 33 ms, in step with the 30 frames a second that the canvas stream is asked for.
 */
const FRAME = 1_000 / 30
const PATIENCE = 8_000
const WIDE = 640
const HIGH = 360
/** Fewer bytes than this hold no picture. */
const EMPTY = 2_000
const FILE = 'brimlake-trailer.webm'

/**
 * These three outlive the dialog: it can be closed and opened again during a render and still show
 * how far that is.
 */
let trailerPicks: readonly TrailerPick[] = []
let status = ''
let rendering = false

const isFilm = ({ mime }: Pick<Attachment, 'mime'>) => mime.startsWith('video/')

/** From the newest message back: the first picture or clip of each, and none twice. */
function picksIn(messages: typeof S.messages) {
  const picks: TrailerPick[] = []
  for (const { authorId, content, attachments } of messages.toReversed()) {
    // An attachment without a type counts as an empty one and doesn't match.
    const shown = attachments?.find(({ mime = '' }) => /^(video|image)\//.test(mime))
    if (!shown || picks.some(({ url }) => url === shown.url)) continue
    const words = (content || shown.name || '').slice(0, 40)
    picks.push({ url: shown.url, mime: shown.mime, label: `${nameOf(authorId, S.guildId)}: ${words}` })
    if (picks.length === MOST) break
  }
  return picks
}

const wait = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))

/** Until it can be shown, can't be, or has taken too long. */
const ready = (element: HTMLElement, event: string) =>
  Promise.race([
    new Promise<void>((done) => {
      element.addEventListener(event, () => done(), { once: true })
      element.addEventListener('error', () => done(), { once: true })
    }),
    wait(PATIENCE),
  ])

type Pen = CanvasRenderingContext2D

/** What never loaded leaves the picture before it. */
function draw(pen: Pen, picture: CanvasImageSource) {
  try {
    pen.drawImage(picture, 0, 0, WIDE, HIGH)
  } catch {}
}

/**
 * Copies the clip to the canvas frame by frame, for three seconds or until it ends. It is muted
 * because browsers may refuse to start sound by themselves, and asked for with crossOrigin because
 * a canvas that took in foreign pixels without permission can't be captured.
 */
async function playFilm(pen: Pen, url: string) {
  const film = document.createElement('video')
  Object.assign(film, { muted: true, playsInline: true, preload: 'auto', crossOrigin: 'anonymous', src: U(url) })
  await ready(film, 'canplay')
  // A clip that won't play still gets its turn: the loop below goes on with whatever frame there
  // is.
  await film.play().catch(() => {})
  // Taken after the wait for loading, so a slow clip still gets its full three seconds.
  const until = performance.now() + EACH
  do {
    draw(pen, film)
    await wait(FRAME)
  } while (performance.now() < until && !film.ended)
  film.pause()
  film.removeAttribute('src')
}

async function showPicture(pen: Pen, url: string) {
  const picture = new Image()
  picture.crossOrigin = 'anonymous'
  // Listening starts before the address is set, so the event can't be missed. crossOrigin also has
  // to come first, since setting the address begins the fetch.
  const loaded = ready(picture, 'load')
  picture.src = U(url)
  await loaded
  draw(pen, picture)
  await wait(EACH)
}

function caption(pen: Pen, words: string) {
  pen.fillStyle = 'rgba(0, 0, 0, 0.55)'
  // The strip covers the lowest 44 pixels, from 316 to 360. The words are centred at 320, half the
  // width, with their baseline at 344.
  pen.fillRect(0, HIGH - 44, WIDE, 44)
  Object.assign(pen, { fillStyle: '#fff', font: 'bold 20px sans-serif', textAlign: 'center' })
  pen.fillText(words.slice(0, 48), 320, 344)
}

/**
 * Records in real time from one canvas, so the picks have to take turns: five full ones need at
 * least 15 seconds, and loading comes on top.
 */
async function record(picks: readonly TrailerPick[]) {
  const canvas = Object.assign(document.createElement('canvas'), { width: WIDE, height: HIGH })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('Recording not supported here')
  const { stop } = film(canvas.captureStream(30), { mimeType: 'video/webm', videoBitsPerSecond: 4_000_000 })
  for (const pick of picks) {
    await (isFilm(pick) ? playFilm(pen, pick.url) : showPicture(pen, pick.url))
    caption(pen, pick.label)
    // A frame of it has to be taken before the next one covers it.
    await wait(FRAME * 2)
  }
  const trailer = new File([await stop()], FILE, { type: 'video/webm' })
  // Thrown so that render tells the person and posts nothing.
  if (trailer.size < EMPTY) throw new Error('render came out empty')
  return trailer
}

function tell(words: string) {
  status = words
  repaint()
}

/**
 * Refuses early when there is nothing to film or no way to film it. Later errors, from recording
 * or from posting, end in one toast.
 */
async function render() {
  if (!trailerPicks.length) return toast('Nothing to render')
  if (!canFilm()) return toast('⚠️ Recording not supported here')
  // Asked for before the long recording, during which the person may open another channel.
  const post = postingHere()
  // Turns the button off and keeps openTrailer from changing the picks meanwhile.
  rendering = true
  tell('🎬 Rendering montage… (keep this open)')
  try {
    const trailer = await record(trailerPicks)
    tell(`📤 Uploading (${fmtSize(trailer.size)})…`)
    // When posting reports failure the dialog stays open for another try.
    if (!(await post(trailer))) return
    closeDialog('trailer-modal')
    toast('🎬 Trailer posted')
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  } finally {
    // Also reached by the early return above, so the button works again after every outcome.
    rendering = false
    tell('')
  }
}

const row = (pick: TrailerPick, i: number) => html`
  <li><b>${i + 1}.</b> ${pick.label} <small>(${isFilm(pick) ? '3s clip' : '3s still'})</small></li>`

const content = () => html`
  <h2>${label('🎬 Server trailer — recent clips auto-cut')}</h2>
  <ul id="trailer-list">
    ${trailerPicks.length ? trailerPicks.map(row) : html`<li class="hint">No recent clips/images in view — open a media channel first.</li>`}
  </ul>
  <p class="hint" id="trailer-status" role="status">${status || nothing}</p>
  <footer>
    ${closeButton('trailer-modal')}
    <button type="button" class="main" id="trailer-render" ?disabled=${rendering} @click=${render}>Render + send</button>
  </footer>`

export function openTrailer() {
  if (!S.guildId) return toast('Open a server first')
  // The picks are taken at opening and stay as they are when messages arrive later. During a
  // render they and the status are left alone.
  if (!rendering) {
    trailerPicks = picksIn(S.messages)
    const { length } = trailerPicks
    status = length ? `${length} ${length === 1 ? 'segment' : 'segments'} queued.` : ''
  }
  return dialog('trailer-modal', content)
}
