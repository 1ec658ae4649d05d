/** The channel directory: every channel of the open guild with what it is about, found by a few letters. */
import './directory.css'
import { html, nothing } from 'lit-html'
import { categoryOf } from '../../common/categories.ts'
import type { GuildChannel } from '../../common/records/guild.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { channelGlyph } from '../places/glyphs.ts'
import { openChannel } from '../places/open.ts'
import { canViewChannel } from '../places/rights.ts'
import { shownCount, unreadOf } from '../places/unread.ts'

/**
 * Shows a searchable dialog of the open guild's channels, grouped by category. Typing updates a
 * query held by the open dialog and repaints, which filters the channels again from the shared
 * state. Choosing a row closes the dialog by this id and opens the channel.
 */
const ID = 'dir-modal'

const row = (channel: GuildChannel) => {
  const { id, name, topic } = channel
  const unread = unreadOf(id)
  const open = () => {
    closeDialog(ID)
    openChannel(id)
  }
  return html`
    <button type="button" class="row" @click=${open}>
      ${icon(channelGlyph(channel))}
      <span><b dir="auto">${name}</b><small dir="auto">${topic || 'no topic'}</small></span>
      ${unread ? html`<span class="count">${shownCount(unread)}</span>` : nothing}
    </button>`
}

/**
 * Expects `query` already trimmed and in lower case, as openDirectory's search handler leaves it.
 * An empty query matches every channel that the person may view.
 */
function renderDirectory(query: string) {
  const guild = S.activeGuild
  if (!guild) return nothing
  // The line break between name and topic keeps a match from running across both: a channel `art`
  // with the topic `work` is not found by `artwork`.
  const found = guild.channels.filter(
    (channel) =>
      canViewChannel(guild, channel) && `${channel.name}\n${channel.topic ?? ''}`.toLowerCase().includes(query),
  )
  if (!found.length) return html`<p class="hint">No channels match.</p>`
  // The Set keeps categories in the order in which their first match occurs, while the channels
  // inside each are sorted by position. That sort works on a filtered copy, so the guild's own
  // list keeps its order.
  return [...new Set(found.map(categoryOf))].map(
    (category) => html`
      <h3 class="caption"><span class="given">${category}</span></h3>
      ${found
        .filter((channel) => categoryOf(channel) === category)
        .sort((a, b) => a.position - b.position)
        .map(row)}`,
  )
}

export function openDirectory() {
  let query = ''
  const search = ({ target }: Event) => {
    query = target instanceof HTMLInputElement ? target.value.trim().toLowerCase() : ''
    repaint()
  }
  return dialog(
    ID,
    () => html`
      <h2>Channel directory</h2>
      <label class="with-icon">${icon('search')}<span class="spoken">Filter channels…</span>
        <input type="search" id="dir-q" placeholder="Filter channels…" autocomplete="off" @input=${search}></label>
      <div id="dir-list">${renderDirectory(query)}</div>
      <footer>${closeButton(ID, 'Close')}</footer>`,
  )
}
