/** What a panel lists; a line of words stands there while it has nothing. */
import { html } from 'lit-html'
import { wordsOf } from '../page/notices.ts'
import { repaint } from '../page/views.ts'

export function listing<Content>(first = '') {
  let shown: string | Content = first
  let newest = 0

  function show(next: string | Content) {
    newest++
    shown = next
    repaint()
  }
  return {
    show,
    get isEmpty() {
      return shown === ''
    },
    /** Shows what the world answers. Only the answer to the newest question counts. */
    async load(waiting: string, ask: () => Promise<string | Content>, failed: (words: string) => string) {
      if (waiting) show(waiting)
      const own = ++newest
      const answer = await ask().catch((error) => failed(wordsOf(error)))
      if (own === newest) show(answer)
    },
    paint: (content: (list: Content) => unknown) =>
      typeof shown === 'string' ? html`<p class="hint">${shown}</p>` : content(shown),
  }
}
