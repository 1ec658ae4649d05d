/** Which microphone and which speaker, and how loud: a small panel above the call's controls. */
import { html, nothing } from 'lit-html'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { call } from './call.ts'
import { checkMicStillThere, setInputVolume, switchMic } from './microphone.ts'
import { applyAudioOut, audioPrefs } from './output.ts'
import { knownServer, preferServer, prefersServer } from './provider.ts'

/**
 * Keeps the latest list of the browser's devices and whether the panel is open, and draws the
 * panel from both and from the stored preferences. Most handlers write the choice to local storage
 * first and only then have the sound set anew, so that order matters. followDevices ties the panel
 * to the Escape key and to devices that come and go.
 */
let devices: readonly MediaDeviceInfo[] = []
let isOpen = false

export async function refreshAudioDevices() {
  // Browsers leave mediaDevices out on pages without a secure context. That and a refused listing
  // both end as an empty list.
  devices = (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? []
  repaint()
}

export function toggleDevices() {
  isOpen = !isOpen
  // Not awaited: the panel opens at once with the list from last time, and refreshAudioDevices
  // repaints when the new one is there.
  if (isOpen) refreshAudioDevices()
  repaint()
}

function closeByKey({ key }: KeyboardEvent) {
  // Without the check for isOpen, Escape would open a closed panel, as toggleDevices only flips.
  if (key === 'Escape' && isOpen) toggleDevices()
}

export const areDevicesOpen = () => isOpen

/**
 * Before permission is given, browsers list devices with an empty id. Such an option would be the
 * same as "System default", so they are dropped.
 */
const ofKind = (kind: MediaDeviceKind) => devices.filter((device) => device.kind === kind && device.deviceId)

/** Both ends of one headset share a group. */
const isHeadset = ({ groupId }: MediaDeviceInfo) =>
  !!groupId &&
  (['audioinput', 'audiooutput'] as const).every((kind) => ofKind(kind).some((own) => own.groupId === groupId))

/**
 * A device without a label is counted within its kind: the second microphone becomes "Microphone
 * 2".
 */
const options = (kind: MediaDeviceKind, name: string, stored: string) => html`
  <option value="">System default</option>
  ${ofKind(kind).map(
    (device, i) => html`
      <option value=${device.deviceId} ?selected=${device.deviceId === stored}>${device.label || `${name} ${i + 1}`}${isHeadset(device) ? ' 🎧' : ''}</option>`,
  )}`

/**
 * An empty answer is also the value of "System default".
 */
const chosenIn = ({ currentTarget }: Event) =>
  currentTarget instanceof HTMLInputElement || currentTarget instanceof HTMLSelectElement ? currentTarget.value : ''

async function chooseOutput(event: Event) {
  const id = chosenIn(event)
  lsSet('bm_out_device', id)
  // An element that is never played tries the output first, so that a refusal can be told before
  // applyAudioOut deals with the real sound.
  const probe = new Audio()
  if (!id) toast('🔈 Back to system default')
  else if ('setSinkId' in probe)
    await probe.setSinkId(id).then(
      () => toast('🔈 Output device set'),
      () => toast('⚠️ This browser refused that output — staying on system default'),
    )
  applyAudioOut()
}

function turnOutput(event: Event) {
  lsSet('bm_out_volume', chosenIn(event))
  applyAudioOut()
}

function turnInput(event: Event) {
  lsSet('bm_in_volume', chosenIn(event))
  // Read back through audioPrefs instead of taken from the event, so that the slider's text passes
  // through the same reading as at any other time.
  setInputVolume(audioPrefs().inv)
}

interface Profile {
  name: string
  /** Whether the browser cleans up what the microphone picks up. */
  cleans?: boolean
  /**
   * Left out, it keeps the sensitivity that is already stored.
   */
  sensitivity?: number
}

/**
 * The keys are what gets stored in bm_in_profile, so renaming one would orphan the choice of
 * whoever has it.
 */
const PROFILES: Readonly<Record<string, Profile>> = {
  custom: { name: 'Custom' },
  clear: { name: 'Clear (filter + suppress)', cleans: true },
  raw: { name: 'Raw (no processing)', cleans: false },
  aggressive: { name: 'Aggressive (max cleanup)', cleans: true, sensitivity: 55 },
}

function chooseProfile(event: Event) {
  const id = chosenIn(event)
  // An unknown id yields an empty profile: it is stored, but changes neither the clean-up nor the
  // sensitivity.
  const { cleans, sensitivity } = PROFILES[id] ?? {}
  lsSet('bm_in_profile', id)
  // Compared with undefined because false is a choice too: raw turns echo and noise handling off,
  // while custom leaves both alone.
  if (cleans !== undefined) Object.assign(call, { echo: cleans, noise: cleans })
  if (sensitivity) lsSet('bm_sens', String(sensitivity))
  toast(id === 'custom' ? '🎙️ Custom input — your toggles rule' : `🎙️ Profile: ${id} (rejoin voice to fully apply)`)
  repaint()
}

/**
 * Dragging calls turn at every step, but the notice comes once, on release. Setting defaultValue
 * rather than value means that a repaint does not pull back a slider that was already moved.
 */
const volume = (id: string, words: string, value: number, turn: (event: Event) => void, said: string) => html`
  <label class="field"><span>${words}</span>
    <input id=${id} type="range" min="0" max="100" .defaultValue=${String(value)} @input=${turn} @change=${(event: Event) => toast(`${said} ${chosenIn(event)}%`)}>
  </label>`

function prefer({ target }: Event) {
  const on = target instanceof HTMLInputElement && target.checked
  preferServer(on)
  toast(on ? 'LiveKit SFU preferred (when the host enabled it)' : 'Mesh P2P forced for your calls')
}

/** It counts from the next call on. */
const serverChoice = () => html`
  <label class="choice"><input type="checkbox" class="switch" id="set-livekit" .checked=${prefersServer()} @change=${prefer}>Prefer LiveKit SFU in big rooms</label>
  <p class="hint">${
    knownServer()
      ? 'LiveKit SFU is ON on this host — big rooms route through it, small calls stay mesh-fast. E2EE always uses mesh.'
      : 'Mesh P2P default · host can add LiveKit SFU (LIVEKIT_URL/KEY/SECRET)'
  }</p>`

function openVoiceSettings() {
  // Closes the panel, which can only be open when its own button is pressed.
  toggleDevices()
  openScreen('settings', 'voice')
}

export const devicePanel = () => {
  if (!isOpen) return nothing
  const { out, vol, in: input, inv, prof } = audioPrefs()
  // Browsers withhold labels until the microphone is allowed, so the first microphone's label
  // answers for all.
  const isNamed = !!ofKind('audioinput')[0]?.label
  return html`
    <div id="audio-pop" class="floating" role="group" aria-label="Output device + volume">
      <label class="field"><span>Output Device</span><select id="audio-out" @change=${chooseOutput}>${options('audiooutput', 'Speaker', out)}</select></label>
      ${volume('audio-vol', 'Output Volume', vol, turnOutput, '🔈 Output volume')}
      <label class="field"><span>Input Device</span><select id="audio-in" @change=${(event: Event) => switchMic(chosenIn(event))}>${options('audioinput', 'Microphone', input)}</select></label>
      ${volume('audio-invol', 'Input Volume', inv, turnInput, '🎙️ Input volume')}
      <label class="field"><span>Input Profile</span>
        <select id="audio-profile" @change=${chooseProfile}>
          ${Object.entries(PROFILES).map(([id, { name }]) => html`<option value=${id} ?selected=${id === prof}>${name}</option>`)}
        </select>
      </label>
      ${serverChoice()}
      <button type="button" id="audio-settings" @click=${openVoiceSettings}>${label('⚙️ Voice Settings')}</button>
      ${isNamed ? nothing : html`<p class="hint">Names hidden until mic permission is granted — join voice once to unlock them.</p>`}
    </div>`
}

export function followDevices() {
  addEventListener('keydown', closeByKey)
  navigator.mediaDevices?.addEventListener('devicechange', () => {
    // A closed panel needs no new list, since opening it reads one. The microphone in use is
    // checked either way.
    if (isOpen) refreshAudioDevices()
    checkMicStillThere().catch(() => {})
  })
}
