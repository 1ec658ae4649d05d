/** How the page looks on this device. */
import { html } from 'lit-html'
import { fieldsOf, type Options } from '../page/fields.ts'
import { foldingPart } from '../page/folding.ts'
import { LANG_NAMES } from '../page/languages.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { changeSettings } from '../page/settings.ts'
import { ent, S } from '../page/state.ts'
import { themeOwned } from '../page/theme.ts'
import { THEMES } from '../page/themes.ts'
import { stock } from '../shop/stock.ts'
import { appIcon } from './app-icon.ts'
import { backgroundFields } from './background.ts'
import { communityThemes, renderMarketThemes } from './community-themes.ts'
import { labControls, layoutLab } from './layout-lab.ts'
import { themeGrid } from './theme-grid.ts'

/**
 * Draws the pane of look settings and saves a pick as soon as it is made, with no button to
 * confirm. The lists of themes, effects and icons are built anew for each drawing, because they
 * depend on what the account holds in ent() and, for perks, on the shop's stock. open() asks for
 * the stock and the community themes, while pane() draws from S.settings and whatever has arrived
 * by then.
 */
type Settings = typeof S.settings

const { select } = fieldsOf('set')

/** A choice that counts at once. `told` says so, given the words of the option. */
const choice = <Key extends keyof Settings>(
  [id, field, words]: readonly [id: string, field: Key, words: string],
  options: Options,
  chosen: string,
  told?: (words: string) => Parameters<typeof toast>[0],
) => {
  // The listener sits on the div around the select, which works because change events bubble up.
  // The select itself is made by the shared field helper and needs no handler.
  function choose({ target }: Event) {
    if (!(target instanceof HTMLSelectElement)) return
    // Looked up in the same list the select was drawn from, to turn the value back into words: for
    // zoom, 'XL' is saved and the toast says 'UI zoom → Extra large'.
    const option = options.find(([value]) => value === target.value)
    changeSettings({ [field]: target.value })
    if (told) toast(told(String(option?.[1] ?? '')))
  }
  return html`<div @change=${choose}>${select(id, words, options, chosen)}</div>`
}

/** Themes to choose from: those that they have, and a picture of their own. */
const themes = (): Options => [
  ...THEMES.filter(({ id }) => themeOwned(id)).map(({ id, name, free }) => [id, free ? name : `${name} 💎`] as const),
  ['custom', '🖼️ Custom background'],
]

const MODES: Options = [
  ['cozy', 'Cozy'],
  ['compact', 'Compact'],
  ['spacious', 'Spacious'],
]
/**
 * The values must stay keys of ROOT_SIZES in apply.ts, where S is 14 pixels and XL is 20. A key
 * not found there falls back to 16.
 */
const ZOOMS: Options = [
  ['S', 'Small'],
  ['M', 'Medium'],
  ['L', 'Large'],
  ['XL', 'Extra large'],
]
/**
 * Takes S, M and L and leaves out XL, so the order of ZOOMS matters here.
 */
const STICKERS = ZOOMS.slice(0, 3)
const CLOCKS: Options = [
  ['12', '12 hours'],
  ['24', '24 hours'],
]

/**
 * Values come in two shapes: a bare name such as 'snow' for the built-in effects, and 'fx:' with
 * the perk's id for those of the shop. neededFor() has to understand both.
 */
const effects = (): Options => [
  ['', 'Off'],
  ...(ent().includes('fx_sparkle') ? ([['sparkle', '✨ Sparkles']] as const) : []),
  ...(ent().includes('fx_snow') ? ([['snow', '❄️ Snowfall']] as const) : []),
  ...ownPerks('fx').map(({ id, glyph = '✨', name }) => [`fx:${id}`, `${glyph} ${name}`] as const),
]
/**
 * The value saved is the glyph itself, not an id. For a perk it is taken from the css field, and
 * appIcon() then shows that text as it is.
 */
const icons = (): Options => [
  ...['⚡', '🌊', '🔥', '🌙'].map((glyph) => [glyph, glyph] as const),
  ...ownPerks('appicon').map(({ css = '', name }) => [css, `${css} ${name}`] as const),
]

/**
 * Until the stock is there the result is an empty list, so effects and icons from the shop are
 * merely absent from the selects.
 */
