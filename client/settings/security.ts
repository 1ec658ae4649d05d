/** The security pane: a second factor, backup codes, signed-in devices, a code for a new one, the app lock and passkeys. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { fieldAt, fill } from '../page/fields.ts'
import { copyText, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { press } from './admin/controls.ts'

/**
 * What the server tells about one sign-in. The browser's description may be empty, in which case
 * the rows say 'unknown device'; at is anything Date can read.
 */
interface SessionView {
  id: string
  ip: string
  ua: string
  at: string
  current: boolean
}

interface PasskeyView {
  id: string
  name: string
  addedAt?: string
}

/**
 * It has to be a var, because let and const do not become properties of globalThis in the type
 * checker's eyes. The undefined makes callers reckon with a browser where it does not exist.
 */
declare global {
  /** The phone application's own lock. */
  var BrimlakeBio: { supported(): boolean; enabled(): boolean; set(on: boolean): void } | undefined
}

/**
 * These three are loaded when the pane opens and again after an action here that alters them:
 * sessions after a sign-out, passkeys after adding or removing, backup after a change of the
 * second factor or new codes.
 */
const sessions = fetched(() => api<{ sessions: SessionView[] }>('GET', '/api/auth/sessions'))
const passkeys = fetched(() => api<{ passkeys: PasskeyView[] }>('GET', '/api/auth/passkeys'))
const backup = fetched(() => api<{ enabled: boolean; remaining: number }>('GET', '/api/auth/2fa/backup'))

/**
 * Loaded on opening alone, since nothing in this pane changes the count.
 */
const reports = fetched(() => api<{ count: number }>('GET', '/api/me/reports-count'))

/** What is shown once: it goes when the pane is opened anew. */
const shown = {
  secret: '',
  codes: [] as readonly string[],
  login: undefined as { ott: string; qr: string | null } | undefined,
}

/**
 * Secrets from an earlier visit are wiped before anything is loaded. The four requests do not wait
 * for each other, so a slow one does not hold back the rest.
 */
export function openSecurity() {
  Object.assign(shown, { secret: '', codes: [], login: undefined })
  sessions.load()
  passkeys.load()
  backup.load()
  reports.load()
}

/** As it was typed: a password may begin or end with a blank. */
const typed = (id: string) => fieldAt(id)?.value ?? ''

/**
 * Adds a plain s for any count but 1: '1 report', '0 reports', '2 reports'. It suits words with a
 * regular plural.
 */
const many = (count: number, what: string) => `${count} ${what}${count === 1 ? '' : 's'}`

/** A section with its heading, and what it is for. */
const section = (title: string, hint: string, content: unknown) => html`
  <section>
    <h3>${label(title)}</h3>
    ${hint ? html`<small>${hint}</small>` : nothing} ${content}
  </section>`

const password = (id: string) => html`
  <input id=${id} type="password" maxlength="120" autocomplete="current-password" aria-label="current password" placeholder="current password">`

/**
 * An empty id spreads to nothing, so the button gets no id. Repeated rows rely on this, as one id
 * must not occur twice in a page.
 */
const act = (id: string, words: string, run: () => Promise<unknown>, look = '') =>
  press(words, run, { ...(id && { id }), look })

/**
 * Shared end of switching the second factor on and off. The user is replaced by a copy with the
 * new flag, the key is forgotten so that its box disappears, and the backup codes are asked for
 * again because their status says whether the factor is on.
 */
function haveTotp(on: boolean) {
  if (!S.user) return
  S.user = { ...S.user, hasTotp: on }
  shown.secret = ''
  backup.load()
  repaint()
}

/**
 * Fetches a key against the password and shows it. The factor still counts as off here: hasTotp
 * changes in confirmCode, once a code made from the key has been accepted.
 */
async function setUp() {
  const { secret } = await api<{ secret: string }>('POST', '/api/auth/2fa/setup', { password: typed('tfa-password') })
  shown.secret = secret
  repaint()
  toast('Enter the key in your authenticator, then confirm')
}

/**
 * Sends the shown key back along with the typed code. If the server refuses, the lines below do
 * not run, so the key stays on screen and another code can be tried.
 */
