/** Dialogs: forms over a dimmed page. Notices, menus and further dialogs stay usable beside them. */
import { html, noChange, type TemplateResult } from 'lit-html'
import { attempt } from './notices.ts'
import { view } from './views.ts'

interface Open {
  element: HTMLDialogElement
  content: () => unknown
  answer: (data: FormData | null) => void
  /** What had the focus when it opened. */
  before: Element | null
}

/** Open dialogs, the topmost last. */
let open: readonly Open[] = []
const painters = new Map<string, () => void>()

const openAs = (id: string) => open.find(({ element }) => element.id === id)

/** What lies behind rests while a dialog is open. */
function restBehind() {
  for (const page of document.querySelectorAll<HTMLElement>('#app, #auth-screen, body > main'))
    page.inert = open.length > 0
}

function placeOf(id: string) {
  const known = document.getElementById(id)
  if (known instanceof HTMLDialogElement) return known
  return Object.assign(document.createElement('dialog'), { id, className: 'modal' })
}

function painterOf(id: string) {
  // One that is fading away keeps what it showed.
  const paint = painters.get(id) ?? view(`#${id} > form`, () => openAs(id)?.content() ?? noChange)
  painters.set(id, paint)
  return paint
}

function close(own: Open, data: FormData | null) {
  if (!open.includes(own)) return
  const { element, before } = own
  const hadFocus = element.contains(document.activeElement) || document.activeElement === document.body
  open = open.filter((other) => other !== own)
  for (const other of open) if (element.contains(other.before)) other.before = before
  element.inert = true
  element.close()
  restBehind()
  if (hadFocus && before instanceof HTMLElement) before.focus()
  // Nothing that was typed is left in the page once it has faded.
  setTimeout(() => element.open || element.replaceChildren(), 200)
  own.answer(data)
}

async function submit(own: Open, event: SubmitEvent, save?: (data: FormData) => unknown) {
  event.preventDefault()
  // The Enter key in a form without a button that sends it, such as one to search in, changes nothing.
  if (!(event.target instanceof HTMLFormElement) || !event.target.querySelector('button:not([type=button])')) return
  const data = new FormData(event.target, event.submitter)
  const saved = await attempt(async () => {
    await save?.(data)
    return true
  }, event.submitter)
  if (saved) close(own, data)
}

/** The title names the dialog, and the text beneath it explains it, to those who hear it read. */
function describe(element: HTMLDialogElement) {
  const name = element.id.replace(/-modal$/, '')
  const title = element.querySelector('h2')
  if (title) title.id ||= `${name}-title`
  element.setAttribute('aria-labelledby', title?.id ?? '')
  element.setAttribute('aria-describedby', `${name}-text`)
}

/** Where the focus goes; when something may be lost, that is the way out. */
const FIRST = [
  '[autofocus]',
  'form:has(.danger) [data-close]',
  'input, select, textarea',
  'button:not([data-close])',
  'button',
]

function focusFirst(element: HTMLElement) {
  const first = FIRST.flatMap((selector) => [...element.querySelectorAll<HTMLElement>(selector)]).find(
    (own) => own.checkVisibility() && !own.matches(':disabled'),
  )
  first?.focus()
  if (first instanceof HTMLInputElement) first.select()
}

/**
 * Opens a dialog with that form and answers what was entered, or null when it was closed.
 * A `save` that fails keeps it open, with everything that was typed.
 */
export function dialog(id: string, content: () => unknown, save?: (data: FormData) => unknown) {
  closeDialog(id)
  const element = placeOf(id)
  return new Promise<FormData | null>((answer) => {
    const own: Open = { element, content, answer, before: document.activeElement }
    // Each opening draws a new form, so that nothing typed before is left in it.
    const form = document.createElement('form')
    form.addEventListener('submit', (event) => submit(own, event, save))
    element.replaceChildren(form)
    element.inert = false
    document.body.append(element)
    open = [...open, own]
    element.show()
    painterOf(id)()
    describe(element)
    restBehind()
    focusFirst(element)
  })
}