const ownPerks = (kind: string) =>
  stock.value?.perks.filter((perk) => perk.kind === kind && ent().includes(perk.id)) ?? []

/** What an effect needs that they might have lost since the list was drawn. */
const neededFor = (fx: string) => (fx.startsWith('fx:') ? fx.slice(3) : fx && `fx_${fx}`)

/**
 * Checks ownership again at the moment of choosing. 'snow' needs 'fx_snow', 'fx:abc' needs 'abc',
 * and the empty value of 'Off' needs nothing, so effects can be turned off whatever the account
 * holds.
 */
function chooseEffect({ target }: Event) {
  if (!(target instanceof HTMLSelectElement)) return
  const needed = neededFor(target.value)
  if (!needed || ent().includes(needed)) return changeSettings({ fx: target.value })
  // The browser has already moved the select to the refused option and no setting was changed, so
  // the old choice is put back by hand.
  target.value = S.settings.fx ?? ''
  toast('That FX lives in the 💎 Shop — buy it first')
  openScreen('shop')
}

const scaleText = ({ target }: Event) => {
  // A slider gives its value as text. It is saved as a number, which apply.ts divides by 100: 130
  // becomes a scale of 1.3.
  if (target instanceof HTMLInputElement) changeSettings({ font: Number(target.value) })
}

function hidePlates({ target }: Event) {
  const hidden = target instanceof HTMLInputElement && target.checked
  changeSettings({ hidePlates: hidden })
  toast(hidden ? 'Nameplates hidden' : 'Nameplates shown')
}

const look = () => {
  // These stand in for settings not yet saved. apply.ts has the same defaults, and the two must
  // agree or the pane would show something other than what the page uses.
  const { theme = 'dark', mode = 'cozy', font = 100, zoom = 'M', stickerSize = 'M', timefmt = '12' } = S.settings
  // A saved theme that is no longer owned would have no option in the list, so 'dark' is shown for
  // it. The setting itself stays as it was. 'custom' is let through without the question of
  // ownership, as themes() offers it to everyone.
  const shown = theme === 'custom' || themeOwned(theme) ? theme : 'dark'
  return html`
    <div class="two">
      ${choice(['theme', 'theme', 'Theme'], themes(), shown)}
      ${choice(['mode', 'mode', 'Density'], MODES, mode)}
      ${choice(['zoom', 'zoom', 'UI zoom'], ZOOMS, zoom, (words) => `UI zoom → ${words}`)}
      <label class="field"><span>Font scale: ${font}%</span>
        <input type="range" id="set-font" min="85" max="130" .defaultValue=${String(font)} @input=${scaleText}></label>
      ${choice(['stickersize', 'stickerSize', 'Sticker size'], STICKERS, stickerSize, (words) => html`✨ Standalone stickers now render <b>${words}</b>`)}
      ${choice(['lang', 'lang', 'Language'], LANG_NAMES, S.settings.lang ?? 'en')}
      ${choice(['timefmt', 'timefmt', 'Clock'], CLOCKS, timefmt, (words) => (words.startsWith('24') ? '🕓 24-hour clock' : '🕛 12-hour clock'))}
      <div @change=${chooseEffect}>${select('fx', 'Screen FX', effects(), S.settings.fx ?? '')}</div>
      ${choice(['icon', 'appicon', 'App icon'], icons(), appIcon())}
    </div>
    <label class="choice"><input type="checkbox" class="switch" id="hide-plates" .checked=${!!S.settings.hidePlates} @change=${hidePlates}>Hide nameplates</label>`
}

export function open() {
  // Neither call is waited for. renderMarketThemes() repaints by itself once its answer is in.
  stock.load()
  renderMarketThemes()
}

export const pane = () => html`
  <section>${look()}</section>
  <section>${backgroundFields()}</section>
  <div class="parts">
    ${foldingPart('themes', '🎨 Layout designs', themeGrid(), `${THEMES.length} built-ins, tap to preview`)}
    ${foldingPart('lab', '🧪 Layout Lab', layoutLab(), `${labControls().length} controls — panels, drawers, density, paint, fonts, buttons`)}
  </div>
  <section>${communityThemes()}</section>`