async function confirmCode() {
  await api('POST', '/api/auth/2fa/enable', { secret: shown.secret, code: typed('tfa-code') })
  haveTotp(true)
  toast('✅ 2FA enabled')
}

/**
 * Nothing is sent until the question is answered with yes, and the password is read from the field
 * after that.
 */
async function disable() {
  const loss = 'Your account loses its second factor — anyone with your password walks straight in.'
  if (!(await confirmModal('Disable 2FA?', loss, 'Disable 2FA'))) return
  await api('POST', '/api/auth/2fa/disable', { password: typed('tfa-disable-pw') })
  haveTotp(false)
  toast('2FA disabled')
}

const secretBox = () => html`
  <div id="tfa-secret-box" class="card">
    <p>Enter this key in Google Authenticator / Authy / 1Password, then confirm:</p>
    <div class="line">
      <input id="tfa-secret" class="secret" readonly aria-label="Key" .value=${shown.secret}>
      <button type="button" id="tfa-copy" @click=${() => copyText(shown.secret, '2FA key copied')}>Copy</button>
    </div>
    <div class="line">
      <input id="tfa-code" maxlength="8" inputmode="numeric" autocomplete="one-time-code" aria-label="6-digit code" placeholder="6-digit code">
      ${act('tfa-confirm', 'Confirm', confirmCode, 'main')}
    </div>
  </div>`

/**
 * A user who is missing or has no flag counts as off. The box with the key depends on the key
 * alone, so it joins the form for switching on between setUp and confirmCode.
 */
const twoFactor = () => {
  const on = S.user?.hasTotp
  return html`
    <p id="tfa-status">${on ? '✅ 2FA is ON' : '2FA is off'}</p>
    ${
      on
        ? html`<div class="line">${password('tfa-disable-pw')}${act('tfa-disable', 'Disable 2FA', disable, 'danger')}</div>`
        : html`<div class="line">${password('tfa-password')}${act('tfa-setup', 'Enable 2FA', setUp)}</div>`
    }
    ${shown.secret ? secretBox() : nothing}`
}

/**
 * The codes come back in this one answer and are held in shown, so they are gone once the pane is
 * opened anew. The password field is dealt with after the request, so a refused one leaves it
 * untouched.
 */
async function makeCodes() {
  const loss = 'This replaces any existing codes — old ones stop working. Save the new set.'
  if (!(await confirmModal('New backup codes?', loss, 'Generate'))) return
  const { codes } = await api<{ codes: string[] }>('POST', '/api/auth/2fa/backup', { password: typed('tfa-backup-pw') })
  fill('tfa-backup-pw')
  shown.codes = codes
  // The number of unused codes has changed with the new set, so the status is fetched again.
  backup.load()
  toast('🆘 Codes generated — save them now')
}

/**
 * Whether the factor is on is checked first; otherwise an account without it, with 0 codes, would
 * be warned that its codes have run out. One code left reads '1 unused code left'.
 */
const codesLeft = ({ enabled, remaining }: { enabled: boolean; remaining: number }) => {
  if (!enabled) return 'Enable 2FA first.'
  return remaining ? `✅ ${many(remaining, 'unused code')} left` : '⚠️ No codes left — generate new ones.'
}

const backupCodes = () => html`
  <p id="tfa-backup-status">${backup.show(codesLeft)}</p>
  <div class="line">${password('tfa-backup-pw')}${act('tfa-backup-make', 'Generate new codes', makeCodes)}</div>
  ${
    shown.codes.length
      ? html`
        <div id="tfa-backup-box" class="card">
          <p>Save these NOW — they are shown once and old codes stop working:</p>
          <ol id="tfa-backup-codes" class="secret">${shown.codes.map((code) => html`<li><code>${code}</code></li>`)}</ol>
          <button type="button" id="tfa-backup-copy" @click=${() => copyText(shown.codes.join('\n'), 'Backup codes copied')}>Copy all</button>
        </div>`
      : nothing
  }`

/**
 * The count from the list serves the question only. The toast uses the number the server reports,
 * since devices may have come or gone after the list was loaded.
 */
async function endOthers(count: number) {
  const text = html`They will be signed out immediately and need to log in again.<br><b>This device stays logged in.</b>`
  if (!(await confirmModal(`Log out ${many(count, 'other device')}?`, text, 'Log out others'))) return
  const { killed } = await api<{ killed: number }>('DELETE', '/api/auth/sessions/others', {})
  toast(`🔒 Logged out ${many(killed, 'device')} — this one stays in`)
  await sessions.load()
}

