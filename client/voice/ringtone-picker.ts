/** Choosing what a ring sounds like, with ringtones of one's own. */
import './ringtones.css'
import { html } from 'lit-html'
import { Play, Square } from 'lucide'
import { uploadFetch } from '../media/upload.ts'
import { confirmModal } from '../page/dialogs.ts'
import { icon, iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import {
  type CustomRing,
  customRings,
  isRing,
  RINGTONE_CATALOG,
  ringBurst,
  saveCustomRings,
  stopRingAudio,
} from './ringtones.ts'

/**
 * 5,242,880 bytes. A file of exactly that size still passes, as the check asks for more.
 */
const LARGEST = 5 * 2 ** 20
const LONGEST_NAME = 30
const SEASONAL = 'Seasonal (auto — haunted bells in Oct, jingle in Dec)'

/**
 * Stops first, because `ringBurst` leaves a tone that is still playing alone and merely answers
 * when the next is due; without that, a newly chosen tone wouldn't be heard. It plays one burst of
 * whatever is stored, so `choose` has to come before it.
 */
function preview() {
  stopRingAudio()
  ringBurst('in')
}

function choose(id: string) {
  lsSet('bm_ring', id)
  repaint()
}

function pick({ target }: Event) {
  if (!(target instanceof HTMLSelectElement)) return
  choose(target.value)
  preview()
  toast(`Ringtone → ${target.selectedOptions[0]?.text}`)
}

async function addMine({ currentTarget }: Event) {
  const field = document.querySelector<HTMLInputElement>('#ring-upload')
  const [file] = field?.files ?? []
  if (!field || !file) return toast('Pick an audio file first')
  if (file.size > LARGEST) return toast('⚠️ 5MB max — trim it first')
  const sent = await attempt(() => uploadFetch(file, { kind: 'ring' }), currentTarget)
  if (!sent) return
  // The prefix keeps it apart from the catalogue's ids, none of which begins with `cu_`.
  const id = `cu_${Date.now().toString(36)}`
  // Drops the last ending alone: `my.song.mp3` becomes `my.song`. A file called just `.mp3` leaves
  // nothing, and gets the stock name.
  const name = file.name.replace(/\.[^.]*$/, '').slice(0, LONGEST_NAME) || 'My tone'
  // Goes at the end, since saving keeps the last 20: a 21st pushes out the oldest. It must be
  // saved before it is chosen and played, as `isRing` and `ringBurst` look it up in the stored
  // list.
  saveCustomRings([...customRings(), { id, name, url: sent.url }])
  // Emptied so that pressing the button again asks for a file, and doesn't add the same one twice.
  field.value = ''
  choose(id)
  preview()
  toast('🎵 Your ringtone is live')
}

async function remove({ id, name }: CustomRing) {
  const words = html`Delete <b>${name}</b> from your picker? (The file stays on the server)`
  if (!(await confirmModal('Remove ringtone?', words, 'Remove'))) return
  saveCustomRings(customRings().filter((own) => own.id !== id))
  // Chosen anew even when another tone was removed, because `choose` also repaints the list.
  // Whoever removes the tone in use goes back to the seasonal one.
  choose(lsGet('bm_ring') === id ? 'seasonal' : (lsGet('bm_ring') ?? 'seasonal'))
}

const row = (ring: CustomRing) => {
  const play = () => {
    choose(ring.id)
    preview()
  }
  return html`
    <li><span dir="auto">${label(`🎵 ${ring.name}`)}</span>
      ${iconButton(Play, `Play ${ring.name}`, play)}${iconButton('remove', 'Remove this ringtone', () => remove(ring))}</li>`
}

export const ringtoneSection = () => {
  const stored = lsGet('bm_ring') ?? 'seasonal'
  // A stored id may have lost its tone, for instance when newer uploads pushed it out. `ringId`
  // then rings by season too, so the picker shows what will be heard.
  const chosen = isRing(stored) ? stored : 'seasonal'
  const option = (id: string, name: string) => html`<option value=${id} ?selected=${id === chosen}>${name}</option>`
  const mine = customRings()
  return html`
    <section>
      <h3>Ringtone</h3>
      <label class="field"><span>When someone calls, and while you call</span>
        <select id="set-ring" @change=${pick}>
          ${option('seasonal', SEASONAL)}
          ${[...RINGTONE_CATALOG].map(([id, { name }]) => option(id, name))}
          ${mine.map(({ id, name }) => option(id, `🎵 ${name}`))}
        </select>
      </label>
      <div class="ring-tools">
        <button type="button" id="ring-test" class="small" @click=${preview}>${icon(Play)}Preview</button>
        <button type="button" id="ring-stop" class="small" @click=${stopRingAudio}>${icon(Square)}Stop</button>
      </div>
      <div class="ring-tools">
        <input type="file" id="ring-upload" accept="audio/*" aria-label="A tone of your own">
        <button type="button" id="ring-upload-go" class="small" @click=${addMine}>Add mine</button>
      </div>
      <ul id="custom-rings">${mine.map(row)}</ul>
      <p class="hint">Your tones (5MB max each) — playable by you everywhere, removable anytime.</p>
    </section>`
}
