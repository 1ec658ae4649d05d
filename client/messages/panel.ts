/** The panel over the conversation: one thing at a time, such as its pins. */
import { html, nothing } from 'lit-html'
import { iconButton } from '../page/icons.ts'
import { paintNow, repaint } from '../page/views.ts'

interface Panel {
  title: string
  content: () => unknown
}

let open: Panel | undefined
/** What had the focus when it opened. */
let before: Element | null = null

export const isPanelOpen = (title: string) => open?.title === title

export function closePanel() {
  const hadFocus = document.querySelector('#panel')?.contains(document.activeElement)
  open = undefined
  repaint()
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

export function togglePanel(next: Panel) {
  if (!open) before = document.activeElement
  open = open?.title === next.title ? undefined : next
  repaint()
  paintNow()
  const first =
    document.querySelector<HTMLElement>('#panel input') ?? document.querySelector<HTMLElement>('#panel button')
  first?.focus()
}

/** A dialog over it goes first. */
document.addEventListener('keydown', ({ key }) => {
  if (key === 'Escape' && open && !document.querySelector('dialog[open]')) closePanel()
})

export const panel = () =>
  open
    ? html`<header><h3>${open.title}</h3>${iconButton('close', 'Close', closePanel)}</header>${open.content()}`
    : nothing
