/** What can be done with a message, as a menu where it was pressed. */
import { html } from 'lit-html'
import { Bookmark, CircleDot, Drama, HandCoins, ListChecks, MessagesSquare, PinOff, Quote } from 'lucide'
import { isSealed } from '../../common/sealed.ts'
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { type Drawing, icon } from '../page/icons.ts'
import { type CtxMenuItem, ctxMenu, lastXY } from '../page/menu.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { messageLink } from '../places/open.ts'
import { guildCan } from '../places/rights.ts'
import { markUnread } from '../places/unread.ts'
import { togglePin } from './actions.ts'
import { bookmark } from './bookmarks.ts'
import { change } from './changing.ts'
import { doDeleteMessage, inlineEdit } from './editing.ts'
import { canEndBattle, endBattle } from './games/hosting.ts'
import { changeMessage, heldMessage } from './held.ts'
import { mImageMenuItems } from './image-actions.ts'
import { fileMessage } from './item-folders.ts'
import { isPersonalPin, togglePersonalPin } from './personal-pins.ts'
import { pickReaction } from './picking.ts'
import { replyTo } from './replying.ts'
import { canModMsg, canPinMsg, isMine } from './rights.ts'
import { openRoleMenu } from './role-menu.ts'
import { textOf } from './sealed.ts'
import { forwardMessage, quote, startSelection } from './selection.ts'
import { shareMessage, speakText } from './sharing.ts'
import { isSolved, openThread, reopenThread, toggleSolved } from './threads.ts'
import { translateText } from './translate.ts'

/**
 * Builds the menu for one message and does the small jobs behind some of its items. Each builder
 * returns a list of entries in display order, with false where an item does not apply; msgMenu
 * joins the lists, drops the false ones and hands the rest to ctxMenu. Labels and conditions are
 * settled while the menu is built, whereas the callbacks run only once an item is chosen.
 * Reporting, tipping and publishing send their request through attempt and show their success
 * toast only when an answer came back.
 */
async function report(message: ClientMessage) {
  if (isMine(message)) return toast('That is your own message — delete or edit it instead')
  const words = 'What is wrong with it? (goes to mods with the message attached)'
  const typed = (await inputModal('Report message', words))?.trim()
  if (!typed) return
  // The request is addressed to the author, not to the message, so the message's id travels inside
  // the reason text.
  const reason = `[msg ${message.id}] ${typed}`
  const answer = await attempt(() =>
    api<{ reports: number }>('POST', path`/api/users/${message.authorId}/report`, { reason }),
  )
  if (answer) toast(`🚩 Reported — mods see the message (${answer.reports} reports on them)`)
}

/**
 * Blank input ends here without a request, just like a dialog that gave no text. The toast names
 * the amount from the answer rather than the one typed.
 */
async function tip({ id, authorId }: ClientMessage) {
  const words = `Tip ${nameOf(authorId, S.guildId)} for this message (max 10,000/tip):`
  const typed = (await inputModal('Tip diamonds', words))?.trim()
  if (!typed) return
  const answer = await attempt(() =>
    api<{ tipped: number }>('POST', path`/api/messages/${id}/tip`, { amount: Number(typed) }),
  )
  if (answer) toast(html`🫰 Tipped <b>💎${answer.tipped}</b>`)
}

/** Hands an announcement on to the channels that follow this one. */
async function publish({ id, channelId }: ClientMessage) {
  const answer = await attempt(() =>
    api<{ delivered: number }>('POST', path`/api/channels/${channelId}/publish`, { messageId: id }),
  )
  if (!answer) return
  // Looked up again after the wait, since the message may have changed or gone meanwhile.
  // Spreading the copy passed in would undo such a change. If it is no longer held, the toast
  // still appears.
  const message = heldMessage(id)
  if (message) changeMessage({ ...message, published: true })
  toast(html`📢 Published to <b>${answer.delivered}</b> follower channel${answer.delivered === 1 ? '' : 's'}`)
}

/**
 * Only the channel's id is passed on, so it makes no difference which of its messages was pressed.
 */
function leaveUnread({ channelId }: ClientMessage) {
  markUnread(channelId)
  toast('🔵 Marked unread — come back later')
}

/**
 * An inapplicable item is written as "condition && item(…)", which yields false. The condition has
 * to be a real boolean, hence the "!!" before strings and optional values: msgMenu removes exactly
 * false, so an empty string or undefined would stay in the list.
 */
type Entry = CtxMenuItem | false

const item = (drawing: Drawing, label: string, fn: () => unknown): CtxMenuItem => ({ icon: icon(drawing), label, fn })

const answering = (message: ClientMessage): Entry[] => [
  item('reply', 'Reply', () => replyTo(message)),
  item(MessagesSquare, 'Create Thread', () => openThread(message.id)),
  item('react', 'Add Reaction…', () => pickReaction(message.id)),
]