/**
 * The description and the address go in through the html template, so lit-html puts them in as
 * text and does not read them as markup. The list is loaded again after the request, which takes
 * the ended session out of it.
 */
async function revoke({ id, ua, ip }: SessionView) {
  const text = html`Kick <b>${ua || 'unknown device'}</b> (${ip}) out? (They log in again with the password)`
  if (!(await confirmModal('Revoke session?', text, 'Revoke'))) return
  await api('DELETE', path`/api/auth/sessions/${id}`)
  toast('Session revoked')
  await sessions.load()
}

/**
 * Shared by sessions and passkeys. Passing nothing for the button leaves that place empty.
 */
const row = (title: unknown, about: string, button: TemplateResult | typeof nothing) => html`
  <li><div><b>${title}</b><small>${about}</small></div>${button}</li>`

/**
 * On the current device the title is taken by 'this device', so the browser's description moves to
 * the small line; elsewhere it is the title. The filter drops false and empty parts, which would
 * otherwise leave stray dots. The current device gets no button, so one cannot sign oneself out
 * here.
 */
const device = (session: SessionView) =>
  row(
    session.current ? '● this device' : session.ua || 'unknown device',
    [session.current && session.ua, session.ip, new Date(session.at).toLocaleString()].filter(Boolean).join(' · '),
    session.current ? nothing : act('', 'Revoke', () => revoke(session)),
  )

/**
 * The current session is left out of the count: of three sessions, one of them current, the button
 * says 2. With no others the button is not drawn.
 */
const devices = ({ sessions: all }: { sessions: SessionView[] }) => {
  const others = all.filter(({ current }) => !current).length
  const words = `Log out all other devices (${others})`
  return html`
    ${others ? act('', words, () => endOthers(others), 'danger wide') : nothing}
    <ul id="set-sessions">${all.length ? all.map(device) : 'No sessions.'}</ul>`
}

const record = ({ count }: { count: number }) =>
  count
    ? html`⚠️ <b>${many(count, 'report')}</b> against you.
      <small>(Exact number only — who reported stays private.) 20+ = 1-day ban, 30+ = a week, 40+ = a month, 50 = erase + life ban.</small>`
    : html`✅ Clean record — <b>0 reports</b> against you.`

/**
 * A new code takes the place of the one shown before, so there is one box at most. It stays in
 * shown until the next code or the next opening of the pane.
 */
async function makeLoginCode() {
  shown.login = await api<{ ott: string; qr: string | null }>('POST', '/api/auth/qr-ott', {})
  repaint()
  toast('📷 Code live for 2 minutes — enter it on the new device')
}

/**
 * The picture may be null; the code can still be typed or copied then. The handler uses the login
 * read for this paint, so it copies the code that is on screen beside it.
 */
const loginCode = () => {
  const { login } = shown
  return html`
    ${act('qr-make', 'Generate login code', makeLoginCode)}
    ${
      login
        ? html`
          <div id="qr-box" class="card">
            ${login.qr ? html`<img id="qr-img" src=${login.qr} width="180" height="180" alt="The code as a QR image">` : nothing}
            <div>
              <p>On the new device: Log in → “📷 Use login code”, or scan the QR. Expires in 2 minutes.</p>
              <div class="line">
                <input id="qr-code" class="secret" readonly aria-label="Login code" .value=${login.ott}>
                <button type="button" id="qr-copy" @click=${() => copyText(login.ott, 'Login code copied')}>Copy</button>
              </div>
            </div>
          </div>`
        : nothing
    }`
}

/**
 * Folds three cases into undefined: no such object, a device that does not support it, and a call
 * that throws. Callers have a single check to make, and an error from the application cannot break
 * the painting of the whole pane.
 */
const lockable = () => {
  try {
    return globalThis.BrimlakeBio?.supported() ? globalThis.BrimlakeBio : undefined
  } catch {
    return undefined
  }
}

/**
 * The repaint matters because appLock asks the application again, so the switch and the line below
 * it come from its answer and not from the click.
 */
