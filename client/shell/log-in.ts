/** The log-in screen: saved accounts, name and password, registration, and the way to every other log-in. */
import { html, nothing } from 'lit-html'
import type { LoginReply } from '../../common/records/user.ts'
import { when } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { icon, iconButton, mark } from '../page/icons.ts'
import { copyText, toast, wordsOf } from '../page/notices.ts'
import { offeredWorlds } from '../page/probes.ts'
import { openScreen } from '../page/screens.ts'
import { S, type SavedAccount } from '../page/state.ts'
import { deviceId, jparse, lsDrop, lsGet, lsSet } from '../page/storage.ts'
import { paintNow, repaint, view } from '../page/views.ts'
import { label, t } from '../page/words.ts'
import { bare, bmAllowed, bmOracleOnly, defaultWorld, serverLabel, shortHost } from '../page/worlds.ts'
import { face } from '../people/avatar.ts'
import { colorOf } from '../people/users.ts'
import { appIsHere, enter } from './enter.ts'
import { lake } from './lake.ts'
import { copyAccount, recover, useCode, usePasskey } from './other-log-ins.ts'
import { boundName, keepToken } from './signed-in.ts'
import { worldChips } from './world-chips.ts'

/**
 * Decides which request `send` makes, and which fields are shown and required.
 */
let mode: 'login' | 'register' = 'login'
/**
 * Stands under the form, whereas `hint` stands under the name; `say` replaces the one and leaves
 * the other.
 */
let message = { text: '', wrong: false }
let hint = ''
let busy = false
let ownServer = false
let passwordShown = false

/** Names may be remembered; passwords never are. */
const rememberedName = jparse(lsGet('bm_login'), { u: '' }).u

const form = () => document.querySelector<HTMLFormElement>('#auth-form')
/**
 * Read from the page at the moment of the call. A field that is not on the page, such as the
 * folded server box, gives an empty string, and so does a missing form.
 */
const typed = (name: string) => String(new FormData(form() ?? undefined).get(name) ?? '')
/**
 * A ticked checkbox without a value of its own is sent as 'on'; an unticked one is absent from the
 * form's data.
 */
const ticked = (name: string) => typed(name) === 'on'

function say(text: string, wrong = false) {
  message = { text, wrong }
  repaint()
}

/**
 * Both modes share the same inputs, so what was typed survives the change; the message of the
 * other mode does not.
 */
function turnTo(next: typeof mode) {
  mode = next
  say('')
}

/** The address in the server box, with the typed port put into it. */
function typedServer() {
  const address = bare(typed('server'))
  // Anything but digits is dropped and five are kept, so ':8443' becomes '8443'.
  const port = typed('port').replace(/\D/g, '').slice(0, 5)
  if (!port) return address
  const url = address || 'http://localhost:2828'
  if (!URL.canParse(url)) return address
  const withPort = Object.assign(new URL(url), { port })
  // The URL setter ignores a port above 65535, so 99999 fails the comparison and the address is
  // returned as typed. A scheme's default port reads back as empty, which is why 80 and 443 are
  // let through: 443 on an https address is a valid wish.
  return withPort.port === port || port === '80' || port === '443' ? bare(withPort.href) : address
}

function chooseWorld() {
  // Here the server box and the picked world are not consulted: a saved address counts if
  // `bmAllowed` accepts it, and otherwise the default world is taken and saved.
  if (bmOracleOnly()) {
    const saved = bare(lsGet('bm_server_url') ?? '')
    S.apiBase = saved && bmAllowed(saved) ? saved : defaultWorld()
    lsSet('bm_server_url', S.apiBase)
    return
  }
  // While the box is folded away, the world is the one that was picked above it.
  const server = document.querySelector('#auth-server') ? typedServer() : S.apiBase
  // An unchanged world is not saved. `enter` relies on this: without a saved address it takes the
  // world for one that nobody chose, and may try the page's own server once.
  if (server === S.apiBase) return
  S.apiBase = server
  lsSet('bm_server_url', server)
}

/** Whose device this is, when its owner locked it to their name. */
const lockedTo = () => (lsGet('bm_device_lock') === '1' ? lsGet('bm_device_user') : null)

