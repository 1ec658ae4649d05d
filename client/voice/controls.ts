/** The call's controls: each by its key, so that a button, a menu and the desktop can run the same. */
import { html, nothing } from 'lit-html'
import {
  Aperture,
  AudioLines,
  Columns2,
  Hand,
  LayoutGrid,
  LayoutPanelLeft,
  Maximize,
  MonitorUp,
  PhoneOff,
  Radio,
  SlidersVertical,
  Video,
  VideoOff,
} from 'lucide'
import { type Drawing, icon, iconButton } from '../page/icons.ts'
import { ctxMenu } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { call, FILTERS, LAYOUTS, patchVoice, stageAudience, stateOf, takesPart } from './call.ts'
import { areDevicesOpen, toggleDevices } from './devices.ts'
import { applyMic } from './microphone.ts'
import { AUDIENCE, hearingIcon, hearingWords, micIcon, micWords, toggleDeafen, toggleMute } from './mute.ts'
import { toggleCamera, toggleScreen } from './pictures.ts'
import { leaveVoice } from './session.ts'

interface Control {
  icon: () => Drawing
  words: () => string
  run: () => unknown
  /** Whether it is on, for what stays on. */
  on?: () => boolean
  /** Not for those who only listen to a stage. */
  speaks?: true
  /** Drawn as a warning while it is on. */
  warns?: true
}

const next = <Value>(values: readonly Value[], now: Value) => values[(values.indexOf(now) + 1) % values.length]

function raiseHand() {
  const hand = !stateOf()?.hand
  patchVoice({ hand })
  toast(hand ? '✋ Hand raised — mods see you in the queue' : '✋ Hand lowered')
}

function togglePtt() {
  call.ptt = !call.ptt
  applyMic()
  toast(call.ptt ? '📢 Push-to-talk ON (hold Space in voice)' : '📢 PTT off (open mic)')
}

function toggleNoise() {
  call.noise = !call.noise
  toast(`✨ Noise suppression ${call.noise ? 'ON' : 'off'}`)
}

function toggleE2ee() {
  call.e2ee = !call.e2ee
  lsSet('bm_e2ee', call.e2ee ? '1' : '0')
  patchVoice({ e2ee: call.e2ee })
  toast(call.e2ee ? '🔐 E2EE ON — calls stay between browsers, never through a media server' : '🔓 E2EE off')
}

function turnLayout() {
  call.layout = next(LAYOUTS, call.layout) ?? 'grid'
  lsSet('bm_vclayout', call.layout)
  toast(html`🔲 Tile layout: <b>${call.layout}</b>`)
}

function turnFilter() {
  call.camFilter = next(FILTERS, call.camFilter) ?? ''
  toast(call.camFilter ? html`📷 Filter: <b>${call.camFilter}</b>` : '📷 Filters off')
}

async function popOut() {
  try {
    await document.querySelector('#voice-grid')?.requestFullscreen()
    toast('↗️ Voice grid fullscreen — Esc exits')
  } catch {
    toast('⚠️ Fullscreen blocked by the browser')
  }
}

const switched = (words: string, on: () => boolean) => () => `${words} ${on() ? '(ON)' : '(off)'}`

const LAYOUT_ICONS: Readonly<Record<(typeof LAYOUTS)[number], Drawing>> = {
  grid: LayoutGrid,
  focus: LayoutPanelLeft,
  split: Columns2,
}

