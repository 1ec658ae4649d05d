/** The inbox: what waits elsewhere. */
import { html } from 'lit-html'
import type { Bookmark } from '../../common/records/store.ts'
import { bookmarks, dropBookmark } from '../messages/bookmarks.ts'
import { togglePanel } from '../messages/panel.ts'
import { emptyPlace } from '../page/fetched.ts'
import { icon, iconButton } from '../page/icons.ts'
import { type Mention, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { channelOf } from '../places/find.ts'
import { openPlace } from '../places/open.ts'
import { shownCount } from '../places/unread.ts'
import { dmLabel } from './home.ts'

const nameOfPlace = (id: string) => {
  const dm = S.dms.find((own) => own.id === id)
  if (dm) return dmLabel(dm)
  return `#${channelOf(id)?.name ?? 'gone'}`
}

const mention = ({ id, channelId, author, content }: Mention) => html`
  <button type="button" class="hit" @click=${() => openPlace(channelId, id)}>
    <b>${author}</b> <small>in ${nameOfPlace(channelId)}</small><p>${content}</p>
  </button>`

const unread = ([id, count]: [string, number]) => html`
  <button type="button" class="row" @click=${() => openPlace(id)}><span>${nameOfPlace(id)}</span><span class="count">${shownCount(count)}</span></button>`

const unreads = () => {
  const places = Object.entries(S.unreadCh).filter(([, count]) => count)
  if (!places.length && !S.mentions.length) return emptyPlace(icon('inbox'), 'No unreads', 'You are all caught up.')
  return html`<div class="found" id="inbox-list">${S.mentions.map(mention)}${places.map(unread)}</div>`
}

const marked = ({ messageId: id, ...rest }: Bookmark) => html`
  <div class="marked">${mention({ id, ...rest })}${iconButton('close', 'Remove bookmark', () => dropBookmark(id))}</div>`

const kept = () =>
  bookmarks.show(
    (all) => html`<div class="found" id="inbox-list">${all.map(marked)}</div>`,
    'No bookmarks — right-click any message → Bookmark.',
  )

const TABS = { Unreads: unreads, Bookmarks: kept }
let shown: keyof typeof TABS = 'Unreads'

const tab = (name: 'Unreads' | 'Bookmarks') => {
  const choose = () => {
    shown = name
    if (name === 'Bookmarks') bookmarks.load()
    repaint()
  }
  return html`<button type="button" role="tab" aria-selected=${shown === name} @click=${choose}>${name}</button>`
}

const content = () => html`
  <div class="tabs" id="inbox-tabs" role="tablist">${tab('Unreads')}${tab('Bookmarks')}</div>
  ${TABS[shown]()}`

export function toggleInbox() {
  shown = 'Unreads'
  togglePanel({ title: 'Inbox', content })
}