/** Warns of an unusual name; it forbids nothing. */
function watchName(event: Event) {
  // Goes through `boundName` because the saved name did too; a raw name could differ from it in
  // form alone.
  const name = event.target instanceof HTMLInputElement ? boundName(event.target.value) : ''
  const usual = lsGet('bm_device_user')
  // On a locked device there is no warning, since `doAuth` refuses another name there.
  const odd = usual && !lockedTo() && name && name !== usual
  hint = odd
    ? `⚠️ This device usually signs in as ${usual} — double-check the username. (Clearing browser data removes this check.)`
    : ''
  repaint()
}

/**
 * Judged by the words of the error, so a server that phrases its demand without any of these three
 * gets no code dialog. Registration never asks for one.
 */
const wantsCode = (error: unknown) => mode === 'login' && /2fa|authenticator|backup/i.test(wordsOf(error))

/**
 * Gives the server's reply or throws. Name, password and device are gathered once, so the second
 * attempt with a code sends the same ones even if the form has changed meanwhile.
 */
async function send(username: string) {
  const account = { username, password: typed('password'), deviceId: deviceId() }
  if (mode === 'register')
    return api<LoginReply & { emailed: boolean }>('POST', '/api/auth/register', {
      ...account,
      email: typed('email').trim(),
    })
  // Without a code, spreading `undefined` adds nothing, and the request has no `code` key at all.
  const logIn = (code?: string) => api<LoginReply>('POST', '/api/auth/login', { ...account, ...(code && { code }) })
  return logIn().catch(async (error) => {
    if (!wantsCode(error)) throw error
    const ask = 'Authenticator 6-digit code, or a backup code (XXXX-XXXX):'
    const code = (await inputModal('Two-factor code', ask))?.trim()
    // Closing the dialog or leaving it empty brings back the first error, so the form still says
    // that a code is needed.
    if (!code) throw error
    // Outside the catch: a wrong code is not asked for again but ends up as the message under the
    // form.
    return logIn(code)
  })
}

function rememberDevice(username: string) {
  // Without "Remember me" the kept name goes, and nothing below is written.
  if (!S.rememberMe) return lsDrop('bm_login')
  lsSet('bm_login', JSON.stringify({ u: username }))
  // The first name remembered here becomes the device's usual one. A later name replaces it only
  // with the lock ticked; otherwise it stays, and `watchName` keeps warning of others.
  if (!lsGet('bm_device_user') || ticked('lock')) lsSet('bm_device_user', boundName(username))
  if (ticked('lock')) lsSet('bm_device_lock', '1')
}

/**
 * Order matters: the world is settled before the request goes out, and the form is read before
 * `enter`, because the `entered` event empties it.
 */
async function doAuth() {
  const username = typed('username').trim()
  chooseWorld()
  const owner = lockedTo()
  if (owner && boundName(username) && boundName(username) !== owner) {
    hint = `❌ Wrong username for this device (locked to ${owner}).`
    // Returns instead of throwing, so `trying` does not put its own words over this message.
    return say('This device is locked to another username.', true)
  }
  // Held now, because the tabs stay usable while the request runs and `mode` may have changed by
  // the time the reply comes.
  const registered = mode === 'register'
  const reply = await send(username)
  // Read again after the reply, as the box may have been changed during the wait. `rememberDevice`
  // and the saving of the account in `enter` go by this value.
  S.rememberMe = ticked('remember')
  keepToken(reply)
  rememberDevice(username)
  hint = ''
  if (registered)
    toast(
      'emailed' in reply && reply.emailed
        ? '📧 Account created — username + login code sent to your email'
        : '✅ Account created — add SMTP on the server to email login codes',
    )
  await enter()
  // The mark is written as part of the condition, so the checkup is offered after the first
  // registration in this browser and not after later ones. The delay lets the app appear first.
  if (registered && !lsGet('bm_wiz1') && lsSet('bm_wiz1', '1')) setTimeout(openScreen, 1_500, 'privacy-checkup')
}

