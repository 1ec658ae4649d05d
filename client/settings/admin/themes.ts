/** Styles that members handed in, before others can wear them. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { rowPress } from './controls.ts'

/**
 * Lets staff approve, reject or delete submitted themes. The list holds approved themes as well,
 * but only the others get a row, and the approved ones are just counted. After each deed the list
 * is loaded again, which is what makes an approved or deleted theme leave the rows.
 */
interface Submitted {
  id: string
  name: string
  author: string
  css: string
  approved: boolean
}

const list = fetched(async () => (await api<{ themes: Submitted[] }>('GET', '/api/admin/themes')).themes)
export const renderThemes = list.load

/**
 * An empty decision approves; `reject` refuses. A refused theme keeps its row, with the same
 * buttons, until it is deleted.
 */
async function decide({ id }: Submitted, decision: { reject?: true }) {
  await api('POST', path`/api/admin/themes/${id}`, decision)
  toast(decision.reject ? 'Not approved — it stays here until deleted' : '🎨 Approved — everyone can wear it now')
  await renderThemes()
}

async function drop({ id, name }: Submitted) {
  if (!(await confirmModal('Delete theme?', html`<b>${name}</b>?`, 'Delete'))) return
  await api('DELETE', path`/api/admin/themes/${id}`)
  await renderThemes()
}

/**
 * The styles are inserted as text, so they can be read here without being applied to this page.
 */
const row = (own: Submitted) => html`
  <li class="tall">
    <div>
      <b>🎨 ${own.name}</b><small>by ${own.author}</small>
      <details><summary>Show its styles</summary><pre class="well">${own.css}</pre></details>
    </div>
    <span class="deeds">${rowPress('Approve', () => decide(own, {}), 'main')}${rowPress('Reject', () => decide(own, { reject: true }))}
    ${rowPress('Delete', () => drop(own), 'risky')}</span>
  </li>`

/**
 * “No submissions yet” is for an empty list. With 3 themes, all approved, there are no rows but
 * the hint still counts 3.
 */
export const themeReview = () => html`
  <div id="admin-themes">${list.show((all) => {
    const approved = all.filter((own) => own.approved).length
    return html`
      <ul>${all.filter((own) => !own.approved).map(row)}</ul>
      ${approved ? html`<p class="hint">${approved} approved live in the marketplace.</p>` : nothing}`
  }, 'No submissions yet.')}</div>`
