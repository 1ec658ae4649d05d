/** The inbox: what waits elsewhere, and what the person put aside to come back to. */
import { html, nothing } from 'lit-html'
import type { Bookmark, Reminder } from '../../common/records/store.ts'
import { bookmarks, dropBookmark } from '../messages/bookmarks.ts'
import { folderChoice, folderOf } from '../messages/item-folders.ts'
import { closePanel, togglePanel } from '../messages/panel.ts'
import { api } from '../page/api.ts'
import { emptyPlace, fetched } from '../page/fetched.ts'
import { dated } from '../page/format.ts'
import { icon, iconButton } from '../page/icons.ts'
import { type Mention, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { chanNameOf } from '../places/find.ts'
import { closeDrawers, openPlace } from '../places/open.ts'
import { markRead, shownCount, totalUnread } from '../places/unread.ts'

/**
 * The panel's content is built from four tabs. The module variable shown names the open one, and
 * content looks up its drawing function in TABS at each paint. Choosing a tab sets shown, starts
 * that tab's loader if it has one, and repaints. Unreads and mentions are read straight from S,
 * while bookmarks and reminders are drawn through the show method of their stores. Rows that lead
 * to a channel or message leave through go, which closes the panel before opening the place.
 */
function go(channelId: string, messageId?: string) {
  closePanel()
  openPlace(channelId, messageId)
}

/**
 * Pressing the row marks the channel read as well as opening it. The count is the raw number,
 * unlike the badge on the inbox row, which passes through shownCount.
 */
const unread = ([id, count]: [string, number]) => {
  const read = () => {
    markRead(id)
    go(id)
  }
  return html`
    <button type="button" class="row" @click=${read}><b>${chanNameOf(id)}</b><span class="count">${count}</span></button>`
}

/**
 * S.unreadCh may hold channels whose count is 0; these are dropped first, so a map full of zeros
 * still counts as caught up.
 */
const unreads = () => {
  const places = Object.entries(S.unreadCh).filter(([, count]) => count)
  if (!places.length) return emptyPlace(icon('inbox'), 'No unreads', '— you are all caught up ✅')
  return html`<div class="found" id="inbox-list">${places.map(unread)}</div>`
}

/** A message, as it was when it was put here. */
const kept = ({ id, channelId, author, content }: Omit<Mention, 'at'>, folder = '') => html`
  <button type="button" class="hit" @click=${() => go(channelId, id)}>
    <b>${author}</b> <small>in ${chanNameOf(channelId)}${folder ? ` 📁 ${folder}` : nothing}</small><p>${content}</p>
  </button>`

const mentions = () =>
  S.mentions.length
    ? html`<div class="found" id="inbox-list">${S.mentions.map((own) => kept(own))}</div>`
    : emptyPlace(icon('at'), 'No mentions yet.', 'Messages that speak to you wait here.')

/** The folder to which the bookmarks are narrowed; empty for all. */
let bookmarkFolder = ''

/**
 * messageId is renamed to id so that kept, which is shaped for mentions, can draw a bookmark too.
 * The remove button stands beside the row, not inside it: buttons may not be nested, and its click
 * would bubble up and open the message.
 */
const marked = ({ messageId: id, ...rest }: Bookmark) => html`
  <div class="marked">${kept({ id, ...rest }, folderOf(id))}${iconButton('close', 'Remove bookmark', () => dropBookmark(id))}</div>`

const marks = () =>
  bookmarks.show((all) => {
    // The choice lives in the module, so it survives repaints and is still in force when the panel
    // is opened again.
    const choose = (name: string) => {
      bookmarkFolder = name
      repaint()
    }
    // The folder choice gets the ids of all bookmarks, not just of those that pass the current
    // narrowing below.
    const ids = all.map(({ messageId }) => messageId)
    const shown = all.filter(({ messageId }) => !bookmarkFolder || folderOf(messageId) === bookmarkFolder)
    return html`
      ${folderChoice(ids, bookmarkFolder, choose)}
      ${
        shown.length
          ? html`<div class="found" id="inbox-list">${shown.map(marked)}</div>`
          : html`<p class="nothing">No bookmarks — right-click any message → Bookmark.</p>`
      }`
  })

const reminders = fetched(
  async () => (await api<{ reminders: readonly Reminder[] }>('GET', '/api/reminders')).reminders,
)

const reminder = ({ channelId, what, dueAt, done }: Reminder) => html`
  <button type="button" class="hit" @click=${() => go(channelId)}>
    <b>${done ? '✅' : '⏰'} ${what}</b><p><small>${dated(dueAt)} · ${chanNameOf(channelId)}</small></p>
  </button>`

const due = () =>
  reminders.show(
    (all) => html`<div class="found" id="inbox-list">${all.map(reminder)}</div>`,
    html`<p class="nothing">No reminders — try <code>/remind 10m stretch</code> with RemindBot installed.</p>`,
  )

/**
 * The key is both the tab's label and its name in the code, and the order of the keys is the order
 * on screen. The loaders are called as properties of these entries, so inside them "this" would
 * not be the store they came from.
 */
const TABS = {
  Unreads: { content: unreads, load: undefined },
  Mentions: { content: mentions, load: undefined },
  Bookmarks: { content: marks, load: bookmarks.load },
  Reminders: { content: due, load: reminders.load },
}
type Tab = keyof typeof TABS
/**
 * Object.keys is typed as plain strings, hence the cast.
 */
const NAMES = Object.keys(TABS) as Tab[]

let shown: Tab = 'Unreads'

/**
 * The loader runs at every press, even on the tab already open. It is not awaited, so the repaint
 * shows the new selection at once.
 */
const tab = (name: Tab) => {
  const choose = () => {
    shown = name
    TABS[name].load?.()
    repaint()
  }
  return html`<button type="button" role="tab" aria-selected=${shown === name} @click=${choose}>${name}</button>`
}

const content = () => html`
  <div class="tabs" id="inbox-tabs" role="tablist">${NAMES.map(tab)}</div>
  ${TABS[shown].content()}`

/**
 * The tab is reset before the panel is toggled, so the inbox opens on Unreads, the tab it can draw
 * without loading.
 */
export function toggleInbox() {
  shown = 'Unreads'
  togglePanel({ title: 'Inbox', content })
}

/** On a phone it stands among the channels: the head of the conversation has no room for it. */
export const inboxRow = () => {
  const waits = totalUnread()
  const open = () => {
    closeDrawers()
    toggleInbox()
  }
  return html`
    <button type="button" class="row channel" @click=${open}>
      ${icon('inbox')}<span>Inbox</span>${waits ? html`<span class="count for-you">${shownCount(waits)}</span>` : nothing}
    </button>`
}
