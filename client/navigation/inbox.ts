/** The inbox: what waits elsewhere. */
import { html } from 'lit-html'
import { togglePanel } from '../messages/panel.ts'
import { emptyPlace } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { type Mention, S } from '../page/state.ts'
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

const content = () => {
  const places = Object.entries(S.unreadCh).filter(([, count]) => count)
  if (!places.length && !S.mentions.length) return emptyPlace(icon('inbox'), 'No unreads', 'You are all caught up.')
  return html`<div class="found" id="inbox-list">${S.mentions.map(mention)}${places.map(unread)}</div>`
}

export const toggleInbox = () => togglePanel({ title: 'Inbox', content })
