/** Fields under their words, as the forms of several screens have them. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { label } from './words.ts'

export type Options = readonly (readonly [value: string | number, words: string])[]

/** A field's words; their leading emoji is drawn as a line icon. */
type Words = string | TemplateResult
const drawn = (words: Words) => (typeof words === 'string' ? label(words) : words)

interface More {
  /** The longest text. */
  most?: number
  hint?: string
  disabled?: boolean
}

/** The fields of one form: each is sent by its name, and its id begins with the form's own letters. */
export const fieldsOf = (form: string) => ({
  line: (name: string, words: Words, value = '', { most = 300, hint = '', disabled = false }: More = {}) => html`
    <label class="field"><span>${drawn(words)}</span><input id="${form}-${name}" name=${name} maxlength=${most} placeholder=${hint || nothing}
      ?disabled=${disabled} autocomplete="off" .defaultValue=${value}></label>`,
  area: (name: string, words: Words, value = '', { most = 4_000, hint = '' }: More = {}) => html`
    <label class="field"><span>${drawn(words)}</span><textarea id="${form}-${name}" name=${name} rows="3" maxlength=${most} placeholder=${hint || nothing}
      dir="auto" .defaultValue=${value}></textarea></label>`,
  number: (name: string, words: Words, value: number | string, [least, most, step = 1]: readonly number[]) => html`
    <label class="field"><span>${drawn(words)}</span><input type="number" id="${form}-${name}" name=${name} min=${least ?? nothing} max=${most ?? nothing}
      step=${step} .defaultValue=${String(value)}></label>`,
  select: (name: string, words: Words, options: Options, chosen: string | number = '') => html`
    <label class="field"><span>${drawn(words)}</span><select id="${form}-${name}" name=${name}>
      ${options.map(([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`)}
    </select></label>`,
  flag: (name: string, words: Words, on = false) => html`
    <label class="choice"><input type="checkbox" class="switch" id="${form}-${name}" name=${name} ?checked=${on}><span>${drawn(words)}</span></label>`,
})

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement
/** A field that is read by itself, without the rest of its form. */
export const fieldAt = (id: string) => document.querySelector<Field>(`#${id}`)
export const typedAt = (id: string) => fieldAt(id)?.value.trim() ?? ''

/** Puts a text into a field, or empties it. */
export function fill(id: string, text = '') {
  const field = fieldAt(id)
  if (field) field.value = text
}

export const written = (data: FormData, name: string) => String(data.get(name) ?? '').trim()

/** The lines that someone wrote one below the other. */
export const lines = (data: FormData, name: string) =>
  written(data, name)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
