/** The layout lab's values: what can be changed of the page's layout, and how it reaches the page. */
import { S } from '../page/state.ts'
import { lsSet } from '../page/storage.ts'
import { paintColors } from '../page/theme.ts'

/**
 * Describes each layout control with its default and carries the values in force to the page.
 * `CONTROLS` and `DEFAULTS` are derived from `LAB_SCHEMA` once, at load, and `lab` looks in the
 * settings before it falls back to them. `applyLayout` then turns switches and selects into data
 * attributes on the body, most ranges into CSS variables there, and colors into a call of
 * `paintColors`. Nothing here listens for changes, so it has to be called again after the settings
 * change.
 */
type LabValue = string | number

/**
 * `k` is the key in `settings.layout` and must be unique, since defaults are looked up by it.
 * `opts` belongs to selects; `min`, `max`, `step` and `unit` belong to ranges.
 */
export interface LabControl {
  k: string
  label: string
  /** A switch holds `on` or `off`. */
  t: 'toggle' | 'select' | 'range' | 'color'
  /** Without one it is automatic: nothing is changed. */
  def: LabValue | null
  opts?: readonly (readonly [value: string, words: string])[]
  min?: number
  max?: number
  step?: number
  unit?: string
}
/**
 * The two are told apart by the presence of `sec` or `k`, so a heading must not have a `k`.
 */
export type LabSchemaEntry = { sec: string } | LabControl

const toggle = (k: string, label: string, def: 'on' | 'off' = 'on'): LabControl => ({ k, label, t: 'toggle', def })
/**
 * The empty default counts as no color chosen, and `applyLayout` leaves such a color out.
 */
const color = (k: string, label: string): LabControl => ({ k, label, t: 'color', def: '' })
/**
 * The numbers are lowest, highest and step: `[200, 420, 10]` allows 200, 210 and so on up to 420.
 * A default of null means automatic. The unit is for the text beside the slider; `sizePage` writes
 * its own units.
 */
const range = (
  k: string,
  label: string,
  def: number | null,
  [min = 0, max = 0, step = 1]: readonly number[],
  unit = 'px',
): LabControl => ({ k, label, t: 'range', def, min, max, step, unit })
const select = (
  k: string,
  label: string,
  def: string,
  ...opts: readonly (readonly [string, string])[]
): LabControl => ({
  ...{ k, label, t: 'select', def, opts },
})

/**
 * The order here is the order on the screen. A new toggle or select reaches the body as a data
 * attribute without further code, but a new range has no effect until `sizePage` or `applyLayout`
 * reads it. Keys are also the names under which people's choices are saved, so renaming one loses
 * them.
 */
export const LAB_SCHEMA: readonly LabSchemaEntry[] = [
  { sec: 'Preset' },
  select('preset', 'Layout preset (Tidy is the default)', 'tidy', ['tidy', 'Tidy'], ['brim', 'Brim cozy']),
  { sec: 'Panels' },
  toggle('mirror', 'Mirror layout (panels right)', 'off'),
  select('memside', 'Members panel side', 'right', ['right', 'Right'], ['left', 'Left']),
  range('sideW', 'Channels panel width', 240, [200, 420, 10]),
  select('railsize', 'Server rail size', 'std', ['std', 'Standard'], ['slim', 'Slim'], ['comfy', 'Comfy']),
  select(
    'railimg',
    'Server picture size',
    'fill',
    ['fill', 'Fill the button'],
    ['cozy', 'Cozy (color ring shows)'],
    ['small', 'Small (lots of color)'],
  ),
  range('rightW', 'Members panel width', null, [200, 360, 10]),
  range('wideChat', 'Chat max width', null, [600, 1400, 50]),
  { sec: 'Drawers' },
  select('autohide', 'Auto-hide sidebar', 'auto', ['auto', 'Auto (phone)'], ['always', 'Always'], ['never', 'Never']),
  toggle('backdrop', 'Dim backdrop'),
  range('drawerW', 'Drawer width', 280, [240, 380, 10]),
  toggle('startOpen', 'Open sidebar at login (phone)', 'off'),
  { sec: 'Density' },
  range('msgGap', 'Message spacing', 1, [0, 20, 1]),
  toggle('noav', 'Hide avatars', 'off'),
  toggle('actionsPin', 'Always show msg actions', 'off'),
  select('chanpad', 'Channel list density', 'compact', ['cozy', 'Cozy'], ['compact', 'Compact'], ['roomy', 'Roomy']),
  { sec: 'Paint' },
  toggle('glass', 'Glass panels', 'off'),
  range('blur', 'Glass blur', 20, [0, 24, 1]),
  range('bgdim', 'Background dim', 55, [0, 100, 5], '%'),
  color('accent', 'Accent color'),
  color('accent2', 'Accent 2 color'),
  range('radius', 'Corner roundness', 8, [0, 24, 1]),
  toggle('bubbles', 'Message bubbles', 'off'),
  toggle('shadows', 'Shadows'),
  { sec: 'Fonts' },
  range('chatSize', 'Chat font size', 1, [0.8, 1.3, 0.05], 'em'),
  range('nameSize', 'Username size', 1, [0.8, 1.3, 0.05], 'em'),
  toggle('times', 'Message timestamps'),
  toggle('mono', 'Monospace chat', 'off'),
  { sec: 'Header buttons' },
  toggle('hb_shop', '💎 Shop button'),
  toggle('hb_ai', '⚡ BrimAI button'),
  toggle('hb_cap', '📹 Capture button'),
  toggle('hb_wb', '🖊️ Whiteboard button'),
  toggle('hb_inbox', '📥 Inbox button'),
  toggle('hb_pins', '📌 Pins button'),
  toggle('hb_threads', '🧵 Threads button'),
  toggle('hb_game', '🎮 Game overlay button (desktop)'),
  { sec: 'Panels' },
  toggle('novids', 'Animated banner videos'),
  toggle('memav', 'Member list avatars'),
  toggle('topic', 'Channel topic line'),
]

