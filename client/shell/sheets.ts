/**
 * What has no room in the header and beside the text stands in two sheets, which rise from below on a phone. Their rows
 * press the buttons themselves, which are hidden there, so that each does what it does anywhere else.
 */
import './sheets.css'
import { html, nothing, render } from 'lit-html'
import { icon } from '../page/icons.ts'
import { lastXY } from '../page/menu.ts'
import { openScreen } from '../page/screens.ts'
import { closeDrawers } from '../places/open.ts'
import { readShared, sharedRows } from './shared-inbox.ts'

const HEADER_MORE_IDS = [
  ...['wallet-pill', 'btn-ai', 'btn-capture', 'btn-whiteboard', 'btn-inbox', 'btn-pins', 'btn-threads'],
  ...['btn-transcreen', 'btn-ambient', 'btn-side-toggle'],
]
const COMPOSER_SHEET_IDS = [
  ...['btn-attach', 'btn-folder', 'btn-poll', 'btn-fx', 'btn-videonote', 'btn-make', 'btn-dictate', 'btn-sched'],
]
/** Where a button's own words say more than what it does. */
const WORDS: Readonly<Record<string, string>> = {
  'wallet-pill': 'Diamond Shop',
  'btn-transcreen': 'Translate the screen',
}

const SHEETS: Readonly<Record<string, string>> = { 'msheet-more': 'More', 'msheet-attach': 'Add' }
/** What had the focus when one opened. */
let before: Element | null = null
const OPEN = 'msheet-open'

/** Made when it is first asked for. */
function msheet(id: string) {
  const known = document.getElementById(id)
  if (known) return known
  const sheet = Object.assign(document.createElement('div'), { id, className: 'msheet floating', hidden: true })
  Object.assign(sheet, { role: 'menu', ariaLabel: SHEETS[id] })
  document.body.append(sheet)
  return sheet
}

export function hideMsheets() {
  const hadFocus = document.activeElement?.closest('.msheet')
  for (const id in SHEETS) document.getElementById(id)?.toggleAttribute('hidden', true)
  document.body.classList.remove(OPEN)
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

/** The button gets the press where the finger was: what it opens appears there. */
const press = (button: Element) => (event: MouseEvent) => {
  event.stopPropagation()
  hideMsheets()
  const { x, y } = event.detail ? { x: event.clientX, y: event.clientY } : lastXY
  button.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: x, clientY: y }))
}

const row = (id: string) => {
  const button = document.getElementById(id)
  if (!button || button.hidden || button.checkVisibility({ visibilityProperty: true })) return nothing
  const drawing = button.querySelector('.ico')?.cloneNode(true)
  const words = WORDS[id] ?? button.getAttribute('aria-label') ?? button.title
  return html`<button type="button" role="menuitem" @click=${press(button)}>${drawing}<span>${words}</span></button>`
}

/** A second press closes it; the other one makes way. */
function toggleSheet(id: string, content: () => unknown) {
  const sheet = msheet(id)
  const wasHidden = sheet.hidden
  hideMsheets()
  closeDrawers()
  if (!wasHidden) return
  before = document.activeElement
  render(content(), sheet)
  sheet.hidden = false
  document.body.classList.add(OPEN)
  sheet.querySelector('button')?.focus({ preventScroll: true })
}

function openSettings() {
  hideMsheets()
  openScreen('settings')
}

const settings = () =>
  html`<button type="button" role="menuitem" id="btn-mset" @click=${openSettings}>${icon('settings')}<span>Settings</span></button>`

export function openMore() {
  // Where there is room, the sheet hangs from its button.
  const { right = 0, bottom = 0 } = document.querySelector('#btn-more')?.getBoundingClientRect() ?? {}
  msheet('msheet-more').style.cssText = `--end: ${innerWidth - right}px; --top: ${bottom + 6}px`
  toggleSheet('msheet-more', () => html`${HEADER_MORE_IDS.map(row)}${settings()}`)
}

export function openAttach() {
  readShared()
  toggleSheet('msheet-attach', () => html`${sharedRows(hideMsheets)}${COMPOSER_SHEET_IDS.map(row)}`)
}

addEventListener(
  'click',
  ({ target }) => {
    const isBeside = target instanceof Element && !target.closest('.msheet, #btn-more, #btn-plus')
    if (isBeside && document.body.classList.contains(OPEN)) hideMsheets()
  },
  true,
)
addEventListener('keydown', ({ key }) => key === 'Escape' && hideMsheets())
matchMedia('(max-width: 760px)').addEventListener('change', hideMsheets)
