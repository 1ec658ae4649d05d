/** Makes GIFs beside the page, which stays free meanwhile. The page and its worker both run this file. */
import {
  type Frame,
  gifDitherBayer,
  gifDitherFS,
  gifEncode,
  gifMapDirect,
  gifPopularity,
  gifUniformQ,
} from './gif-encoder.ts'

const MAPPINGS = { none: gifMapDirect, bayer: gifDitherBayer, fs: gifDitherFS }

export interface GifJob {
  frames: readonly Frame[]
  /** Pixels of each side. */
  size: number
  /** Of each frame, in hundredths of a second. */
  delay: number
  dither: keyof typeof MAPPINGS
  /** Colours of its own instead of the usual ones. */
  pop: boolean
}

/** Words on how it goes on, or what came of it. */
type Answer = { words: string } | { file: Uint8Array<ArrayBuffer> } | { error: string }

const TOLD_EVERY = 8

function encode({ frames, size, delay, dither, pop }: GifJob, tell: (words: string) => void) {
  if (pop) tell('🎨 Building HD palette…')
  const quantizer = pop ? gifPopularity(frames) : gifUniformQ
  const mapped = frames.map((frame, i) => {
    if (i % TOLD_EVERY === TOLD_EVERY - 1) tell(`🎨 …quantizing ${i + 1}/${frames.length}`)
    return MAPPINGS[dither](frame, size, size, quantizer)
  })
  return gifEncode(mapped, size, size, delay, quantizer.palette)
}

function work({ data }: MessageEvent<GifJob>) {
  const answer = (words: Answer) => postMessage(words)
  try {
    answer({ file: encode(data, (words) => answer({ words })) })
  } catch (error) {
    answer({ error: String(error) })
  }
}

if (!globalThis.document) addEventListener('message', work)

/** The frames are handed over: the page has them no longer. */
export function makeGif(job: GifJob, tell: (words: string) => void) {
  const worker = new Worker(import.meta.url, { type: 'module' })
  return new Promise<Blob>((done, failed) => {
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      if ('words' in data) tell(data.words)
      else if ('file' in data) done(new Blob([data.file], { type: 'image/gif' }))
      else failed(new Error(data.error))
    }
    worker.onerror = () => failed(new Error('GIF encoder failed to start'))
    worker.postMessage(
      job,
      job.frames.map(({ buffer }) => buffer),
    )
  }).finally(() => worker.terminate())
}
