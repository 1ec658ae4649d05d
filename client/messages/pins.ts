/** What is pinned in the open conversation. */
import { html } from 'lit-html'
import { emptyPlace } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { openPlace } from '../places/open.ts'
import { togglePanel } from './panel.ts'

export const hit = ({ id, channelId, authorId, content, attachments }: ClientMessage, where = '') => html`
  <button type="button" class="hit" title="Jump to message" @click=${() => openPlace(channelId, id)}>
    <b>${nameOf(authorId, S.guildId)}</b> <small>${where}</small>
    <p>${content.slice(0, 200) || attachments[0]?.name}</p>
  </button>`

const content = () => {
  const pins = S.messages.filter(({ pinned }) => pinned)
  return pins.length
    ? html`<div class="found" id="pins-bar">${pins.map((pin) => hit(pin))}</div>`
    : emptyPlace(icon('pin'), 'No pins yet', 'Hover a message, then pin it.')
}

export const togglePins = () => togglePanel({ title: 'Pinned', content })