/** Runs one way of logging in; what goes wrong is said under the form, which stays as it was filled. */
async function trying(work: () => Promise<unknown>) {
  // The button shows that it is busy but is not disabled, so a second press is stopped here. All
  // ways of logging in share this flag.
  if (busy) return
  busy = true
  say('')
  try {
    // Set before any of the ways runs, since a saved account, a passkey or a code leads past
    // `doAuth`, which reads the box itself.
    S.rememberMe = ticked('remember')
    await work()
  } catch (error) {
    const elsewhere = ' — have an account on another world? Use “🌍 Copy account” below.'
    // Compares the function itself, so `submit` has to pass `doAuth` bare; wrapped in an arrow it
    // would lose the advice. Registration and a missing code don't get it, as another world would
    // not help there.
    const plain = work === doAuth && mode === 'login' && !wantsCode(error)
    say(wordsOf(error) + (plain ? elsewhere : ''), true)
  } finally {
    // Released on failure too, or one wrong password would block every further attempt.
    busy = false
    repaint()
  }
}

/**
 * Token and server change together, in memory and in storage, because a token means something only
 * to the world that gave it. Whether it still holds is judged by `enter`.
 */
function goOnAs({ token, server }: SavedAccount) {
  S.token = token
  S.apiBase = server
  lsSet('brimlake_token', token)
  lsSet('bm_server_url', server)
  say('')
  return enter()
}

/**
 * Keyed by user id, as `enter` saves them. An empty `server` stands for the page's own, hence "on
 * this server".
 */
const savedAccounts = () => {
  const saved = Object.entries(S.accounts)
  if (!saved.length) return nothing
  return html`
    <section aria-labelledby="saved-title">
      <h2 id="saved-title">Saved accounts</h2>
      ${saved.map(([id, account]) => {
        const where = account.server ? `on ${account.server}` : 'on this server'
        return html`
          <button type="button" class="saved" title=${where} @click=${() => trying(() => goOnAs(account))}>
            ${face(account.username, colorOf(id))}
            <span>Continue as ${account.username}<small>${account.server ? `on ${shortHost(account.server)}` : where}</small></span>
            ${icon('go')}
          </button>`
      })}
    </section>`
}

/**
 * The clipboard may be blocked; the world is set all the same, and just the wording differs.
 */
async function useWorldwide() {
  const address = defaultWorld()
  const copied = await copyText(address, 'Worldwide address copied')
  S.apiBase = address
  toast(
    `Worldwide address ${copied ? 'pasted into Server ✅' : 'filled into Server ✅ (clipboard blocked)'} — hit Enter Brimlake`,
  )
  repaint()
}

/**
 * The words depend on whether a world is set; with no default world there is nothing to join and
 * no hint.
 */
const serverHint = () => {
  const world = defaultWorld()
  if (!world) return nothing
  return html`
    <p id="auth-server-hint" class="hint">
      ${
        S.apiBase
          ? '🌍 Auto-joining world server. Clear the box + re-login for this PC only. '
          : 'On this PC only — join worldwide with one tap: '
      }
      <button type="button" class="link" @click=${useWorldwide}>Copy worldwide address</button> <code>${world}</code>
    </p>`
}

/**
 * The address is bound as the default value, so a repaint doesn't overwrite what someone has typed
 * into the box.
 */
const serverFields = () => html`
  <div class="server-fields">
    <label class="field">
      <span>Server</span>
      <input id="auth-server" name="server" inputmode="url" autocomplete="off" spellcheck="false"
        placeholder="https://chat.example.org — blank for default" .defaultValue=${S.apiBase}>
    </label>
    <label class="field">
      <span>Port</span>
      <input id="auth-port" name="port" inputmode="numeric" maxlength="5" placeholder="2828">
    </label>
    <small>(optional — overrides/appends the port, self-hosters)</small>
    ${serverHint()}
  </div>`

/**
 * Folding takes the box off the page, and `chooseWorld` then goes by `S.apiBase` instead of by
 * what was typed.
 */
function unfoldServer() {
  ownServer = !ownServer
  repaint()
}

