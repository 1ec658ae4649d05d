/** The page's one context menu. */
import { html, nothing } from 'lit-html'
import { paintNow, repaint, view } from './views.ts'
import { glyph } from './words.ts'

export type CtxMenuItem =
  | {
      /** One emoji, drawn as the line icon that means the same. */
      icon?: string
      label: string
      fn?: () => unknown
      /** Can't be taken back. */
      danger?: boolean
      disabled?: boolean
    }
  | { sep: true }
  | { header: string }

const EDGE = 8

/** Where the pointer last was: popups without a place of their own open there. */
export const lastXY = { x: innerWidth / 2, y: innerHeight / 2 }

let items: readonly CtxMenuItem[] = []
let byKeyboard = false
let before: Element | null = null

const menu = () => document.getElementById('ctx-menu')

const entry = (item: CtxMenuItem) => {
  if ('sep' in item) return html`<hr>`
  if ('header' in item) return html`<div class="caption">${item.header}</div>`
  const press = (event: Event) => {
    event.stopPropagation()
    if (item.disabled) return
    hideCtx()
    item.fn?.()
  }
  return html`
    <button type="button" role="menuitem" class=${item.danger ? 'for-good' : ''} aria-disabled=${item.disabled || nothing} @click=${press}>
      <i>${glyph(item.icon ?? '•')}</i>${item.label}
    </button>`
}

view('#ctx-menu', () => items.map(entry))

export function hideCtx() {
  const element = menu()
  if (!element || element.hidden) return
  const hadFocus = element.contains(document.activeElement)
  items = []
  repaint()
  paintNow()
  element.hidden = true
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

const clamp = (at: number, size: number, room: number) => Math.max(EDGE, Math.min(at, room - size - EDGE))

/** Opens the menu at that point of the window, kept whole inside it. */
export function ctxMenu(x: number, y: number, entries: readonly CtxMenuItem[]) {
  const element = menu()
  if (!element) return
  before = document.activeElement
  items = entries
  element.hidden = false
  element.style.visibility = 'hidden'
  repaint()
  paintNow()
  const { offsetWidth, offsetHeight } = element
  element.style.left = `${clamp(x, offsetWidth, innerWidth)}px`
  element.style.top = `${clamp(y, offsetHeight, innerHeight)}px`
  element.style.visibility = ''
  // Who came by keyboard goes on by keyboard.
  if (byKeyboard) element.querySelector('button')?.focus()
}

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }

function move(event: KeyboardEvent) {
  const buttons = [...(menu()?.querySelectorAll('button') ?? [])]
  const step = STEPS[event.key]
  const at = buttons.findIndex((button) => button.matches(':focus'))
  if (!step || at < 0) return
  event.preventDefault()
  buttons.at((at + step) % buttons.length)?.focus()
}

addEventListener(
  'click',
  (event) => {
    lastXY.x = event.clientX
    lastXY.y = event.clientY
    if (event.target instanceof Element && !event.target.closest('#ctx-menu, #emoji-picker')) hideCtx()
  },
  true,
)
addEventListener('contextmenu', (event) => Object.assign(lastXY, { x: event.clientX, y: event.clientY }), true)
addEventListener('pointerdown', () => (byKeyboard = false), true)
addEventListener('keydown', (event) => {
  byKeyboard = true
  if (event.key === 'Escape') hideCtx()
  else move(event)
})
addEventListener('resize', hideCtx)
