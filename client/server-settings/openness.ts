/** What moderators tell everyone: how often they acted, and the server's guidelines. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { guildCan } from '../places/rights.ts'
import { ask } from './section.ts'

/**
 * Offers two buttons for a server's openness: one shows how often moderators acted, the other has
 * guidelines written and, once they were read, posted. Both ask through the section's shared
 * helper, which speaks of the server that the settings were opened for. Posting takes two requests
 * to the same place, a first for the text to read and a second that carries the wish to post.
 */
async function showActions(event: Event, { name }: GuildView) {
  const answer = await ask<{ members: number; actions: Record<string, number> }>(event, 'GET', 'transparency')
  if (!answer) return
  const actions = Object.entries(answer.actions).sort(([, a], [, b]) => b - a)
  const words = html`
    <p>${answer.members} members</p><br>
    ${actions.length ? actions.map(([action, count]) => html`<p>${action}: <b>${count}</b></p>`) : 'No mod actions in 30d.'}`
  await confirmModal(`📊 Transparency — ${name} (30d)`, words, 'Close')
}

/** Has the world write guidelines, and post them once they were read. */
async function propose({ currentTarget }: Event) {
  // The event loses its currentTarget once its dispatch is over, which is before this prompt is
  // answered. That is why the button is taken out in the parameters and handed to both requests in
  // an object of its own.
  const answer = await inputModal('Server type', 'gaming / study / community:', 'community')
  const kind = answer?.trim().toLowerCase()
  // Stops for a cancelled prompt as well as for a blank answer.
  if (!kind) return
  const made = await ask<{ text: string }>({ currentTarget }, 'POST', 'guidelines', { kind })
  if (!made) return
  const words = html`<pre class="well">${made.text}</pre><p>Post to the first text channel?</p>`
  if (!(await confirmModal('📜 Generated guidelines', words, 'Post it'))) return
  // Sends the kind again with the wish to post, not the text that was shown.
  if (await ask({ currentTarget }, 'POST', 'guidelines', { kind, post: true })) toast('📜 Posted')
}

export const opennessLine = (guild: GuildView) => html`
  <div class="line">
    <button type="button" id="ss-transparency" @click=${(event: Event) => showActions(event, guild)}>${label('📊 Transparency')}</button>
    ${guildCan(guild, 'MANAGE_GUILD') ? html`<button type="button" id="ss-guidelines" @click=${propose}>${label('📜 Guidelines…', 'edit')}</button>` : ''}
  </div>`
