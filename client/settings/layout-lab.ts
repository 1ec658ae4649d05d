/** The layout lab's controls, drawn from what can be changed. */
import { html, nothing } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { lsDrop } from '../page/storage.ts'
import { splitEmoji } from '../page/words.ts'
import { HEADER_BUTTONS, LAB_PRESETS, LAB_SCHEMA, type LabControl, lab } from './layout.ts'

/**
 * Turns `LAB_SCHEMA` into form controls and writes each change to the settings. `row` picks the
 * drawing function by the control's `t`, and the handlers pass key and value to `labSet`, which
 * hands over a whole new layout. A preset's values are spread last and so replace the person's own
 * for the keys it names: `brim` sets the radius to 14 but leaves the chat font size alone.
 */
function labSet(key: string, value: string | number) {
  const preset = key === 'preset' ? LAB_PRESETS[value] : undefined
  changeSettings({ layout: { ...S.settings.layout, [key]: value, ...preset } })
}

/**
 * The panel width is also kept in storage under a key of its own, so emptying the layout would not
 * remove that copy. With an empty layout, `lab` falls back to the defaults.
 */
function reset() {
  lsDrop('bm_side_w')
  changeSettings({ layout: {} })
  toast('🧪 Layout Lab reset')
}

/** A button that this page does not have can't be hidden. */
const isOfUse = ({ k }: LabControl) => !HEADER_BUTTONS[k] || !!document.querySelector(HEADER_BUTTONS[k])

/**
 * Section headings have no `k` and drop out. Whether a header button exists is looked up at each
 * call, so the result can differ between screens.
 */
export const labControls = () => LAB_SCHEMA.filter((entry) => 'k' in entry && isOfUse(entry))

const chosen = ({ target }: Event) =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement ? target.value : ''

/**
 * Stores the words `on` and `off`, not booleans, since `lab(k)` is compared with `on`.
 */
const toggle = ({ k }: LabControl) => html`
  <input type="checkbox" class="switch" id="lab-${k}" .checked=${lab(k) === 'on'}
    @change=${({ target }: Event) => labSet(k, target instanceof HTMLInputElement && target.checked ? 'on' : 'off')}>`

const select = ({ k, opts = [] }: LabControl) => html`
  <select id="lab-${k}" @change=${(event: Event) => labSet(k, chosen(event))}>
    ${opts.map(([value, words]) => html`<option value=${value} .selected=${value === lab(k)}>${words}</option>`)}
  </select>`

/**
 * With no value the slider stands in the middle and the output says `auto`: 200 to 360 puts it at
 * 280. That position is not stored until someone moves it. The field's value is text, hence the
 * `Number`.
 */
const range = ({ k, min = 0, max = 0, step, unit }: LabControl) => {
  const value = lab(k)
  return html`
    <input type="range" id="lab-${k}" min=${min} max=${max} step=${step} .value=${String(value ?? (min + max) / 2)}
      @input=${(event: Event) => labSet(k, Number(chosen(event)))}>
    <output for="lab-${k}">${value === null ? 'auto' : `${value}${unit}`}</output>`
}

/**
 * An empty string means the theme's own color. A color input can't show that, so it displays a
 * fixed color, which is not saved unless chosen. The reset button stores the empty string again.
 */
const color = ({ k }: LabControl) => html`
  <input type="color" id="lab-${k}" .value=${String(lab(k) || '#5865F2')} @input=${(event: Event) => labSet(k, chosen(event))}>
  <button type="button" class="small" title="Back to theme color" ?disabled=${!lab(k)} @click=${() => labSet(k, '')}>reset</button>`

/**
 * The names must equal the values of `LabControl['t']`; a new kind needs a function here.
 */
const KINDS = { toggle, select, range, color }

/** A button's words name it; its emoji is drawn on the button itself. */
const row = (control: LabControl) => html`
  <div class="control ${control.t}"><label for="lab-${control.k}">${splitEmoji(control.label)[1]}</label><span>${KINDS[control.t](control)}</span></div>`

export const layoutLab = () => html`
  <button type="button" id="lab-reset" class="small" @click=${reset}>Reset lab to defaults</button>
  <div id="layout-lab">
    ${LAB_SCHEMA.map((entry) => ('sec' in entry ? html`<h4>${entry.sec}</h4>` : isOfUse(entry) ? row(entry) : nothing))}
  </div>`
