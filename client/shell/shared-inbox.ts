/** What other apps of the phone shared with this one: it waits until the person attaches it. */
import { html, nothing } from 'lit-html'
import { field, setText } from '../messages/field.ts'
import { queueSendFiles } from '../messages/files.ts'
import { fmtSize } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { jparse } from '../page/storage.ts'

interface SharedInboxItem {
  name?: string
  /** In bytes. */
  size?: number
}

declare global {
  /** Offered by the phone application. It answers texts. */
  var BrimlakeShare:
    | {
        /** The waiting files, as JSON. */
        list(): string
        /** A shared text, which it then forgets. */
        takeText(): string
        /** One file with its data in base64, as JSON; it no longer waits. */
        consume(at: number): string
      }
    | undefined
}

const LONGEST = 2_000

let sharedInbox: readonly SharedInboxItem[] = []

export function readShared() {
  try {
    const listed = jparse<unknown>(globalThis.BrimlakeShare?.list() ?? '[]', [])
    sharedInbox = Array.isArray(listed) ? listed : []
  } catch {
    sharedInbox = []
  }
}

function takeText() {
  try {
    const text = globalThis.BrimlakeShare?.takeText().slice(0, LONGEST)
    const own = field()
    // What someone began to write stays theirs.
    if (!text || !own || own.value.trim()) return
    setText(text)
    own.focus()
  } catch {}
}

export function checkSharedInbox() {
  if (!globalThis.BrimlakeShare) return
  readShared()
  const { length } = sharedInbox
  if (length) toast(`📥 ${length} shared ${length === 1 ? 'file' : 'files'} — tap ＋ to attach`)
  // The text would be lost without a place to put it.
  if (field()) takeText()
}

interface Consumed {
  data?: string
  name?: string
  mime?: string
  error?: string
}

function attachShared(at: number) {
  try {
    const { data = '', name, mime, error } = jparse<Consumed>(globalThis.BrimlakeShare?.consume(at) ?? '{}', {})
    if (error) return toast(`⚠️ ${error}`)
    const bytes = Uint8Array.from(atob(data), (sign) => sign.charCodeAt(0))
    const type = mime || 'application/octet-stream'
    queueSendFiles([new File([bytes], name || `shared-${Date.now()}`, { type })])
  } catch (error) {
    toast(`⚠️ Shared attach failed: ${wordsOf(error)}`)
  }
}

/** At the top of the sheet from which things are attached. */
export const sharedRows = (done: () => void) => {
  if (!sharedInbox.length) return nothing
  const row = ({ name, size = 0 }: SharedInboxItem, at: number) => {
    const attach = () => {
      done()
      attachShared(at)
    }
    return html`
      <button type="button" role="menuitem" @click=${attach}>${icon('image')}<span>${name || `file ${at + 1}`}${size > 0 ? ` · ${fmtSize(size)}` : ''}</span></button>`
  }
  return html`
    <div id="shared-row">
      <div class="caption">Shared from your phone (${sharedInbox.length}) — tap to attach</div>
      ${sharedInbox.map(row)}
    </div>`
}
