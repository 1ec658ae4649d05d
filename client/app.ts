/** The app behind the log-in: each folder's start, lowest floor first. */
import { startMedia } from './media/start.ts'
import { startMessages } from './messages/start.ts'
import { startNavigation } from './navigation/start.ts'
import { startPeople } from './people/presence.ts'
import { startPlaces } from './places/start.ts'
import { startProfiles } from './profiles/start.ts'
import { startServerSettings } from './server-settings/start.ts'
import { startSettings } from './settings/start.ts'
import { startFrame } from './shell/frame.ts'
import { startShop } from './shop/start.ts'
import { startVoice } from './voice/start.ts'

/**
 * Each start is called when the one above has returned, but none is awaited. A new folder's start
 * belongs below those it builds on, and the frame comes last, when the others have been called.
 */
export function startApp() {
  startPeople()
  startPlaces()
  startMedia()
  startMessages()
  startVoice()
  startProfiles()
  startShop()
  startServerSettings()
  startSettings()
  startNavigation()
  startFrame()
}
