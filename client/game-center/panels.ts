/** The panels around the game: in the order that someone gave them, each folded away by its chip. */
import { html } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { cheatsPanel } from './cheats.ts'
import { hubPanel } from './hub.ts'
import { communityPanel, myPicks, sharePanel } from './library.ts'
import { shopPanel } from './market.ts'
import { savesPanel } from './saves.ts'
import { shelfTools } from './shelf-staff.ts'
import { loadPreset, presetSelect, startPanel } from './starters.ts'

/**
 * ORDER holds a JSON list of panel keys, HIDDEN a JSON object from key to true or false, and FOCUS
 * '1' or '0'.
 */
const ORDER = 'bm_retro_order'
const HIDDEN = 'bm_retro_panels'
const FOCUS = 'bm_retro_focus'

const shelfPanel = () => html`
  <header><h2>${label('⭐ Instant-play homebrew shelf')}</h2></header>
  <div class="tools">
    ${presetSelect()}<button type="button" id="presetgo" class="small" @click=${loadPreset}>Load preset</button>
    ${myPicks()}${shelfTools()}
  </div>`

interface Panel {
  key: string
  chip: string
  content: () => unknown
}

/**
 * This is the order for whoever arranged nothing. The chips keep it too; only the panels below
 * them move.
 */
const PANELS: readonly Panel[] = [
  { key: 'start', chip: '⭐ Start', content: startPanel },
  { key: 'shelf', chip: 'Shelf', content: shelfPanel },
  { key: 'hub', chip: 'Hub', content: hubPanel },
  { key: 'share', chip: 'Share', content: sharePanel },
  { key: 'com', chip: 'Community', content: communityPanel },
  { key: 'shop', chip: 'Shop', content: shopPanel },
  { key: 'saves', chip: 'Saves', content: savesPanel },
  { key: 'cheats', chip: '💥 Cheats', content: cheatsPanel },
]
const KEYS = PANELS.map(({ key }) => key)

/** What someone arranged, and whatever has come since. */
export function orderOf(stored: readonly string[]) {
  // Doubles and keys that no panel has are dropped, then the panels not yet mentioned follow in
  // their usual order. Stored as shop, old, shop, it gives shop, start, shelf and so on.
  const known = [...new Set(stored)].filter((key) => KEYS.includes(key))
  return [...known, ...KEYS.filter((key) => !known.includes(key))]
}

/** The order once the one panel was dropped on the other. */
export function dropped(stored: readonly string[], from: string, to: string) {
  // Text dragged in from elsewhere is no panel key, so it changes nothing, and neither does a chip
  // dropped on itself.
  if (!KEYS.includes(from) || from === to) return orderOf(stored)
  const rest = orderOf(stored).filter((key) => key !== from)
  // The place is looked up after `from` was taken out, so it lands right before `to` from either
  // direction. In start, shelf, hub, share, dropping start on share gives shelf, hub, start,
  // share. `to` has to be a panel's key.
  rest.splice(rest.indexOf(to), 0, from)
  return rest
}

const storedOrder = () => jparse<string[]>(lsGet(ORDER), [])
const hidden = () => jparse<Record<string, boolean>>(lsGet(HIDDEN), {})

export const focused = () => lsGet(FOCUS) === '1'

function store(key: string, value: string) {
  lsSet(key, value)
  repaint()
}

/**
 * The stored choices are read at the click, not when the chip was drawn, so the other panels keep
 * their latest state.
 */
const toggle = (key: string) => () => store(HIDDEN, JSON.stringify({ ...hidden(), [key]: !hidden()[key] }))

const chip = ({ key, chip: words }: Panel) => {
  const off = !!hidden()[key]
  const drop = (event: DragEvent) => {
    const from = event.dataTransfer?.getData('text/plain') ?? ''
    // A drag without text, such as a file, isn't ours and stays with the browser.
    if (!from) return
    event.preventDefault()
    store(ORDER, JSON.stringify(dropped(storedOrder(), from, key)))
  }
  // Cancelling dragover is what lets a browser fire the drop at all.
  return html`
    <button type="button" class="chip" draggable="true" data-panel-chip=${key} aria-pressed=${!off}
      data-tip="Drag onto another chip to move this panel up/down"
      @click=${toggle(key)}
      @dragstart=${(event: DragEvent) => event.dataTransfer?.setData('text/plain', key)}
      @dragover=${(event: DragEvent) => event.preventDefault()}
      @drop=${drop}>${off ? '▸' : '▾'} ${words.startsWith('💥') ? label(words, 'bolt') : label(words)}</button>`
}

export const panelBar = () => html`
  <div id="panelbar">
    <span>Panels:</span>${PANELS.map(chip)}
    <button type="button" class="chip" id="focusgame" aria-pressed=${focused()} @click=${() => store(FOCUS, focused() ? '0' : '1')}>
      ${focused() ? '⤢ Exit focus' : '⤢ Focus game'}
    </button>
  </div>`

/**
 * Keyed by panel, so a new order moves the sections that exist instead of refilling them. Hidden
 * panels are still rendered. Focus hides them all but leaves the stored choices alone, so they
 * return as they were.
 */
export const panels = () =>
  repeat(
    orderOf(storedOrder()),
    (key) => key,
    (key) => html`
      <section data-panel=${key} ?hidden=${focused() || !!hidden()[key]}>${PANELS.find((own) => own.key === key)?.content()}</section>`,
  )
