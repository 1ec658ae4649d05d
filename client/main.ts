/** The chat client: the log-in at once, the app as soon as someone is on their way in. */
import './page/start.ts'
import { startShell } from './shell/start.ts'

startShell(async () => (await import('./app.ts')).startApp())
