/** Who you are, in the page's own corner. */
import { when } from '../page/announce.ts'
import { screen } from '../page/screens.ts'
import { view } from '../page/views.ts'
import { applyAccPresence } from '../people/accounts.ts'
import { startHoverCard } from './hover-card.ts'
import { youMenu } from './identity-menu.ts'
import { youBar } from './you-bar.ts'

export function startProfiles() {
  // The modules of these three windows are imported inside their callbacks, so each is loaded when
  // its callback first runs, not along with this one. Later calls get the same module again.
  screen('profile', async () => (await import('./profile-window.ts')).openProfile)
  screen('server-profile', async () => (await import('./server-profile.ts')).openServerProfile)
  screen('makers', async () => (await import('./makers.ts')).openMaker)
  view('#you-bar', youBar)
  view('#you-menu', youMenu)
  when('entered', applyAccPresence)
  startHoverCard()
}
