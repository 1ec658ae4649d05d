/** The last moments of the person's own microphone, kept at hand to be posted. */
import { uploadFetch } from '../media/upload.ts'
import { openPlace } from '../messages/place.ts'
import { sendMessage } from '../messages/send.ts'
import { fmtSize } from '../page/format.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { ent } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { call, takesPart } from './call.ts'
import { openMixer } from './mixer.ts'

/** Fewer bytes than this hold nothing. */
const LEAST = 2_000
/** A file can't lose its beginning, so several recordings overlap: each begins so much of a clip after the one before. */
const STEPS = 5

interface Take {
  recorder: MediaRecorder
  recorded: Promise<Blob>
  /** Epoch milliseconds. */
  began: number
}

let takes: readonly Take[] = []
let timer = 0
let mixer: ReturnType<typeof openMixer> | undefined

export const isClipping = () => takes.length > 0
export const clipWindowSecs = () => (ent().includes('clip_plus') ? 60 : 30)

function takeFrom(stream: MediaStream): Take {
  const recorder = new MediaRecorder(stream, { mimeType: 'audio/webm' })
  const recorded = new Promise<Blob>((done) => {
    recorder.ondataavailable = ({ data }) => done(data)
  })
  recorder.start()
  return { recorder, recorded, began: Date.now() }
}

/** Keeps just what reaches back far enough. */
function next(seconds: number) {
  if (!mixer) return
  mixer.add([call.localStream])
  const isLong = ({ began }: Take) => Date.now() - began >= seconds * 1_000
  const enough = takes.findLastIndex(isLong)
  for (const { recorder } of takes.slice(0, Math.max(0, enough))) recorder.stop()
  takes = [...takes.slice(Math.max(0, enough)), takeFrom(mixer.stream)]
}

function start() {
  const seconds = clipWindowSecs()
  mixer = openMixer()
  next(seconds)
  timer = window.setInterval(next, (seconds * 1_000) / STEPS, seconds)
  toast(`✂️ Capturing rolling ${seconds}s — press again to post the moment`)
}

/** Ends it, and answers what reaches back furthest. */
export function stopClip() {
  clearInterval(timer)
  const [longest] = takes
  for (const { recorder } of takes) recorder.stop()
  takes = []
  mixer?.close()
  mixer = undefined
  repaint()
  return longest?.recorded
}

async function post(recorded: Blob) {
  if (recorded.size < LEAST) return toast('⚠️ Clip too short — nothing captured')
  const to = openPlace()
  const file = new File([recorded], 'brimlake-call-clip.webm', { type: 'audio/webm' })
  toast(`✂️ Uploading last-${clipWindowSecs()}s clip (${fmtSize(file.size)})…`)
  const { url, size } = await uploadFetch(file, { channelId: to.channelId })
  const clip = { url, name: file.name, mime: file.type, size: size || file.size, voice: true }
  if (await sendMessage(undefined, { attachments: [clip], to })) toast('✂️ Clip posted')
}

export async function toggleCallClip() {
  if (!isClipping() && (!globalThis.MediaRecorder || !takesPart())) return toast('⚠️ Join voice first')
  try {
    const recorded = isClipping() ? await stopClip() : start()
    if (recorded) await post(recorded)
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  }
}
