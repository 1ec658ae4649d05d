/** What went wrong on the server lately, as its log tells it. */
import { html } from 'lit-html'
import { api } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { copyText } from '../../page/notices.ts'
import { press } from './controls.ts'

const list = fetched(async () => (await api<{ errors: string[] }>('GET', '/api/admin/errors')).errors.toReversed())

/** A line is a time, the id that people were told, where it happened and what it was. */
function row(line: string) {
  const [, at = '', id = '', rest = line] = /^(\S+) (#\S+) (.*)$/s.exec(line) ?? []
  const [place = '', ...what] = rest.split(' :: ')
  const time = Date.parse(at)
  return html`
    <li><div>
      <b>${id} ${place}</b> <small>${Number.isNaN(time) ? at : new Date(time).toLocaleString()}</small>
      <p class="fault">${what.join(' :: ')}</p>
    </div></li>`
}

export const faults = () => html`
  <div class="line">
    ${press('Load faults', list.load, { id: 'faults-load' })}
    ${list.value?.length ? press('Copy all', () => copyText(list.value?.join('\n') ?? '', 'Faults copied'), { id: 'faults-copy' }) : ''}
  </div>
  <div id="admin-faults">${list.show((all) => html`<ul class="long">${all.map(row)}</ul>`, 'Nothing went wrong.')}</div>`
