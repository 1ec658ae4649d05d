/** A titled group of a list of people: its heading folds it. */
import { html, nothing } from 'lit-html'
import { isCollapsed, toggleCollapsed } from './collapsed.ts'

interface Group {
  /** Under which it is remembered whether it is folded. */
  key: string
  title: unknown
  count: number
  rows: () => unknown
  color?: string
  foldedAtFirst?: boolean
  /** What it says of itself does not count now. */
  held?: boolean
}

const EMOJI = /^\p{Extended_Pictographic}\u{fe0f}?\s*/u

/** A title given in capitals: shown as a sentence by its style, without its emoji. */
export const given = (title: string) => html`<span class="given">${title.replace(EMOJI, '')}</span>`

export const foldable = ({ key, title, count, rows, color, foldedAtFirst = false, held = false }: Group) => {
  const folded = !held && isCollapsed(key, foldedAtFirst)
  const words = folded ? 'Click to expand' : 'Click to collapse'
  return html`
    <section>
      <h3>
        <button type="button" class="fold" aria-expanded=${!folded} data-tip=${words} @click=${() => toggleCollapsed(key, foldedAtFirst)}>
          ${color ? html`<i class="gem" style="--own: ${color}"></i>` : nothing}${title}<span>${count}</span>
        </button>
      </h3>
      ${folded ? nothing : rows()}
    </section>`
}
