/** What this is, and what changed lately. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { closeDialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { mark } from '../page/icons.ts'
import { openScreen } from '../page/screens.ts'
import { BM_BUILD } from '../page/state.ts'
import { label } from '../page/words.ts'
import { copyDiagnostics } from './diagnostics.ts'
import { updates } from './updates.ts'

/**
 * An answer without a changelog becomes an empty text. The pane then draws "No changelog."
 * instead, since an empty text counts as false there.
 */
const changes = fetched(async () => (await api<{ changelog?: string }>('GET', '/api/changelog')).changelog ?? '')

/**
 * Loading is left to whoever opens the pane; drawing alone does not start it.
 */
export const open = changes.load

function tour() {
  // The settings are closed before the tour is opened, so the two are not on screen together.
  closeDialog('settings')
  openScreen('tour', 'again')
}

/**
 * Only the first 4,000 characters of the changelog are drawn. The cut is made by length, so it may
 * fall in the middle of a line.
 */
export const pane = () => html`
  <section class="about">
    ${mark()}
    <div><b>Brimlake</b><small>Build ${BM_BUILD}</small></div>
  </section>
  <section>
    <div class="line">
      <button type="button" id="tour-replay" @click=${tour}>${label('🧭 Take the tour')}</button>
      <button type="button" id="copy-diagnostics" data-tip="Copy build, world, latency + recent errors for bug reports" @click=${copyDiagnostics}>${label('📋 Copy diagnostics')}</button>
    </div>
  </section>
  ${updates()}
  <section>
    <h3>What changed</h3>
    <div id="changelog-box">${changes.show((text) => html`<pre>${text.slice(0, 4_000) || 'No changelog.'}</pre>`)}</div>
  </section>`
