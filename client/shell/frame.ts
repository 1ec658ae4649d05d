/** The app's frame: on a phone its sides are drawers, and what the app was opened for is followed in it. */
import { html } from 'lit-html'
import { isFree } from '../messages/field.ts'
import { when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { openScreen, screen } from '../page/screens.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { closeDrawers } from '../places/open.ts'
import { followDesktop } from './desktop.ts'
import { followFirstSteps } from './first-steps.ts'
import { followLinks } from './launch-links.ts'

/** A press beside a drawer closes it. */
function closeBeside({ target }: Event) {
  const isBeside =
    target instanceof Element &&
    !target.closest('#side, #guild-rail, #right, #chat-head, .modal, #ctx-menu, #you-menu, #tour')
  if (isBeside) closeDrawers()
}

const SOON = 1_500
let offered = false

/** The first guild that someone sees here comes with a tour. */
function offerTour() {
  if (offered || !S.guildId || lsGet('bm_tour')) return
  offered = true
  // Whoever is busy is asked the next time.
  const isBusy = () => !isFree() || document.querySelector('dialog[open], #panel > *')
  setTimeout(() => isBusy() || openScreen('tour'), SOON)
}

export function startFrame() {
  followDesktop()
  screen('tour', async () => (await import('./tour.ts')).startTour)
  when('placeOpened', offerTour)
  document.addEventListener('click', closeBeside)
  when('placesKnown', followLinks)
  addEventListener('hashchange', () => S.user && followLinks())
  followFirstSteps()
  hear('questrole', ({ name }) => toast(html`🏆 Rank up! You earned the <b>${name}</b> role — visible to everyone`))
}
