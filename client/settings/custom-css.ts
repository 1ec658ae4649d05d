/** Styles of one's own, on this device alone. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'

/**
 * Saves the box's text, as typed, in the css setting, which apply.ts writes into the page's last
 * style sheet. An emptied box removes the styles. The box is filled from that same setting, so it
 * also shows the CSS of an applied community theme.
 */
function apply() {
  changeSettings({ css: document.querySelector<HTMLTextAreaElement>('#set-css')?.value ?? '' })
  toast('🎨 Custom CSS applied')
}

export const pane = () => html`
  <section>
    <label class="field">
      <span>Custom CSS</span>
      <textarea id="set-css" rows="8" spellcheck="false" placeholder=":root{--accent:#EB459E}" .defaultValue=${S.settings.css ?? ''}></textarea>
    </label>
    <div><button type="button" id="save-css" class="main" @click=${apply}>Apply</button></div>
    <small>A theme sets its colours on the page itself: write <code>body { --accent: #EB459E !important }</code> to replace one.</small>
  </section>`
