/** The page's one line on what goes on, its selector, and its short questions. */
import { html, type TemplateResult } from 'lit-html'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fill, typedAt } from '../page/fields.ts'
import { repaint } from '../page/views.ts'

type Words = string | TemplateResult

/**
 * Stands until the first call of say; the line lives here, and each change needs the repaint that
 * say does.
 */
let words: Words = 'Pick a system, drop in a ROM you own, press play. Keyboard + gamepad + touch supported.'

export const status = () => words

export function say(next: Words) {
  words = next
  repaint()
}

/**
 * Nests the current words in a new template, so markup in them survives, which joining strings
 * would lose.
 */
export const sayMore = (more: string) => say(html`${words}${more}`)

/** What must be read before going on. */
export const tell = (title: string, text: Words = '') =>
  dialog(
    'tell-modal',
    () =>
      html`<h2>${title}</h2>${text ? html`<div id="tell-text">${text}</div>` : ''}<footer>${closeButton('tell-modal', 'Close')}</footer>`,
  )

export const LOG_IN = 'Log in to the main app first.'

/** The system that is chosen in the header. */
export const chosenSystem = () => typedAt('sys')

/**
 * Without an id the selector stays as it is, but the page is still painted again.
 */
export function chooseSystem(id: string | undefined) {
  if (id) fill('sys', id)
  repaint()
}

export const toTop = () => scrollTo({ top: 0, behavior: 'smooth' })

/**
 * Steps are powers of 1,024: 1,536 bytes read 2KB, and 1,572,864 read 1.5MB.
 */
export function size(bytes: number) {
  if (bytes < 1_024) return `${bytes}B`
  if (bytes < 1_048_576) return `${Math.max(1, Math.round(bytes / 1_024))}KB`
  if (bytes < 1_073_741_824) return `${(bytes / 1_048_576).toFixed(1)}MB`
  return `${(bytes / 1_073_741_824).toFixed(2)}GB`
}

/**
 * A refused clipboard is answered with false and never thrown, so callers can simply test the
 * result.
 */
export async function copy(text: string, done: string, refused = 'Copy blocked by browser.') {
  try {
    await navigator.clipboard.writeText(text)
    say(done)
    return true
  } catch {
    say(refused)
    return false
  }
}
