/** Choosing a colour of one's own for what stands on the rail. */
import './look-pickers.css'
import { html } from 'lit-html'
import { closeButton, dialog } from '../page/dialogs.ts'

/**
 * A dialog asks for a colour through three controls: the colour well, the hex field and the
 * swatches. All of them go through setColor, which keeps well and field in step, but only the hex
 * field has a name, so it alone reaches the submitted data.
 */
const COLOR = /^#[\da-f]{3,8}$/i
/**
 * A native colour input takes just the six-digit form. Typing #fff passes COLOR but not this, so
 * the field keeps it while the well stays at its former colour.
 */
const FULL = /^#[\da-f]{6}$/i
const START = '#7c3aed'
const SWATCHES = ['#F04747', '#FAA61A', '#43B581', '#00b4d8', '#7c3aed', '#EB459E', '#99AAB5', '#23272A']

export const input = (id: string) => document.querySelector<HTMLInputElement>(id)

/** What was entered; nothing stands for the default. */
export const entered = (data: FormData, name: string) => String(data.get(name) ?? '').trim()

/**
 * "Use default" empties the named field and submits the form. requestSubmit fires the submit event
 * as the OK button does, so the empty text takes the same path as a typed one.
 */
export const buttons = (id: string, field: string) => {
  const clear = () => {
    const own = input(field)
    if (own) own.value = ''
    own?.form?.requestSubmit()
  }
  return html`
    <footer>${closeButton(id)}<button type="button" @click=${clear}>Use default</button><button class="main">OK</button></footer>`
}

/**
 * Setting value from code fires no input event, so take is not called again by its own change.
 */
function setColor(color: string) {
  const [well, hex] = [input('#color-well'), input('#color-hex')]
  if (well && FULL.test(color)) well.value = color
  if (hex) hex.value = color
}

/** A colour, an empty text for the default, or null when nobody chose. */
export async function colorModal(title: string, current = '') {
  const take = ({ target }: Event) => target instanceof HTMLInputElement && setColor(target.value)
  const swatch = (color: string) => html`
    <button type="button" class="swatch" style="--own: ${color}" aria-label=${color} data-tip=${color} @click=${() => setColor(color)}></button>`
  const content = () => html`
    <h2>${title}</h2>
    <div class="line">
      <input type="color" id="color-well" aria-label="Pick a color" data-tip="Pick a color" .defaultValue=${FULL.test(current) ? current : START} @input=${take}>
      <label class="field grow"><span>Or type a hex color</span>
        <input id="color-hex" name="color" maxlength="9" placeholder="#7c3aed (blank = default)" autocomplete="off" .defaultValue=${current} @input=${take}></label>
    </div>
    <div class="line">${SWATCHES.map(swatch)}</div>
    ${buttons('color-modal', '#color-hex')}`
  const data = await dialog('color-modal', content, (given) => {
    // Empty text is let through, since it asks for the default.
    const color = entered(given, 'color')
    if (color && !COLOR.test(color)) throw new Error('Not a hex color — use #RGB or #RRGGBB, or Use default')
  })
  // The result of a dialog without data is passed on as it is, apart from the empty text. Callers
  // must therefore compare with null and not merely test for truth.
  return data && entered(data, 'color')
}
