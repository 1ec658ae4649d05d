/** Choosing several messages, and doing something with all of them. */
import { html, nothing } from 'lit-html'
import { isSealed } from '../../common/sealed.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { channelPicker } from '../places/channel-picker.ts'
import { addToComposer } from './field.ts'
import { heldMessage } from './held.ts'
import { canModMsg, canPinMsg } from './rights.ts'
import { sealed } from './sealed-sending.ts'

/** Ids in the order in which they were ticked; null outside the selection. */
let bulk: readonly string[] | null = null

export const isSelecting = () => bulk !== null
/**
 * Outside the selection the list is null, and the double negation turns the missing answer into
 * false.
 */
export const isSelected = (id: string) => !!bulk?.includes(id)

export function startSelection({ id }: ClientMessage) {
  // Starts a fresh list, so ticks left from an earlier selection are gone.
  bulk = [id]
  repaint()
  toast('☑️ Selection mode — tick messages, act from the bar below')
}

export function endSelection() {
  bulk = null
  repaint()
}

export function toggleSelected(id: string) {
  // A message that is unticked and ticked again moves to the end: with a, b, c held, two presses
  // on a give b, c, a. Unticking the last one leaves an empty list, not null, so the selection
  // stays open.
  bulk = isSelected(id) ? (bulk ?? []).filter((own) => own !== id) : [...(bulk ?? []), id]
  repaint()
}

/**
 * Looks the messages up anew at each call and skips ids that are no longer held. The bar counts
 * ids, so it can say 3 while an action gets 2.
 */
const selected = () => (bulk ?? []).flatMap((id) => heldMessage(id) ?? [])

/** Does it for one message after another, and tells how many of them went. */
async function forAll(
  messages: readonly ClientMessage[],
  run: (message: ClientMessage) => Promise<unknown>,
  done: string,
  failed: string,
) {
  let count = 0
  let problem = ''
  for (const message of messages) {
    // Awaiting inside the loop keeps the order of the ticks, since the next request starts only
    // when this one has settled. The second handler swallows the failure, so one refusal doesn't
    // stop the rest.
    await run(message).then(
      () => count++,
      (error) => (problem = wordsOf(error)),
    )
  }
  // Clearing the ticks changes nothing for the count below, because the messages were collected
  // before the first request.
  endSelection()
  // If one of three fails, this says 2/3 and leaves the reason out. Only when none went does it
  // show the words of the last failure, or the general ones if there are none.
  toast(count ? `${done} ${count}/${messages.length}` : `⚠️ ${problem || failed}`)
}

/** Puts what they say into the composer, a line for each. */
export function quote(messages: readonly ClientMessage[]) {
  // Line breaks become spaces because a second line would fall outside the quote mark. The cut to
  // 200 characters comes first, so it counts the text as it was written.
  const lines = messages.map(
    ({ authorId, content }) => `> ${nameOf(authorId, S.guildId)}: ${content.slice(0, 200).replace(/\n/g, ' ')}\n`,
  )
  addToComposer(lines.join(''))
}

function quoteAll() {
  const messages = selected()
  if (!messages.length) return toast('Tick some messages first')
  quote(messages)
  endSelection()
}

const postTo =
  (channelId: string) =>
  async ({ content, attachments }: ClientMessage) => {
    // Elsewhere nobody could open it.
    if (isSealed(content)) throw new Error('Sealed messages stay in their conversation')
    // The copy goes to the channel itself, outside any thread, and takes no poll along.
    const leaving = { content, attachments, poll: null, to: { channelId, threadParent: null } }
    const travels = await sealed(leaving)
    // Sealing has already told the person why nothing may leave. Throwing turns that into a
    // failure, so forAll doesn't count the message as forwarded.
    if (travels === undefined) throw new Error('Not forwarded')
    return api('POST', path`/api/channels/${channelId}/messages`, { content: travels, attachments })
  }

export async function forwardMessage(message: ClientMessage) {
  const to = await channelPicker('Forward to…')
  if (to && (await attempt(() => postTo(to)(message)))) toast('📨 Forwarded')
}

async function forward() {
  // Collected before the picker opens, so the number in its title is the number that gets posted.
  // Closing the picker without a choice keeps the ticks.
  const messages = selected()
  if (!messages.length) return toast('Tick some messages first')
  const to = await channelPicker(`Forward ${messages.length}…`)
  if (to) await forAll(messages, postTo(to), '📨 Forwarded', 'forward failed')
}

async function pinAll() {
  // Messages that are already pinned are left out here, so they don't count in the total that is
  // reported.
  const messages = selected().filter((message) => canPinMsg() && !message.pinned)
  if (!messages.length) return toast('Tick pinnable messages first')
  await forAll(messages, ({ id }) => api('POST', path`/api/messages/${id}/pin`), '📌 Pinned', 'pin failed')
}

async function deleteAll() {
  // The filter also hands over the index and the array, so a second parameter added to canModMsg
  // would receive a number here.
  const messages = selected().filter(canModMsg)
  if (!messages.length) return toast('Tick deletable messages first (yours, or mod others)')
  const words = html`Delete <b>${messages.length}</b> ${messages.length === 1 ? 'message' : 'messages'}? This cannot be undone.`
  // Declining leaves the ticks as they were, so the choice can still be changed.
  if (!(await confirmModal('Delete messages?', words, 'Delete all'))) return
  await forAll(messages, ({ id }) => api('DELETE', path`/api/messages/${id}`), '🗑️ Deleted', 'delete failed')
}

/**
 * Drawn for an empty list too, as "0 selected", so that Cancel stays within reach.
 */
export const bulkBar = () =>
  bulk
    ? html`
      <div id="bulk-bar" class="card" role="toolbar" aria-label="Selected messages">
        <b id="bulk-count">${bulk.length} selected</b>
        <button type="button" id="bulk-quote" class="small" @click=${quoteAll}>Quote all</button>
        <button type="button" id="bulk-forward" class="small" @click=${forward}>Forward…</button>
        <button type="button" id="bulk-pin" class="small" @click=${pinAll}>Pin all</button>
        <button type="button" id="bulk-del" class="danger small" @click=${deleteAll}>Delete</button>
        <button type="button" id="bulk-cancel" class="quiet small" @click=${endSelection}>Cancel</button>
      </div>`
    : nothing
