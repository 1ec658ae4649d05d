/** "Donate a server": describes a machine to the world, and shows how to pair it. */
import { html, nothing } from 'lit-html'
import { Server } from 'lucide'
import { api } from '../page/api.ts'
import { dialog } from '../page/dialogs.ts'
import { fieldsOf, written } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { bare, ownOrigin } from '../page/worlds.ts'
import { press } from './admin/controls.ts'

/**
 * Leads a user through lending a machine: choose a kind, fill in the form, receive a pairing code
 * and run a command with it. `kind` and `code` live inside fleetWizard() and last for one opening
 * of the dialog, and a change to them shows only after repaint(). An empty `code` means that
 * instructions and form are shown; once it is set, the code and its command take their place.
 * Commands and script links are built from fleetWorld(), because the code is good only there.
 */
type Kind = 'vps' | 'lan'

const SYSTEMS = [
  ['ubuntu24', 'Ubuntu 24.04'],
  ['ubuntu22', 'Ubuntu 22.04'],
  ['ol9', 'Oracle Linux 9'],
  ['ol8', 'Oracle Linux 8'],
  ['other', 'Other'],
] as const

const NEAR = /^https?:\/\/(localhost|127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.|0\.0\.0\.0|\[)/i

/** A pairing code is known only to the world that gives it out: the one this page talks to. */
export const fleetWorld = () => bare(S.apiBase) || ownOrigin()

/** Why a machine can't be paired with this world, if there is a reason. */
function fleetWorldOk(kind: Kind) {
  const world = fleetWorld()
  if (!world) return 'reconnect to a world first — no home to pair with'
  // Asked of a VPS alone, as it stands elsewhere and has to reach the world by its address. A home
  // machine may share the network with it.
  if (kind === 'vps' && NEAR.test(`${world}/`))
    return 'this page runs on a local/private world — open your public world URL for VPS pairing (a remote box can never reach localhost)'
  // An empty string means that nothing stands in the way, and described() tests for just that.
  return ''
}

/** For a root shell on the machine. The script runs only once all of it is there. */
export const pairCommand = (code: string) =>
  `PAIR_CODE=${code} HOME_WORLD=${fleetWorld()} bash -c "$(curl -fsSL ${fleetWorld()}/install-contrib.sh)"`

const scriptLink = () =>
  html`<a href=${`${fleetWorld()}/install-contrib.sh`} target="_blank" rel="noopener">install-contrib.sh</a>`

/**
 * Returns a handler for a button and copies nothing yet. A refused write is turned into false, so
 * the user gets a toast in either case.
 */
const copies = (text: string, done: string, failed: string) => async () => {
  const isCopied = await navigator.clipboard.writeText(text).then(
    () => true,
    () => false,
  )
  toast(isCopied ? done : failed)
}

/**
 * The command here carries a made-up code, to show its form. Without a public key the copy button
 * is left out, and the rest still stands.
 */
const aboutVps = (pubkey: string) => html`
  <p>VPS path: fill host + user, get a pairing code, then on your box as root run:</p>
  <code class="command">${pairCommand('BM-XXXXXX')}</code>
  <p>By hand instead: create the user <code>brimlake</code> and put the fleet's public key into its <code>authorized_keys</code>.</p>
  <div class="line">
    ${
      pubkey
        ? press(
            '📋 copy our public key',
            copies(pubkey, '📋 Fleet public key copied', '⚠️ copy failed — fetch /api/fleet/pubkey manually'),
            { id: 'fleet-copykey', look: 'small' },
          )
        : nothing
    }
    ${scriptLink()}
  </div>`

const aboutLan = () => html`
  <p>The home path needs no public IP. Your machine calls out, so it works behind any router without port forwarding. It takes
  the same script and pairing code. Home boxes stay relay-only, and may sleep and reboot.</p>
  ${scriptLink()}`

const { line, select } = fieldsOf('fleet')

/**
 * These fields are drawn for a VPS alone, and described() reads them only for that kind. Their
 * names here and there must match.
 */
const vpsFields = () => html`
  ${line('host', 'Public IP or hostname', '', { most: 200, hint: '203.0.113.9' })}
  <div class="fleet-specs">
    ${line('port', 'SSH port', '22', { most: 5 })}${line('user', 'SSH user', 'brimlake', { most: 64 })}
    ${select('os', 'OS', SYSTEMS)}${line('ram', 'RAM (GB)', '4', { most: 4 })}${line('disk', 'Disk (GB)', '50', { most: 6 })}
  </div>`

/**
 * Anything that is not a number counts as 0, and so does a negative one: 'abc' and '-3' give 0,
 * '7.5' stays 7.5.
 */
const amount = (text: string) => Math.max(0, Number(text) || 0)

/** What was typed, as the world takes it. */
function described(kind: Kind, data: FormData) {
  const own = (name: string) => written(data, name)
  // A form leaves out a checkbox that isn't ticked, so the presence of the name is the whole
  // answer.
  if (!data.has('consent')) throw new Error('Tick the consent box first')
  const reason = fleetWorldOk(kind)
  // Each problem is thrown with words meant for the user. As this runs while the call's arguments
  // are being made, nothing has been sent by then.
  if (reason) throw new Error(reason)
  const name = own('label').slice(0, 40)
  if (!name) throw new Error('Give your box a nickname')
  // A home machine calls out by itself, so its nickname is all that is needed.
  if (kind === 'lan') return { kind, label: name }
  const host = own('host')
  if (!host) throw new Error('VPS needs a public IP or hostname')
  // Held between 1 and 65,535, the range of TCP ports. An empty field or '0' gives 22, '70000'
  // gives 65,535 and '-5' gives 1.
  const port = Math.min(65_535, Math.max(1, Number.parseInt(own('port'), 10) || 22))
  return {
    ...{ kind, label: name, host, port },
    ...{ sshUser: own('user') || 'brimlake', os: own('os') },
    ...{ ramGB: amount(own('ram')), diskGB: amount(own('disk')) },
  }
}

/**
 * The command is shown and copied from the same pairCommand(code), so what is read and what is
 * pasted are alike.
 */
const registered = (code: string) => html`
  <p>✅ Box registered! Your <b>pairing code</b> (15 min, one use):</p>
  <strong class="fleet-code">${code}</strong>
  <p>On the box as root:</p>
  <code class="command">${pairCommand(code)}</code>
  <p>It'll phone home → status pending → admin review → DMs keep you posted. Badge lands on approval.</p>
  <div class="line">${press('📋 Copy command', copies(pairCommand(code), '📋 Copied — paste it on your box', '⚠️ Copy blocked by browser'), { id: 'fleet-copycmd', look: 'main' })}</div>`

export async function fleetWizard(changed: () => Promise<unknown>) {
  // The key is fetched before the dialog opens. If that fails, an empty one is used and the wizard
  // opens all the same.
  const { pubkey } = await api<{ pubkey: string }>('GET', '/api/fleet/pubkey').catch(() => ({ pubkey: '' }))
  let kind: Kind = 'vps'
  let code = ''
  // Makes the handler for one kind. It also drops a code already received, which brings the form
  // back for the newly chosen kind.
  const choose = (next: Kind) => () => {
    kind = next
    code = ''
    repaint()
  }
  const choice = (own: Kind, words: string, drawing?: 'home' | typeof Server) => html`
    <button type="button" id="fleet-kind-${own}" class=${own === kind ? 'main' : ''} aria-pressed=${own === kind} @click=${choose(own)}>${label(words, drawing)}</button>`

  async function apply() {
    // Looks for the form in the page, and stops quietly if the dialog is gone. Inside apply() this
    // name hides the template function `form` below.
    const form = document.querySelector<HTMLFormElement>('#fleet-modal form')
    if (!form) return
    const answer = await api<{ pairing: string }>('POST', '/api/fleet/apply', described(kind, new FormData(form)))
    // The code is stored and drawn before changed() is waited for, so the user sees it even if the
    // caller's own refresh is slow or fails.
    code = answer.pairing
    repaint()
    await changed()
  }

  // A function and not a fixed template, because its hint and its fields follow the current `kind`
  // at each drawing.
  const form = () => html`
    ${line('label', 'Box nickname (shown to you + admins only)', '', { most: 200, hint: kind === 'vps' ? 'My VPS' : 'My home relay' })}
    ${kind === 'vps' ? vpsFields() : nothing}
    <label class="choice"><input type="checkbox" id="fleet-consent" name="consent"><span>I own this box (or have permission)
    and agree Brimlake may install software + an SSH key under a <code>brimlake</code> user. I can revoke anytime by deleting the key.</span></label>
    <footer>${press('Get pairing code', apply, { id: 'fleet-submit', look: 'main' })}</footer>`

  // The button that opened it need not wait for its end.
  void dialog(
    'fleet-modal',
    () => html`
      <header class="fleet-head">
        <h2>🛰️ Donate a server</h2>
        <button type="button" class="icon-button" data-close="fleet-modal" aria-label="Close">${icon('close')}</button>
      </header>
      <div class="fleet-kinds">${choice('vps', '☁️ VPS (public IP)', Server)}${choice('lan', '🏠 Home relay (LAN)')}</div>
      ${code ? nothing : html`<div class="fleet-about">${kind === 'vps' ? aboutVps(pubkey) : aboutLan()}</div>${form()}`}
      <div id="fleet-result" role="status">${code ? registered(code) : nothing}</div>`,
  )
}
