/** Finding what was written anywhere in the world. */
import { html } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { press, typed } from './controls.ts'

/**
 * Words typed into the search box go to the loader when Find is pressed; it asks the server and
 * keeps the matching messages, which the list below is drawn from. Message text is put in through
 * lit templates, which escape it, so markup inside a message shows as plain characters.
 */
interface Written {
  author: string
  where: string
  content: string
  at: string
}

const found = fetched(
  async (words: string) => (await api<{ messages: Written[] }>('GET', path`/api/admin/messages?q=${words}`)).messages,
)

/**
 * The text direction is worked out for each message, so right-to-left writing reads properly
 * beside the rest.
 */
const row = ({ author, where, content, at }: Written) => html`
  <li><div><b>${author}</b><small>${where} · ${new Date(at).toLocaleString()}</small><p dir="auto">${content}</p></div></li>`

export const lookup = () => html`
  <div class="line">
    <input id="admin-mq" type="search" autocomplete="off" aria-label="Search all messages" placeholder="Search all messages…">
    ${press('Find', () => found.load(typed('admin-mq')), { id: 'admin-mgo' })}
  </div>
  <small>Private conversations too: look only for what you have a reason to.</small>
  <div id="admin-messages">${found.show((all) => html`<ul>${all.map(row)}</ul>`, 'Nothing found.')}</div>`
