/** Reading and moving: what makes the page easier on eyes and nerves. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { keptSwitch, settingSwitch } from './switches.ts'

const EYES = [
  ['', 'Standard'],
  ['deutan', 'Green-weak (deutan)'],
  ['protan', 'Red-weak (protan)'],
  ['tritan', 'Blue-weak (tritan)'],
] as const

function chooseAid({ target }: Event) {
  if (!(target instanceof HTMLSelectElement)) return
  changeSettings({ cvd: target.value })
  toast(target.value ? '👁 Color-vision aid on' : '👁 Standard colors')
}

export const pane = () => html`
  <section>
    ${settingSwitch('set-motion', 'Reduce motion', 'motion')}
    ${settingSwitch('set-contrast', 'High contrast', 'contrast')}
    ${keptSwitch('bm_bursts', 'set-bursts', 'Send bursts', ['🎉 Send bursts on', '🎉 Send bursts off'])}
    ${keptSwitch('bm_autoscroll', 'set-autoscroll', 'Auto-scroll to the newest message')}
  </section>
  <section>
    <label class="field">
      <span>Color vision</span>
      <select id="set-cvd" @change=${chooseAid}>
        ${EYES.map(([value, words]) => html`<option value=${value} ?selected=${value === (S.settings.cvd ?? '')}>${words}</option>`)}
      </select>
    </label>
  </section>`
