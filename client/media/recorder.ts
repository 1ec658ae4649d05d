/** Recording from the microphone and the camera, each on its own: the device is let go of in every case. */
interface Recording {
  recorder: MediaRecorder
  /** Epoch milliseconds. */
  began: number
}

/** How something is recorded. */
export interface Way {
  devices: MediaStreamConstraints
  /** The best first. */
  types: readonly string[]
  bits: Pick<MediaRecorderOptions, 'audioBitsPerSecond' | 'videoBitsPerSecond'>
  /** Seconds. */
  longest: number
}

const TICK = 500

const running = new Map<string, Recording>()
/** Devices that the browser is still asking for. */
const asked = new Set<string>()

export const isRecording = () => running.size > 0
export const isStarting = (name: string) => asked.has(name)
export const stopRecording = (name: string) => running.get(name)?.recorder.stop()

export const minutes = (seconds: number) => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

const secondsOf = ({ began }: Recording) => Math.floor((Date.now() - began) / 1_000)

/** How long it has been recording, as people read it; nothing while it isn't. */
export function recordingTime(name: string) {
  const own = running.get(name)
  return own && minutes(secondsOf(own))
}

function release({ stream }: MediaRecorder) {
  for (const track of stream.getTracks()) track.stop()
}

/** Begins to record, and answers what will have been recorded once it is stopped or has lasted as long as it may. */
export async function record(name: string, { devices, types, bits, longest }: Way, tick: () => void) {
  asked.add(name)
  const stream = await navigator.mediaDevices.getUserMedia(devices).finally(() => asked.delete(name))
  const mimeType = types.find((type) => MediaRecorder.isTypeSupported(type))
  const recorder = new MediaRecorder(stream, mimeType ? { mimeType, ...bits } : bits)
  const chunks: Blob[] = []
  recorder.ondataavailable = ({ data }) => void chunks.push(data)
  const own = { recorder, began: Date.now() }
  const timer = setInterval(() => {
    if (secondsOf(own) >= longest) recorder.stop()
    tick()
  }, TICK)
  const stopped = new Promise<Blob>((done) => {
    recorder.onstop = () => {
      clearInterval(timer)
      release(recorder)
      running.delete(name)
      tick()
      done(new Blob(chunks, { type: recorder.mimeType.split(';')[0] || types[0]?.split(';')[0] }))
    }
  })
  try {
    recorder.start()
  } catch (error) {
    clearInterval(timer)
    release(recorder)
    throw error
  }
  running.set(name, own)
  tick()
  return { stopped }
}
