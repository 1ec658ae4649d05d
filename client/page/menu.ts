/** The page's one context menu. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { keepInside, view } from './views.ts'
import { glyph, label } from './words.ts'

export type CtxMenuItem =
  | {
      /** An emoji, drawn as the line icon that means the same, or a drawing of its own. */
      icon?: string | TemplateResult
      label: string
      /** Runs once the menu has closed. */
      fn?: () => unknown
      /** Drawn as a warning. */
      danger?: boolean
      disabled?: boolean
    }
  | { sep: true }
  | { header: string }

/** Where the pointer last was: popups without a place of their own open there. */
export const lastXY = { x: innerWidth / 2, y: innerHeight / 2 }

let items: readonly CtxMenuItem[] = []
let before: Element | null = null

const menu = () => document.getElementById('ctx-menu')

const entry = (item: CtxMenuItem) => {
  if ('sep' in item) return html`<hr>`
  if ('header' in item) return html`<div class="caption">${label(item.header)}</div>`
  const { icon = '•', label: words, danger, disabled, fn } = item
  const press = (event: Event) => {
    event.stopPropagation()
    if (disabled) return
    hideCtx()
    fn?.()
  }
  return html`
    <button type="button" role="menuitem" class=${danger ? 'warns' : nothing} aria-disabled=${disabled || nothing} @click=${press}>
      <i>${typeof icon === 'string' ? glyph(icon) : icon}</i><span>${words}</span>
    </button>`
}

const paint = view('#ctx-menu', () => items.map(entry))

export function hideCtx() {
  const element = menu()
  if (!element || element.hidden) return
  const hadFocus = element.contains(document.activeElement)
  items = []
  paint()
  element.hidden = true
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

/** Opens the menu at that point of the window, kept whole inside it. */
export function ctxMenu(x: number, y: number, entries: readonly CtxMenuItem[]) {
  const element = menu()
  if (!element) return
  hideCtx()
  before = document.activeElement
  items = entries
  element.style.visibility = 'hidden'
  element.hidden = false
  paint()
  const { offsetWidth, offsetHeight } = element
  element.style.left = `${keepInside(x, offsetWidth, innerWidth)}px`
  element.style.top = `${keepInside(y, offsetHeight, innerHeight)}px`
  element.style.visibility = ''
}

const ENTERS = ['Tab', 'ArrowDown']

/** From wherever the focus is, these keys go on in the open menu. */
function enterByKey(event: KeyboardEvent) {
  const element = menu()
  if (!element || element.hidden || element.contains(document.activeElement)) return
  event.preventDefault()
  element.querySelector('button')?.focus()
}

/** A press by key has no place of its own: it counts as one in the middle of what was pressed. */
function pointOf(event: MouseEvent) {
  if (event.detail || !(event.target instanceof Element)) return { x: event.clientX, y: event.clientY }
  const { left, top, width, height } = event.target.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

addEventListener(
  'click',
  (event) => {
    Object.assign(lastXY, pointOf(event))
    if (event.target instanceof Element && !event.target.closest('#ctx-menu, #emoji-picker')) hideCtx()
  },
  true,
)
addEventListener('contextmenu', ({ clientX: x, clientY: y }) => Object.assign(lastXY, { x, y }), true)
addEventListener(
  'keydown',
  (event) => {
    if (event.key === 'Escape') hideCtx()
    if (ENTERS.includes(event.key)) enterByKey(event)
  },
  true,
)
addEventListener('resize', hideCtx)
