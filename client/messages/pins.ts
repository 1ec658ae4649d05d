/** What is pinned in the open conversation. */
import { html } from 'lit-html'
import { emptyPlace } from '../page/fetched.ts'
import { icon, iconButton } from '../page/icons.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { openPlace } from '../places/open.ts'
import { togglePin } from './actions.ts'
import { folderChoice, folderOf } from './item-folders.ts'
import { md } from './markdown.ts'
import { togglePanel } from './panel.ts'

/** A message elsewhere, as a way there. What its text links to can be pressed once one is there. */
export const hit = ({ id, channelId, authorId, content, attachments }: ClientMessage, where = '') => {
  const [author, text] = [nameOf(authorId, S.guildId), content.slice(0, 200) || attachments[0]?.name || '']
  return html`
    <button type="button" class="hit" title="Jump to message" aria-label="${author}: ${text}" @click=${() => openPlace(channelId, id)}>
      <b>${author}</b> <small>${where}</small>
      <div class="text" inert>${md(text)}</div>
    </button>`
}

/** The folder to which the list is narrowed; empty for all. */
let pinFolder = ''

const row = (pin: ClientMessage) => html`
  <div class="marked">${hit(pin)}${iconButton('close', 'Unpin', () => togglePin(pin))}</div>`

const content = () => {
  const pins = S.messages.filter(({ pinned }) => pinned)
  const choose = (name: string) => {
    pinFolder = name
    repaint()
  }
  const ids = pins.map(({ id }) => id)
  const shown = pins.filter(({ id }) => !pinFolder || folderOf(id) === pinFolder)
  return html`
    ${folderChoice(ids, pinFolder, choose)}
    ${
      shown.length
        ? html`<div class="found" id="pins-bar">${shown.map(row)}</div>`
        : emptyPlace(icon('pin'), 'No pins yet', 'Hover a message, then pin it.')
    }`
}

export const togglePins = () => togglePanel({ title: 'Pinned', content })
