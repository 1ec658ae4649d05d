/** What this is, and what changed lately. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { mark } from '../page/icons.ts'
import { BM_BUILD } from '../page/state.ts'

const changes = fetched(async () => (await api<{ changelog?: string }>('GET', '/api/changelog')).changelog ?? '')

export const open = changes.load

export const pane = () => html`
  <section class="about">
    ${mark()}
    <div><b>Brimlake</b><small>Build ${BM_BUILD}</small></div>
  </section>
  <section>
    <h3>What changed</h3>
    <div id="changelog-box">${changes.show((text) => html`<pre>${text.slice(0, 4_000) || 'No changelog.'}</pre>`)}</div>
  </section>`
