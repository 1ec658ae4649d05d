/** Films made in the page: what a stream shows, recorded until someone stops it. */

/** The best first. */
const TYPES = ['video/webm;codecs=av01', 'video/webm;codecs=vp9', 'video/webm;codecs=vp8', 'video/webm']

/** What this browser can record; nothing when it can't. */
export const capMime = (types: readonly string[] = TYPES) =>
  globalThis.MediaRecorder && types.find((type) => MediaRecorder.isTypeSupported(type))

export function release(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}

/** Begins to record. The stream is let go of in every case. */
export function film(stream: MediaStream, options: MediaRecorderOptions) {
  const chunks: Blob[] = []
  try {
    const recorder = new MediaRecorder(stream, options)
    recorder.ondataavailable = ({ data }) => void chunks.push(data)
    const recorded = new Promise<Blob>((done) => {
      recorder.onstop = () => {
        release(stream)
        done(new Blob(chunks, { type: 'video/webm' }))
      }
    })
    recorder.start(1_000)
    const stop = () => {
      if (recorder.state !== 'inactive') recorder.stop()
      return recorded
    }
    return { recorded, stop }
  } catch (error) {
    release(stream)
    throw error
  }
}

/** Whether drawings can be recorded here. */
export const canFilm = () => !!globalThis.MediaRecorder && 'captureStream' in HTMLCanvasElement.prototype

/** Records for so many seconds what is drawn on a surface meanwhile. */
export async function filmSurface(surface: HTMLCanvasElement, options: MediaRecorderOptions, seconds: number) {
  const { stop } = film(surface.captureStream(30), options)
  await new Promise((done) => setTimeout(done, seconds * 1_000))
  return stop()
}

/** White words with a dark edge, which can be read on any picture. */
export function writeOver(
  pen: CanvasRenderingContext2D,
  words: string,
  [x, y]: readonly [number, number],
  { font, edge, shade }: { font: string; edge: number; shade: number },
) {
  if (!words) return
  Object.assign(pen, { font, textAlign: 'center', lineJoin: 'round', lineWidth: edge, fillStyle: '#fff' })
  pen.strokeStyle = `rgb(0 0 0 / ${shade})`
  pen.strokeText(words, x, y)
  pen.fillText(words, x, y)
}
