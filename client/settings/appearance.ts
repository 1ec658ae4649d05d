/** How the page looks on this device. */
import { html } from 'lit-html'
import { S } from '../page/state.ts'
import { applyTheme } from '../page/theme.ts'
import { repaint } from '../page/views.ts'
import { saveSettings } from '../people/accounts.ts'

const THEMES = [
  ['dark', 'Dark'],
  ['light', 'Light'],
  ['system', 'Like this device'],
] as const
const CLOCKS = [
  ['12', '12 hours'],
  ['24', '24 hours'],
] as const

function change(settings: Partial<typeof S.settings>) {
  S.settings = { ...S.settings, ...settings }
  saveSettings()
  applyTheme()
  repaint()
}

const choices = <Value extends string>(
  name: string,
  words: string,
  options: readonly (readonly [Value, string])[],
  chosen: string,
  choose: (value: Value) => void,
) => html`
  <fieldset class="one-of">
    <legend class="field">${words}</legend>
    ${options.map(([value, label]) => html`<label class="choice"><input type="radio" name=${name} ?checked=${value === chosen} @change=${() => choose(value)}>${label}</label>`)}
  </fieldset>`

export const appearancePane = () => html`
  ${choices('theme', 'Theme', THEMES, S.settings.theme ?? 'dark', (theme) => change({ theme }))}
  ${choices('timefmt', 'Clock', CLOCKS, S.settings.timefmt ?? '12', (timefmt) => change({ timefmt }))}`
