/** Something that comes from the world: outlines while it is on its way, then it, or what went wrong and a way on. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { icon } from './icons.ts'
import { wordsOf } from './notices.ts'
import { S } from './state.ts'
import { repaint } from './views.ts'

/** Outlines of the rows to come. They show only when it takes a while. */
export const outlines = (rows = 3) => html`
  <div class="outlines" role="status" aria-label="Loading">
    ${Array.from({ length: rows }, () => html`<div><i></i><i></i><i></i></div>`)}
  </div>`

/** An empty place: what is missing, and what to do there. */
export const emptyPlace = (drawing: TemplateResult, what: string, how: string, action?: TemplateResult) => html`
  <div class="empty">
    ${drawing}
    <svg class="ripples" viewBox="0 0 24 8" aria-hidden="true">
      <ellipse cx="12" cy="4" rx="4.2" ry="1.3"></ellipse>
      <ellipse cx="12" cy="4" rx="8" ry="2.4" opacity=".5"></ellipse>
      <ellipse cx="12" cy="4" rx="11.8" ry="3.6" opacity=".25"></ellipse>
    </svg>
    <b>${what}</b>
    <p>${how}</p>
    ${action}
  </div>`

/** What failed and what is safe, with a way on, in place of the content. */
export const failedPlace = (what: string, safe: string, retry: () => void) => html`
  <div class="failed" role="alert">
    ${icon('offline')}
    <div><b>${what}</b><small>${safe}</small></div>
    <button type="button" class="small" @click=${retry}>Retry</button>
  </div>`

/**
 * Keeps what the world answers for a view to show: `pins.load(channelId)` in a handler, `pins.show(list)` in the view.
 * While the same is asked for again the last answer stays; for something else it makes way for outlines.
 */
export function fetched<Answer, About extends readonly unknown[] = []>(ask: (...about: About) => Promise<Answer>) {
  let asked: About | undefined
  /** The account that asked: what it was told is nobody else's. */
  let asker = ''
  let newest = 0
  let answer: { value: Answer } | { error: unknown } | undefined

  /** Asks the world. Only the answer to the newest question counts. */
  async function load(...about: About) {
    const own = ++newest
    if (S.token !== asker || about.some((each, i) => each !== asked?.[i])) answer = undefined
    asked = about
    asker = S.token
    repaint()
    const next = await ask(...about).then(
      (value) => ({ value }),
      (error: unknown) => ({ error }),
    )
    if (own !== newest) return
    answer = next
    repaint()
  }

  function retry() {
    answer = undefined
    if (asked) load(...asked)
  }

  return {
    load,
    /** The last answer, once there is one. */
    get value() {
      return answer && 'value' in answer ? answer.value : undefined
    },
    /** `empty` takes the place of an empty list. */
    show(content: (value: Answer) => unknown, empty: string | TemplateResult = '') {
      if (!answer) return asked ? outlines() : nothing
      if ('error' in answer) return failedPlace(wordsOf(answer.error), 'Nothing was changed.', retry)
      const { value } = answer
      if (!empty || !Array.isArray(value) || value.length) return content(value)
      return typeof empty === 'string' ? html`<p class="nothing">${empty}</p>` : empty
    },
  }
}
