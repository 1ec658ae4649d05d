/** Tokens with which programs use the world for its staff. */
import { html } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { copyText, toast } from '../../page/notices.ts'
import { clear, press, rowPress, typed } from './controls.ts'

/**
 * A token already issued, as the server lists it. The token itself is not among the fields: a row
 * can show only how it begins, and the whole of it passes through the page once, in `mint`.
 */
interface App {
  id: string
  name: string
  scopes: string[]
  /** Calls a minute. */
  rpm: number
  /** How its token begins. */
  prefix: string
}

/**
 * Each pair is the scope sent to the server and the words beside its checkbox. `mint` reads the
 * scopes back from the values of the boxes, so the first of a pair has to be a word the server
 * knows.
 */
const SCOPES = [
  ['read', 'see what you see'],
  ['write', 'post and change things as you'],
  ['admin', 'what staff do, except passwords, new tokens and pairing'],
] as const

const list = fetched(async () => (await api<{ apps: App[] }>('GET', '/api/admin/apps')).apps)
export const renderApps = list.load

/** The newest token, which the world told only here. */
let minted = ''

/**
 * Reads the form from the page itself: ticked boxes become the scopes, and a blank name becomes
 * "Unnamed app". With no box ticked, an empty list is sent.
 */
async function mint() {
  const scopes = [...document.querySelectorAll<HTMLInputElement>('#app-scopes input:checked')].map(({ value }) => value)
  const name = typed('app-name').trim() || 'Unnamed app'
  // If the call throws, nothing below it runs, so the typed name and the token minted before both
  // stay.
  minted = (await api<{ token: string }>('POST', '/api/admin/apps', { name, scopes })).token
  clear('app-name')
  toast('🔌 Token minted — save it now')
  await renderApps()
}

/**
 * Goes by id, since several tokens can bear the same name, as the nameless ones do. The question
 * is the only stop: after it the token is deleted and the list loaded again.
 */
async function revoke({ id, name }: App) {
  if (!(await confirmModal('Revoke token?', html`<b>${name}</b> stops working instantly.`, 'Revoke'))) return
  await api('DELETE', path`/api/admin/apps/${id}`)
  await renderApps()
}

const row = (own: App) => html`
  <li>
    <div><b>🔌 ${own.name}</b><small>${own.prefix} · [${own.scopes.join(',')}] · ${own.rpm}/min</small></div>
    ${rowPress('Revoke', () => revoke(own), 'risky')}
  </li>`

/**
 * A click selects the whole token, which helps whoever copies it by hand.
 */
const select = ({ target }: Event) => target instanceof HTMLInputElement && target.select()

/**
 * The token box is part of the page from the start and merely hidden while `minted` is empty.
 */
export const apps = () => html`
  <div class="line">
    <input id="app-name" maxlength="40" autocomplete="off" aria-label="App name" placeholder="App name">
    ${press('Mint token', mint, { id: 'app-create' })}
  </div>
  <fieldset id="app-scopes" aria-label="What it may do">
    ${SCOPES.map(
      ([scope, words]) => html`
        <label class="choice"><input type="checkbox" value=${scope} ?checked=${scope === 'read'}><span><b>${scope}</b> — ${words}</span></label>`,
    )}
  </fieldset>
  <div id="app-token-box" class="card" ?hidden=${!minted}>
    <div class="line">
      <input id="app-token" readonly aria-label="The new token" .value=${minted} @click=${select}>
      ${press('Copy', () => copyText(minted, 'App token copied'), { id: 'app-token-copy', look: 'main' })}
    </div>
    <small>Save it now — the server only stores a hash.</small>
  </div>
  <div id="admin-apps">${list.show((all) => html`<ul>${all.map(row)}</ul>`, 'No app tokens yet.')}</div>`
