/** Reading and moving: what makes the page easier on eyes and nerves. */
import { html } from 'lit-html'
import { LANG_TTS } from '../page/languages.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { ent, S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { keptSwitch, settingSwitch } from './switches.ts'
import { translationMode } from './translation-mode.ts'

/**
 * The first of each pair is what is stored under cvd. The empty one stands for ordinary colors,
 * and a setting that was never made is treated as empty when the list marks its choice.
 */
const EYES = [
  ['', 'Standard'],
  ['deutan', 'Green-weak (deutan)'],
  ['protan', 'Red-weak (protan)'],
  ['tritan', 'Blue-weak (tritan)'],
] as const

function chooseAid({ target }: Event) {
  // An event's target is typed only as a general target. The check narrows it so that value can be
  // read.
  if (!(target instanceof HTMLSelectElement)) return
  changeSettings({ cvd: target.value })
  toast(target.value ? '👁 Color-vision aid on' : '👁 Standard colors')
}

/**
 * The automatic choice has an empty value and is stored as undefined. No language then matches in
 * the list, so its first option remains the selected one.
 */
const speakIn = ({ target }: Event) =>
  target instanceof HTMLSelectElement && changeSettings({ ttsLang: target.value || undefined })

/**
 * Takes the storage key first and returns the handler, so one function serves both voice and
 * speed. These two go to storage under their own keys, while the language above goes through
 * changeSettings.
 */
const keep =
  (key: string) =>
  ({ target }: Event) => {
    // The value is kept as text: moving the slider to 1.3 stores "1.3". The change event comes
    // when the slider is let go, so dragging does not write at each step.
    if (target instanceof HTMLSelectElement || target instanceof HTMLInputElement) lsSet(key, target.value)
  }

/** Browsers learn of their voices some time after the page has opened. */
const voices = () => globalThis.speechSynthesis?.getVoices() ?? []
// Registered once, when this module is loaded, and never removed. Without it a voice list drawn
// too early could stay empty. The optional chaining covers browsers that have no speech synthesis.
globalThis.speechSynthesis?.addEventListener('voiceschanged', repaint)

const ownVoice = () => {
  // Without this entitlement the two controls are still drawn, with their kept values, but
  // disabled; the hint below them changes to match.
  const isTheirs = ent().includes('tts_t2')
  // The voice is remembered by name. If the browser does not offer that name, no option is marked
  // and the system default shows.
  const chosen = lsGet('bm_tts_voice') ?? ''
  // The slider gets its kept speed as defaultValue. That moves it only until the person has
  // touched it, so a repaint does not pull it back; with nothing kept it starts at 1, within its
  // range of 0.5 to 2.
  return html`
    <label class="field">
      <span>Read-aloud voice</span>
      <select id="set-tts-voice" ?disabled=${!isTheirs} @change=${keep('bm_tts_voice')}>
        <option value="">System default</option>
        ${voices().map(({ name, lang }) => html`<option value=${name} ?selected=${name === chosen}>${name} (${lang})</option>`)}
      </select>
    </label>
    <label class="field">
      <span>Read-aloud speed</span>
      <input type="range" id="set-tts-rate" min="0.5" max="2" step="0.1" ?disabled=${!isTheirs} .defaultValue=${lsGet('bm_tts_rate') ?? '1'} @change=${keep('bm_tts_rate')}>
    </label>
    <small id="set-tts-hint">${isTheirs ? 'Voice + speed active on Read Aloud.' : 'Voice + speed need TTS Tier 2 (💎 Shop).'}</small>`
}

/**
 * Calls the voice controls anew at each drawing, so the list follows what the browser offers at
 * that moment. The translation control receives only the names of the languages, not their codes.
 */
export const pane = () => html`
  <section>
    ${settingSwitch('set-motion', 'Reduce motion', 'motion')}
    ${settingSwitch('set-contrast', 'High contrast', 'contrast')}
    ${keptSwitch('bm_bursts', 'set-bursts', 'Send bursts', ['🎉 Send bursts on', '🎉 Send bursts off'])}
    ${keptSwitch('bm_autoscroll', 'set-autoscroll', 'Auto-scroll to the newest message', ['⬇️ Auto-scroll ON — new messages pin to newest', '⏸️ Auto-scroll OFF — you control the scroll'])}
  </section>
  <section>
    <label class="field">
      <span>Color vision</span>
      <select id="set-cvd" @change=${chooseAid}>
        ${EYES.map(([value, words]) => html`<option value=${value} ?selected=${value === (S.settings.cvd ?? '')}>${words}</option>`)}
      </select>
    </label>
    <label class="field">
      <span>Read-aloud language</span>
      <select id="set-tts-lang" @change=${speakIn}>
        <option value="">Auto (match screen)</option>
        ${LANG_TTS.map(([value, words]) => html`<option value=${value} ?selected=${value === S.settings.ttsLang}>${words}</option>`)}
      </select>
    </label>
    ${ownVoice()}
    ${translationMode(LANG_TTS.map(([, words]) => words))}
  </section>`
