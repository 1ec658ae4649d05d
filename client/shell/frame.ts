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
import { followBack } from './going-back.ts'
import { followLinks } from './launch-links.ts'
import { startSides } from './sides.ts'

/** A press beside a drawer closes it. */
function closeBeside({ target }: Event) {
  // A press inside one of these elements leaves the drawers alone: the sides themselves, the
  // chat's head, and whatever may lie over them. A new layer that belongs to an open drawer has to
  // join the list, or the first press in it closes the drawer.
  const isBeside =
    target instanceof Element &&
    !target.closest('#side, #guild-rail, #right, #chat-head, .modal, #ctx-menu, #you-menu, #tour')
  if (isBeside) closeDrawers()
}

/**
 * Declared for the type checker alone: the value must exist as a global by the time `startFrame`
 * reads its length.
 */
declare const DEFAULT_SERVERS: readonly string[]

const LOOK_EVERY = 30_000
const SOON = 1_500
let offered = false

/** The first guild that someone sees here comes with a tour. */
function offerTour() {
  if (offered || !S.guildId || lsGet('bm_tour')) return
  // Set before the timer starts, so opening a second place within those 1.5 seconds does not bring
  // a second tour.
  offered = true
  // Whoever is busy is asked the next time.
  const isBusy = () => !isFree() || document.querySelector('dialog[open], #panel > *')
  // Busy is judged when the timer fires, not when it is set. `offered` stays true either way, so
  // the next chance comes with the next page load.
  setTimeout(() => isBusy() || openScreen('tour'), SOON)
}

export function startFrame() {
  followDesktop()
  followBack()
  if (globalThis.brimlakeDesktop) import('./game-widget.ts').then(({ followGameWidget }) => followGameWidget())
  // Each screen is registered with a function that imports its module, so its code is fetched when
  // that function is called and not with the frame.
  screen('game-widget', async () => (await import('./game-widget.ts')).toggleGameWidget)
  startSides()
  screen('more-sheet', async () => (await import('./sheets.ts')).openMore)
  screen('attach-sheet', async () => (await import('./sheets.ts')).openAttach)
  screen('shared-inbox', async () => (await import('./shared-inbox.ts')).checkSharedInbox)
  when('placesKnown', () => 'BrimlakeShare' in globalThis && openScreen('shared-inbox'))
  screen('tour', async () => (await import('./tour.ts')).startTour)
  when('placeOpened', offerTour)
  document.addEventListener('click', closeBeside)
  when('placesKnown', followLinks)
  // A fragment that changes before anyone is signed in is left in the address; `placesKnown`
  // follows it later.
  addEventListener('hashchange', () => S.user && followLinks())
  followFirstSteps()
  screen('move', async () => (await import('./moving.ts')).migrateTo)
  screen('world-watch', async () => (await import('./moving.ts')).migrateWatchdog)
  // The interval hands 'world-watch' to `openScreen`, which is why that screen is registered
  // first. With an empty list of servers no timer runs.
  if (DEFAULT_SERVERS.length) setInterval(openScreen, LOOK_EVERY, 'world-watch')
  hear('questrole', ({ name }) => toast(html`🏆 Rank up! You earned the <b>${name}</b> role — visible to everyone`))
}
