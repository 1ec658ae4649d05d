/** Changing and deleting messages in their place. */
import { html } from 'lit-html'
import { isSealed, previewOf } from '../../common/sealed.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { tfmt } from '../page/format.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { paintNow, repaint } from '../page/views.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { addMessage, changeMessage, dropMessages, openId } from './held.ts'
import { isMine } from './rights.ts'
import { isLockedText, textOf } from './sealed.ts'
import { sealed } from './sealed-sending.ts'

/** The message that is being edited, and what it says by now, wherever its row goes meanwhile. */
let editing = { id: '', text: '' }
/**
 * The empty id stands for no edit at all, so both checks read the same variable and need no flag
 * of their own.
 */
export const isEdited = (id: string) => editing.id === id
export const isEditing = () => !!editing.id

export function inlineEdit(message: ClientMessage) {
  const { id } = message
  // A sealed text that can't be read here would have to be replaced blindly, so no form is opened
  // for it.
  if (isLockedText(message)) return toast('🔐 This page can’t open it any more — delete it and write it anew')
  // Asking again for the message already being edited keeps what was typed. Asking for another one
  // replaces the state, and unsaved words in the earlier message are gone.
  if (!isEdited(id)) editing = { id, text: textOf(message) }
  repaint()
  // The form has to be in the page before the next line looks for its textarea; otherwise nothing
  // would get the focus.
  paintNow()
  const field = document.querySelector<HTMLTextAreaElement>('#edit-text')
  field?.focus()
  field?.setSelectionRange(field.value.length, field.value.length)
  field?.form?.scrollIntoView({ block: 'nearest' })
}

function stop() {
  // Both parts are reset together. The repaint then shows the row without its form, and the focus
  // moves on to the composer.
  editing = { id: '', text: '' }
  repaint()
  document.querySelector<HTMLElement>('#msg-input')?.focus()
}

async function save(event: SubmitEvent, message: ClientMessage) {
  event.preventDefault()
  // The form is read before the first await, because the browser clears currentTarget once the
  // event has been handled.
  if (!(event.currentTarget instanceof HTMLFormElement)) return
  const typed = String(new FormData(event.currentTarget).get('text') ?? '')
  // A message that was sealed is sealed again before it leaves. When that yields undefined,
  // nothing is sent and the form stays open with its text.
  const content = isSealed(message.content) ? await sealed({ ...message, content: typed, to: message }, true) : typed
  if (content === undefined) return
  const saved = await attempt(
    () => api<{ message?: ClientMessage }>('PATCH', path`/api/messages/${message.id}`, { content }),
    event.submitter,
  )
  if (!saved) return
  // The message in the answer wins. Without one, the held message is copied with the content
  // exactly as it was sent, which is the sealed form for a sealed message.
  changeMessage(saved.message ?? { ...message, content })
  // Another message may have been opened for editing during the request. Its form must stay, so
  // only the edit of this message is ended.
  if (isEdited(message.id)) stop()
  toast('Edited ✅')
}

export const editForm = (message: ClientMessage) => {
  const keys = (event: KeyboardEvent) => {
    // While an input method is composing, Escape belongs to it and must not throw the edit away.
    if (event.key !== 'Escape' || event.isComposing) return
    event.stopPropagation()
    stop()
  }
  // Each input goes into the shared state without a repaint. A form that is built anew for the
  // same message starts from that text, since the template takes its default value from there.
  const keep = ({ target }: Event) => {
    if (target instanceof HTMLTextAreaElement) editing.text = target.value
  }
  return html`
    <form class="edit" @submit=${(event: SubmitEvent) => save(event, message)} @keydown=${keys}>
      <textarea id="edit-text" name="text" aria-label="Message" rows="1" dir="auto" .defaultValue=${editing.text} @input=${keep}></textarea>
      <footer><button type="button" class="quiet small" @click=${stop}>Cancel</button><button class="main small">Save</button></footer>
    </form>`
}

/** Opens the person's newest message here for editing. */
export function editLast() {
  // The search runs from the end of the list, and skips messages still pending.
  const last = S.messages.findLast((message) => isMine(message) && !message.pending)
  if (last) inlineEdit(last)
}

/** What is about to go, for whoever pressed the wrong row. */
const shown = (message: ClientMessage) => html`
  This cannot be undone.
  <div class="well going">
    ${avatar(message.authorId, S.guildId)}
    <p><b>${nameOf(message.authorId, S.guildId)}</b> <small>${tfmt(message.createdAt)}</small><br>${previewOf(textOf(message)).slice(0, 160) || '📎'}</p>
  </div>`

/** The message goes at once, and comes back when the world says no. */
export async function doDeleteMessage(message: ClientMessage) {
  if (!(await confirmModal('Delete message?', shown(message), 'Delete'))) return
  // Remembered before the request, so that the failure branch can tell whether the same
  // conversation is still open.
  const place = openId()
  dropMessages(message.id)
  try {
    await api('DELETE', path`/api/messages/${message.id}`)
  } catch (error) {
    toast(`⚠️ Delete failed: ${wordsOf(error)}`)
    // Another conversation may be open by now.
    if (place === openId()) addMessage(message)
  }
}
