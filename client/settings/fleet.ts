/** The fleet tab: machines that someone lends to the world, and how that works. */
import './admin/admin.css'
import './fleet.css'
import { html, nothing } from 'lit-html'
import { BookOpen, Package, Satellite } from 'lucide'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { press, rowPress } from './admin/controls.ts'
import { type Box, statusOf } from './fleet-status.ts'
import { fleetWizard, pairCommand } from './fleet-wizard.ts'

/**
 * Draws two sections: an offer to lend a server with a foldable explanation, and the list of the
 * person's own boxes. The list comes from one fetched holder, whose `load` is exported as `open`,
 * handed to the wizard and awaited after a revocation, so a change made here leads back to a new
 * request. Whether the explanation is unfolded is module state, and `toggleHelp` must repaint
 * because nothing watches that variable.
 */
const mine = fetched(async () => (await api<{ boxes: Box[] }>('GET', '/api/fleet/mine')).boxes)
export const open = mine.load

/**
 * Held outside the template, so a repaint for another reason leaves the explanation as the person
 * set it.
 */
let helps = false

function toggleHelp() {
  helps = !helps
  repaint()
}

/**
 * Asks first, then tells the server, then loads the list again. If the request throws, the reload
 * is not reached and the error passes on to the caller. The server call does not remove the key
 * from the box, which is why the dialog asks the person to do that.
 */
async function revoke({ id, label: name }: Box) {
  const words = html`Remove <b>${name}</b> from the fleet? Then delete our key from your box to finish.`
  if (!(await confirmModal('Revoke box?', words, 'Revoke'))) return
  await api('POST', path`/api/fleet/${id}/revoke`, {})
  await mine.load()
}

/**
 * The end of probation is a time in milliseconds, as it is compared with `Date.now()`. A time
 * three days ahead gives its date in the reader's own format; 0 or a time already past gives the
 * open-ended wording.
 */
const probation = ({ probationUntil }: Box) =>
  probationUntil > Date.now()
    ? `🎓 graduates ~${new Date(probationUntil).toLocaleDateString()}`
    : '🎓 probation open-ended — graduates by admin decision'

/**
 * A kind other than `lan` is drawn as a VPS with its host. Load figures need both a serving state
 * and stats, and probation counts as serving, so figures left on a box in another state stay out
 * of sight. A revoked box keeps its row but loses the button.
 */
const row = (own: Box) => {
  const { kind, host, note, status, stats } = own
  const isServing = status === 'live' || status === 'probation'
  return html`
    <li>
      <div>
        <b>${own.label}</b> <span class="tag">${kind === 'lan' ? '🏠 home relay' : `☁️ VPS ${host}`}</span>
        <small>${statusOf(own)}${note ? ` — ${note}` : ''}</small>
        ${status === 'probation' ? html`<small>${probation(own)}</small>` : nothing}
        ${isServing && stats ? html`<small>📊 cpu ${stats.cpu}% · mem ${stats.mem}% · disk ${stats.disk}%</small>` : nothing}
      </div>
      ${status === 'revoked' ? nothing : rowPress('Revoke', () => revoke(own), 'risky')}
    </li>`
}

/**
 * The command comes from the wizard module's own `pairCommand`, here with a sample code, so a
 * change to that function shows in this text too.
 */
const fleetHow = () => html`
  <div>
    <b>🛰️ How contributing works (2 paths, same deal):</b>
    <p>Your box joins as hidden capacity: no picker entry, no users, never the database. It carries relay traffic and file
    blobs only. You earn the public “🛰️ Fleet Supporter” badge, and can revoke the box anytime.</p>
  </div>
  <div>
    <b>☁️ Path A — VPS with public IP (Ubuntu 22/24, Oracle Linux 8/9):</b>
    <ol>
      <li>Open the wizard, pick VPS, fill in host, user and specs. You get a pairing code that is valid for 15 minutes.</li>
      <li>On the box, run this as root. Read the script first: it is fully commented.<code class="command">${pairCommand('BM-XXXXXX')}</code></li>
      <li>Or by hand: create the user <code>brimlake</code>, put the fleet's public key (shown in the wizard, served at
      <code>/api/fleet/pubkey</code>) into its <code>authorized_keys</code>, and pair from the box with curl.</li>
      <li>The box phones home and waits as pending. An admin approves it, it serves as a relay in probation, and graduates
      to storage later. You get a DM at each step.</li>
    </ol>
  </div>
  <div>
    <b>🏠 Path B — home PC / LAN (no public IP needed):</b>
    <ol>
      <li>Same wizard: pick Home relay. No host is needed. Worlds can't dial into a home network, so the box calls out.</li>
      <li>The same script on the home machine installs only the heartbeat agent and pairs outbound: no port forwarding, no
      dynamic DNS.</li>
      <li>Home boxes stay relay-only, and may sleep and reboot: they are given more time.</li>
    </ol>
  </div>
  <div>
    <b>🔑 Trust facts:</b>
    <p>The operators never ask for private keys. You authorise their public key, and revoke it in seconds by deleting it.
    They touch only their own <code>brimlake</code> user folder. Nothing joins without an admin's click.</p>
  </div>`

/**
 * The help box stays in the page while folded, because the button's `aria-controls` points to its
 * id; its text is built only once unfolded. The id and the attribute have to change together.
 */
export const pane = () => html`
  <section class="staff">
    <h3>${label('🛰️ Fleet', Satellite)}</h3>
    <small>Lend a server and grow the network: it earns you the public “🛰️ Fleet Supporter” badge. Your box stays hidden — no
    name in any picker, relay and file blobs only, never the database — and you can revoke it anytime.</small>
    <div class="line">
      ${press('➕ Donate a server', () => fleetWizard(mine.load), { id: 'fleet-add', look: 'main' })}
      <button type="button" id="fleet-help" aria-expanded=${helps} aria-controls="fleet-helpbox" @click=${toggleHelp}>${label('📖 How it works', BookOpen)}</button>
    </div>
    <div id="fleet-helpbox" class="card" ?hidden=${!helps}>${helps ? fleetHow() : nothing}</div>
  </section>
  <section class="staff">
    <h3>${label('📦 My boxes', Package)}</h3>
    <div id="fleet-list">${mine.show(
      (boxes) => html`<ul>${boxes.map(row)}</ul>`,
      html`<p class="nothing">No boxes yet — hit <b>Donate a server</b> above.</p>`,
    )}</div>
  </section>`
