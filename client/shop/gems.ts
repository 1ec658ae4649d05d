/** An amount of diamonds, with the sign drawn. */
import { html } from 'lit-html'
import { icon } from '../page/icons.ts'

export const gems = (amount: number) =>
  html`<span class="gems"><span class="spoken">💎</span>${icon('diamond')}${amount.toLocaleString()}</span>`
