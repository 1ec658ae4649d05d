/** Beneath the messages: the call of the main window, and how this window looks and stands. */
import { html, nothing } from 'lit-html'
import { HeadphoneOff, MicOff } from 'lucide'
import type { WidgetVoiceState } from '../../../common/bridge.ts'
import { type Drawing, iconButton } from '../../page/icons.ts'
import { complain, forgetPainted, voiceChannels } from './conversation.ts'
import { keep, kept, type WidgetSettings } from './kept.ts'

/**
 * Shared, mutable state that the templates below read afresh at each drawing; changing it draws
 * nothing by itself. A null `voice` reads as not being in a call.
 */
export const panels = { voice: null as WidgetVoiceState | null, settingsOpen: false }

/**
 * Does nothing until `panelsDrawnBy` hands over the real drawing; a setting changed before that is
 * kept and applied, but not redrawn.
 */
let paint = () => {}
export const panelsDrawnBy = (draw: () => void) => {
  paint = draw
}

/**
 * Looked up at each use and may be undefined, so every caller has to cope without it.
 */
const bridge = () => globalThis.brimlakeWidget

const ELSEWHERE = {
  join: 'Voice lives in the main app — open Brimlake to join',
  other: 'Voice controls live in the main app window',
}

/** The call lives in the main window. */
export function command(op: string, arg: string | null = null) {
  // Without the bridge nothing can be sent, so the answer is a hint, worded differently for
  // joining. With it, the command is sent and forgotten: a rejection is swallowed, and the buttons
  // change only once `panels.voice` does and the panel is drawn again.
  const widget = bridge()
  if (!widget) return complain(op === 'join' ? ELSEWHERE.join : ELSEWHERE.other, true)
  return void widget.voiceCmd(op, arg).catch(() => {})
}

function join() {
  // A list without channels has an empty value, and then no command goes out.
  const channel = document.querySelector<HTMLSelectElement>('#voice-pick')?.value
  if (channel) command('join', channel)
}

function callWords() {
  // The default covers only a missing name, so `||` further down catches an empty one too: in a
  // call with name '' and muted, this gives "in a call · muted".
  const { channelName = '', deafened, inVoice, muted } = panels.voice ?? {}
  if (!inVoice) return 'not in voice'
  return `${channelName || 'in a call'}${muted ? ' · muted' : ''}${deafened ? ' · deafened' : ''}`
}

const control = (drawing: Drawing, words: string, op: string, isOn = false) =>
  iconButton(drawing, words, () => command(op), isOn)

export const voicePanel = () => {
  const { deafened = false, muted = false } = panels.voice ?? {}
  return html`
    <section id="voice">
      <p><b>🎙️ Voice</b> <span id="voice-status" role="status">${callWords()}</span></p>
      <div class="bar">
        <select id="voice-pick" aria-label="Voice channel" title="Voice channel">
          ${voiceChannels().map(({ id, name }) => html`<option value=${id}>${name}</option>`)}
        </select>
        <button type="button" title="Join from the main app" @click=${join}>Join</button>
        ${control(muted ? MicOff : 'mic', 'Mute', 'mute', muted)}
        ${control(deafened ? HeadphoneOff : 'headphones', 'Deafen', 'deafen', deafened)}
        ${control('logOut', 'Leave', 'leave')}
      </div>
    </section>`
}

const DOCKS = { tl: '↖', mt: '⬆', tr: '↗', ml: '⬅', mr: '➡', bl: '↙', mb: '⬇', br: '↘' }
const QUALITIES = { '144p': '144p (lowest)', '240p': '240p', orig: 'Original', off: 'Off (links)' }

/**
 * The order matters: `applyLook` and the drawing both read `kept`, so the new values have to be in
 * it first.
 */
function change(own: Partial<WidgetSettings>) {
  keep(own)
  applyLook()
  paint()
}

/** Every message is drawn anew. */
function changeContent(own: Partial<WidgetSettings>) {
  change(own)
  forgetPainted()
}

export function applyLook() {
  const { style } = document.documentElement
  // `op` is a percentage and CSS takes a fraction: 92 becomes `rgb(8 9 15 / 0.92)`. The slider
  // keeps it between 35 and 100, so the ground cannot be made to vanish.
  style.setProperty('--ground', `rgb(8 9 15 / ${(kept.op / 100).toFixed(2)})`)
  // An empty colour means the usual one. The colour field in the settings repeats this same value,
  // since such a field cannot show an empty one; change both together.
  style.setProperty('--ink', kept.color || '#eef1ff')
  style.setProperty('--glow', kept.glow ? `0 0 10px ${kept.glowc}` : 'none')
}