const controls = {
  mute: { icon: micIcon, words: micWords, run: toggleMute, on: () => call.mute, speaks: true, warns: true },
  deafen: { icon: hearingIcon, words: hearingWords, run: toggleDeafen, on: () => call.deaf, warns: true },
  audio: {
    icon: () => SlidersVertical,
    words: () => 'Output device + volume',
    run: toggleDevices,
    on: areDevicesOpen,
  },
  hand: {
    icon: () => Hand,
    words: () => 'Raise hand (stages)',
    run: raiseHand,
    on: () => !!stateOf()?.hand,
  },
  ptt: {
    icon: () => Radio,
    words: switched('Push-to-talk (hold Space in voice)', () => call.ptt),
    run: togglePtt,
    on: () => call.ptt,
    speaks: true,
  },
  noise: {
    icon: () => AudioLines,
    words: switched('Noise suppression', () => call.noise),
    run: toggleNoise,
    on: () => call.noise,
  },
  e2ee: {
    icon: () => 'lock',
    words: switched('E2EE — media encrypted between browsers', () => call.e2ee),
    run: toggleE2ee,
    on: () => call.e2ee,
  },
  camera: {
    icon: () => (call.camera ? Video : VideoOff),
    words: () => 'Camera',
    run: toggleCamera,
    on: () => call.camera,
  },
  screen: {
    icon: () => MonitorUp,
    words: () => 'Share screen',
    run: toggleScreen,
    on: () => !!call.screenStream,
    speaks: true,
  },
  bg: { icon: () => Aperture, words: () => 'Video background', run: turnFilter, on: () => !!call.camFilter },
  vclayout: {
    icon: () => LAYOUT_ICONS[call.layout],
    words: () => 'Tile layout: grid/focus/split',
    run: turnLayout,
  },
  popout: { icon: () => Maximize, words: () => 'Fullscreen voice grid', run: popOut },
  leave: { icon: () => PhoneOff, words: () => 'End call', run: () => leaveVoice() },
} satisfies Record<string, Control>

export type ControlKey = keyof typeof controls

const controlOf = (key: ControlKey): Control => controls[key]

export async function voiceControl(which: ControlKey) {
  const { run, speaks } = controlOf(which)
  if (speaks && stageAudience()) return toast(AUDIENCE)
  await run()
  repaint()
}

const button = (key: ControlKey) => {
  const { icon: drawing, words, on, speaks, warns } = controlOf(key)
  if (speaks && stageAudience()) return nothing
  const isOn = on?.()
  return html`
    <button type="button" class="icon-button ${isOn ? 'vc-on' : ''}" data-control=${key} ?data-off=${warns && isOn}
      aria-label=${words()} data-tip=${words()} aria-pressed=${isOn ?? nothing} @click=${() => voiceControl(key)}>
      ${icon(drawing())}
    </button>`
}

interface Group {
  name: string
  keys: readonly ControlKey[]
  /** Those that have no room on a phone: they wait in a menu there. */
  more: readonly ControlKey[]
}

const GROUPS: readonly Group[] = [
  { name: 'Mic', keys: ['mute', 'deafen', 'audio'], more: ['hand', 'ptt', 'noise', 'e2ee'] },
  { name: 'Look', keys: ['camera', 'screen'], more: ['bg', 'vclayout', 'popout'] },
]

function offerMore(event: Event) {
  if (!(event.currentTarget instanceof Element)) return
  const { left, top } = event.currentTarget.getBoundingClientRect()
  const keys = GROUPS.flatMap(({ more }) => more)
  ctxMenu(
    left,
    top,
    keys.map((key) => {
      const { icon: drawing, words, speaks } = controlOf(key)
      return { icon: icon(drawing()), label: words(), disabled: speaks && stageAudience(), fn: () => voiceControl(key) }
    }),
  )
}

const group = ({ name, keys, more }: Group) => html`
  <div role="group" aria-label=${name}>
    <small>${name}</small>
    <span>${keys.map(button)}<span class="roomy">${more.map(button)}</span></span>
  </div>`

/** A call of another window can only be ended here: its microphone is there. */
export const controlBar = () => html`
  <div class="controls">
    ${takesPart() ? html`${GROUPS.map(group)}<div class="more">${iconButton('more', 'More', offerMore)}</div>` : nothing}
    <div role="group" aria-label="End Call">
      <small>End call</small>
      <button type="button" class="danger" data-control="leave" aria-label="Leave · End call" title="End call" @click=${() => voiceControl('leave')}>${icon(PhoneOff)}<span>Leave</span></button>
    </div>
  </div>`
