/** Everyone in the server, and the way to what can be done about them. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import type { GuildMember, GuildView } from '../../common/records/guild.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { part } from './section.ts'

/**
 * Takes the guild first and the member second, so that row(guild) can be handed to repeat as its
 * template. Your own row has no Moderate button.
 */
const row =
  ({ id }: GuildView) =>
  ({ userId }: GuildMember) =>
    html`
    <li class="entry">
      ${avatar(userId, id)}<span>${nameOf(userId, id)}</span>
      ${userId === S.user?.id ? nothing : html`<button type="button" class="small" @click=${() => openScreen('moderate', id, userId)}>Moderate</button>`}
    </li>`

/**
 * Rows are keyed by user id, so when someone joins or leaves, each remaining row keeps its own
 * elements instead of being rewritten with a neighbour's. The ids must be unique in the list.
 */
export const pane = (guild: GuildView) =>
  part(
    `Members (${guild.members.length})`,
    html`<ul id="ss-members">${repeat(guild.members, ({ userId }) => userId, row(guild))}</ul>`,
  )
