/** What the founder asks of everyone for a week. */
import { html } from 'lit-html'
import { api } from '../../page/api.ts'
import { toast } from '../../page/notices.ts'
import { clear, press, typed } from './controls.ts'

/**
 * Starts a goal for everyone from a text and a number of messages. Blank text stops with a toast
 * before any request. The text field is cleared after the request, so if that throws, the text is
 * still there for another try.
 */
async function start() {
  const text = typed('trial-text').trim()
  if (!text) return toast('Trial text required')
  // An empty target gives 0 and an unreadable one NaN; both are falsy, so 1000 is sent instead.
  await api('POST', '/api/admin/trials', { text, target: Number(typed('trial-target')) || 1_000 })
  clear('trial-text')
  return toast('⚔️ Trial live for 7 days')
}

export const trials = () => html`
  <div class="line">
    <input id="trial-text" maxlength="200" autocomplete="off" aria-label="Trial text" placeholder="Trial text">
    <input id="trial-target" type="number" min="10" max="1000000" value="1000" aria-label="Messages that each person needs" title="Messages that each person needs">
    ${press('Start trial', start, { id: 'trial-create' })}
  </div>
  <small>Whoever writes that many messages within the week earns a title. A trial can't be taken back.</small>`
