/** The banner above everyone's conversations. */
import { html, nothing } from 'lit-html'
import { api } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { pollAnnounce } from '../../places/broadcast.ts'
import { clear, press, rowPress, typed } from './controls.ts'

/**
 * Holds null while no banner is up, and the pane then leaves out the "Showing now" row.
 */
const live = fetched(async () => (await api<{ announce: { text: string } | null }>('GET', '/api/announce')).announce)
export const renderBroadcast = live.load

/**
 * Serves both buttons: a text sets the banner and an empty one takes it down, so pressing "Set"
 * with a blank field does the same as "Take down".
 */
async function announce(text: string) {
  // An empty field gives 0 and counts as 60 minutes, as does a typed 0. The minutes are sent along
  // when taking down too.
  await api('POST', '/api/admin/announce', { text, minutes: Number(typed('announce-mins')) || 60 })
  clear('announce-text-in')
  toast(text ? '📣 Broadcast set' : '📣 Broadcast taken down')
  // This pane and the banner itself keep separate copies, so both are asked to renew.
  await Promise.all([renderBroadcast(), pollAnnounce()])
}

/**
 * The text is trimmed before it is sent, so spaces alone count as blank.
 */
export const broadcast = () => html`
  <div class="line">
    <input id="announce-text-in" maxlength="200" autocomplete="off" aria-label="Banner text" placeholder="Banner text (blank clears)">
    <label class="minutes"><input type="number" id="announce-mins" min="5" max="10080" value="60">minutes</label>
    ${press('Set', () => announce(typed('announce-text-in').trim()), { id: 'announce-set' })}
  </div>
  ${
    live.value
      ? html`<ul><li><div><small>Showing now</small><span dir="auto">${live.value.text}</span></div>${rowPress('Take down', () => announce(''))}</li></ul>`
      : nothing
  }`