export function closeDialog(id: string) {
  const own = openAs(id)
  if (own) close(own, null)
}

/** Closes every open dialog, each as its own Cancel would. Questions that wait in line show next. */
export function closeDialogs() {
  for (const own of open.toReversed()) close(own, null)
}

const STOPS = 'a[href], button, input, select, textarea, summary, audio[controls], video[controls], [tabindex="0"]'

/** Tab goes round inside the dialog, and inside whatever floats over the page and has the focus. */
function goRound(event: KeyboardEvent) {
  const { activeElement: at } = document
  const floating = at?.closest<HTMLElement>('[role=dialog], [role=menu]')
  const { element } = floating
    ? { element: floating }
    : (open.find((own) => own.element.contains(at)) ?? open.at(-1) ?? {})
  if (!element || at?.closest('#toasts')) return
  const stops = [...element.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) => stop.checkVisibility() && !stop.matches(':disabled'),
  )
  if (event.shiftKey) stops.reverse()
  if (element.contains(at) && at !== stops.at(-1)) return
  event.preventDefault()
  stops[0]?.focus()
}

addEventListener('click', ({ target }) => {
  const button = target instanceof Element && target.closest<HTMLElement>('[data-close]')
  if (button) closeDialog(button.dataset.close ?? '')
})
addEventListener('keydown', (event) => {
  // A word that is still being composed and an unfolded select take the key for themselves.
  if (event.defaultPrevented || event.isComposing || event.target instanceof HTMLOptionElement) return
  if (event.key === 'Escape') closeDialogs()
  if (event.key === 'Tab') goRound(event)
})

export const closeButton = (id: string, words = 'Cancel') => html`
  <button type="button" data-close=${id} aria-label=${words === 'Cancel' ? 'Close dialog' : words}>${words}</button>`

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

/** Labels by which nothing can be lost: of dialogs that only tell something, and of ways in. */
const HARMLESS = /^(Close|Done|Nice|Join .+)$/

/** A yes-or-no question. It opens on the way out, since yes may be for good. */
export const confirmModal = (
  title = 'Are you sure?',
  text: string | TemplateResult = '',
  yesLabel = 'Confirm',
  noLabel = 'Cancel',
) =>
  confirms(async () => {
    const harmless = HARMLESS.test(yesLabel)
    const content = () => html`
      <h2 id="confirm-title">${title}</h2>
      <div id="confirm-text">${text}</div>
      <footer>
        ${closeButton('confirm-modal', noLabel)}
        <button id="confirm-yes" class=${harmless ? 'main' : 'danger'} ?autofocus=${harmless}>${yesLabel}</button>
      </footer>`
    return (await dialog('confirm-modal', content)) !== null
  })

export interface ChoiceOption<Value> {
  label: string
  value: Value
}

/** One of several; null when nobody chose. */
export const choiceModal = <Option extends ChoiceOption<unknown>>(
  title = 'Pick one',
  options: readonly Option[] = [],
): Promise<Option['value'] | null> =>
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

/** A line of text, which may be empty; null when cancelled. `masked` hides what is typed. */
export const inputModal = (title = 'Input', placeholder = '', value: string | null = '', masked = false) =>
  inputs(async () => {
    // The instruction stays in view while someone types; without one, the title says what is asked for.
    const content = () => html`
      <h2 id="input-title">${title}</h2>
      <label class="field">
        <span id="input-text">${placeholder}</span>
        <input id="input-field" name="text" type=${masked ? 'password' : 'text'} autocomplete="off"
          placeholder=${placeholder} aria-labelledby=${placeholder ? 'input-text' : 'input-title'} .defaultValue=${value ?? ''}>
      </label>
      <footer>${closeButton('input-modal')}<button id="input-ok" class="main">OK</button></footer>`
    const data = await dialog('input-modal', content)
    return data && String(data.get('text') ?? '')
  })
