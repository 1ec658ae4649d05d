/** The shell: from the log-in to the app's frame, and back when a session ends. */
import { S } from '../page/state.ts'
import { startBanScreen } from './ban-screen.ts'
import { enter, hideSplash } from './enter.ts'
import { startFrame } from './frame.ts'
import { startLogIn } from './log-in.ts'
import { startSessionEnd } from './session-end.ts'
import { startWorldCheck } from './world-check.ts'

export function startShell() {
  startSessionEnd()
  startBanScreen()
  startLogIn()
  startFrame()
  startWorldCheck()
  setTimeout(hideSplash, 4_000)
  if (S.token) enter()
  else requestAnimationFrame(() => requestAnimationFrame(hideSplash))
}
