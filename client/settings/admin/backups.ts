/** Copies of everything the world knows: encrypted ones to keep elsewhere, and putting an older one back. */
import { html, nothing } from 'lit-html'
import { api } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { saveFrom } from '../../page/save-file.ts'
import { S } from '../../page/state.ts'
import { repaint } from '../../page/views.ts'
import { clear, press, rowPress, typed } from './controls.ts'

/**
 * The name of the file carries more than a label: its beginning gives the time, `.enc` marks an
 * encrypted copy, and `.json` one that can be put back.
 */
interface Backup {
  file: string
  /** In bytes. */
  size: number
}

/**
 * The most rows drawn at once. Of 35 backups the first 20 appear, in the order in which the server
 * sent them.
 */
const SHOWN = 20

/**
 * Keeps the bare array out of the answer, so that its `value` can be tested and its rows cut
 * without unwrapping.
 */
const list = fetched(async () => (await api<{ backups: Backup[] }>('GET', '/api/admin/backups')).backups)
/** What the key and the snapshots came to last. */
let status = ''

/**
 * `status` is a plain variable, so setting it changes nothing on the page by itself; the repaint
 * brings the words into `#enc-status`. They stay there until the next call, while a toast is only
 * passing.
 */
function say(words: string) {
  status = words
  repaint()
}

/**
 * Sends the passphrase just as typed, without trimming, so spaces at its ends count. The field is
 * emptied only after the server has answered; when the call throws, the words are still there to
 * correct.
 */
async function setKey() {
  const passphrase = typed('enc-pass')
  const { note } = await api<{ note: string }>('POST', '/api/admin/backup-key', { passphrase })
  clear('enc-pass')
  say(`🔐 Key set. ${note}`)
  toast('🔐 Backup key set')
}

/**
 * The server makes the copy and answers with its file name, which goes into the status line.
 */
async function snapshot() {
  const { file } = await api<{ file: string }>('POST', '/api/admin/backup-snap', {})
  say(`🔐 Snapshot: ${file}`)
  toast('🔐 Encrypted snapshot saved')
  // Loads the list again only if it was loaded before. Someone who has not pressed "List backups"
  // is not shown a list unasked.
  if (list.value) await list.load()
}

async function download() {
  await saveFrom('/api/admin/backup-latest', 'brimlake-backup.enc')
  toast('🔐 Encrypted backup downloaded')
}

/** Its name begins with its time. */
function madeAt({ file }: Backup) {
  // Takes the time apart because a file name has hyphens where a time needs colons: `T06-30-05`
  // becomes `T06:30:05Z`. The `Z` reads it as UTC, and the result is shown in the reader's own
  // zone. A name of another shape does not match, and the empty array then leaves `day` undefined.
  const [, day, hour, minute, second] = /^db-([\d-]+)T(\d\d)-(\d\d)-(\d\d)/.exec(file) ?? []
  // An empty string stands for an unknown time, which lets `restore` fall back to "then" in its
  // question.
  return day ? new Date(`${day}T${hour}:${minute}:${second}Z`).toLocaleString() : ''
}

/**
 * Asks twice, and a no to either question ends it before anything is sent. The second question is
 * opened only after a yes to the first.
 */
async function restore(own: Backup) {
  const { file } = own
  const words = html`
    <b>${file}</b> becomes the LIVE database. A pre-restore snapshot is taken first — but this still rewrites everything.
    <br><br>Gone from everyone's page: whatever happened since ${madeAt(own) || 'then'}.`
  if (!(await confirmModal('Restore backup?', words, 'Restore'))) return
  if (!(await confirmModal('Really sure?', 'Everyone gets the old data. Last chance.', 'Yes, restore'))) return
  await api('POST', '/api/admin/backups/restore', { file })
  toast('⏪ Restored — reloading…')
  // What this page holds dates from before the restore, so it has to start afresh. The second and
  // a half leaves time to read the toast.
  setTimeout(() => location.reload(), 1_500)
}

/**
 * The restore button needs both a founder and a file ending in `.json`, so an encrypted copy is
 * listed without one. The size is divided by 1,024: 2,560 bytes read as 2.5 KB.
 */
const row = (own: Backup) => html`
  <li>
    <div><b>${own.file}</b>
    <small>${(own.size / 1_024).toFixed(1)} KB · ${madeAt(own)}${own.file.endsWith('.enc') ? ' · encrypted' : ''}</small></div>
    ${S.user?.founder && own.file.endsWith('.json') ? rowPress('⏪ Restore', () => restore(own), 'risky') : nothing}
  </li>`

export const backups = () => html`
  <small>The server also copies its data by itself every six hours and at each start.</small>
  <div class="line">
    <input id="enc-pass" type="password" maxlength="120" autocomplete="new-password" aria-label="Backup passphrase" placeholder="Backup passphrase">
    ${press('Set key', setKey, { id: 'enc-set' })}
  </div>
  <small>Write the passphrase down (8 characters or more): without it nobody can open an encrypted backup, not even you.</small>
  <div class="line">
    ${press('Snapshot now', snapshot, { id: 'enc-snap' })}${press('Download latest', download, { id: 'enc-dl' })}
    ${press('List backups', list.load, { id: 'enc-list' })}
  </div>
  <p id="enc-status" class="hint" role="status">${status}</p>
  <div id="enc-list-box">${list.show((all) => html`<ul>${all.slice(0, SHOWN).map(row)}</ul>`, 'No backups yet — Snapshot now first.')}</div>`
