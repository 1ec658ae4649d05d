/** What the person sets once about their voice: a pane of the settings. */
import { html, nothing } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { isStaff } from '../places/rights.ts'
import { call } from './call.ts'
import { testMicrophone } from './echo-booth.ts'
import { callOffers } from './offers.ts'
import { pttDelay, pttKey } from './push-to-talk.ts'
import { ringtoneSection } from './ringtone-picker.ts'
import { setStreamer } from './streamer.ts'

/**
 * Draws the voice settings and hands each change to its handler as it is made, with no save step.
 * Depending on the setting, the new value goes to a field of call, to this device's storage, or
 * through changeSettings. openVoicePane loads the offers from which regions fills its list, and
 * voicePane puts the sections together from the current values.
 */
const toggle = (id: string, words: string, isOn: boolean, turn: (on: boolean) => void) => {
  const change = ({ target }: Event) => {
    turn(target instanceof HTMLInputElement && target.checked)
    // Comes after turn, so that the new paint reads the changed value.
    repaint()
  }
  return html`<label class="choice"><input type="checkbox" class="switch" id=${id} .checked=${isOn} @change=${change}>${words}</label>`
}

const typedIn = ({ target }: Event) => (target instanceof HTMLInputElement ? target.value.trim() : '')

/**
 * An emptied field, or a typed blank that trimming removes, becomes Space, the same default that
 * pttKey has. The key is later compared with both code and key, ignoring case, so "v" and "KeyV"
 * both work.
 */
function setKey(event: Event) {
  const key = typedIn(event) || 'Space'
  lsSet('bm_ptt_key', key)
  toast(`📢 PTT key: ${key}`)
}

/**
 * The field on call is what wantsServer reads: while it is on, no media server is wanted. The
 * stored copy is "1" or "0".
 */
function setE2ee(on: boolean) {
  call.e2ee = on
  lsSet('bm_e2ee', on ? '1' : '0')
}

const showPath = (on: boolean) => changeSettings({ showVoicePath: on })

function setRegion({ target }: Event) {
  if (!(target instanceof HTMLSelectElement)) return
  call.region = target.value
  toast(`Voice region → ${call.region}`)
}

/**
 * While the offers have no value, the optional chain ends early and the select stays empty.
 */
const regions = () => html`
  <label class="field"><span>Voice region</span>
    <select id="set-region" @change=${setRegion}>
      ${callOffers.value?.voiceRegions.map(({ id, name, ping }) => html`<option value=${id} ?selected=${id === call.region}>${name} (${ping}ms)</option>`)}
    </select>
  </label>`

export const openVoicePane = () => callOffers.load()

/**
 * The text fields and the slider bind defaultValue, so a repaint doesn't overwrite what someone
 * has typed. The delay is stored as typed and limited only when read: 5000 is kept, but pttDelay
 * gives 2000.
 */
export const voicePane = () => html`
  <section>
    <h3>Microphone</h3>
    ${toggle('set-echo', 'Echo cancellation', call.echo, (on) => (call.echo = on))}
    ${toggle('set-noise', 'Noise suppression', call.noise, (on) => (call.noise = on))}
    <label class="field"><span>Sensitivity</span>
      <input id="set-sens" type="range" min="0" max="100" .defaultValue=${lsGet('bm_sens') ?? '25'} @input=${(event: Event) => lsSet('bm_sens', typedIn(event))}>
      <small>0 = off, higher = stricter noise gate</small>
    </label>
    <button type="button" id="echo-booth" @click=${testMicrophone}>${label('🎤 Echo booth: hear yourself')}</button>
  </section>
  <section>
    <h3>Push-to-talk</h3>
    <div class="two">
      <label class="field"><span>Key</span><input id="set-pttkey" autocomplete="off" .defaultValue=${pttKey()} @change=${setKey}></label>
      <label class="field"><span>Release delay (ms)</span><input id="set-pttdelay" type="number" min="0" max="2000" step="50" .defaultValue=${String(pttDelay())} @change=${(event: Event) => lsSet('bm_ptt_delay', typedIn(event))}></label>
    </div>
  </section>
  <section>
    <h3>Calls</h3>
    ${regions()}
    ${toggle('set-e2ee', 'E2EE all calls', call.e2ee, setE2ee)}
    ${toggle('set-streamer', 'Streamer mode', call.streamer, setStreamer)}
    ${isStaff() ? toggle('set-voicepath', 'Show connection path', !!S.settings.showVoicePath, showPath) : nothing}
  </section>
  ${ringtoneSection()}`
