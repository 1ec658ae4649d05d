/** The tab that tells everyone which plug-ins this server has. */
import './admin.css'
import { html, nothing } from 'lit-html'
import { Puzzle } from 'lucide'
import { label } from '../../page/words.ts'
import { isStaff } from '../../places/rights.ts'
import { type Plugin, plugins, renderPlugins, startsLater, switchPress } from './plugins.ts'

/**
 * Shows the server's plug-ins to everyone, with a switch on each row for staff. Loading and
 * switching are borrowed from the plug-in module, whose loader is shared: `open` fills it and the
 * pane draws from it, so a switch pressed here also renews what the other list shows.
 */
export const open = renderPlugins

/**
 * Given to the switch, which toasts one of these once the server has accepted the change.
 */
const TOLD = { on: 'Plug-in enabled', off: 'Plug-in disabled' }

/**
 * The dot follows `enabled` alone, while the switch also counts a plug-in that failed or waits for
 * the next load as on. A white dot can therefore stand beside Disable.
 */
const row = (own: Plugin) => html`
  <li>
    <span role="img" aria-label=${own.enabled ? 'On' : 'Off'}>${own.enabled ? '🟢' : '⚪'}</span>
    <div><b>${own.id}</b><small>${own.desc || 'No description'}${startsLater(own)}</small></div>
    ${isStaff() ? switchPress(own, TOLD) : nothing}
  </li>`

const NONE = html`
  <p class="hint">No plug-ins installed — drop <code>.js</code> files into the server's <code>plugins/</code> folder.
  Brimlake.on API: message + ready events, say() + store</p>`

export const pane = () => html`
  <section class="staff">
    <h3>${label('🔌 Plug-ins', Puzzle)}</h3>
    <small>Small scripts that the owner of this server added. They run sandboxed, observe chat and never block it.</small>
    <div id="plugins-list">${plugins.show(
      (all) => html`
        <ul>${all.map(row)}</ul>
        ${isStaff() ? nothing : html`<p class="hint">Enable/disable is founder + co-owners only.</p>`}`,
      NONE,
    )}</div>
  </section>`
