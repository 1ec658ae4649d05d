/** The composer's further tools stand behind this, so that its line has room for the text. This device remembers it. */
import { html } from 'lit-html'
import { icon } from '../page/icons.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

const KEY = 'bm_tools_hidden'
const isFolded = () => lsGet(KEY) !== '0'

export function toggleTools() {
  lsSet(KEY, isFolded() ? '0' : '1')
  repaint()
}

/** Of what stands behind it in the line, it folds all but what people need every day. */
export const toolsToggle = () => {
  const words = isFolded() ? 'Expand tools' : 'Collapse tools'
  return html`<button type="button" id="btn-tools-toggle" class="icon-button" aria-label=${words} data-tip=${words} aria-expanded=${!isFolded()} @click=${toggleTools}>${icon('next')}</button>`
}
