/** Files on their way into a conversation: picked, dropped or pasted. */
import { html } from 'lit-html'
import { attachMaxOf } from '../../common/capacities.ts'
import type { Attachment } from '../../common/records/message.ts'
import { uploadAttachment } from '../media/upload.ts'
import { fmtSize } from '../page/format.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { clearComposer } from './drafts.ts'
import { field, fillComposer } from './field.ts'
import { openPlace, type Place } from './place.ts'
import { sendMessage } from './send.ts'

/**
 * Gives a list of one attachment, or an empty one after a failure, so the caller can spread the
 * result and go on with the remaining files.
 */
async function upload(file: File, count: string, channelId: string): Promise<Attachment[]> {
  toast(html`⏫ ${count}<b>${file.name}</b> (${fmtSize(file.size)})…`)
  try {
    return [await uploadAttachment(file, channelId)]
  } catch (error) {
    toast(`⚠️ ${file.name}: ${wordsOf(error)}`)
    return []
  }
}

async function post(text: string, attachments: Attachment[], to: Place) {
  // Without any attachment no message is sent. The text goes back to the composer, which was
  // emptied when the files were queued.
  if (attachments.length) await sendMessage(text, { attachments, to, typed: true })
  else fillComposer(text)
}

/** Pictures are looked over first. */
async function stage(files: readonly File[], text: string, to: Place) {
  const { openStage } = await import('../media/staging.ts')
  // The caption that comes back from the stage takes the place of the text that was handed in.
  const { caption, attachments } = await openStage(files, text, to.channelId)
  await post(caption, attachments, to)
}

/** Sends files as one message, with that text, to where they were given. */
async function sendFiles(files: readonly File[], text: string, to: Place) {
  const most = attachMaxOf(S.user)
  if (files.length > most) toast(`⚠️ Max ${most} files per message — sending first ${most}`)
  const chosen = files.slice(0, most)
  // A single picture is enough to send the whole batch through the stage, other files included.
  if (chosen.some(({ type }) => type.startsWith('image/'))) {
    // What is given meanwhile doesn't wait for it.
    stage(chosen, text, to)
    return
  }
  const attachments: Attachment[] = []
  // One upload is awaited before the next begins, so the attachments keep the order of the files.
  // The second of three is announced as "2/3 ", a lone file as "Uploading ".
  for (const [i, file] of chosen.entries()) {
    const count = chosen.length > 1 ? `${i + 1}/${chosen.length} ` : 'Uploading '
    attachments.push(...(await upload(file, count, to.channelId)))
  }
  await post(text, attachments, to)
}

/**
 * The tail of the queue: each new batch is hung onto it and becomes the new tail.
 */
let chain: Promise<unknown> = Promise.resolve()

/** Files leave in the order in which they were given, and take the composer's text along. */
export function queueSendFiles(files: Iterable<File>) {
  // An entry with no size, no type and no dot in its name is left out, as a dropped folder can
  // look like that. An empty "notes.txt" stays, an empty "photos" without a type goes.
  const chosen = [...files].filter(({ size, type, name }) => size > 0 || type || name.includes('.'))
  if (!chosen.length) return
  // Text and place are taken now, not when the batch gets its turn, because another conversation
  // may be open by then. Clearing comes after both, and after the check for a channel, so the text
  // isn't lost when there is nowhere to send it.
  const text = field()?.value.trim() ?? ''
  const to = openPlace()
  if (!to.channelId) return
  clearComposer()
  S.replyTo = null
  repaint()
  // The catch keeps the chain resolved; a rejected batch would otherwise stop every later one from
  // being sent.
  chain = chain.then(() => sendFiles(chosen, text, to)).catch(() => {})
}

export function takePicked({ target }: Event) {
  if (!(target instanceof HTMLInputElement) || !target.files) return
  // Copied first, because resetting the input empties its list. The reset lets the same file be
  // picked again and still cause a change event.
  const files = [...target.files]
  target.value = ''
  // The relative path is filled only when a folder was picked: "trip/a.jpg" gives "trip", while a
  // plain file gives an empty string and no notice.
  const folder = files[0]?.webkitRelativePath.split('/')[0]
  if (folder) toast(html`📁 Sending folder <b>${folder}</b> (${files.length} files)…`)
  queueSendFiles(files)
}

export function takePasted(event: ClipboardEvent) {
  // Only pictures are taken from the clipboard. Without one the event is left alone, and text is
  // pasted by the browser as usual.
  const pictures = [...(event.clipboardData?.files ?? [])].filter(({ type }) => type.startsWith('image/'))
  if (!pictures.length) return
  event.preventDefault()
  toast(`📋 Pasting ${pictures.length} ${pictures.length === 1 ? 'image' : 'images'}…`)
  queueSendFiles(pictures)
}

/**
 * While something is dragged the browser tells only its types, not the files themselves, so the
 * check has to go by those.
 */
const carriesFiles = ({ dataTransfer }: DragEvent) => !!dataTransfer?.types.includes('Files')

/** The whole sheet takes files that are dropped on it. */
export function takeDropped(zone: HTMLElement) {
  const over = (event: DragEvent) => {
    if (!carriesFiles(event)) return
    // An element accepts a drop only when the default of the drag events over it is prevented.
    event.preventDefault()
    zone.classList.add('dragging')
  }
  zone.addEventListener('dragenter', over)
  zone.addEventListener('dragover', over)
  zone.addEventListener('dragleave', ({ relatedTarget }) => {
    // The event also comes when the pointer moves onto a child of the zone. The mark goes only
    // when the pointer really leaves it.
    if (!(relatedTarget instanceof Node && zone.contains(relatedTarget))) zone.classList.remove('dragging')
  })
  zone.addEventListener('drop', (event) => {
    zone.classList.remove('dragging')
    if (!carriesFiles(event)) return
    // Without this the browser would open the dropped file in place of the page.
    event.preventDefault()
    queueSendFiles(event.dataTransfer?.files ?? [])
  })
}
