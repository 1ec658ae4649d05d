/** One's data and one's device: taken along, brought back, measured, cleared, and the app installed on it. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { installApp, isInstallable, isInstalled } from '../page/installing.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { saveFile } from '../page/save-file.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { press } from './admin/controls.ts'

/**
 * Gathers what a user can do with their data on this device: download it, restore it from a file,
 * measure the storage, clear it and install the app. The actions stand apart from each other. Only
 * measure() leaves a result behind, in `measured`, which the section shows at the next drawing.
 */
async function exportData() {
  const data = await api<object>('GET', '/api/auth/takeout')
  const file = new Blob([JSON.stringify(data, null, 2)], { type: 'application/json' })
  saveFile(file, 'brimlake-takeout.json')
  toast('💾 Full takeout downloaded (profile + messages + DMs + friends + servers, no secrets)')
}

/**
 * A rough test before anything is sent: one of the two keys is enough. Null is ruled out by name
 * because its typeof is 'object' too, and `in` would throw on it.
 */
const isTakeout = (data: unknown) =>
  typeof data === 'object' && data !== null && ('profile' in data || 'exportedAt' in data)

async function importData({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  // The file is taken out first, since emptying the field also empties its list.
  const [file] = target.files ?? []
  // So that the same file can be chosen again.
  target.value = ''
  if (!file) return
  try {
    // Text that is not JSON throws here and ends in the catch below, like a failed call.
    const takeout: unknown = JSON.parse(await file.text())
    if (!isTakeout(takeout)) return toast('That is not a Brimlake takeout file')
    const { restored } = await api<{ restored: string[] }>('POST', '/api/auth/takeout/import', { takeout })
    toast(restored.length ? `Restored: ${restored.join(', ')}` : 'Nothing to restore (file had no profile fields)')
  } catch (error) {
    // This runs straight from a change event, without attempt() around it, so it has to report its
    // own failures.
    toast(`Import failed: ${wordsOf(error)}`)
  }
}

/**
 * Kept outside the drawing, so the line survives repaints. It is empty until the first
 * measurement.
 */
let measured = ''

/**
 * Counts in units of 1024 × 1024 bytes: 1,572,864 bytes are 1.5 and round to 2. A missing figure
 * counts as 0.
 */
const megabytes = (bytes = 0) => Math.round(bytes / 1_048_576)

async function measure() {
  try {
    // Strings are counted at two bytes for each UTF-16 unit: a key of 10 and a value of 502 make
    // 1,024 bytes, shown as 1 KB.
    const bytes = Object.entries(localStorage).reduce((sum, [key, value]) => sum + (key.length + value.length) * 2, 0)
    // Where the browser offers no estimate this is undefined, and only the local part is shown.
    const whole = await navigator.storage?.estimate?.()
    const browser = whole ? ` · Browser: ${megabytes(whole.usage)} MB of ${megabytes(whole.quota)} MB` : ''
    measured = `Local: ${Math.round(bytes / 1_024)} KB${browser}`
  } catch {
    measured = 'Could not measure.'
  }
  repaint()
}

/** Who is signed in where, and which device this is. */
const STAYS = ['brimlake_token', 'bm_server_url', 'bm_device_id']

async function clearCache() {
  const text = 'Removes cached settings, drafts and offline data on THIS device. Your account is untouched.'
  if (!(await confirmModal('Clear cache?', text, 'Clear'))) return
  // Read before the storage is cleared, as these values could not be had afterwards.
  const kept = STAYS.map((key) => [key, lsGet(key)] as const)
  localStorage.clear()
  // Null means that the key was not there, so it is not written back.
  for (const [key, value] of kept) if (value !== null) lsSet(key, value)
  // The caches object is absent in some contexts, such as pages not served over HTTPS. Then there
  // is nothing to go through.
  for (const name of (await globalThis.caches?.keys()) ?? []) await caches.delete(name)
  toast('🧹 Cache cleared')
}

const installHint = () => {
  // The order counts: an installed app on an iPhone should get this answer, not the hint on how to
  // install.
  if (isInstalled()) return 'Running as installed app ✅'
  if (/iPhone|iPad|iPod/.test(navigator.userAgent)) return 'iPhone/iPad: Share → Add to Home Screen to install.'
  return 'Android/desktop Chrome/Edge: the Install button appears here when installable.'
}

/**
 * The file field is hidden, so the visible button passes its click on to it.
 */
const chooseFile = () => document.getElementById('takeout-file')?.click()

export const dataSection = () => html`
  <section id="data">
    <h3>${label('💾 Your data', 'download')}</h3>
    <div class="line">
      ${press('Download my data (JSON)', exportData, { id: 'export-data' })}
      <button type="button" id="takeout-import-btn" @click=${chooseFile}>Import takeout…</button>
      <input type="file" id="takeout-file" accept="application/json" hidden @change=${importData}>
      ${press('Storage use', measure, { id: 'storage-info' })}
      ${press('Clear cache', clearCache, { id: 'cache-clear' })}
      <button type="button" id="pwa-install" class="main" ?hidden=${!isInstallable()} @click=${() => attempt(installApp)}>${label('📲 Install Brimlake app', 'phone')}</button>
    </div>
    <small id="storage-line">${measured}</small>
    <small id="pwa-hint">${installHint()}</small>
  </section>`
