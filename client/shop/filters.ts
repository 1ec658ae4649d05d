/** A choice that narrows down what a list shows. */
import { html } from 'lit-html'

/**
 * Builds a labelled select that marks the option equal to the caller's chosen value and passes a
 * newly picked value to the caller's callback.
 */
export const picker = (
  id: string,
  words: string,
  options: readonly (readonly [string, string])[],
  chosen: string,
  choose: (value: string) => void,
) => html`
  <select id=${id} aria-label=${words} @change=${({ target }: Event) => target instanceof HTMLSelectElement && choose(target.value)}>
    ${options.map(([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`)}
  </select>`
