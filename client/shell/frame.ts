/** The app's frame on a phone: its sides are drawers, and a press beside them closes them. */
import { closeDrawers } from '../places/open.ts'

export function startFrame() {
  document.addEventListener('click', ({ target }) => {
    const isBeside =
      target instanceof Element &&
      !target.closest('#side, #guild-rail, #right, #chat-head, .modal, #ctx-menu, #you-menu')
    if (isBeside) closeDrawers()
  })
}
