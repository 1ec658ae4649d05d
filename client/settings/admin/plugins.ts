/** The server's plug-ins: scripts in a folder of its machine, which staff switch on and off. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { attempt, toast } from '../../page/notices.ts'
import { isStaff } from '../../places/rights.ts'
import { rowPress } from './controls.ts'

export interface Plugin {
  id: string
  enabled: boolean
  desc: string
  /** Why it does not run; only staff are told. */
  error?: string
  /** Switched on, and waiting for the next load. */
  starts?: boolean
}

export const plugins = fetched(
  async () => (await api<{ plugins: Plugin[] }>('GET', isStaff() ? '/api/admin/plugins' : '/api/plugins')).plugins,
)
export const renderPlugins = plugins.load

/** One that failed is on as well: it is tried at each load, and what it did before it failed may still work. */
const isOn = ({ enabled, starts, error }: Plugin) => enabled || !!starts || !!error

export const switchPress = (own: Plugin, told?: { on: string; off: string }) =>
  rowPress(isOn(own) ? 'Disable' : 'Enable', async () => {
    await api('POST', path`/api/admin/plugins/${own.id}`, { disabled: isOn(own) })
    if (told) toast(isOn(own) ? told.off : told.on)
    await renderPlugins()
  })

export const startsLater = ({ starts }: Plugin) => (starts ? ' — starts with the next “Reload plugins”' : '')

async function reload({ currentTarget }: Event) {
  const answer = await attempt(() => api<{ plugins: Plugin[] }>('POST', '/api/admin/plugins/reload', {}), currentTarget)
  if (!answer) return
  toast(`🧩 Reloaded — ${answer.plugins.filter(({ enabled }) => enabled).length} on`)
  await renderPlugins()
}

const row = (own: Plugin) => html`
  <li>
    <div>
      <b>🧩 ${own.id}</b>
      <small>${own.enabled ? '✅ on' : '⏸ off'}${own.error ? ` — ⚠️ ${own.error}` : ''}${startsLater(own)}</small>
      ${own.desc ? html`<small>${own.desc}</small>` : nothing}
    </div>
    ${switchPress(own)}
  </li>`

const NONE = html`
  <p class="hint">No <code>.js</code> files in the plug-in folder yet. It holds an example named <code>hello</code>: rename
  <code>hello.js.example</code> to <code>hello.js</code>, then press “Reload plugins”.</p>`

export const pluginList = () => html`
  <div class="line">
    <button type="button" id="plugins-reload" @click=${reload}>Reload plugins</button>
    <small>Stops those that run and starts what lies in the folder now.</small>
  </div>
  <div id="admin-plugins">${plugins.show((all) => html`<ul>${all.map(row)}</ul>`, NONE)}</div>`
