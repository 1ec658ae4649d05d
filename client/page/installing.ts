/** The browser's offer to install the page as an app: made once, long before someone asks for it. */
import { toast } from './notices.ts'
import { repaint } from './views.ts'

interface InstallOffer extends Event {
  prompt(): Promise<unknown>
  userChoice?: Promise<unknown>
}

/**
 * Undefined until the browser makes its offer, and again once that was used or the app is
 * installed.
 */
let offer: InstallOffer | undefined

const isOffer = (event: Event): event is InstallOffer => 'prompt' in event

/**
 * Without an event this forgets the offer. With one, `preventDefault` holds back the browser's own
 * prompt, so that `installApp` can show it later.
 */
function keep(event?: Event) {
  event?.preventDefault()
  offer = event && isOffer(event) ? event : undefined
  repaint()
}

export const isInstallable = () => !!offer
export const isInstalled = () =>
  matchMedia('(display-mode: standalone)').matches || ('standalone' in navigator && navigator.standalone === true)

export async function installApp() {
  if (!offer) return toast('Install not offered by this browser yet — try Chrome/Edge, or Add to Home Screen.')
  try {
    await offer.prompt()
    await offer.userChoice
  } finally {
    // An offer can be shown only once, so it is dropped whatever the answer, even when `prompt`
    // fails.
    keep()
  }
}

addEventListener('beforeinstallprompt', keep)
addEventListener('appinstalled', () => {
  keep()
  toast('📲 Brimlake installed')
})
