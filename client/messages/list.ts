/** The message list of the open conversation, and how it follows the newest message. */
import { html, nothing } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import { repeat } from 'lit-html/directives/repeat.js'
import { emptyPlace, failedPlace, outlines } from '../page/fetched.ts'
import { tfmt } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { paintNow, repaint } from '../page/views.ts'
import { isLocked } from '../places/hosting-lock.ts'
import { lockCard } from '../places/lock-card.ts'
import { isEditing } from './editing.ts'
import { held, openId } from './held.ts'
import { autoScrollOn, loading, loadMessages, loadOlder } from './loading.ts'
import { seenMessage } from './receipts.ts'
import { messageRow, type Replies } from './row.ts'
import { threadHead } from './threads.ts'

/**
 * In milliseconds, and the limit itself is outside: a message 299,999 ms after the one before it
 * can continue it, one 300,000 ms after begins anew.
 */
const TOGETHER = 300_000
const NEAR = 120
const FAR = 400

const scroller = () => document.querySelector<HTMLElement>('#messages')

/**
 * Does nothing unless the list is following, so the size observer may call it on each growth
 * without pulling back someone who reads further up.
 */
export function toBottom() {
  const list = scroller()
  // A message that is being changed stays where it is.
  if (list && S.stickBottom && !document.activeElement?.matches('#edit-text')) list.scrollTop = list.scrollHeight
}

let lastTop = 0
/** The beginning of what is held is well out of view. */
let isFarDown = false

/** Whatever grows, a picture that loads or the composer below, the newest message stays in view. */
const sizes = new ResizeObserver(toBottom)
let watched: Element | undefined
/**
 * Lit calls this with the new element, or with undefined when it goes. It has to stay one fixed
 * function: an arrow written in the template would be new at each repaint, be called each time and
 * reset `lastTop`.
 */
function watch(content: Element | undefined) {
  if (watched) sizes.unobserve(watched)
  watched = content
  // Where the list stood before says nothing about new content.
  lastTop = 0
  if (content) sizes.observe(content)
}

/**
 * Needs `#messages` to be in the page already, otherwise nothing is followed. The list's own box
 * is observed besides its content, because a growing composer shrinks the box while the content
 * keeps its size.
 */
export function followScroll() {
  const list = scroller()
  if (!list) return
  sizes.observe(list)
  list.addEventListener('scroll', onChatScroll, { passive: true })
  list.addEventListener('keydown', moveFocus)
}

/** From message to message by the arrow keys. */
function moveFocus(event: KeyboardEvent) {
  const { target, key } = event
  if (!(target instanceof HTMLElement) || !target.matches('.message')) return
  const rows = [...document.querySelectorAll<HTMLElement>('#messages .message')]
  // Down adds 1, up subtracts 1, and other keys add 0 and so find the target itself. Above the
  // first row the index is -1 and below the last it is the length: both give undefined.
  const next = rows[rows.indexOf(target) + Number(key === 'ArrowDown') - Number(key === 'ArrowUp')]
  if (!next || next === target) return
  // Only after a neighbour is found, so that at either end the arrow keys still scroll the list.
  event.preventDefault()
  next.focus()
}

function onChatScroll() {
  const list = scroller()
  if (!list) return
  const { scrollTop, scrollHeight, clientHeight } = list
  // With a height of 2,000, a view of 600 and a top of 1,300, 100 pixels remain below, which
  // counts as near.
  const near = scrollHeight - scrollTop - clientHeight < NEAR
  // Pictures and films that grow move the end away: only who scrolls back leaves it.
  const stays = scrollTop >= lastTop
  lastTop = scrollTop
  // Scrolling fires often, so this repaints only when the 400 pixel border is crossed, not at each
  // event.
  if (isFarDown !== scrollTop > FAR) {
    isFarDown = !isFarDown
    repaint()
  }
  // Following ends only by moving up and out of the near zone. It begins again only inside that
  // zone, and only if automatic scrolling is on.
  const follows = S.stickBottom ? near || stays : near && autoScrollOn()
  // Usually nothing changed and there is nothing to paint. The exception is a list that follows
  // while unread messages are still counted: it goes on, to clear the count.
  if (follows === S.stickBottom && (!follows || !S.unread)) return
  S.stickBottom = follows
  if (follows) S.unread = 0
  repaint()
}

export function toPresent() {
  S.stickBottom = true
  S.unread = 0
  repaint()
  // The repaint has to be done before the scroll, as `toBottom` measures the height of what is
  // drawn at that moment.
  paintNow()
  toBottom()
}

/** Brings a message of this conversation to the middle, and outlines it for a moment. */
export function jumpTo(id: string) {
  // Only a drawn row can be found. One that is filtered out, or lies outside the open thread,
  // gives false, and then neither the scroll position nor `stickBottom` has changed.
  const row = document.getElementById(`msg-${id}`)
  if (!row) return false
  // Otherwise the next change of size would pull the list back to its end.
  S.stickBottom = false
  repaint()
  row.scrollIntoView({ block: 'center' })
  row.classList.remove('found')
  // Taking the class off and adding it a frame later lets its effect start over when the same
  // message is jumped to twice.
  requestAnimationFrame(() => row.classList.add('found'))
  return true
}

