/** The chat client: each folder's start, lowest floor first. */
import { startPage } from './page/start.ts'
import { startProfiles } from './profiles/start.ts'
import { startSettings } from './settings/start.ts'
import { startShell } from './shell/start.ts'

startPage()
startProfiles()
startSettings()
startShell()
