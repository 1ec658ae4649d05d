/** A clip of the person's own screen or microphone, recorded between two presses and shared in the open conversation. */
import type { Attachment } from '../../common/records/message.ts'
import { uploadAttachment } from '../media/upload.ts'
import { openPlace } from '../messages/place.ts'
import { sendMessage } from '../messages/send.ts'
import { fmtSize } from '../page/format.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { call } from './call.ts'

/**
 * Records the call's screen or, without one, its microphone from one press of toggleClip to the
 * next. Stopping the recorder sets off the rest: its stop handler joins the chunks into one file,
 * and share uploads that, notes its address in local storage and posts it as a message.
 */
const MOST = 20
const NAME = 'brimlake-clip.webm'

let recorder: MediaRecorder | undefined

export const isTakingClip = () => recorder?.state === 'recording'

/** The person's own list of them, newest first. */
function saveClip(url: string) {
  // The new clip goes in front before the cut, so with 20 stored the oldest falls off.
  const before = jparse<{ url: string; at: number }[]>(lsGet('bm_clips'), [])
  lsSet('bm_clips', JSON.stringify([{ url, at: Date.now() }, ...before].slice(0, MOST)))
}

async function share(file: File) {
  // Settled before the upload, so that opening another channel meanwhile does not redirect the
  // clip.
  const to = { ...openPlace(), replyTo: null }
  if (!to.channelId) return toast('⏺️ Clip stopped (no channel to share it in)')
  toast(`⏫ Sharing clip (${fmtSize(file.size)})…`)
  let attachment: Attachment
  try {
    attachment = await uploadAttachment(file, to.channelId)
  } catch (error) {
    return toast(`⚠️ Clip upload failed: ${wordsOf(error)}`)
  }
  S.replyTo = null
  saveClip(attachment.url)
  const clip = { ...attachment, name: NAME, mime: file.type }
  if (await sendMessage('⏺️ Shared a clip', { attachments: [clip], to, typed: false })) toast('⏺️ Clip shared in chat ✅')
}

function record(stream: MediaStream) {
  const chunks: Blob[] = []
  const own = new MediaRecorder(stream)
  // Without a time slice the data comes when recording stops, just before onstop needs it.
  own.ondataavailable = ({ data }) => void chunks.push(data)
  own.onstop = () => {
    repaint()
    share(new File(chunks, NAME, { type: 'video/webm' }))
  }
  own.start()
  // Set only once start() has worked, so a failed attempt never counts as a running clip.
  recorder = own
}

export function toggleClip() {
  if (recorder && isTakingClip()) {
    recorder.stop()
    return toast('⏺️ Clip finishing — saved to media gallery when the upload lands')
  }
  const source = call.screenStream ?? call.localStream
  if (!source) return toast('Join voice first, then record a clip')
  try {
    record(source)
    toast('⏺️ Recording clip… press ⏺️ again to stop')
  } catch {
    toast('Clips unsupported in this browser')
  }
}