/**
 * If there is no bridge, the optional chain skips the `catch` as well, and nothing happens. A
 * refusal by the bridge is dropped, and the wish stays in `kept`.
 */
export const place = () =>
  void bridge()
    ?.dock(kept.dock)
    .catch(() => {})
export const stayOnTop = () =>
  void bridge()
    ?.top(kept.top)
    .catch(() => {})

/**
 * `currentTarget` is set only while the event is being handled, so this must be called straight
 * from the handler, not after an await.
 */
const writtenIn = ({ currentTarget }: Event) =>
  currentTarget instanceof HTMLInputElement || currentTarget instanceof HTMLSelectElement ? currentTarget.value : ''
const isTicked = ({ currentTarget }: Event) => currentTarget instanceof HTMLInputElement && currentTarget.checked

/**
 * The spot is saved and marked as pressed before the window is asked to move, so it is remembered
 * even where no bridge exists.
 */
function dock(spot: string) {
  change({ dock: spot })
  place()
}

/**
 * The value of a select is just a string; the comparisons narrow it to the four that `vq` allows,
 * and anything else is ignored. A new quality needs adding here, in `QUALITIES` and in
 * `WidgetSettings`.
 */
const quality = () => html`
  <label>Video quality
    <select @change=${(event: Event) => {
      const vq = writtenIn(event)
      if (vq === '144p' || vq === '240p' || vq === 'orig' || vq === 'off') changeContent({ vq })
    }}>
      ${Object.entries(QUALITIES).map(([own, words]) => html`<option value=${own} ?selected=${own === kept.vq}>${words}</option>`)}
    </select>
  </label>`

const chatMode = (mode: WidgetSettings['mode'], words: string) => html`
  <button type="button" aria-pressed=${kept.mode === mode} @click=${() => changeContent({ mode })}>${words}</button>`

/**
 * Sliders and colour fields get `.defaultValue` because every input event redraws the panel: once
 * someone has moved a control, its default no longer touches its value, so a drag is not
 * disturbed. Picking a glow colour also switches the glow on, and the redraw ticks its box through
 * `.checked`. The quality choice appears in enhanced mode only.
 */
export const settingsPanel = () =>
  panels.settingsOpen
    ? html`
      <section id="looks">
        <b>Dock spot (remembered)</b>
        <div class="docks">
          ${Object.entries(DOCKS).map(
            ([spot, sign]) => html`
              <button type="button" data-spot=${spot} aria-label=${`Dock ${spot}`} aria-pressed=${spot === kept.dock} @click=${() => dock(spot)}>${sign}</button>`,
          )}
        </div>
        <label>Transparency
          <input type="range" min="35" max="100" step="1" .defaultValue=${String(kept.op)} @input=${(event: Event) => change({ op: Number(writtenIn(event)) })}>
          <output>${kept.op}%</output>
        </label>
        <label>Text color
          <input type="color" .defaultValue=${kept.color || '#eef1ff'} @input=${(event: Event) => change({ color: writtenIn(event) })}>
          <button type="button" @click=${() => change({ color: '' })}>Default</button>
        </label>
        <label>Username glow
          <input type="checkbox" .checked=${kept.glow} @change=${(event: Event) => change({ glow: isTicked(event) })}>
          <input type="color" aria-label="Glow color" .defaultValue=${kept.glowc} @input=${(event: Event) => change({ glowc: writtenIn(event), glow: true })}>
        </label>
        <label>Always on top
          <input type="checkbox" .checked=${kept.top} @change=${(event: Event) => {
            change({ top: isTicked(event) })
            stayOnTop()
          }}>
        </label>
        <small>stays over games + taskbar (exclusive-fullscreen still wins — OS rule)</small>
        <b>Chat mode</b>
        <div class="bar">${chatMode('simple', '📝 Simple')}${chatMode('enhanced', '✨ Enhanced')}</div>
        <small>Simple = text only (lowest resources). Enhanced = images, emoji, tap-to-load video + audio.</small>
        ${kept.mode === 'enhanced' ? quality() : nothing}
        <small>Tip: lock (🔒) when playing, Ctrl+Shift+F anytime</small>
      </section>`
    : nothing