function setLock({ target }: Event) {
  const on = target instanceof HTMLInputElement && target.checked
  lockable()?.set(on)
  toast(`🔒 App lock ${on ? 'on' : 'off'}`)
  repaint()
}

/**
 * Keeps no copy of the setting: enabled is asked at each paint, as the application owns that
 * state.
 */
const appLock = () => {
  const lock = lockable()
  if (!lock) return html`<p id="biolock-status">Available in the Android app on devices with biometrics.</p>`
  return html`
    <label class="choice">
      <input type="checkbox" class="switch" id="biolock" .checked=${lock.enabled()} @change=${setLock}>
      Require unlock on open (Android app)
    </label>
    <p id="biolock-status">
      ${lock.enabled() ? '🔒 Locked — unlock with biometrics on every open.' : 'Off — anyone opening the app gets straight in.'}
    </p>`
}

/**
 * Four steps in a fixed order: options from the server, the browser's own prompt, the answer back
 * to the server for checking, then a fresh list. The prompt needs the options, and if it is
 * cancelled or fails it rejects, so nothing is sent for checking.
 */
async function addPasskey() {
  if (!globalThis.PublicKeyCredential) return toast('🔑 Passkeys not supported in this browser')
  // Loaded on demand, so that those who never add a passkey do not fetch the library.
  const { startRegistration } = await import('@simplewebauthn/browser')
  // Taken from the library's own function, so the type of the options follows it without being
  // written out here.
  type Options = Parameters<typeof startRegistration>[0]['optionsJSON']
  const optionsJSON = await api<Options>('GET', '/api/auth/passkey/register-options')
  const attResp = await startRegistration({ optionsJSON })
  // Blanks around the name are cut, and one of nothing but blanks becomes 'Passkey'. It is read
  // after the prompt, so a name typed up to then still counts.
  const name = typed('pk-name').trim() || 'Passkey'
  const { count } = await api<{ count: number }>('POST', '/api/auth/passkey/register-verify', { attResp, name })
  fill('pk-name')
  toast(`🔑 Passkey added (${count} total)`)
  return passkeys.load()
}

/**
 * The list is loaded again after the server has removed the key; a refused request leaves the row
 * in place.
 */
async function removePasskey({ id, name }: PasskeyView) {
  if (!(await confirmModal('Remove passkey?', html`Remove <b>${name}</b>?`, 'Remove'))) return
  await api('DELETE', path`/api/auth/passkeys/${id}`)
  await passkeys.load()
}

/**
 * A key with an empty name gets the general word, and one without a date an empty line, as new
 * Date would otherwise give 'Invalid Date'.
 */
const passkey = (key: PasskeyView) =>
  row(
    key.name || 'Passkey',
    key.addedAt ? new Date(key.addedAt).toLocaleDateString() : '',
    act('', 'Remove', () => removePasskey(key)),
  )

const passkeyList = () => html`
  <div class="line">
    <input id="pk-name" maxlength="40" autocomplete="off" aria-label="Key name" placeholder="Key name (e.g. My laptop)">
    ${act('pk-add', 'Add passkey', addPasskey)}
  </div>
  <ul id="pk-list">
    ${passkeys.show(({ passkeys: all }) => (all.length ? all.map(passkey) : 'No passkeys yet — add one for passwordless login.'))}
  </ul>`

/**
 * Built anew at each paint from shown, S.user and the fetched answers, so the actions above change
 * those and never touch the page's sections directly. The parts that wait for the server go
 * through show, each on its own, so one that has not arrived leaves the others usable.
 */
export const securityPane = () => [
  section('Two-factor (authenticator app)', '', twoFactor()),
  section('🆘 Backup codes', 'one-time codes for lost phones — each works once', backupCodes()),
  section('📱 Sessions', 'every device on your account — kill strangers here', sessions.show(devices)),
  section(
    '🚩 Your record',
    'reports filed against you (20+ = 1-day ban, 50 = erase + life ban)',
    html`<p id="set-reports">${reports.show(record)}</p>`,
  ),
  section('📷 QR login', 'log a second device in without typing a password', loginCode()),
  section('🔒 App lock', 'fingerprint / face to open the Android app', appLock()),
  section('🔑 Passkeys', 'Face ID / fingerprint / security key', passkeyList()),
]