const isEmpty = ({ content, attachments, embeds, poll, game, roleMenu }: ClientMessage) =>
  !content.trim() && !attachments.length && !embeds.length && !poll && !game && !roleMenu?.length

const follows = (message: ClientMessage, before: ClientMessage | undefined) =>
  !!before &&
  before.authorId === message.authorId &&
  before.botName === message.botName &&
  !message.replyTo &&
  Date.parse(message.createdAt) - Date.parse(before.createdAt) < TOGETHER

/**
 * Counts over all held messages, not just the shown ones, so a thread view still gets full
 * numbers. A message with both a thread parent and a reply target adds one to `thread` of the
 * first and one to `all` of the second.
 */
function countReplies() {
  const replies = new Map<string, Replies>()
  const count = (id: string | null, kind: keyof Replies) => {
    if (!id) return
    const own = replies.get(id) ?? { thread: 0, all: 0 }
    replies.set(id, { ...own, [kind]: own[kind] + 1 })
  }
  for (const { threadParent, replyTo } of S.messages) {
    count(threadParent, 'thread')
    count(replyTo, 'all')
  }
  return replies
}

const NO_REPLIES: Replies = { thread: 0, all: 0 }

const newLine = ({ createdAt }: ClientMessage) => html`
  <div class="new-line" role="separator">${icon('bolt')}<b>New</b><i></i><span>since ${tfmt(createdAt)}</span></div>`

function rows(messages: readonly ClientMessage[]) {
  const replies = countReplies()
  // A pending message is kept even when it looks empty. The grouping below compares neighbours in
  // this filtered list, so a hidden message between two others doesn't separate them.
  const shown = messages.filter(
    (message) => !S.blocks.includes(message.authorId) && (message.pending || !isEmpty(message)),
  )
  const seen = seenMessage()
  const newFrom = S.threadView ? undefined : loading.newFrom?.id
  return repeat(
    shown,
    ({ id }) => id,
    (message, i) => {
      // The first new message stands under the separator line and therefore never continues the
      // one before it, however close in time they are.
      const isNew = message.id === newFrom
      const row = messageRow(message, {
        continued: !isNew && follows(message, shown[i - 1]),
        replies: replies.get(message.id) ?? NO_REPLIES,
        isSeen: message.id === seen,
        isLast: i === shown.length - 1,
      })
      return isNew ? [newLine(message), row] : row
    },
  )
}

const olderPill = () => html`
  <button type="button" class="older small" ?disabled=${loading.older} @click=${loadOlder}>
    ${loading.older ? 'Loading…' : '↑ Load older messages'}
  </button>`

const nothingYet = () => emptyPlace(icon('chat'), 'No messages yet', '— say hi below.')

const nowhere = () =>
  emptyPlace(icon('chat'), 'Nothing open', 'Choose a channel or a conversation, or start a server of your own.')

export const messageList = () => {
  const id = openId()
  const guild = S.activeGuild
  // The lock comes before everything else, so a locked guild shows its card whether or not a
  // conversation is open or loading.
  if (guild && isLocked(guild)) return lockCard(guild)
  if (!id) return nowhere()
  const retry = () => loadMessages(id)
  if (loading.state === 'waiting') return outlines(7)
  if (loading.state === 'slow')
    return failedPlace('Still loading after 15s — the server may be struggling.', 'Nothing was lost.', retry)
  if (loading.state === 'failed')
    return failedPlace('Couldn’t load messages — check connection.', 'Nothing was lost.', retry)
  const thread = S.threadView
  // Whoever changes a message keeps it in view.
  const following = S.stickBottom && !isEditing()
  // A thread is the message it hangs from together with those that name it as parent. The order of
  // `S.messages` is kept.
  const chosen = thread ? S.messages.filter((own) => own.id === thread || own.threadParent === thread) : S.messages
  return html`
    <div class="conversation ${S.activeDM?.cozy ? 'cozy' : ''} ${following ? 'following' : ''}" ${ref(watch)}>
      ${thread ? threadHead(chosen) : nothing}
      ${!thread && !held.complete ? olderPill() : nothing}
      ${S.activeChannel?.archived && !thread ? html`<p class="told">🧊 <b>Archived channel</b> — read-only, frozen in time.</p>` : nothing}
      ${chosen.length ? rows(chosen) : nothingYet()}
    </div>`
}

const toOldest = () => scroller()?.scrollTo({ top: 0, behavior: 'smooth' })

/** For those who read further back. */
export const jumpPills = () => {
  if (S.stickBottom) return nothing
  return html`
    ${isFarDown ? html`<button type="button" id="jump-oldest" class="small" @click=${toOldest}>↑ Jump to oldest</button>` : nothing}
    ${
      S.unread
        ? html`<button type="button" id="jump-present" class="main small" @click=${toPresent}>
            <span id="jump-count">↓ ${S.unread} new</span> · Jump to present
          </button>`
        : nothing
    }`
}
