/** Choosing a colour or a picture of one's own for what stands on the rail. */
import './look-pickers.css'
import { html, nothing } from 'lit-html'
import { uploadFetch } from '../media/upload.ts'
import { U } from '../page/address.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt } from '../page/notices.ts'
import { repaint } from '../page/views.ts'

const COLOR = /^#[\da-f]{3,8}$/i
const FULL = /^#[\da-f]{6}$/i
const START = '#7c3aed'
const SWATCHES = ['#F04747', '#FAA61A', '#43B581', '#00b4d8', '#7c3aed', '#EB459E', '#99AAB5', '#23272A']

const input = (id: string) => document.querySelector<HTMLInputElement>(id)

/** What was entered; nothing stands for the default. */
const entered = (data: FormData, name: string) => String(data.get(name) ?? '').trim()

const buttons = (id: string, field: string) => {
  const clear = () => {
    const own = input(field)
    if (own) own.value = ''
    own?.form?.requestSubmit()
  }
  return html`
    <footer>${closeButton(id)}<button type="button" @click=${clear}>Use default</button><button class="main">OK</button></footer>`
}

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
    const color = entered(given, 'color')
    if (color && !COLOR.test(color)) throw new Error('Not a hex color — use #RGB or #RRGGBB, or Use default')
  })
  return data && entered(data, 'color')
}

/** An address, an empty text for the default, or null when nobody chose. */
export async function pictureModal(title: string, current = '') {
  let shown = current
  const show = (address: string) => {
    shown = address.trim()
    repaint()
  }
  const upload = async ({ target }: Event) => {
    const file = target instanceof HTMLInputElement ? target.files?.[0] : undefined
    const sent = file && (await attempt(() => uploadFetch(file), document.querySelector('#picture-upload')))
    const field = input('#picture-url')
    if (!sent || !field) return
    field.value = sent.url
    show(sent.url)
  }
  const typed = ({ target }: Event) => target instanceof HTMLInputElement && show(target.value)
  const content = () => html`
    <h2>${title}</h2>
    <div class="line">
      ${shown ? html`<img class="chosen" src=${U(shown)} alt="">` : nothing}
      <button type="button" id="picture-upload" @click=${() => input('#picture-file')?.click()}>${icon('image')}Upload</button>
      <input type="file" id="picture-file" accept="image/*" hidden @change=${upload}>
    </div>
    <label class="field"><span>Or its address</span>
      <input id="picture-url" name="picture" maxlength="500" placeholder="https://…png/gif/webp" autocomplete="off" .defaultValue=${current} @input=${typed}></label>
    ${buttons('picture-modal', '#picture-url')}`
  const data = await dialog('picture-modal', content)
  return data && entered(data, 'picture')
}
