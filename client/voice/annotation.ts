/** Drawing on a shared screen: everyone in the call sees it on the same one, for as long as it is shared. */
import { nothing } from 'lit-html'
import type { VoiceSignal } from '../../common/records/voice.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { call } from './call.ts'
import { picture } from './picture.ts'
import { listed, screensOf } from './seen.ts'

/** Both from 0 to 1, over the whole picture. */
type Point = readonly [x: number, y: number]

interface Share {
  id: string
  userId: string
  stream: MediaStream
}

const WIDTH = 640
const HEIGHT = 360
const OWN = '#ff5555'
const OTHERS = '#55aaff'
const LASTS = 120_000
/** Points travel in batches that overlap, so that what arrives joins up. */
const EVERY = 4
const BATCH = 8
const DRAWN = 30

const layers = new WeakMap<MediaStream, HTMLCanvasElement>()

const shares = (): Share[] =>
  listed().flatMap((state) => screensOf(state).map(([id, stream]) => ({ id, userId: state.userId, stream })))

/** What was drawn on that screen, to lie over its picture. */
export const annotations = (stream: MediaStream | null) => (stream && layers.get(stream)) ?? nothing

/** The layer has its picture's proportions, and so lies on it in every tile alike. */
function annotLayer(stream: MediaStream) {
  const known = layers.get(stream)
  if (known) return known
  const { videoWidth, videoHeight } = picture(stream)
  const height = videoWidth ? Math.round((WIDTH * videoHeight) / videoWidth) : HEIGHT
  const layer = Object.assign(document.createElement('canvas'), { width: WIDTH, height, className: 'annot' })
  layers.set(stream, layer)
  repaint()
  return layer
}

function annotDraw({ stream }: Share, points: readonly Point[], color: string) {
  const layer = annotLayer(stream)
  const pen = layer.getContext('2d')
  if (!pen) return
  Object.assign(pen, { strokeStyle: color, lineWidth: 3, lineCap: 'round', lineJoin: 'round' })
  pen.beginPath()
  for (const [x, y] of points) pen.lineTo(x * layer.width, y * layer.height)
  pen.stroke()
}

/** The picture lies in the middle of its tile, with room at two sides. */
function pointAt({ clientX, clientY }: PointerEvent, { width, height }: HTMLCanvasElement, box: DOMRect): Point {
  const scale = Math.min(box.width / width, box.height / height)
  const along = (at: number, from: number, room: number, size: number) =>
    Number(((at - from - (room - size * scale) / 2) / (size * scale)).toFixed(4))
  return [along(clientX, box.left, box.width, width), along(clientY, box.top, box.height, height)]
}

function tellDrawn(tile: string, pts: readonly Point[], done = false) {
  if (call.channel) tell('signal', { channelId: call.channel, kind: 'annotate', tile, pts, ...(done && { done }) })
}

let disarm = () => {}

/** Whether a screen can be drawn on right now. */
export const isAnnotating = () => !!document.querySelector('.annot.armed')

function annotArm(share: Share) {
  disarm()
  const layer = annotLayer(share.stream)
  let stroke: Point[] = []
  const finish = () => {
    if (stroke.length > 1) tellDrawn(share.id, stroke, true)
    stroke = []
  }
  const draw = (event: PointerEvent) => {
    if (!event.buttons) return
    stroke.push(pointAt(event, layer, layer.getBoundingClientRect()))
    if (stroke.length % EVERY === 0) tellDrawn(share.id, stroke.slice(-BATCH))
    annotDraw(share, stroke.slice(-DRAWN), OWN)
  }
  // A press that drew nothing ends it.
  const lift = () => (stroke.length > 1 ? finish() : disarm())
  const timer = setTimeout(() => disarm(), LASTS)
  disarm = () => {
    clearTimeout(timer)
    finish()
    layer.classList.remove('armed')
    Object.assign(layer, { onpointerdown: null, onpointermove: null, onpointerup: null })
    disarm = () => {}
    repaint()
  }
  layer.classList.add('armed')
  const press = (event: PointerEvent) => layer.setPointerCapture(event.pointerId)
  Object.assign(layer, { onpointerdown: press, onpointermove: draw, onpointerup: lift })
  toast('✏️ Draw on the share — everyone sees it (click tile again to stop)')
}

/** That screen; otherwise the person's own, or the first one that is shown. */
export function annotate(tile = '') {
  if (isAnnotating()) return disarm()
  const all = shares()
  const share = all.find(({ id }) => id === tile) ?? all.find(({ userId }) => userId === S.user?.id) ?? all[0]
  if (!share) return toast('⚠️ Share a screen first')
  annotArm(share)
}

const isPoint = (point: unknown): point is Point =>
  Array.isArray(point) && point.length === 2 && point.every(Number.isFinite)

/** Says once for each stroke whose it is. */
function signStroke({ stream }: Share, [x, y]: Point, name: string) {
  const layer = annotLayer(stream)
  const pen = layer.getContext('2d')
  if (!pen) return
  pen.font = '600 12px sans-serif'
  const { width } = pen.measureText(name)
  const left = Math.min(x * layer.width, layer.width - width - 12)
  const top = Math.max(0, y * layer.height - 24)
  pen.fillStyle = OTHERS
  pen.beginPath()
  pen.roundRect(left, top, width + 12, 18, 4)
  pen.fill()
  pen.fillStyle = '#08090f'
  pen.fillText(name, left + 6, top + 13)
}

const highest = (points: readonly Point[]) => points.reduce((top, point) => (point[1] < top[1] ? point : top))

/** The same screen has another tile on each page: its owner tells which one it is. */
export function annotationHeard({ kind, tile, pts, done, from }: VoiceSignal & { from: string }) {
  if (kind !== 'annotate' || typeof tile !== 'string' || !Array.isArray(pts)) return
  const owner = tile.replace(/^tile-|-screen.*$/g, '')
  const share = shares().find(({ id }) => id === tile) ?? shares().find(({ userId }) => userId === owner)
  const points = pts.filter(isPoint)
  if (!share || !points.length) return
  annotDraw(share, points, OTHERS)
  if (done) signStroke(share, highest(points), nameOf(from))
}
