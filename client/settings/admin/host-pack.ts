/** What someone needs to run a server of their own. */
import { html, nothing } from 'lit-html'
import { api } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { press } from './controls.ts'

/**
 * What the pane prints, ready-made by the server: `quickHost` is a line for each step, `env` the
 * settings, joined into one line.
 */
interface HostPack {
  version: string
  bundle: string
  quickHost: string[]
  env: string[]
}

/**
 * Asked for through `renderHostpack`, which the button below shares with other callers.
 */
const card = fetched(() => api<HostPack>('GET', '/api/admin/hostpack'))
export const renderHostpack = card.load

const shown = ({ version, bundle, quickHost, env }: HostPack) => html`
  <small>v${version} · bundle: <code>${bundle}</code></small><br>
  ${quickHost.map((line) => html`<small>${line}</small><br>`)}
  <small>env: ${env.join(' · ')}</small>`

/**
 * "Not loaded." stands in while `show` gives lit's `nothing`, as in the pane of download stats.
 */
export const hostPack = () => {
  const content = card.show(shown)
  return html`
    <div class="line">${press('Show host pack', renderHostpack, { id: 'hostpack-load' })}</div>
    <div id="hostpack-box">${content === nothing ? html`<p class="hint">Not loaded.</p>` : content}</div>`
}