/**
 * Painted either beside the worlds or at the foot of the card. The two conditions exclude each
 * other, so its id occurs once.
 */
const ownServerButton = () => html`
  <button type="button" class="quiet own" id="auth-own" aria-expanded=${ownServer} @click=${unfoldServer}>${icon('add')}Own server</button>`

/** Without worlds to choose from, the page's own server is meant, and the way to another one waits at the foot. */
const hasWorlds = () => offeredWorlds().length > 0

const worlds = () => {
  if (!hasWorlds() && !ownServer) return nothing
  return html`
  <section aria-labelledby="world-title" id="auth-world">
    <h2 id="world-title">World</h2>
    <div id="server-pick">${worldChips()}${ownServerButton()}</div>
    ${ownServer ? serverFields() : nothing}
  </section>`
}

const tab = (own: typeof mode, words: string) => html`
  <button type="button" role="tab" id="tab-${own}" aria-selected=${mode === own} @click=${() => turnTo(own)}>${words}</button>`

/**
 * Showing the password changes the type of the same input, so the typed text stays. `autocomplete`
 * follows the mode, which tells password managers whether to fill in a known password or suggest a
 * new one.
 */
const passwordField = () => html`
  <div class="field">
    <div class="between">
      <label for="auth-pass">${t('password')}</label>
      <button type="button" class="link" id="auth-forgot" ?hidden=${mode === 'register'} @click=${forgot}>${t('forgot')}</button>
    </div>
    <span class="with-icon">
      ${icon('lock')}
      <input id="auth-pass" name="password" placeholder=${t('password')} required
        type=${passwordShown ? 'text' : 'password'} autocomplete=${mode === 'login' ? 'current-password' : 'new-password'}>
      ${iconButton(passwordShown ? 'hidden' : 'visible', passwordShown ? 'Hide password' : 'Show password', () => {
        passwordShown = !passwordShown
        repaint()
      })}
    </span>
  </div>`

/**
 * What `recover` returns becomes the message, and its errors pass through `trying`. The email
 * field is hidden while logging in but still part of the form, so an address typed under
 * registration is read here too.
 */
const forgot = () => trying(async () => say(await recover(typed('username').trim(), typed('email').trim())))

/**
 * The email is required in registration alone: a hidden field that is required and empty would
 * keep the browser from submitting the log-in.
 */
const fields = () => html`
  <label class="field">
    <span>${t('username')}</span>
    <span class="with-icon">
      ${icon('at')}
      <input id="auth-user" name="username" required maxlength="30" autocomplete="username webauthn" autocapitalize="none"
        spellcheck="false" placeholder=${t('username')} .defaultValue=${rememberedName} @input=${watchName}>
    </span>
  </label>
  ${hint ? html`<p class="hint" role="status">${hint}</p>` : nothing}
  ${passwordField()}
  <label class="field" ?hidden=${mode === 'login'}>
    <span>Email (required — one main account per email, also for recovery)</span>
    <span class="with-icon">
      ${icon('mail')}
      <input id="auth-email" name="email" type="email" autocomplete="email" placeholder="you@example.org" ?required=${mode === 'register'}>
    </span>
  </label>
  <label class="choice">
    <input type="checkbox" name="remember" id="auth-remember" checked>
    <span>Remember me <small>(stay logged in + save login on this device)</small></span>
  </label>
  <label class="choice">
    <input type="checkbox" name="lock" id="auth-lock">
    <span>Lock this device to my username <small>(blocks other usernames here)</small></span>
  </label>`

/**
 * The key is what the server lists and also the end of the download link; the value is the text of
 * that link.
 */
const APPS: Readonly<Record<string, string>> = { android: 'Android APK', windows: 'Windows installer' }

/** The applications that this world hands out. */
let offered: readonly string[] = []

async function lookForApps() {
  // Whoever reads this in one of them has it.
  if (globalThis.brimlakeWorld || globalThis.BrimlakeFCM) return
  // A relative address, so the page's own server is asked, whichever world is picked.
  const answer = await fetch('/api/dl/public')
  // A refusal counts as an empty list. A failed connection rejects instead and is swallowed in
  // `startLogIn`; both leave the line of apps away.
  const known: { offered?: readonly string[] } = answer.ok ? await answer.json() : {}
  offered = known.offered ?? []
  repaint()
}

