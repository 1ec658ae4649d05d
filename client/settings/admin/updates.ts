/** Newer versions of this server: from other hosts that the staff trust, and for hosts that trust this one. */
import { html, nothing } from 'lit-html'
import { api } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { attempt, toast, wordsOf } from '../../page/notices.ts'
import { repaint } from '../../page/views.ts'
import { label } from '../../page/words.ts'
import { clear, press, rowPress, typed } from './controls.ts'

/**
 * Shows what this server publishes, the hosts it takes updates from, and the outcome of the last
 * check. Published details and sources sit in loaders, while the status line, the findings and the
 * version already applied are module variables, so they outlast a repaint. Applying an update
 * writes files on the server, which then needs a restart to finish.
 */
interface Publish {
  version: string
  publicUrl: string
  publishing: boolean
  token: string
}

interface Source {
  url: string
  /** It lies in the server's own network, which is closed to it. */
  barred?: boolean
}

interface Found {
  current: string
  sources: { url: string; version: string | null; ok: boolean }[]
  latest: string
  updateAvailable: boolean
}

const publish = fetched(() => api<Publish>('GET', '/api/admin/update/publish'))
const sources = fetched(async () => (await api<{ sources: Source[] }>('GET', '/api/admin/update/sources')).sources)

let status = ''
let found: Found | undefined
/** The version whose files were written: they only need a restart. */
let applied = ''

/**
 * The status is a plain variable that nothing watches, so the repaint is what brings new words to
 * the screen.
 */
function say(words: string) {
  status = words
  repaint()
}

/**
 * Quiet leaves out “Checking…” and any error, but a result is still told. It suits checks that
 * nobody pressed a button for.
 */
async function updateCheck(quiet = false) {
  if (!quiet) say('Checking…')
  try {
    // Assigned only once an answer arrives, so a failed check leaves the earlier findings in
    // place.
    found = await api<Found>('GET', '/api/admin/update/check')
    const { sources: asked, updateAvailable, latest, current } = found
    // The length test matters because `some` is false for an empty list: without it, a server with
    // no sources would be told that none of them answered.
    if (asked.length && !asked.some(({ ok }) => ok)) say('No source answered — try again later.')
    else say(updateAvailable ? `v${latest} available.` : `Newest already (v${current}).`)
  } catch (error) {
    if (!quiet) say(wordsOf(error))
  }
}

/**
 * None of the three is awaited, so a slow check does not hold up the sources or the publish card.
 */
export function renderUpdates() {
  sources.load()
  updateCheck(true)
  publish.load()
}

async function addSource() {
  await api('POST', '/api/admin/update/sources', { url: typed('update-url').trim(), token: typed('update-token') })
  // Comes after the request, so a source that was refused with an error can be corrected without
  // typing it again.
  clear('update-url', 'update-token')
  toast('Update source added ✅')
  // The check runs again so that the new host's version is taken into account straight away.
  await Promise.all([sources.load(), updateCheck(true)])
}

async function removeSource({ url }: Source) {
  const words = html`<small>${url}</small><br>Clients stop trusting this origin for auto-update.`
  if (!(await confirmModal('Remove update source?', words, 'Remove'))) return
  await api('DELETE', '/api/admin/update/sources', { url })
  await sources.load()
}

async function apply(url: string) {
  const done = await api<{ version: string; files: number; backup: string }>('POST', '/api/admin/update/apply', { url })
  const { version, files, backup } = done
  // The findings are not fetched again here and still offer this version, so remembering it is
  // what disables the update button. It must be set before `say`, whose repaint reads it.
  applied = version
  toast(
    html`✅ Updated to <b>v${version}</b> (${files} files, backup: ${backup}). <b>Restart the server</b> to finish.`,
  )
  say(`v${version} applied — restart the server.`)
}

