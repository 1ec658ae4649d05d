/** What is heard of someone: a greeting as they join a call, and how their name is said. And what answers while they are away. */
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { uploadFetch } from '../media/upload.ts'
import { fieldsOf, fill } from '../page/fields.ts'
import { attempt, toast } from '../page/notices.ts'
import { ent, S } from '../page/state.ts'
import { saveSelf } from '../people/own.ts'
import { isPlayable } from './song-tracks.ts'
import { fileButton } from './upload-button.ts'

/**
 * The prefix goes before each field's id: what is drawn below as "pronun-url" is emptied in
 * dropName as "set-pronun-url", so the two must change together.
 */
const { line } = fieldsOf('set')

const AUDIO = { accept: 'audio/*', drawing: 'music' } as const
const KB = 1_000

async function takeIntro(file: File) {
  // Both limits are in bytes. 512 * KB is 512,000, which is 500 times 1,024, hence the "500 KB" in
  // words. The check comes before the upload, so an oversized file costs no transfer.
  const [most, words] = ent().includes('intro_plus') ? [2_097_152, '2 MB'] : [512 * KB, '500 KB']
  if (file.size > most) return toast(`⚠️ Keep intros under ${words} (Intro Plus raises it)`)
  const sent = await attempt(() => uploadFetch(file, { kind: 'intro' }))
  // A failed upload leaves `sent` undefined, which passes through here and ends the work at the
  // next line without a second notice.
  const saved = sent && (await saveSelf({ voiceIntro: sent.url }))
  if (!saved) return
  // A save can succeed without the clip being taken. Only the same address coming back in the
  // answer proves that it was.
  if (saved.voiceIntro !== sent.url) return toast('⚠️ upload rejected — audio only')
  if (sent.converted) toast('🔧 Audio normalized to MP3 for playback')
  toast('🎙️ Voice intro set')
}

async function dropIntro({ currentTarget }: Event) {
  // An empty text stands for "no intro": the form shows "none" and disables the button for it.
  if (await saveSelf({ voiceIntro: '' }, currentTarget)) toast('Intro removed')
}

async function takeName(file: File) {
  // Only a warning, judged by the file's name. The upload goes ahead all the same.
  if (!isPlayable(file.name)) toast('⚠️ That format lists but browsers cannot play it (use mp3/wav/ogg/m4a/mp4).')
  const sent = await attempt(() => uploadFetch(file))
  const saved = sent && (await saveSelf({ pronun: sent.url }))
  if (saved) toast(saved.pronun === sent.url ? '✅ Pronunciation set 🔊' : '⚠️ upload rejected')
}

async function dropName({ currentTarget }: Event) {
  if (!(await saveSelf({ pronun: '' }, currentTarget))) return
  // The address field is emptied only once the save has succeeded, so a failure leaves what was
  // typed there.
  fill('set-pronun-url')
  toast('Cleared')
}

async function setAnswers({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  const { checked } = target
  if (await saveSelf({ dmAuto: checked }))
    toast(checked ? '💤 Auto-replies on — your status answers DMs' : '💤 Auto-replies off')
  // Runs after a failed save too. The box is set back to what the user's record holds, so it can't
  // go on showing a choice that was not saved.
  target.checked = !!S.user?.dmAuto
}

export const clipsForm = ({ voiceIntro, pronun, dmAuto }: SelfUser) => html`
  <div class="clip">
    <div><b>Voice intro clip</b><small>3s greeting, played for the room when you join voice (<span id="set-intro-state">${voiceIntro ? 'set ✅' : 'none'}</span>)</small></div>
    ${fileButton('set-intro-file', 'Upload', takeIntro, AUDIO)}
    <button type="button" class="quiet" id="set-intro-clear" ?disabled=${!voiceIntro} @click=${dropIntro}>Remove intro</button>
  </div>
  <div class="clip">
    <div><b>Name pronunciation</b><small>Short voice clip — plays on your profile</small></div>
    ${fileButton('set-pronun-file', 'Upload', takeName, AUDIO)}
    <button type="button" class="quiet" id="set-pronun-clear" ?disabled=${!pronun} @click=${dropName}>Clear</button>
  </div>
  ${line('pronun-url', 'or paste audio URL', pronun.startsWith('http') ? pronun : '', { most: 500, hint: 'https://…mp3' })}
  <label class="choice"><input type="checkbox" class="switch" id="set-dmauto" .checked=${!!dmAuto} @change=${setAnswers}>
    <span>Status auto-replies in DMs<small>your status answers while you are away (uses DM greeting)</small></span></label>`
