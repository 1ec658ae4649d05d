/** Recording the call's sound to a file on this device. Everyone in it sees who records. */
import { sendMessage } from '../messages/send.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { patchVoice } from './call.ts'
import { voiceLog } from './log.ts'
import { allStreams, openMixer } from './mixer.ts'

const SLICE = 1_000
/**
 * The download still reads from the address after the click has returned, so the address is given
 * up only 30 seconds later.
 */
const RELEASE_AFTER = 30_000
/**
 * In order of preference. If the browser supports neither, `start` leaves the choice to it.
 */
const TYPES = ['audio/webm;codecs=opus', 'audio/webm']

/**
 * Set exactly while a recording runs; it is also what `isRecordingCall` and the toggle go by.
 */
let recorder: MediaRecorder | undefined

export const isRecordingCall = () => !!recorder

function handOut(chunks: readonly Blob[]) {
  const file = new Blob([...chunks], { type: 'audio/webm' })
  const href = URL.createObjectURL(file)
  // The time is in UTC. Colons do not suit file names everywhere, so T07:08:09 becomes -07-08-09,
  // without the milliseconds.
  const stamp = new Date().toISOString().slice(0, 19).replace(/[:T]/g, '-')
  Object.assign(document.createElement('a'), { href, download: `brimlake-call-${stamp}.webm` }).click()
  setTimeout(URL.revokeObjectURL, RELEASE_AFTER, href)
  voiceLog(`recording saved (${Math.round(file.size / 1_024)} KB)`)
}

/** The channel that is open hears of it in words as well. */
function announceIt() {
  const name = S.user?.username
  voiceLog(`🔴 recording started by ${name || 'you'}`)
  // The message goes to the channel open on the page, which need not belong to the call. Without a
  // text channel there, only the person recording is told, by a toast.
  if (S.activeChannel?.type !== 'text')
    return toast('🔴 Recording — announce consent to the room (no text channel in view)')
  const words = `🔴 ${name || 'Someone'} started recording this call (local file, all-party consent applies)`
  const to = { channelId: S.channelId, threadParent: null, replyTo: null }
  return sendMessage(words, { to, typed: false })
}

function start() {
  const mixer = openMixer()
  mixer.add(allStreams())
  const mimeType = TYPES.find((type) => MediaRecorder.isTypeSupported(type))
  const own = new MediaRecorder(mixer.stream, mimeType ? { mimeType } : {})
  const chunks: Blob[] = []
  // Runs about once a second because of `SLICE`, so a newcomer is missing from the recording for
  // about that long at most.
  own.ondataavailable = ({ data }) => {
    if (data.size) chunks.push(data)
    // Whoever came since then is in it from now on.
    mixer.add(allStreams())
  }
  // The browser hands over the last piece before it reports the stop, so `chunks` is complete
  // here.
  own.onstop = () => {
    mixer.close()
    handOut(chunks)
  }
  own.start(SLICE)
  // Set only after `own.start` has not thrown; a failed start leaves no recorder behind, and the
  // next click tries again.
  recorder = own
  patchVoice({ rec: true })
}

export function stopCallRec() {
  if (!recorder) return
  recorder.stop()
  // Cleared at once, while the file follows later from `onstop`, which holds its own mixer and
  // chunks and does not need this variable.
  recorder = undefined
  patchVoice({ rec: false })
  toast('⏺️ Recording stopped — download starting')
  repaint()
}

export async function toggleCallRec() {
  if (recorder) return stopCallRec()
  // Checked first, since `start` needs both the recorder and the audio context.
  if (!globalThis.MediaRecorder || !globalThis.AudioContext) return toast('⚠️ Recording not supported here')
  try {
    start()
    announceIt()
    toast('🔴 Recording call audio locally')
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  }
}
