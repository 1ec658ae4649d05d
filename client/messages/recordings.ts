/** Voice messages and video notes: recorded from the composer, and sent with its text once they are stopped. */
import { html } from 'lit-html'
import { Video } from 'lucide'
import { voiceSpecOf } from '../../common/capacities.ts'
import { isStarting, minutes, record, recordingTime, stopRecording, type Way } from '../media/recorder.ts'
import { uploadFetch } from '../media/upload.ts'
import { fmtSize } from '../page/format.ts'
import { type Drawing, icon } from '../page/icons.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { saveFile } from '../page/save-file.ts'
import { ent, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { clearComposer } from './drafts.ts'
import { field, fillComposer } from './field.ts'
import { isOpenPlace, openPlace, type Place } from './place.ts'
import { sendMessage } from './send.ts'
import { tellTyping } from './typing.ts'

interface Kind {
  id: string
  words: string
  drawing: Drawing
  /** Marks what is sent. */
  flag: 'voice' | 'videoNote'
  way: () => Way
  begun: string
  /** Fewer bytes than this hold nothing. */
  least: number
  short: string
  unavailable: string
  name: (type: string) => string
}

/** Every account may send so many bits at once. The longest recording must fit, or it would have been for nothing. */
const ROOM = 24_000_000 * 8

function voiceBits() {
  const { br, max } = voiceSpecOf(S.user)
  const hasMore = ent().some((id) => id.startsWith('upload_'))
  return hasMore ? br : Math.min(br, Math.floor(ROOM / max))
}

const voice: Kind = {
  id: 'btn-voice',
  words: 'Record a voice message',
  drawing: 'mic',
  flag: 'voice',
  way() {
    const rate = voiceBits()
    const bits = rate ? { audioBitsPerSecond: rate } : {}
    const longest = voiceSpecOf(S.user).max
    return { devices: { audio: true }, types: ['audio/webm', 'audio/mp4', 'audio/ogg'], bits, longest }
  },
  begun: '🎤 Recording voice message',
  least: 1_000,
  short: '🎤 Too short — say something first',
  unavailable: '🎤 Mic unavailable — check browser permission',
  name: (type) => `voice-message.${type.includes('mp4') ? 'm4a' : 'webm'}`,
}

const videoNote: Kind = {
  id: 'btn-videonote',
  words: 'Record a video note',
  drawing: Video,
  flag: 'videoNote',
  way: () => ({
    devices: { audio: true, video: { width: 480, height: 480 } },
    types: ['video/webm;codecs=vp9', 'video/webm;codecs=vp8', 'video/webm', 'video/mp4'],
    bits: { videoBitsPerSecond: 1_500_000 },
    longest: 120,
  }),
  begun: '📹 Recording video note',
  least: 2_000,
  short: '📹 Too short — hold it for a second',
  unavailable: '📹 Camera unavailable — check browser permission',
  name: () => 'video-note.webm',
}

/** Takes the composer's text along, where it is still the same conversation. */
function takeText(to: Place) {
  if (!isOpenPlace(to)) return ''
  const text = field()?.value.trim() ?? ''
  clearComposer()
  return text
}

async function send({ flag, name, least, short }: Kind, recorded: Blob, to: Place) {
  if (recorded.size < least) return toast(short)
  const { type } = recorded
  const file = new File([recorded], name(type), { type })
  if (flag === 'videoNote') toast(`📹 Video note (${fmtSize(file.size)}) uploading…`)
  const text = takeText(to)
  try {
    const { url, size } = await uploadFetch(file, { channelId: to.channelId })
    const attachment = { url, name: file.name, mime: type, size: size || file.size, [flag]: true }
    await sendMessage(text, { attachments: [attachment], to, typed: true })
  } catch (error) {
    fillComposer(text)
    // It can't be said again just so.
    saveFile(recorded, file.name)
    toast(`⚠️ ${wordsOf(error)} — the recording is among your downloads`)
  }
  return undefined
}

/** The first press begins, the second one sends: to where it was begun, whatever is open by then. */
async function press(kind: Kind) {
  const { id, way, begun, unavailable } = kind
  if (recordingTime(id)) return stopRecording(id)
  if (isStarting(id)) return undefined
  if (!globalThis.MediaRecorder) return toast('📹 Recording not supported in this browser')
  const [to, author, how] = [openPlace(), S.user?.id, way()]
  const tick = () => {
    if (isOpenPlace(to)) tellTyping()
    repaint()
  }
  try {
    const { stopped } = await record(id, how, tick)
    toast(`${begun} — click again to stop & send (max ${minutes(how.longest)})`)
    const recorded = await stopped
    // Whoever signed in meanwhile didn't say it.
    if (S.user?.id === author) await send(kind, recorded, to)
  } catch {
    toast(unavailable)
  }
  return undefined
}

const button = (kind: Kind) => {
  const { id, words, drawing } = kind
  const time = recordingTime(id)
  const says = time ? 'Stop and send' : words
  return html`
    <button type="button" id=${id} class="icon-button ${time ? 'recording' : ''}" aria-label=${says} data-tip=${says} @click=${() => press(kind)}>${time ?? icon(drawing)}</button>`
}

export const recordButtons = () => [button(voice), button(videoNote)]
