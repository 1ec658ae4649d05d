/** A song's sound, drawn while it plays. */
import { lsGet, lsSet } from '../page/storage.ts'
import { nextOf } from './song-tracks.ts'

const STYLES = ['bars', 'wave', 'dots', 'mirror'] as const
const KEY = 'bm_viztheme'

export function nextVizStyle() {
  const next = nextOf(STYLES, lsGet(KEY) ?? 'bars')
  lsSet(KEY, next)
  return next
}

type Draw = (pen: CanvasRenderingContext2D, level: number, i: number, width: number) => void

const bar = (pen: CanvasRenderingContext2D, i: number) => {
  // The hue falls by 6 for each bar, from 280 at the first to 94 at the last of 32.
  pen.fillStyle = `hsl(${280 - 6 * i} 90% 60%)`
}

const DRAWN: Readonly<Record<string, Draw>> = {
  bars(pen, level, i, width) {
    const { height } = pen.canvas
    bar(pen, i)
    // A canvas counts downwards, so a bar starts at what is left above it: level 0.25 on a height
    // of 64 starts at 48 and is 16 tall. One pixel of the width stays free as a gap.
    pen.fillRect(i * width, height * (1 - level), width - 1, height * level)
  },
  mirror(pen, level, i, width) {
    const half = pen.canvas.height / 2
    bar(pen, i)
    pen.fillRect(i * width, half * (1 - level), width - 1, 2 * half * level)
  },
  dots(pen, level, i, width) {
    const high = pen.canvas.height * level
    // The clock turns the hue, once round in 7.2 seconds.
    pen.fillStyle = `hsl(${(Date.now() / 20 + 8 * i) % 360} 90% 60%)`
    pen.beginPath()
    pen.arc((i + 0.5) * width, pen.canvas.height - high / 2, Math.max(1, high / 6), 0, 2 * Math.PI)
    pen.fill()
  },
}

function drawWave(pen: CanvasRenderingContext2D, levels: readonly number[]) {
  const { width, height } = pen.canvas
  pen.strokeStyle = '#8ea2ff'
  pen.lineWidth = 2
  pen.beginPath()
  // No moveTo is needed: the first lineTo on an empty path only sets the starting point.
  for (const [i, level] of levels.entries()) pen.lineTo((i / levels.length) * width, height * (1 - level))
  pen.stroke()
}

function draw(pen: CanvasRenderingContext2D, levels: readonly number[]) {
  const { width, height } = pen.canvas
  // Looked up for every frame, so a new choice shows while the song plays; an unknown one is drawn
  // as bars.
  const style = lsGet(KEY) ?? 'bars'
  pen.clearRect(0, 0, width, height)
  if (style === 'wave') return drawWave(pen, levels)
  const one = DRAWN[style] ?? DRAWN.bars
  for (const [i, level] of levels.entries()) one?.(pen, level, i, width / levels.length)
}

/** One for the page: browsers allow only a few. */
let sound: AudioContext | undefined

/** Draws what that element plays, from its first start on. Where the browser can't tell, it plays on without. */
export function visualize(media: HTMLMediaElement, canvas: HTMLCanvasElement) {
  let analyser: AnalyserNode | undefined
  const follow = () => {
    // This ends the loop at a pause; the next 'play' event starts it again.
    if (media.paused || !analyser) return
    const values = new Uint8Array(analyser.frequencyBinCount)
    analyser.getByteFrequencyData(values)
    const pen = canvas.getContext('2d')
    if (pen)
      draw(
        pen,
        [...values].map((value) => value / 255),
      )
    requestAnimationFrame(follow)
  }
  media.addEventListener('play', () => {
    try {
      sound ??= new AudioContext()
      if (!analyser) {
        analyser = new AnalyserNode(sound, { fftSize: 64 })
        // An element can be given only one source node, hence the check above. From then on its
        // sound runs through this graph, so without the link to the destination it would fall
        // silent.
        sound.createMediaElementSource(media).connect(analyser).connect(sound.destination)
      }
      // A context may start out suspended until someone acts on the page.
      sound.resume().catch(() => {})
      follow()
    } catch {
      canvas.hidden = true
    }
  })
}
