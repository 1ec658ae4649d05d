/** Dialogs: forms over a dimmed page. Notices, menus and further dialogs stay usable beside them. */
import { html, type TemplateResult } from 'lit-html'
import { attempt } from './notices.ts'
import { paintNow, repaint, view } from './views.ts'

interface Open {
  element: HTMLDialogElement
  content: () => unknown
  answer: (data: FormData | null) => void
  before: Element | null
}

/** Open dialogs, the topmost last. */
let open: readonly Open[] = []
const places = new Set<string>()

/** What lies behind rests while a dialog is open. */
const behind = () => document.querySelectorAll<HTMLElement>('#app, #auth-screen')

function placeOf(id: string) {
  const known = document.getElementById(id)
  if (known instanceof HTMLDialogElement) return known
  return Object.assign(document.createElement('dialog'), { id, className: 'modal' })
}

function close(dialog: Open, data: FormData | null) {
  if (!open.includes(dialog)) return
  open = open.filter((other) => other !== dialog)
  dialog.element.close()
  dialog.element.replaceChildren()
  for (const element of behind()) element.inert = open.length > 0
  if (dialog.before instanceof HTMLElement) dialog.before.focus()
  dialog.answer(data)
}

async function submit(dialog: Open, event: SubmitEvent, save?: (data: FormData) => unknown) {
  event.preventDefault()
  if (!(event.target instanceof HTMLFormElement)) return
  const data = new FormData(event.target, event.submitter)
  const saved = await attempt(async () => {
    await save?.(data)
    return true
  }, event.submitter)
  if (saved) close(dialog, data)
}

/**
 * Opens a dialog with that form and answers what was entered, or null when it was closed.
 * A `save` that fails keeps it open, with everything that was typed.
 */
export function dialog(id: string, content: () => unknown, save?: (data: FormData) => unknown) {
  const element = placeOf(id)
  if (!places.has(id)) view(`#${id} > form`, () => open.findLast((one) => one.element.id === id)?.content())
  places.add(id)
  return new Promise<FormData | null>((answer) => {
    const own: Open = { element, content, answer, before: document.activeElement }
    // Each opening draws a new form, so that nothing typed before is left in it.
    const form = document.createElement('form')
    form.addEventListener('submit', (event) => submit(own, event, save))
    element.replaceChildren(form)
    document.body.append(element)
    for (const page of behind()) page.inert = true
    open = [...open, own]
    repaint()
    element.show()
    paintNow()
    element.setAttribute('aria-labelledby', element.querySelector('h2')?.id ?? '')
    element.querySelector<HTMLElement>('[autofocus], input, select, textarea, button:not([data-close])')?.focus()
  })
}

export const closeDialog = (id: string) => {
  const own = open.findLast(({ element }) => element.id === id)
  if (own) close(own, null)
}

addEventListener('click', ({ target }) => {
  const button = target instanceof Element && target.closest<HTMLElement>('[data-close]')
  if (button) closeDialog(button.dataset.close ?? '')
})
addEventListener('keydown', (event) => {
  const top = open.at(-1)
  if (event.key !== 'Escape' || !top || event.defaultPrevented) return
  event.preventDefault()
  close(top, null)
})

export const closeButton = (id: string, words = 'Cancel') =>
  html`<button type="button" data-close=${id} aria-label=${words === 'Cancel' ? 'Close dialog' : words}>${words}</button>`

/** Questions of one kind are shown one after another, in the order in which they were asked. */
function queue() {
  let turn: Promise<unknown> = Promise.resolve()
  return <Answer>(ask: () => Promise<Answer>) => {
    const answer = turn.then(ask)
    turn = answer.catch(() => {})
    return answer
  }
}
const confirms = queue()
const choices = queue()
const inputs = queue()

/** A yes-or-no question. It opens on the way out, since yes may be for good. */
export const confirmModal = (
  title = 'Are you sure?',
  text: string | TemplateResult = '',
  yesLabel = 'Confirm',
  noLabel = 'Cancel',
) =>
  confirms(async () => {
    const content = () => html`
      <h2 id="confirm-title">${title}</h2>
      <div id="confirm-text">${text}</div>
      <footer>
        <button type="button" data-close="confirm-modal" autofocus>${noLabel}</button>
        <button id="confirm-yes" class="danger">${yesLabel}</button>
      </footer>`
    return (await dialog('confirm-modal', content)) !== null
  })

export interface ChoiceOption<Value> {
  label: string
  value: Value
}

/** One of several; null when nobody chose. */
export const choiceModal = <Value>(title = 'Pick one', options: readonly ChoiceOption<Value>[] = []) =>
  choices(async () => {
    const content = () => html`
      <h2 id="choice-title">${title}</h2>
      <div id="choice-list">
        ${options.map(({ label }, i) => html`<button name="choice" value=${i}>${label}</button>`)}
      </div>
      <footer>${closeButton('choice-modal')}</footer>`
    const data = await dialog('choice-modal', content)
    const chosen = data && options[Number(data.get('choice'))]
    return chosen ? chosen.value : null
  })

/** A line of text, which may be empty; null when cancelled. */
export const inputModal = (title = 'Input', placeholder = '', value: string | null = '', masked = false) =>
  inputs(async () => {
    const content = () => html`
      <h2 id="input-title">${title}</h2>
      <label class="field">
        <span>${placeholder}</span>
        <input id="input-field" name="text" autocomplete="off" type=${masked ? 'password' : 'text'} .defaultValue=${value ?? ''}>
      </label>
      <footer>${closeButton('input-modal')}<button id="input-ok" class="main">OK</button></footer>`
    const data = await dialog('input-modal', content)
    return data && String(data.get('text') ?? '')
  })