async function copyInfo() {
  const field = document.querySelector<HTMLTextAreaElement>('#publish-text')
  if (!field) return
  // Browsers offer `navigator.clipboard` only in secure contexts. On a plain http address it is
  // usually undefined, so this line throws, and a denied permission rejects; both end in the
  // fallback below.
  try {
    await navigator.clipboard.writeText(field.value)
    toast('Publish info copied ✅ — send it to friends')
  } catch {
    // The older copy command takes whatever is selected, so selecting has to come first. If it
    // fails too, the text stays selected for copying by hand.
    field.select()
    toast(document.execCommand('copy') ? 'Copied ✅' : '⚠️ Copy blocked by browser')
  }
}

const selectAll = ({ target }: Event) => target instanceof HTMLTextAreaElement && target.select()

const publishCard = ({ version, publicUrl, token }: Publish) => {
  // With no public address, a hint on how to set one takes its place, both in the line above the
  // box and in the text itself.
  const address = publicUrl || '(set PUBLIC_URL env to your tunnel address)'
  const info = [`Host: ${address}`, `Token: ${token}`, `Version: v${version}`].join('\n')
  return html`
    <div id="publish-card" class="card">
      <b class="line">${label('📣 Publish — send this to friends so they can pull from you', 'announce')}</b>
      <small id="publish-line">You publish v${version} from ${address}</small>
      <textarea id="publish-text" readonly rows="3" aria-label="What to send them" .value=${info} @click=${selectAll}></textarea>
      <div class="line">${press('Copy', copyInfo, { id: 'publish-copy', look: 'main' })}</div>
      <small>They paste it in <i>their</i> Admin → Updates as a source (URL + token). Never post the token publicly.</small>
    </div>`
}

const barred = (url: string) => html`
  <small class="caution">⚠️ Nothing can be fetched from there yet: its address is on your own network, which stays closed
  until you allow it. Add <code>PRIVATE_WORLDS=${url}</code> to this server's settings and restart it.</small>`

const row = (own: Source) => html`
  <li>
    <div><small>${own.url}</small>${own.barred ? barred(own.url) : nothing}</div>
    ${rowPress('Remove', () => removeSource(own))}
  </li>`

const result = ({ sources: asked, updateAvailable, latest, current }: Found) => {
  // Finds the host to fetch from: if one source has 1.2, another has 1.3 and the latest is 1.3,
  // the second one's address goes to `apply`. When several have it, the first listed wins. When
  // none does, this is undefined and no update button is drawn.
  const newest = asked.find(({ version }) => version === latest)
  return html`
    ${asked.map(({ url, ok, version }) => html`<p><small>${url} — ${ok ? `v${version}` : 'unreachable'}</small></p>`)}
    ${
      updateAvailable && newest
        ? html`
          <b class="line">${label(`⬆️ v${latest} available (you run v${current})`)}</b>
          <div class="line">
            <button type="button" class="main" ?disabled=${applied === latest} @click=${({ currentTarget }: Event) => attempt(() => apply(newest.url), currentTarget)}>Update to v${latest} now (backup first)</button>
          </div>`
        : nothing
    }`
}

/**
 * The publish card needs both a loaded answer and publishing switched on. The check button calls
 * `updateCheck` through an arrow without arguments, because anything truthy passed along would
 * make the check quiet.
 */
export const updates = () => html`
  ${publish.value?.publishing ? publishCard(publish.value) : nothing}
  <div class="line">
    <input id="update-url" inputmode="url" autocomplete="off" aria-label="The trusted host's address" placeholder="https://trusted-host…">
    <input id="update-token" type="password" autocomplete="new-password" aria-label="Its token" placeholder="token from that host">
    ${press('Add source', addSource, { id: 'update-add' })}
  </div>
  <div id="update-list">${sources.show((all) => html`<ul>${all.map(row)}</ul>`, 'No update sources — add your trusted host above.')}</div>
  <div class="line">
    ${press('Check for updates', () => updateCheck(), { id: 'update-check' })}
    <small id="update-status" role="status">${status}</small>
  </div>
  <div id="update-result" class="found">${found ? result(found) : nothing}</div>`
