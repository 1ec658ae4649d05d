/** The person's snippets: texts that `/snip` sends by their name. */
import { html } from 'lit-html'
import { addSnippet, dropSnippet, getSnips } from '../messages/snippets.ts'
import { iconButton } from '../page/icons.ts'

/**
 * Finds the fields through the closest `.snippet` around the pressed button, so the markup of
 * `snippetsSection` has to keep button and fields inside that one element.
 */
function add({ currentTarget }: Event) {
  const form = currentTarget instanceof HTMLElement ? currentTarget.closest('.snippet') : null
  const name = form?.querySelector('input')
  const text = form?.querySelector('textarea')
  // Emptied only when `addSnippet` accepts the pair; after a refusal, what was typed stays to be
  // corrected.
  if (name && text && addSnippet(name.value, text.value)) name.value = text.value = ''
}

/**
 * A preview: a text of 500 characters shows its first 80 here, and the stored one isn't touched.
 */
const row = ([name, text]: [string, string]) => html`
  <li><p><b>/snip ${name}</b><small dir="auto">${text.slice(0, 80)}</small></p>${iconButton('close', `Delete /snip ${name}`, () => dropSnippet(name))}</li>`

/**
 * Reads the store anew at each call and keeps no copy, so a render after adding or deleting shows
 * the change.
 */
export const renderSnips = () => {
  const all = Object.entries(getSnips())
  return all.length ? html`<ul class="texts">${all.map(row)}</ul>` : html`<p class="nothing">No snippets yet.</p>`
}

export const snippetsSection = () => html`
  <section>
    <h3>Snippets</h3>
    <small>Texts that you write often: type <code>/snip</code> and a name to send one.</small>
    <div id="snip-list">${renderSnips()}</div>
    <div class="snippet">
      <label class="field"><span>Name</span><input id="snip-name" maxlength="24" autocomplete="off"></label>
      <label class="field"><span>Text</span><textarea id="snip-text" rows="2" maxlength="500" dir="auto"></textarea></label>
      <button type="button" id="snip-add" @click=${add}>Add</button>
    </div>
  </section>`
