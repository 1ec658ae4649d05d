/** Writing to a guild's moderators in private, and their answers. */
import './modmail.css'
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { fill, typedAt } from '../page/fields.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { ensureUsers, nameOf } from '../people/users.ts'

/**
 * Keeps a member's private conversations with a guild's moderators in one dialog: writing a new
 * message, listing the tickets, and reading or answering one. The guild is read from the shared
 * state when the dialog opens and then handed to each handler, so sending and replying stay with
 * that guild. The list is drawn from a shared mailbox, which is loaded again after each message or
 * reply that went through. Opening a ticket asks the server afresh instead of using that mailbox.
 */
interface ModTicket {
  id: string
  open: boolean
  /** Who opened it. */
  name: string
  messages: readonly { by: string; text: string; at: string }[]
}

interface Mailbox {
  tickets: readonly ModTicket[]
  /**
   * Only adds the staff note under the list; no button or request here depends on it.
   */
  mod: boolean
}

const ask = (guildId: string) => api<Mailbox>('GET', path`/api/guilds/${guildId}/tickets`)
const mailbox = fetched(ask)

const transcript = ({ messages }: ModTicket) => html`
  <div class="transcript">
    ${messages.map(({ by, text, at }) => html`<p><b>${nameOf(by, S.guildId)}</b> <i>${new Date(at).toLocaleString()}</i><br>${text}</p>`)}
  </div>`

async function openTicket(guildId: string, id: string) {
  const ticket = (await ask(guildId)).tickets.find((own) => own.id === id)
  if (!ticket) return
  // Awaited before the transcript is built, because nameOf is called right there for each message.
  await ensureUsers(ticket.messages.map(({ by }) => by))
  // A closed ticket is only read: it ends here, before the reply prompt.
  if (!ticket.open) return void (await confirmModal('🔒 Closed ticket', transcript(ticket), 'Done'))
  const words = html`${transcript(ticket)}Reply below, or cancel to just read.`
  if (!(await confirmModal('📨 OPEN ticket', words, 'Reply…'))) return
  const text = (await inputModal('Reply', 'Your reply:'))?.trim()
  // Cancelling the prompt and typing only spaces both end here, so no empty reply is sent.
  if (!text) return
  await api('POST', path`/api/tickets/${id}/reply`, { text })
  // Not awaited: the toast appears at once and the list catches up when the answer comes.
  mailbox.load(guildId)
  toast('✉️ Replied')
}

const row = (guildId: string) => (ticket: ModTicket) => {
  const { id, open, name, messages } = ticket
  return html`
    <li>
      <div><b>${label(open ? '📨 OPEN' : '🔒 closed')}</b> <small>by ${name} · ${messages.length} msgs</small><p>${messages.at(-1)?.text}</p></div>
      <button type="button" class="small" @click=${({ currentTarget }: Event) => attempt(() => openTicket(guildId, id), currentTarget)}>Open</button>
    </li>`
}

/**
 * Takes the guild first and the mailbox second, so that mailbox.show can call the result with what
 * was loaded. toReversed makes a copy, which leaves the loaded array in its order: tickets a, b, c
 * are listed as c, b, a.
 */
const list = (guildId: string) => (all: Mailbox) =>
  html`
  ${
    all.tickets.length
      ? html`<ul>${all.tickets.toReversed().map(row(guildId))}</ul>`
      : html`<p class="hint">No tickets — write one above. Staff replies land in your DMs.</p>`
  }
  ${all.mod ? html`<small>Staff: replies go to the member's DMs via RoroZav.</small>` : nothing}`

async function send(guildId: string, button: EventTarget | null) {
  const text = typedAt('modmail-text')
  if (!text) return
  // Without an answer the function stops before the field is emptied, so the typed message is
  // still there to send again.
  if (!(await attempt(() => api('POST', path`/api/guilds/${guildId}/tickets`, { text }), button))) return
  fill('modmail-text')
  mailbox.load(guildId)
  toast('✉️ Sent to the mods')
}

export async function openModmail() {
  const { guildId } = S
  if (!guildId) return
  mailbox.load(guildId)
  await dialog(
    'modmail-modal',
    () => html`
      <h2>${label('✉️ ModMail')}</h2>
      <div class="ask">
        <input id="modmail-text" maxlength="500" autocomplete="off" aria-label="Message to the mods" placeholder="Write to the mods…">
        <button type="button" class="main" id="modmail-send" @click=${({ currentTarget }: Event) => send(guildId, currentTarget)}>Send</button>
      </div>
      <div id="modmail-list">${mailbox.show(list(guildId))}</div>
      <footer>${closeButton('modmail-modal', 'Close')}</footer>`,
  )
}
