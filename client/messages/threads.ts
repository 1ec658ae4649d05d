/** Threads: the replies to one message, shown by themselves. */
import { html, nothing } from 'lit-html'
import { inputModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { change } from './changing.ts'
import { focusField } from './field.ts'
import { heldMessage } from './held.ts'

/**
 * threadHead and the list go by S.threadView, so it is set before the repaint. Sticking to the
 * bottom starts the view at the newest reply.
 */
export function openThread(rootId: string) {
  S.threadView = rootId
  S.stickBottom = true
  repaint()
  focusField()
  toast('🧵 Thread view — click channel name to exit')
}

export function closeThread() {
  S.threadView = null
  repaint()
}

const MOST_TAGS = 4
const SOLVED = 'solved'

/**
 * Where the channel names its tags, others are dropped without a word; elsewhere whatever isn't
 * blank passes. With 'bug' allowed, 'bug, , foo' leaves just 'bug'.
 */
async function editTags(root: ClientMessage) {
  const allowed = S.activeChannel?.forumTags ?? []
  const hint = allowed.length
    ? `Pick from: ${allowed.join(', ')}\n(up to ${MOST_TAGS}, comma-separated, blank clears)`
    : `Up to ${MOST_TAGS}, comma-separated (blank clears):`
  const typed = await inputModal('Thread tags', hint, root.threadTags?.join(', '))
  // Null is a dialog that was called off and changes nothing. A blank answer goes on and sends an
  // empty list, which clears the tags.
  if (typed === null) return
  // The solved tag is let through though the channel may not list it, so that editing other tags
  // doesn't lose it.
  const known = [...allowed, SOLVED].map((tag) => tag.toLowerCase())
  const tags = typed.split(',').map((tag) => tag.trim())
  const kept = tags.filter((tag) => tag && (!allowed.length || known.includes(tag.toLowerCase())))
  await change(root.id, 'tags', { tags: kept })
}

export const isSolved = ({ threadTags = [] }: ClientMessage) => threadTags.includes(SOLVED)

export async function toggleSolved(root: ClientMessage) {
  // Counted without the solved tag itself: three others leave room for it, four don't.
  const others = root.threadTags?.filter((tag) => tag !== SOLVED) ?? []
  if (others.length >= MOST_TAGS) return toast(`⚠️ A thread has up to ${MOST_TAGS} tags — remove one first`)
  const tags = isSolved(root) ? others : [...others, SOLVED]
  // The toast waits for a change that succeeded.
  if (await change(root.id, 'tags', { tags })) toast(isSolved(root) ? 'Reopened' : '✅ Marked solved')
}

export async function reopenThread({ id }: ClientMessage) {
  if (await change(id, 'unarchive')) toast('🔓 Thread reopened')
}

/**
 * The root is left out of the count, so a root and one answer read '1 reply', yet its author may
 * be among the faces. These are the first eight different authors in the order of the rows. When
 * the root isn't held, its tags and the button to edit them are missing.
 */
export const threadHead = (rows: readonly ClientMessage[]) => {
  const root = heldMessage(S.threadView)
  const replies = rows.filter(({ id }) => id !== S.threadView).length
  const authors = [...new Set(rows.map(({ authorId }) => authorId))].slice(0, 8)
  return html`
    <div class="thread-head">
      ${icon('chat')}<b>${replies} ${replies === 1 ? 'reply' : 'replies'}</b>
      ${authors.map((id) => html`<button type="button" class="face" data-prof=${id} aria-label=${nameOf(id, S.guildId)} data-tip=${nameOf(id, S.guildId)}>${avatar(id, S.guildId)}</button>`)}
      ${root?.threadTags?.map((tag) => html`<span class="tag">${icon('tag')}${tag}</span>`)}
      ${root ? html`<button type="button" class="link" data-tip="Edit tags" @click=${() => editTags(root)}>＋tag</button>` : nothing}
      <button type="button" class="quiet small" @click=${closeThread}>${icon('close')}close</button>
    </div>`
}
