/** Threads: the replies to one message, shown by themselves. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { changeMessage, heldMessage } from './held.ts'

export function openThread(rootId: string) {
  S.threadView = rootId
  S.stickBottom = true
  repaint()
  toast('🧵 Thread view — click channel name to exit')
}

export function closeThread() {
  S.threadView = null
  repaint()
}

const MOST_TAGS = 4

async function editTags(root: ClientMessage) {
  const allowed = S.activeChannel?.forumTags ?? []
  const hint = allowed.length
    ? `Pick from: ${allowed.join(', ')}\n(up to ${MOST_TAGS}, comma-separated, blank clears)`
    : `Up to ${MOST_TAGS}, comma-separated (blank clears):`
  const typed = await inputModal('Thread tags', hint, root.threadTags?.join(', '))
  if (typed === null) return
  const known = [...allowed, 'solved'].map((tag) => tag.toLowerCase())
  const tags = typed.split(',').map((tag) => tag.trim())
  const kept = tags.filter((tag) => tag && (!allowed.length || known.includes(tag.toLowerCase())))
  const answer = await attempt(() =>
    api<{ message: ClientMessage }>('POST', path`/api/messages/${root.id}/tags`, { tags: kept }),
  )
  if (answer) changeMessage(answer.message)
}

export const threadHead = (rows: readonly ClientMessage[]) => {
  const root = heldMessage(S.threadView)
  const replies = rows.filter(({ id }) => id !== S.threadView).length
  const authors = [...new Set(rows.map(({ authorId }) => authorId))].slice(0, 8)
  return html`
    <div class="thread-head">
      ${icon('chat')}<b>${replies} ${replies === 1 ? 'reply' : 'replies'}</b>
      ${authors.map((id) => html`<button type="button" class="face" data-prof=${id} aria-label=${nameOf(id, S.guildId)} data-tip=${nameOf(id, S.guildId)}>${avatar(id, S.guildId)}</button>`)}
      ${root?.threadTags?.map((tag) => html`<span class="tag">${tag}</span>`)}
      ${root ? html`<button type="button" class="link" data-tip="Edit tags" @click=${() => editTags(root)}>＋tag</button>` : nothing}
      <button type="button" class="quiet small" @click=${closeThread}>${icon('close')}close</button>
    </div>`
}