const apps = () =>
  offered.length
    ? html`<p class="apps">Prefer an app? ${offered.map((app) => html`<a href="/dl/${app}">${APPS[app]}</a> · `)}<a href="/landing.html">all options</a></p>`
    : nothing

const FEATURES = ['💬 Markdown', '🎙️ Voice + Go Live', '🔐 E2EE', '📯 Soundboard', '🎮 Activities', '🛡️ AutoMod']

const about = () => html`
  <details>
    <summary>What is Brimlake?</summary>
    <p>
      A place for your community that you can run yourself: guilds with channels and roles, direct messages, and people who
      stay a while. It lives on one small machine, keeps its data there, and answers to nobody else.
    </p>
    <ul class="pills">${FEATURES.map((feature) => html`<li>${feature}</li>`)}</ul>
  </details>`

function submit(event: Event) {
  // Without this the browser would send the form itself and load the page anew.
  event.preventDefault()
  trying(doAuth)
}

/**
 * The first input in the form starts fetching the app through `appIsHere`; later ones get the same
 * promise, so typing costs no further requests.
 */
const logInScreen = () => html`
  ${lake()}
  <header class="welcome">
    <p class="headline">Stay a while.</p>
    <p>Chat, voice and games, on a server your community owns.</p>
  </header>
  <main class="auth-card">
    <div class="brand">${mark()}<h1>Brimlake</h1><small title=${S.apiBase ? serverLabel(S.apiBase) : nothing}>1.0 · open source</small></div>
    ${worlds()} ${savedAccounts()}
    <form id="auth-form" @input=${appIsHere} @submit=${submit}>
      <div class="tabs wide" role="tablist">${tab('login', t('login'))}${tab('register', t('register'))}</div>
      ${fields()}
      <p id="auth-err" role="alert" class=${message.wrong ? 'wrong' : ''}>${message.text}</p>
      <button id="auth-go" class="main" aria-busy=${busy}>${t('enter')}</button>
    </form>
    <div class="other-ways">
      <button type="button" class="quiet" id="auth-passkey" @click=${() => trying(() => usePasskey(typed('username').trim()))}>
        ${label(t('passkey'))}
      </button>
      <button type="button" class="quiet" id="auth-qr" @click=${() => trying(useCode)}>${label(t('usecode'), 'qr')}</button>
      ${hasWorlds() || ownServer ? nothing : ownServerButton()}
      <button type="button" class="quiet" id="auth-copy" @click=${() => trying(copyAccount)}
        title="Copy your account from another Brimlake world (same name, new password here)">
        ${label('🌍 Copy account from another world…', 'copyAccount')}
      </button>
    </div>
    ${apps()} ${about()}
  </main>`

function beginTyping() {
  // The field must be on the page before it can be found and focused, so this does not wait for a
  // later repaint.
  paintNow()
  // With a remembered name the password is what is left to type.
  document.querySelector<HTMLElement>(rememberedName ? '#auth-pass' : '#auth-user')?.focus()
}

export function startLogIn() {
  // Older pages kept more than the name.
  lsDrop('bm_login_p')
  // Writes the name back alone, so anything else that was stored beside it is gone.
  if (rememberedName) lsSet('bm_login', JSON.stringify({ u: rememberedName }))
  // Comes before `beginTyping`, which needs the screen to be painted.
  view('#auth-screen', logInScreen)
  // What was typed is not left behind the app.
  when('entered', () => form()?.reset())
  when('accountWanted', () => {
    // Whoever was last registering is brought back to the log-in, since the message speaks of an
    // account that exists.
    mode = 'login'
    say('Add another account — logging in saves it here')
    beginTyping()
  })
  // With a token at hand the log-in may not be needed, so neither the apps are looked up nor the
  // focus moved.
  if (!S.token) lookForApps().catch(() => {})
  // On a phone the keyboard would cover the rest.
  if (!S.token && matchMedia('(pointer: fine)').matches) beginTyping()
}
