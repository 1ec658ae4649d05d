/** What the panes of the staff are made of: headed parts, buttons that wait for the world, and fields by their ids. */
import { html, nothing } from 'lit-html'
import type { Drawing } from '../../page/icons.ts'
import { attempt } from '../../page/notices.ts'
import { label } from '../../page/words.ts'

interface Look {
  id?: string
  look?: string
  /** Explains it to the pointer. */
  title?: string
  /** Stands in for the emoji of its words. */
  drawing?: Drawing
}

/** Does its work when pressed. A refusal is told, and leaves everything as it was. */
export const press = (words: string, run: () => Promise<unknown>, { id, look = '', title, drawing }: Look = {}) => html`
  <button type="button" id=${id ?? nothing} class=${look} title=${title ?? nothing}
    @click=${({ currentTarget }: Event) => attempt(run, currentTarget)}>${label(words, drawing)}</button>`

/** The same within a row. `risky` ones take something from someone. */
export const rowPress = (words: string, run: () => Promise<unknown>, look = '', title?: string) =>
  press(words, run, { look: `small ${look}`, ...(title && { title }) })

export interface Part {
  name: string
  title: string
  /** Stands in for the emoji of its title. */
  drawing?: Drawing
  hint?: string
  content: () => unknown
}

export const part = ({ name, title, drawing, hint, content }: Part) => html`
  <section data-part=${name}>
    <h3>${label(title, drawing)}</h3>
    ${hint ? html`<small>${hint}</small>` : nothing}
    ${content()}
  </section>`

const field = (id: string) => {
  const found = document.getElementById(id)
  return found instanceof HTMLInputElement ? found : undefined
}

export const typed = (id: string) => field(id)?.value ?? ''

export function clear(...ids: string[]) {
  for (const id of ids) {
    const own = field(id)
    if (own) own.value = ''
  }
}
