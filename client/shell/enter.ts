/** From a token to the running app. This is the only place where a held token is judged. */
import type { SelfUser } from '../../common/records/user.ts'
import { announce } from '../page/announce.ts'
import { ApiError, api } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { connectSocket } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { remember } from '../people/users.ts'
import { dropToken, forgetAccounts, showLogIn } from './session-end.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** Someone is signed in, and the app is on screen. */
    entered: { user: SelfUser }
  }
}

let triedOwnServer = false

export const hideSplash = () => document.querySelector('#splash')?.classList.add('done')

/** Undoes a log-in that its world refuses. A world that is silent leaves everything as it is. */
function refused(error: unknown) {
  hideSplash()
  if (error instanceof ApiError && error.status === 0) return showLogIn()
  const had = S.token
  forgetAccounts(S.token, S.apiBase)
  dropToken()
  S.presence = {}
  S.users = {}
  showLogIn()
  if (had) toast('🔑 Session expired — log in again')
}

function saveAccount(user: SelfUser) {
  if (S.rememberMe) {
    const { token, apiBase: server } = S
    S.accounts[user.id] = { ...S.accounts[user.id], token, username: user.username, server }
  }
  lsSet('bm_accounts', JSON.stringify(S.accounts))
}

export async function enter(): Promise<void> {
  let user: SelfUser
  try {
    ;({ user } = await api<{ user: SelfUser }>('GET', '/api/auth/me'))
  } catch (error) {
    // A default world that nobody chose may be the wrong one for this token: the page's own server is tried once.
    if (S.apiBase && !lsGet('bm_server_url') && !triedOwnServer) {
      triedOwnServer = true
      S.apiBase = ''
      return enter()
    }
    return refused(error)
  }
  S.user = user
  remember([user])
  saveAccount(user)
  document.querySelector('#auth-screen')?.toggleAttribute('hidden', true)
  document.querySelector('#app')?.toggleAttribute('hidden', false)
  hideSplash()
  repaint()
  announce('entered', { user })
  await connectSocket()
  toast(`⚡ Welcome to Brimlake, ${user.username}!`)
  if (S._newLoc) {
    toast(`⚠️ New login from a new device/IP (${S._newLoc}) — was this you? Check Settings → Security → Sessions.`)
    S._newLoc = ''
  }
}
