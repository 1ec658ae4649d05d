/** The app's frame: on a phone its sides are drawers, and what the app was opened for is followed in it. */
import { html } from 'lit-html'
import { when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { closeDrawers } from '../places/open.ts'
import { followFirstSteps } from './first-steps.ts'
import { followLinks } from './launch-links.ts'

/** A press beside a drawer closes it. */
function closeBeside({ target }: Event) {
  const isBeside =
    target instanceof Element && !target.closest('#side, #guild-rail, #right, #chat-head, .modal, #ctx-menu, #you-menu')
  if (isBeside) closeDrawers()
}

export function startFrame() {
  document.addEventListener('click', closeBeside)
  when('placesKnown', followLinks)
  addEventListener('hashchange', () => S.user && followLinks())
  followFirstSteps()
  hear('questrole', ({ name }) => toast(html`🏆 Rank up! You earned the <b>${name}</b> role — visible to everyone`))
}
