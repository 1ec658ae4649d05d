/** What happens when the world stops taking this page's token. */
import { when } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { disconnect, hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsDrop, lsSet, ssDrop, ssGet, ssSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

let dying = false
let deaths = 0

/** Saved accounts with a dead token would only be tried again. */
export function forgetAccounts(token: string, world: string) {
  const alive = Object.entries(S.accounts).filter(([, saved]) => saved.token !== token || saved.server !== world)
  S.accounts = Object.fromEntries(alive)
  lsSet('bm_accounts', JSON.stringify(S.accounts))
}

export function dropToken() {
  lsDrop('brimlake_token')
  ssDrop('brimlake_token')
  S.token = ''
}

export function showLogIn() {
  document.querySelector('#app')?.toggleAttribute('hidden', true)
  document.querySelector('#auth-screen')?.toggleAttribute('hidden', false)
  repaint()
}

function endSession({ token, world }: { token: string; world: string }) {
  // Before anyone is signed in there is no session to end: the app's door judges the token.
  if (dying || !S.user || token !== S.token) return
  dying = true
  deaths++
  setTimeout(() => (dying = false), 5_000)
  forgetAccounts(token, world)
  dropToken()
  S.user = null
  disconnect()
  ssSet('bm_sessdead', '1')
  toast('🔑 Session expired — please log in again (reloading…)')
  // When reloads that were asked for did not happen, the page stays and shows the log-in.
  if (deaths >= 3) showLogIn()
  else setTimeout(() => location.reload(), 1_200)
}

export function startSessionEnd() {
  when('sessionEnded', endSession)
  // The connection came back with a token that is dead by now: the next answer says so.
  hear('error', () => void api('GET', '/api/auth/me').catch(() => {}))
  if (ssGet('bm_sessdead') !== '1') return
  ssDrop('bm_sessdead')
  setTimeout(() => toast('🔑 Session expired — please log in again (one click below)'), 600)
}
