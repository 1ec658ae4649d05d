/** The shell: from the log-in to the app's frame, and back when a session ends. */
import { S } from '../page/state.ts'
import { startBanScreen } from './ban-screen.ts'
import { appComesFrom, enter, hideSplash } from './enter.ts'
import { startLogIn } from './log-in.ts'
import { startSessionEnd } from './session-end.ts'
import { startWorldCheck, verifyWorld } from './world-check.ts'

function followFoundWorlds() {
  globalThis.brimlakeWorld?.onUpdate?.((urls) => {
    if (!urls?.length) return
    S.worldServers = urls.slice(0, 5)
    verifyWorld(false)
  })
}

/** `app` brings the code of everything behind the log-in. */
export function startShell(app: () => Promise<void>) {
  appComesFrom(app)
  startSessionEnd()
  startBanScreen()
  startLogIn()
  startWorldCheck()
  followFoundWorlds()
  setTimeout(hideSplash, 4_000)
  if (S.token) enter()
  else requestAnimationFrame(() => requestAnimationFrame(hideSplash))
}
