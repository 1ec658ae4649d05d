/** How subtitles look, in all videos of the page. */
import { html, nothing } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { menuOf, openMenu, paintMenu } from './player-menu.ts'

/**
 * What holds where nothing was chosen. Each value is also among its row's options, so cycling
 * starts from a known place.
 */
const DEFAULTS = {
  color: '#ffffff',
  opacity: '100%',
  size: '100%',
  family: 'Arial',
  edge: 'none',
  edgeColor: '#000000',
  bg: '#000000',
  bgOpacity: '50%',
  win: '#000000',
  winOpacity: '0%',
}
type CueStyle = typeof DEFAULTS
type Key = keyof CueStyle

declare module '../page/state.ts' {
  interface ClientSettings {
    /** How subtitles look, as far as it was chosen. */
    cc?: Partial<CueStyle>
  }
}

const PARTS = ['0%', '25%', '50%', '75%', '100%']
/**
 * The order of the options is the order in which presses go through them.
 */
const CC_ROWS: readonly (readonly [key: Key, label: string, options: readonly string[]])[] = [
  ['color', 'Font Color', ['#ffffff', '#ffff00', '#00ffff', '#00ff00', '#ff66ff', '#000000']],
  ['opacity', 'Font Opacity', ['100%', '75%', '50%', '25%']],
  ['size', 'Font Size', ['50%', '75%', '100%', '150%', '200%']],
  ['family', 'Font Family', ['Arial', 'Verdana', 'Georgia', 'Times New Roman', 'Courier New']],
  ['edge', 'Character Edge', ['none', 'drop-shadow', 'raised', 'depressed', 'outline']],
  ['edgeColor', 'Edge Color', ['#000000', '#ffffff', '#ffff00', '#00ffff']],
  ['bg', 'Background Color', ['#000000', '#ffffff', '#003366', '#330000']],
  ['bgOpacity', 'Background Opacity', PARTS],
  ['win', 'Window Color', ['#000000', '#ffffff', '#003366']],
  ['winOpacity', 'Window Opacity', PARTS],
]

/**
 * Saved values lie over the defaults, so a partial or absent choice still gives a complete style.
 */
export const ccGet = (): CueStyle => ({ ...DEFAULTS, ...S.settings.cc })

/**
 * '75%' gives 0.75. Text without a number gives 0, and anything outside 0 to 100 is held at the
 * nearer end.
 */
const partOf = (percent: string) => Math.min(1, Math.max(0, Number.parseFloat(percent) / 100 || 0))

/** A colour that lets so much of its ground through. What can't be read is black, or nothing. */
export function hexA(color: string, percent: string) {
  // Three digits are doubled, so `#f60` is read as `ff6600`; longer values are cut to six, which
  // drops an alpha part. `#003366` at '50%' becomes `rgba(0, 51, 102, 0.5)`.
  const signs = color.replace('#', '')
  const whole = signs.length === 3 ? signs.replace(/./g, '$&$&') : signs.slice(0, 6)
  const value = Number.parseInt(whole, 16) || 0
  return `rgba(${value >> 16}, ${(value >> 8) & 255}, ${value & 255}, ${partOf(percent)})`
}

function shadowOf({ edge, edgeColor }: CueStyle) {
  if (edge === 'none') return 'none'
  if (edge === 'drop-shadow') return `2px 2px 3px ${edgeColor}`
  if (edge === 'raised') return `1px 1px 0 ${edgeColor}`
  if (edge === 'depressed') return `-1px -1px 0 ${edgeColor}`
  // An outline is four shadows, one to each side, joined by commas. An edge that isn't named above
  // ends up here too.
  return ['-1px 0', '1px 0', '0 -1px', '0 1px'].map((way) => `${way} 0 ${edgeColor}`).join()
}

/** Each value is given to the browser by itself: one that says something else is passed over. */
export function applyCueCss() {
  // One element serves all calls. Writing its text again makes fresh, empty rules, so nothing of
  // an earlier style remains.
  const known = document.getElementById('bm-cue')
  const element = known instanceof HTMLStyleElement ? known : document.createElement('style')
  element.id = 'bm-cue'
  // Each browser knows the region by one of these names, and passes over the other rule.
  element.textContent = 'video::cue {} video::cue-region {} video::-webkit-media-text-track-display {}'
  // Must come before the rules are read: a style element has no `sheet` until it is in the
  // document.
  document.head.append(element)
  const own = ccGet()
  const cue = {
    color: own.color,
    opacity: String(partOf(own.opacity)),
    'font-size': own.size,
    'font-family': own.family,
    background: hexA(own.bg, own.bgOpacity),
    'text-shadow': shadowOf(own),
  }
  const region = { background: hexA(own.win, own.winOpacity) }
  for (const rule of element.sheet?.cssRules ?? []) {
    if (!(rule instanceof CSSStyleRule)) continue
    // Only the rule for the text ends in `::cue`; whichever region rule the browser kept gets the
    // window colour.
    const styles = rule.selectorText.endsWith('::cue') ? cue : region
    for (const [name, value] of Object.entries(styles)) rule.style.setProperty(name, value)
  }
}

/** Once there is a video to speak of. */
export const styleCues = () => document.getElementById('bm-cue') || applyCueCss()

function paint(menu: HTMLElement) {
  const own = ccGet()
  // `data-bmvccrow` carries the key by which `bmvCcCycle` finds the row again.
  const row = ([key, words]: (typeof CC_ROWS)[number]) => html`
    <button type="button" class="bmv-row" data-bmvccrow=${key}><span>${words}</span><small>${own[key].startsWith('#') ? html`<i style="background: ${own[key]}"></i>` : nothing}${own[key]} ›</small></button>`
  paintMenu(
    menu,
    html`${CC_ROWS.map(row)}<button type="button" class="bmv-row" data-bmvccreset><span>Reset</span><small>↺</small></button>`,
  )
}

/**
 * Saved first, because `applyCueCss` reads the style back through `ccGet`. Undefined clears the
 * choice, which leaves the defaults.
 */
function choose(cc: Partial<CueStyle> | undefined) {
  changeSettings({ cc })
  applyCueCss()
}

export function bmvCc(player: Element | null) {
  const menu = openMenu(player, 'cc')
  if (menu) paint(menu)
}

export function bmvCcCycle(control: HTMLElement) {
  const chosen = CC_ROWS.find(([key]) => key === control.dataset.bmvccrow)
  if (!chosen) return
  const [key, , options] = chosen
  const own = ccGet()
  // After the last option comes the first: '200%' is fifth of five, so the next size is '50%'. A
  // saved value that isn't listed has index -1 and also goes to the first.
  choose({ ...own, [key]: options[(options.indexOf(own[key]) + 1) % options.length] })
  const menu = menuOf(control)
  if (menu) paint(menu)
}

export function resetCc(control: HTMLElement) {
  choose(undefined)
  const menu = menuOf(control)
  if (menu) paint(menu)
  toast('CC settings reset')
}
