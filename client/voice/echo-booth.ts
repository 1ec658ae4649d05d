/** The echo booth: three seconds of the microphone, played back as others would hear them. */
import { toast } from '../page/notices.ts'

/**
 * Records the microphone for three seconds and plays the result back. The button stays disabled
 * from the request for the microphone until playback is asked for, so two recordings cannot
 * overlap from one button.
 */
const LASTS = 3_000
const RELEASED = 5_000
/**
 * In order of preference. If neither is supported, mimeType stays undefined and the browser
 * chooses.
 */
const TYPES = ['audio/webm;codecs=opus', 'audio/webm']

function playBack(recorded: Blob) {
  const url = URL.createObjectURL(recorded)
  const sound = new Audio(url)
  // The address holds the recording in memory until it is revoked, so this happens after a refused
  // playback as well.
  const release = () => setTimeout(URL.revokeObjectURL, RELEASED, url)
  sound.onended = release
  sound.play().then(
    () => toast('🔊 Playing it back — this is what the room hears'),
    () => {
      release()
      toast('⚠️ Playback blocked — click anywhere first')
    },
  )
}

async function recorded() {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  try {
    const mimeType = TYPES.find((type) => MediaRecorder.isTypeSupported(type))
    const recorder = new MediaRecorder(stream, { mimeType })
    const chunks: Blob[] = []
    recorder.ondataavailable = ({ data }) => data.size && chunks.push(data)
    // The handlers are in place before start(), so neither end can be missed.
    const stopped = new Promise((done, fail) => {
      recorder.onstop = done
      recorder.onerror = fail
    })
    recorder.start()
    toast('🎤 Speak now — recording 3s…')
    // The recorder may have stopped by itself within that time.
    setTimeout(() => recorder.state === 'recording' && recorder.stop(), LASTS)
    await stopped
    return new Blob(chunks, { type: recorder.mimeType })
  } finally {
    // Runs after a failure too; otherwise the microphone would stay in use.
    for (const track of stream.getTracks()) track.stop()
  }
}

export async function testMicrophone({ currentTarget }: Event) {
  const button = currentTarget instanceof HTMLButtonElement ? currentTarget : undefined
  if (button) button.disabled = true
  try {
    playBack(await recorded())
  } catch {
    toast('⚠️ Mic unavailable — check browser permission')
  } finally {
    if (button) button.disabled = false
  }
}
