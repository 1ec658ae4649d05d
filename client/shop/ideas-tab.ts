/** What the shop's members add to it: proposals that wait for staff, the ideas board, and the forge. */
import { html } from 'lit-html'
import { forgePanel, loadProposals, shopReview } from './forge.ts'
import { ideasBoard, loadIdeas } from './ideas.ts'

export function loadIdeasTab() {
  loadIdeas()
  loadProposals()
}

export const ideasTab = () =>
  html`<div class="pane" id="shop-community">${shopReview()}${ideasBoard()}${forgePanel()}</div>`
