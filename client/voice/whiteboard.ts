/** The whiteboard: a drawing of one's own, which the others in the call see and draw on as well. */
import './whiteboard.css'
import { html } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import type { VoiceSignal } from '../../common/records/voice.ts'
import { uploadAttachment } from '../media/upload.ts'
import { openPlace } from '../messages/place.ts'
import { sendMessage } from '../messages/send.ts'
import { when } from '../page/announce.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { call } from './call.ts'

/** In the board's own pixels, or from 0 to 1 on the way to others. */
type Point = readonly [x: number, y: number]

/**
 * The drawing always has this many pixels, however large the board is shown. Everything drawn uses
 * them, and pointOf and fraction convert at the edges.
 */
const WIDTH = 640
const HEIGHT = 360
/**
 * Milliseconds that have to pass between two reports of a pointer that isn't drawing.
 */
const REPORT_EVERY = 300
/**
 * Milliseconds until another's pointer vanishes if no new report of it comes.
 */
const POINTER_STAYS = 2_500

/**
 * Made once and kept outside the dialog, so the drawing is still there when the board is closed
 * and opened again.
 */
const board = Object.assign(document.createElement('canvas'), { id: 'wb-canvas', width: WIDTH, height: HEIGHT })
/**
 * All drawing shares this one context, whose styles stay as last set. Each function therefore sets
 * the styles it needs before it draws.
 */
const pen = board.getContext('2d') as CanvasRenderingContext2D
const own = { color: '#5865f2', size: 4, template: 'blank' }

/**
 * Gathers all segments into one path and strokes it once. The flat ends are set each time because
 * stroke leaves round ones behind.
 */
function lines(color: string, width: number, segments: readonly (readonly [number, number, number, number])[]) {
  Object.assign(pen, { strokeStyle: color, lineWidth: width, lineCap: 'butt' })
  pen.beginPath()
  for (const [x, y, toX, toY] of segments) {
    pen.moveTo(x, y)
    pen.lineTo(toX, toY)
  }
  pen.stroke()
}

/**
 * Counts from the first value in even steps, including the last if a step lands on it. From 0 to
 * 640 that gives 21 values ending at 640; from 0 to 360 it gives 12, ending at 352.
 */
const steps = (from: number, to: number, size = 32) =>
  Array.from({ length: Math.floor((to - from) / size) + 1 }, (_, i) => from + i * size)

function write(text: string, x: number, y: number) {
  Object.assign(pen, { fillStyle: '#9aa3b5', font: '14px sans-serif' })
  pen.fillText(text, x, y)
}

/**
 * The keys are the values of the select and of own.template. Each function draws onto the white
 * ground that layTemplate has just laid.
 */
const TEMPLATES: Readonly<Record<string, readonly [name: string, draw: () => void]>> = {
  blank: ['Blank', () => {}],
  grid: [
    'Grid',
    () =>
      lines('#d5dae6', 1, [
        ...steps(0, WIDTH).map((x) => [x, 0, x, HEIGHT] as const),
        ...steps(0, HEIGHT).map((y) => [0, y, WIDTH, y] as const),
      ]),
  ],
  dots: [
    'Dots',
    () => {
      pen.fillStyle = '#c6ccdb'
      for (const x of steps(16, WIDTH - 1))
        for (const y of steps(16, HEIGHT - 1)) {
          // Each dot begins a path of its own, or every fill would paint all the earlier dots
          // again.
          pen.beginPath()
          pen.arc(x, y, 2, 0, 2 * Math.PI)
          pen.fill()
        }
    },
  ],
  bracket: [
    'Bracket',
    () => {
      lines('#9aa3b5', 2, [
        ...([
          [60, 60, 60, 300],
          [60, 60, 180, 60],
          [60, 300, 180, 300],
          [180, 60, 180, 300],
        ] as const),
        ...([
          [180, 180, 300, 180],
          [300, 100, 300, 260],
          [300, 100, 420, 100],
          [300, 260, 420, 260],
        ] as const),
        [420, 100, 420, 260],
      ])
      write('Semis → Final → Champion', 60, 340)
    },
  ],
  story: [
    'Storyboard',
    () => {
      Object.assign(pen, { strokeStyle: '#9aa3b5', lineWidth: 2 })
      // Three frames, each 185 wide with gaps of 20: the first ends at 205 and the next begins at
      // 225. The number stands above, near the middle of its frame.
      for (const [i, x] of [20, 225, 430].entries()) {
        pen.strokeRect(x, 60, 185, 240)
        write(String(i + 1), x + 85, 50)
      }
    },
  ],
}

