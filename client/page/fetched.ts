/** Something that comes from the world: outlines while it is on its way, then it, or what went wrong and a way on. */
import { html, type TemplateResult } from 'lit-html'
import { icon } from './icons.ts'
import { wordsOf } from './notices.ts'
import { repaint } from './views.ts'

export const outlines = (rows = 3) =>
  html`<div class="outlines" aria-hidden="true">${Array.from({ length: rows }, () => html`<div><i></i><i></i><i></i></div>`)}</div>`

/** An empty place: what is missing, and what to do there. */
export const emptyPlace = (drawing: TemplateResult, what: string, how: string, action?: TemplateResult) => html`
  <div class="empty">
    ${drawing}
    <svg class="ripples" viewBox="0 0 120 42" aria-hidden="true">
      <ellipse cx="60" cy="20" rx="22" ry="6"></ellipse>
      <ellipse cx="60" cy="20" rx="40" ry="12" opacity=".4"></ellipse>
      <ellipse cx="60" cy="20" rx="58" ry="19" opacity=".18"></ellipse>
    </svg>
    <b>${what}</b>
    <p>${how}</p>
    ${action}
  </div>`

export const failedPlace = (what: string, safe: string, retry: () => void) => html`
  <div class="failed" role="alert">
    ${icon('offline')}
    <div><b>${what}</b><small>${safe}</small></div>
    <button type="button" @click=${retry}>Retry</button>
  </div>`

export function fetched<Answer>(ask: () => Promise<Answer>) {
  let newest = 0
  let answer: { value: Answer } | { error: unknown } | undefined

  /** Asks (again). Only the answer to the newest question counts. */
  async function load() {
    const own = ++newest
    const next = await ask().then(
      (value) => ({ value }),
      (error: unknown) => ({ error }),
    )
    if (own !== newest) return
    answer = next
    repaint()
  }

  return {
    load,
    get value() {
      return answer && 'value' in answer ? answer.value : undefined
    },
    show(content: (value: Answer) => unknown) {
      if (!answer) return outlines()
      if ('value' in answer) return content(answer.value)
      return failedPlace(wordsOf(answer.error), 'Nothing was changed.', load)
    },
  }
}
