/** From a token to the running app. This is the only place where a held token is judged. */
import type { SelfUser } from '../../common/records/user.ts'
import { announce } from '../page/announce.ts'
import { ApiError, api } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { connectSocket } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet, ssGet, ssSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { pushFcmRegister } from '../people/phone-push.ts'
import { remember } from '../people/users.ts'
import { dropToken, forgetAccounts, showLogIn } from './session-end.ts'
import { keptWorlds } from './world-tokens.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** Someone is signed in, and the app is on screen. */
    entered: { user: SelfUser }
  }
}

const PAUSE = 5_000
let triedOwnServer = false
let nextTry = 0

export function hideSplash() {
  document.querySelector('#splash')?.classList.add('done')
  document.querySelector('#mboot')?.remove()
}

let bringApp: () => Promise<void>
let app: Promise<boolean> | undefined

export function appComesFrom(bring: typeof bringApp) {
  bringApp = bring
}

/** The app's own code, which the log-in does without: fetched once, as soon as someone seems to be on their way in. */
export function appIsHere() {
  app ??= bringApp().then(
    () => true,
    () => false,
  )
  return app
}

/** Whose token this is. A world that is silent, busy or out of order has not judged it. */
async function ask(): Promise<SelfUser | 'refused' | 'no answer'> {
  try {
    const { user } = await api<{ user?: SelfUser }>('GET', '/api/auth/me')
    return user ?? 'no answer'
  } catch (error) {
    const status = error instanceof ApiError ? error.status : 0
    return status >= 400 && status < 500 && status !== 429 ? 'refused' : 'no answer'
  }
}

/** A default world that nobody chose may be the wrong one for this token: the page's own server is tried once. */
async function askOwnServer(answer: 'refused' | 'no answer') {
  const world = S.apiBase
  if (!world || lsGet('bm_server_url') || triedOwnServer) return answer
  triedOwnServer = true
  S.apiBase = ''
  const own = await ask()
  if (typeof own !== 'string' || (own === 'refused' && answer === 'refused')) return own
  // One of them did not answer, so the first one stays the world to ask.
  S.apiBase = world
  return answer
}

function logOut() {
  forgetAccounts(S.token, S.apiBase)
  dropToken()
  S.presence = {}
  S.users = {}
  toast('🔑 Session expired — log in again')
}

function saveAccount(user: SelfUser) {
  const worlds = keptWorlds(user.id)
  if (S.rememberMe) {
    const { token, apiBase: server } = S
    S.accounts[user.id] = { ...S.accounts[user.id], token, username: user.username, server, worlds }
  }
  lsSet('bm_accounts', JSON.stringify(S.accounts))
}

async function learnAddress() {
  S.publicUrl = ''
  S.publicUrl = (await api<{ publicUrl?: string }>('GET', '/api/config')).publicUrl ?? ''
}

/** The world counts which apps its people use. */
const tellBuild = () => api('POST', '/api/client/ping', {})

/** From here on nothing ends the log-in: what fails to load is tried again. */
async function load() {
  try {
    await connectSocket()
  } catch {
    toast('⚠️ Connection blipped during load — retrying (you stay logged in)')
    await connectSocket().catch(() => toast('⚠️ Still unreachable — check connection or try another world'))
  }
}

/** Once: a reload is no arrival. */
function greet({ id, username }: SelfUser) {
  if (ssGet('bm_greeted') === id) return
  ssSet('bm_greeted', id)
  const hasKeys = matchMedia('(pointer: fine)').matches
  toast(`⚡ Welcome to Brimlake, ${username}!${hasKeys ? ' Press Ctrl+K to jump anywhere.' : ''}`)
}

async function openApp(user: SelfUser) {
  S.user = user
  remember([user])
  saveAccount(user)
  document.querySelector('#auth-screen')?.toggleAttribute('hidden', true)
  document.querySelector('#app')?.toggleAttribute('hidden', false)
  hideSplash()
  repaint()
  announce('entered', { user })
  for (const extra of [learnAddress, tellBuild, pushFcmRegister]) extra().catch(() => {})
  await load()
  greet(user)
  if (S._newLoc) {
    toast(`⚠️ New login from a new device/IP (${S._newLoc}) — was this you? Check Settings → Security → Sessions.`)
    S._newLoc = ''
  }
}

export async function enter(): Promise<void> {
  clearTimeout(nextTry)
  const { token } = S
  if (token) appIsHere()
  const first = await ask()
  const answer = typeof first === 'string' ? await askOwnServer(first) : first
  if (typeof answer !== 'string' && !(await appIsHere())) {
    toast('⚠️ Connection blipped during load — retrying (you stay logged in)')
    return void setTimeout(() => location.reload(), PAUSE)
  }
  // Someone logged in anew while this token was being judged, or the account is banned.
  if (S.token !== token) return
  if (typeof answer !== 'string') return openApp(answer)
  hideSplash()
  if (answer === 'refused' && token) logOut()
  if (answer === 'no answer') nextTry = window.setTimeout(() => S.token === token && enter(), PAUSE)
  showLogIn()
}