/**
 * The white ground wipes whatever was drawn, and also keeps the posted picture from being
 * transparent.
 */
function layTemplate() {
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, WIDTH, HEIGHT)
  TEMPLATES[own.template]?.[1]()
}
// Gives the board its ground before it is first shown.
layTemplate()

/**
 * Draws one short piece of a line. The round ends let the pieces of one movement join without
 * notches where it bends.
 */
function stroke([x, y]: Point, [toX, toY]: Point, color: string, size: number) {
  Object.assign(pen, { strokeStyle: color, lineWidth: size, lineCap: 'round' })
  pen.beginPath()
  pen.moveTo(x, y)
  pen.lineTo(toX, toY)
  pen.stroke()
}

/**
 * Outside a call nothing is sent, and the board works for one person alone.
 */
function share(kind: 'wb' | 'wb-cursor', more: object) {
  if (call.channel) tell('signal', { channelId: call.channel, kind, ...more })
}

/**
 * The message names no template, so each of the others lays the one chosen on their own board.
 */
function startOver() {
  layTemplate()
  share('wb', { t: 'clear-template' })
}

/**
 * Makes a point independent of the board's size for the way to others: 320, 90 becomes 0.5, 0.25.
 * Its reverse is scaled, in follow.
 */
const fraction = ([x, y]: Point): Point => [x / WIDTH, y / HEIGHT]

/**
 * The board may be shown at another size than it is drawn in. Shown 320 wide, a pointer 80 from
 * its left edge is at 160 on the board.
 */
function pointOf({ clientX, clientY }: PointerEvent): Point {
  const { left, top, width, height } = board.getBoundingClientRect()
  return [((clientX - left) * WIDTH) / width, ((clientY - top) * HEIGHT) / height]
}

/**
 * Where the current line has got to. Undefined means that nothing is being drawn, and move then
 * only reports the pointer.
 */
let last: Point | undefined
let reportedAt = 0

/**
 * While drawing, every movement is drawn here and sent at once, since a piece left out would leave
 * a gap. A pointer that merely hovers is reported at most once per REPORT_EVERY.
 */
function move(event: PointerEvent) {
  const at = pointOf(event)
  if (last) {
    event.preventDefault()
    stroke(last, at, own.color, own.size)
    share('wb', { seg: [fraction(last), fraction(at)], color: own.color, size: own.size })
    // Only now may the end become the next beginning: both the drawing and the message above still
    // need the old one.
    last = at
  } else if (Date.now() - reportedAt >= REPORT_EVERY) {
    reportedAt = Date.now()
    const [x, y] = fraction(at)
    share('wb-cursor', { x, y })
  }
}

board.addEventListener('pointerdown', (event) => {
  // With the pointer captured, its moves and its release reach the board even when it has left it.
  // Otherwise a release outside would leave last set, and the line would go on when the pointer
  // came back.
  board.setPointerCapture(event.pointerId)
  last = pointOf(event)
})
board.addEventListener('pointermove', move)
for (const end of ['pointerup', 'pointercancel'] as const)
  board.addEventListener(end, () => {
    last = undefined
  })

/** Where the others point, by their ids. */
const pointers = new Map<string, { x: number; y: number; timer: number }>()

/**
 * Stops the timer as well as removing the pointer. It serves the timer itself and each new report,
 * and an unknown id does no harm.
 */
function forget(userId: string) {
  clearTimeout(pointers.get(userId)?.timer)
  pointers.delete(userId)
  repaint()
}

