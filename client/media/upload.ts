/** Sending files to the world, with their progress. */
import { html, nothing } from 'lit-html'
import type { Attachment } from '../../common/records/message.ts'
import { path } from '../page/api.ts'
import { icon, iconButton } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'

const HIDE_AFTER = 600

let uploads = 0
let progress = 0
/** The file that left last, and the way to stop it. */
let current = { name: '', cancel: () => {} }

/** Whether anything is being sent right now. */
export const isUploading = () => uploads > 0

/** How much is sent, in percent; from 100 on the world is at work. */
const paint = view('#upload-prog', () =>
  progress
    ? html`<div class="card">
        ${icon('upload')}
        <b>${current.name}</b>
        <small>${progress < 100 ? `${progress}%` : 'Processing…'}</small>
        <progress max="100" value=${Math.min(100, progress)} aria-label=${current.name}></progress>
        ${uploads ? iconButton('close', 'Cancel', current.cancel) : nothing}
      </div>`
    : nothing,
)

export function paintUpProg(percent: number) {
  progress = percent
  paint()
}

const TOO_LARGE = 'File too large — upgrade Uploads tiers in 💎 Shop → Boosts for more headroom'

function answerOf(request: XMLHttpRequest) {
  const { status, responseText } = request
  if (!/json/.test(request.getResponseHeader('content-type') ?? ''))
    throw new Error(status === 413 ? TOO_LARGE : `Upload failed (HTTP ${status})`)
  const answer = JSON.parse(responseText || '{}')
  if (status < 200 || status > 299) throw new Error(answer.error || 'upload failed')
  return answer as Attachment
}

function send(form: FormData, name: string, where: string) {
  const request = new XMLHttpRequest()
  current = { name, cancel: () => request.abort() }
  paintUpProg(1)
  return new Promise<Attachment>((done, failed) => {
    request.open('POST', S.apiBase + where)
    request.setRequestHeader('authorization', `Bearer ${S.token}`)
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) paintUpProg(Math.max(1, Math.round((loaded / total) * 100)))
    }
    request.onabort = () => failed(new Error('Upload cancelled'))
    request.onerror = () => failed(new Error('Upload failed (network) — retry'))
    request.onload = () => {
      try {
        done(answerOf(request))
      } catch (error) {
        failed(error)
      }
    }
    request.send(form)
  })
}

/** Sends one file. The conversation it is for may allow larger ones. */
export async function uploadFetch(file: File, { channelId = '', kind = '' } = {}) {
  const form = new FormData()
  form.append('file', file, file.name)
  const about = channelId ? path`channel=${channelId}` : 'x=1'
  uploads++
  try {
    const answer = await send(form, file.name, `/api/upload?${about}${kind ? path`&kind=${kind}` : ''}`)
    paintUpProg(100)
    return answer
  } finally {
    uploads--
    setTimeout(() => uploads || paintUpProg(0), HIDE_AFTER)
  }
}

/** Sends one file, and answers it as a message carries it. */
export async function uploadAttachment(file: File, channelId: string): Promise<Attachment> {
  const { url, name, mime, size, needsProxy } = await uploadFetch(file, { channelId })
  return { url, name: name || file.name, mime: mime || file.type, size: size || file.size, needsProxy: !!needsProxy }
}