const CONTROLS = LAB_SCHEMA.filter((entry): entry is LabControl => 'k' in entry)
/**
 * Null is kept as a value here, as it marks a control that is automatic by default.
 */
const DEFAULTS: ReadonlyMap<string, LabValue | null> = new Map(CONTROLS.map(({ k, def }) => [k, def]))

/** The buttons that the switches of the header stand for. */
export const HEADER_BUTTONS: Readonly<Record<string, string>> = {
  hb_shop: '#btn-shop, #wallet-pill',
  hb_ai: '#btn-ai',
  hb_cap: '#btn-capture',
  hb_wb: '#btn-whiteboard',
  hb_inbox: '#btn-inbox, #chat-head .counted',
  hb_pins: '#btn-pins, #chat-head > [aria-label="Pinned messages"]',
  hb_threads: '#btn-threads',
  hb_game: '#btn-game',
}

/** What the presets set. */
export const LAB_PRESETS: Readonly<Record<string, Readonly<Record<string, LabValue>>>> = {
  tidy: {
    ...{ mirror: 'off', memside: 'right', sideW: 240, railsize: 'std', railimg: 'fill', chanpad: 'compact' },
    ...{ msgGap: 1, radius: 8, glass: 'off', bubbles: 'off', shadows: 'on' },
  },
  brim: {
    ...{ mirror: 'off', memside: 'right', sideW: 300, railsize: 'std', railimg: 'fill', chanpad: 'cozy' },
    ...{ msgGap: 2, radius: 14, glass: 'on', bubbles: 'off', shadows: 'on' },
  },
}

/** The value in force: their own, or the usual one. */
export const lab = (key: string) => S.settings.layout?.[key] ?? DEFAULTS.get(key) ?? null

/**
 * Null, an empty string and text that is no number become 0. What 0 means is left to the caller:
 * for the chat font size it falls back to 1, while a radius of 0 stays 0.
 */
const number = (key: string) => Number(lab(key)) || 0

/** Marks on the page that its styles answer to, where they are not called like the key. */
const MARKS: Readonly<Record<string, string>> = { actionsPin: 'actions' }
/**
 * Removes the first underscore, so `hb_shop` becomes `data-hbshop`. The browser turns capitals
 * into hyphens, so `startOpen` becomes `data-start-open`, the form that styles have to use.
 */
const markOf = (key: string) => MARKS[key] ?? key.replace('_', '')

function markPage() {
  for (const { k, t } of CONTROLS) {
    const value = String(lab(k))
    // Ranges and colors reach the page by other ways. `actionsPin` is the exception among the
    // switches: its mark holds `pin` or nothing instead of `on` or `off`.
    if (t === 'toggle' || t === 'select')
      document.body.dataset[markOf(k)] = k === 'actionsPin' ? (value === 'on' ? 'pin' : '') : value
  }
}

function sizePage() {
  // The usual width is 240, from the defaults; 300 applies just when the stored value is 0 or not
  // a number.
  const side = number('sideW') || 300
  const radius = number('radius')
  // Keeps automatic apart from zero: null gives an empty string, whereas a message gap of 0 gives
  // `0px`, a size that is really set.
  const wide = (key: string) => (lab(key) === null ? '' : `${number(key)}px`)
  // The names become CSS variables with two hyphens in front. The font sizes are plain factors
  // without a unit. The small radius is 0.64 of the large one, rounded: 8 gives 5.12 and so `5px`,
  // and 14 gives 8.96 and so `9px`.
  const sizes = {
    'side-w': `${side}px`,
    'right-w': wide('rightW'),
    'chat-w': wide('wideChat'),
    'drawer-w': wide('drawerW'),
    'msg-gap': wide('msgGap'),
    'glass-blur': wide('blur'),
    'chat-fs': String(number('chatSize') || 1),
    'name-fs': String(number('nameSize') || 1),
    radius: `${radius}px`,
    'radius-s': `${Math.max(0, Math.round(radius * 0.64))}px`,
  }
  // An empty value takes the variable away, and the style's own number is back.
  for (const [name, size] of Object.entries(sizes)) document.body.style.setProperty(`--${name}`, size)
  // Written at each call, so the separate copy follows the width in force, including one that a
  // preset has set.
  lsSet('bm_side_w', String(side))
}

export function applyLayout() {
  markPage()
  sizePage()
  // Passes on just the colors that are set: with an accent chosen and the second one empty, the
  // object holds `accent` alone.
  const colors = ['accent', 'accent2'].flatMap((key) => (lab(key) ? [[key, String(lab(key))]] : []))
  paintColors(Object.fromEntries(colors))
  const behind = document.getElementById('theme-bg')
  // Turns percent into the 0 to 1 that opacity takes, with values outside 0 to 100 cut off first:
  // 55 becomes 0.55.
  if (behind) behind.style.opacity = String(Math.min(100, Math.max(0, number('bgdim'))) / 100)
}