/** Putting it where it is found again, for everyone or for oneself. */
const keeping = (message: ClientMessage): Entry[] => {
  // The shared pin and the personal pin are independent: a message can have either, both or
  // neither, so each gets its own item and label.
  const { id, pinned, sensitive } = message
  const isOwnPin = isPersonalPin(id)
  // Content of nothing but blanks, as with a bare attachment, offers neither reading aloud nor
  // translating. A sealed message can still be read aloud, through textOf.
  return [
    canPinMsg() && item(pinned ? PinOff : 'pin', pinned ? 'Unpin' : 'Pin', () => togglePin(message)),
    item(Bookmark, 'Bookmark', () => bookmark(message)),
    item(isOwnPin ? PinOff : 'pin', isOwnPin ? 'Unpin for me' : 'Pin for me', () => togglePersonalPin(message)),
    !!message.content.trim() && item('sound', 'Read Aloud', () => speakText(textOf(message))),
    // What was sealed is not handed to a service.
    !!message.content.trim() &&
      !isSealed(message.content) &&
      item('world', 'Translate…', () => translateText(message.content)),
    item('folder', 'Move to folder…', () => fileMessage(message)),
    isMine(message) &&
      item(sensitive ? 'visible' : 'hidden', sensitive ? 'Unmark sensitive' : 'Mark sensitive', () =>
        change(id, 'sensitive'),
      ),
  ]
}

/**
 * These entries have no condition of their own. What mImageMenuItems returns is spread in between,
 * so the length of the list can vary with the message.
 */
const passingOn = (message: ClientMessage): Entry[] => {
  const { id, channelId } = message
  return [
    item('copy', 'Copy Text', () => copyText(textOf(message), 'Message copied')),
    item('link', 'Copy Link', () => copyText(messageLink(channelId, id), 'Message link copied — opens right here')),
    item(CircleDot, 'Mark Unread', () => leaveUnread(message)),
    item('flag', 'Report Message', () => report(message)),
    item('id', 'Copy ID', () => copyText(id, 'Message ID copied')),
    ...mImageMenuItems(message),
    item(Quote, 'Quote', () => quote([message])),
    item('mail', 'Forward…', () => forwardMessage(message)),
    item('share', 'Share…', () => shareMessage(message)),
    item(HandCoins, 'Tip author…', () => tip(message)),
    item(ListChecks, 'Select…', () => startSelection(message)),
  ]
}

/** What its author and the moderators make of it. */
const standing = (message: ClientMessage): Entry[] => {
  const { id, published, threadArchived } = message
  // Looks only through the messages in S.messages: this one counts as a root when at least one of
  // them names it as threadParent. A thread with no reply in that list therefore gets no item for
  // marking it solved.
  const isRoot = S.messages.some(({ threadParent }) => threadParent === id)
  const solved = isSolved(message)
  // Outside a guild the role menu is offered without asking for a right; inside one it needs
  // MANAGE_ROLES.
  return [
    (!S.activeGuild || guildCan(S.activeGuild, 'MANAGE_ROLES')) &&
      item(Drama, 'Role menu…', () => openRoleMenu(message)),
    !!S.activeChannel?.announce &&
      guildCan(S.activeGuild, 'MANAGE_MESSAGES') &&
      item('announce', published ? 'Published ✓ (republish)' : 'Publish to followers', () => publish(message)),
    canEndBattle(message) && item('crown', 'End battle + crown winner', () => endBattle(message)),
    !!threadArchived && item('unlock', 'Reopen thread', () => reopenThread(message)),
    isRoot &&
      isMine(message) &&
      item(solved ? 'unlock' : 'done', solved ? 'Unmark solved' : 'Mark solved', () => toggleSolved(message)),
  ]
}

const changing = (message: ClientMessage): Entry[] => {
  // Editing is for the author alone, while deleting goes by canModMsg. The separator appears if
  // either is allowed, so the menu does not end in a bare line.
  const [mine, may] = [isMine(message), canModMsg(message)]
  return [
    (mine || may) && { sep: true },
    mine && item('edit', 'Edit', () => inlineEdit(message)),
    may && { ...item('remove', 'Delete', () => doDeleteMessage(message)), danger: true },
  ]
}

export function msgMenu(message: ClientMessage) {
  // This list has no declared type, so "as const" keeps sep as the literal true instead of
  // widening it to boolean.
  const entries = [
    ...answering(message),
    ...keeping(message),
    { sep: true } as const,
    ...passingOn(message),
    ...standing(message),
    ...changing(message),
  ]
  ctxMenu(
    lastXY.x,
    lastXY.y,
    entries.filter((entry) => entry !== false),
  )
}
