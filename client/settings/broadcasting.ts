/** Telling everyone in the world something, above their conversations: for its staff. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { pollAnnounce } from '../places/broadcast.ts'

/**
 * Draws a small form and posts its text and duration to the world when the button is pressed. The
 * fields are read from the page at that moment, so nothing is kept between drawings.
 */
const field = (id: string) => document.querySelector<HTMLInputElement>(`#${id}`)

async function set() {
  const words = field('announce-text-in')
  // An empty field, or a 0, counts as 60 minutes.
  const minutes = Number(field('announce-mins')?.value) || 60
  const text = words?.value.trim() ?? ''
  await api('POST', '/api/admin/announce', { text, minutes })
  // Emptied only after the call went through, so that a failed one leaves the words in place.
  if (words) words.value = ''
  pollAnnounce()
  toast('📣 Broadcast set')
}

export const broadcastSection = () => html`
  <section>
    <h3>Broadcast</h3>
    <div class="line">
      <input id="announce-text-in" maxlength="200" autocomplete="off" aria-label="Banner text" placeholder="Banner text (blank clears)">
      <input type="number" id="announce-mins" min="5" max="10080" value="60" aria-label="Minutes" data-tip="Minutes">
      <button type="button" id="announce-set" @click=${({ currentTarget }: Event) => attempt(set, currentTarget)}>Set</button>
    </div>
  </section>`
