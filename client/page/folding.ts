/** Parts of the settings that fold under their heading, as this device remembers them. */
import './folding.css'
import { html } from 'lit-html'
import { jparse, lsGet, lsSet } from './storage.ts'
import { label } from './words.ts'

const KEY = 'bm_asec'
const read = () => jparse<Record<string, boolean>>(lsGet(KEY), {})

/** A profile has many parts: at first only its look is open. */
const isFolded = (key: string) => read()[key] ?? (key.startsWith('pf-') && key !== 'pf-look')

export const unfold = (key: string) => lsSet(KEY, JSON.stringify({ ...read(), [key]: false }))

export const foldingPart = (key: string, words: string, content: unknown, hint = '') => {
  const keep = ({ currentTarget }: Event) => {
    if (!(currentTarget instanceof HTMLDetailsElement)) return
    const folded = !currentTarget.open
    if (folded !== isFolded(key)) lsSet(KEY, JSON.stringify({ ...read(), [key]: folded }))
  }
  return html`
    <details class="folding" data-asec=${key} ?open=${!isFolded(key)} @toggle=${keep}>
      <summary data-asecbtn=${key}>${label(words)}${hint ? html`<small>${hint}</small>` : ''}</summary>
      <div>${content}</div>
    </details>`
}