/**
 * The canvas exists all the time, but is part of the page only while the dialog shows it.
 */
const isOpen = () => board.isConnected
const isPoint = (point: unknown): point is Point => Array.isArray(point) && point.slice(0, 2).every(Number.isFinite)

/**
 * Takes what others send. With the board closed their strokes are dropped, so what is drawn
 * meanwhile doesn't appear on it later.
 */
function follow({ from, kind, seg, color, size, t, x, y }: VoiceSignal & { from: string }) {
  if (kind === 'wb-cursor') {
    // The old entry goes first, or its timer would still run and remove the new pointer too early.
    forget(from)
    if (!isOpen() || typeof x !== 'number' || typeof y !== 'number') return
    pointers.set(from, { x, y, timer: window.setTimeout(forget, POINTER_STAYS, from) })
    repaint()
  }
  if (kind !== 'wb' || !isOpen()) return
  if (t === 'clear-template') layTemplate()
  const [begin, end] = Array.isArray(seg) ? seg : []
  // A message that only clears carries no segment and ends here.
  if (!isPoint(begin) || !isPoint(end)) return
  const scaled = ([left, top]: Point): Point => [left * WIDTH, top * HEIGHT]
  const ink = typeof color === 'string' ? color : '#333'
  // A missing or unfit colour or width falls back to dark grey and 4.
  stroke(scaled(begin), scaled(end), ink, typeof size === 'number' ? size : 4)
}
when('drawnInCall', follow)

async function post() {
  const image = await new Promise<Blob | null>((done) => board.toBlob(done, 'image/png'))
  if (!image) throw new Error('Could not snapshot the board')
  // The place is noted before the upload, so the picture goes where the person was when posting,
  // even if they open another place while it runs.
  const to = openPlace()
  const file = new File([image], 'whiteboard.png', { type: 'image/png' })
  const attachment = await uploadAttachment(file, to.channelId)
  if (await sendMessage(undefined, { attachments: [attachment], to })) toast('🖊️ Whiteboard posted')
}

const typed = ({ target }: Event) =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement ? target.value : ''

function chooseTemplate(event: Event) {
  // The choice has to be stored first, because startOver lays whatever own.template names.
  // Choosing a template thus also wipes the drawing, for the others in the call too.
  own.template = typed(event)
  startOver()
}

/**
 * Positions arrive as fractions and become percentages, so 0.25 stands a quarter of the way across
 * at any size of the board.
 */
const pointer = ([userId, { x, y }]: [string, { x: number; y: number }]) =>
  html`<span class="pointer" style="left: ${x * 100}%; top: ${y * 100}%">👆 ${nameOf(userId)}</span>`

const content = () => html`
  <h2>${label('🖊️ Whiteboard', 'edit')}</h2>
  <p>Sketch something — post it to the current channel, or clear and start over.</p>
  <div class="tools">
    <label class="field"><span>Colour</span><input type="color" id="wb-color" .defaultValue=${own.color} @input=${(event: Event) => (own.color = typed(event))}></label>
    <label class="field"><span>Width</span><input type="range" id="wb-size" min="1" max="24" .defaultValue=${String(own.size)} @input=${(event: Event) => (own.size = Number(typed(event)))}></label>
    <label class="field"><span>Template</span>
      <select id="wb-template" @change=${chooseTemplate}>
        ${Object.entries(TEMPLATES).map(([key, [name]]) => html`<option value=${key} ?selected=${key === own.template}>${name}</option>`)}
      </select>
    </label>
  </div>
  <div class="board">${board}${repeat(pointers, ([userId]) => userId, pointer)}</div>
  <p class="hint">Multiplayer: join the same voice channel and everyone draws together 🖊️</p>
  <footer>
    ${closeButton('whiteboard-modal', 'Close')}
    <button type="button" @click=${startOver}>Clear</button>
    <button class="main">Post to channel</button>
  </footer>`

export const openWhiteboard = () => dialog('whiteboard-modal', content, post)
