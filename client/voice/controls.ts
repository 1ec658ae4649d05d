/** The call's controls: each by its key, so that a button, a menu and the desktop can run the same. */
import { html, nothing } from 'lit-html'
import {
  Aperture,
  AudioLines,
  Captions,
  Columns2,
  Disc,
  Hand,
  HatGlasses,
  LayoutGrid,
  LayoutPanelLeft,
  Maximize,
  MonitorUp,
  PencilLine,
  PhoneOff,
  Radio,
  Scissors,
  Shapes,
  SlidersVertical,
  Video,
  VideoOff,
} from 'lucide'
import { NARROW } from '../messages/field.ts'
import { type Drawing, icon, iconButton } from '../page/icons.ts'
import { ctxMenu } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { guildOf } from '../places/find.ts'
import { guildCan } from '../places/rights.ts'
import { annotate, isAnnotating } from './annotation.ts'
import { call, FILTERS, LAYOUTS, patchVoice, stageAudience, stateOf, takesPart } from './call.ts'
import { isRecordingCall, toggleCallRec } from './call-recording.ts'
import { areCaptionsOpen, toggleCaptions } from './captions.ts'
import { isTakingClip, toggleClip } from './clip.ts'
import { areDevicesOpen, toggleDevices } from './devices.ts'
import { isRowOpen, toggleRow } from './fun.ts'
import { applyMic } from './microphone.ts'
import { AUDIENCE, toggleDeafen, toggleMute } from './mute.ts'
import { toggleCamera, toggleScreen } from './pictures.ts'
import { letSpeak } from './queue.ts'
import { isClipping, toggleCallClip } from './rolling-clip.ts'
import { leaveVoice } from './session.ts'
import { setStreamer } from './streamer.ts'
import { hearingIcon, hearingWords, micIcon, micWords } from './switches.ts'

/**
 * Runs, draws and lists the controls of a call from one table, in which each key has its icon, its
 * words and its action. The bar's buttons and the entries of the More menu both go through
 * voiceControl, which turns away an audience where it may not speak, waits for the action and then
 * repaints. What is on is not kept here but asked anew at each painting, from the call or from the
 * module that owns it. The key lists further down decide whether a control gets a button or waits
 * in the menu.
 */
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

/**
 * Wraps round: after index 2 of three comes (2 + 1) % 3 = 0. A value that is not in the list has
 * index -1 and so leads to the first one.
 */
const next = <Value>(values: readonly Value[], now: Value) => values[(values.indexOf(now) + 1) % values.length]

function raiseHand() {
  // Whoever looks after a stage has nobody to ask.
  if (S.user && stageAudience() && guildCan(guildOf(call.channel), 'MANAGE_MESSAGES')) return letSpeak(S.user.id)
  // Without a state of one's own yet, the first press raises the hand.
  const hand = !stateOf()?.hand
  patchVoice({ hand })
  return toast(hand ? '✋ Hand raised — mods see you in the queue' : '✋ Hand lowered')
}

function togglePtt() {
  call.ptt = !call.ptt
  // Comes after the flip, so that the microphone is set under the new mode.
  applyMic()
  toast(call.ptt ? '📢 Push-to-talk ON (hold Space in voice)' : '📢 PTT off (open mic)')
}

function toggleNoise() {
  call.noise = !call.noise
  toast(`✨ Noise suppression ${call.noise ? 'ON' : 'off'}`)
}

function toggleE2ee() {
  // Only switching on is refused in a media room. Switching off is allowed at any time, and
  // without a room both ways are.
  if (!call.e2ee && call.room) return toast('Leave voice first - E2EE needs a fresh encrypted join')
  call.e2ee = !call.e2ee
  lsSet('bm_e2ee', call.e2ee ? '1' : '0')
  patchVoice({ e2ee: call.e2ee })
  toast(call.e2ee ? '🔐 E2EE ON — calls stay between browsers, never through a media server' : '🔓 E2EE off')
}

function turnLayout() {
  // The fallback is for the type: an index into a list may give undefined.
  call.layout = next(LAYOUTS, call.layout) ?? 'grid'
  lsSet('bm_vclayout', call.layout)
  toast(html`🔲 Tile layout: <b>${call.layout}</b>`)
}

function turnFilter() {
  // An empty filter means none, which is also what leaves the bg control unlit.
  call.camFilter = next(FILTERS, call.camFilter) ?? ''
  toast(call.camFilter ? html`📷 Filter: <b>${call.camFilter}</b>` : '📷 Filters off')
}

function toggleStreamer() {
  setStreamer(!call.streamer)
  toast(call.streamer ? '🕶️ Streamer mode ON — invites & tokens hidden' : '🕶️ Streamer mode off')
}

async function popOut() {
  try {
    await document.querySelector('#voice-grid')?.requestFullscreen()
    toast('↗️ Voice grid fullscreen — Esc exits')
  } catch {
    toast('⚠️ Fullscreen blocked by the browser')
  }
}

/**
 * Gives a function, not a string, so that the state is read whenever the words are drawn. Its
 * bracketed ending also keeps offerMore from adding a second mark.
 */
const switched = (words: string, on: () => boolean) => () => `${words} ${on() ? '(ON)' : '(off)'}`

/**
 * Keyed by the layouts themselves: a layout added to LAYOUTS does not compile until it has an icon
 * here.
 */
const LAYOUT_ICONS: Readonly<Record<(typeof LAYOUTS)[number], Drawing>> = {
  grid: LayoutGrid,
  focus: LayoutPanelLeft,
  split: Columns2,
}

/**
 * Icons and words are functions because some change with the call. The check by satisfies keeps
 * the exact keys, from which ControlKey is made; a plain Record annotation would widen them to
 * string.
 */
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
    // Shows how things stand, not what a press would do: the crossed-out camera means that it is
    // off now.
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
  annotate: {
    icon: () => PencilLine,
    words: () => 'Draw on a screen share',
    run: () => annotate(),
    on: isAnnotating,
  },
  popout: { icon: () => Maximize, words: () => 'Fullscreen voice grid', run: popOut },
  sound: {
    icon: () => 'music',
    words: () => 'Soundboard',
    run: () => toggleRow('sound'),
    on: () => isRowOpen('sound'),
    speaks: true,
  },
  activity: {
    icon: () => Shapes,
    words: () => 'Activities',
    run: () => toggleRow('activity'),
    on: () => isRowOpen('activity'),
  },
  clip: {
    icon: () => 'clip',
    words: () => 'Capture the moment (rolling clip)',
    run: toggleClip,
    on: isTakingClip,
    speaks: true,
  },
  vcrec: {
    icon: () => Disc,
    words: () => 'Record full call to a file',
    run: toggleCallRec,
    on: isRecordingCall,
    speaks: true,
    warns: true,
  },
  vclip: {
    icon: () => Scissors,
    words: () => 'Post last-30s clip to chat',
    run: toggleCallClip,
    on: isClipping,
    speaks: true,
  },
  vccc: { icon: () => Captions, words: () => 'Live captions + call log', run: toggleCaptions, on: areCaptionsOpen },
  streamer: { icon: () => HatGlasses, words: () => 'Streamer mode', run: toggleStreamer, on: () => call.streamer },
  leave: { icon: () => PhoneOff, words: () => 'End call', run: () => leaveVoice() },
} satisfies Record<string, Control>

export type ControlKey = keyof typeof controls

/**
 * Widens the entry to Control, so that on, speaks and warns can be read even where an entry lacks
 * them.
 */
const controlOf = (key: ControlKey): Control => controls[key]

const isKey = (key: string): key is ControlKey => key in controls

/** By its key, from wherever it is wanted. */
export async function voiceControl(which: string) {
  if (!isKey(which)) return
  const { run, speaks } = controlOf(which)
  // Asked here as well as in button, since a key can also arrive without a button having been
  // drawn for it.
  if (speaks && stageAudience()) return toast(AUDIENCE)
  // Awaited, so that the painting after it shows the state that a slow action ends in.
  await run()
  repaint()
}

const button = (key: ControlKey, kind = '') => {
  const { icon: drawing, words, on, speaks, warns } = controlOf(key)
  // An audience gets no such button at all, whereas the menu lists the control but disables it.
  if (speaks && stageAudience()) return nothing
  // Stays undefined for a control without on, such as popout. Then aria-pressed is left out
  // altogether, while a control that is merely off says false.
  const isOn = on?.()
  return html`
    <button type="button" class="icon-button ${kind} ${isOn ? 'vc-on' : ''}" data-control=${key} ?data-off=${warns && isOn}
      aria-label=${words()} data-tip=${words()} aria-pressed=${isOn ?? nothing} @click=${() => voiceControl(key)}>
      ${icon(drawing())}
    </button>`
}

interface Group {
  name: string
  /** Those that have room everywhere. */
  keys: readonly ControlKey[]
  /** On a phone they wait in the menu. */
  roomy: readonly ControlKey[]
}

/**
 * Together with RARE these hold every key but leave, which controlBar draws by itself. A new
 * control has to be put into one of the lists, or nothing here will show it.
 */
const GROUPS: readonly Group[] = [
  { name: 'Mic', keys: ['mute', 'deafen', 'audio'], roomy: ['hand', 'noise'] },
  { name: 'Look', keys: ['camera', 'screen'], roomy: ['vclayout', 'annotate'] },
  { name: 'Fun', keys: [], roomy: ['sound', 'activity', 'clip', 'vccc'] },
]
/** They wait in the menu everywhere. */
const RARE: readonly ControlKey[] = ['ptt', 'e2ee', 'bg', 'popout', 'vcrec', 'vclip', 'streamer']

function offerMore(event: Event) {
  if (!(event.currentTarget instanceof Element)) return
  const { left, top } = event.currentTarget.getBoundingClientRect()
  // On a narrow screen the 8 roomy keys come before the 7 rare ones, which makes 16 entries with
  // the whiteboard. Elsewhere there are 8, as the roomy ones already have buttons.
  const keys = [...(NARROW.matches ? GROUPS.flatMap(({ roomy }) => roomy) : []), ...RARE]
  const board = { icon: icon('edit'), label: 'Whiteboard', fn: () => openScreen('whiteboard') }
  ctxMenu(left, top, [
    ...keys.map((key) => {
      const { icon: drawing, words, speaks, on } = controlOf(key)
      const isOff = speaks && stageAudience()
      // The menu has no pressed look, so the words tell it: "Video background" becomes "Video
      // background (ON)". Words with a bracket of their own are left as they are.
      const state = on?.() && !/\(/.test(words()) ? ' (ON)' : ''
      // Goes by the key rather than calling run directly, so that the check for an audience and
      // the repaint apply here too.
      return { icon: icon(drawing()), label: words() + state, disabled: isOff, fn: () => voiceControl(key) }
    }),
    board,
  ])
}

const more = () => iconButton('more', 'More', offerMore)

/** For an audience, a raised hand is the way to speak: it has room on a phone as well. */
const sizeOf = (key: ControlKey) => (key === 'hand' && stageAudience() ? '' : 'roomy')

/**
 * A group without keys of its own, as Fun is, counts as roomy as a whole and carries a More button
 * inside. The bar has another More button outside the groups.
 */
const group = ({ name, keys, roomy }: Group) => html`
  <div role="group" aria-label=${name} class=${keys.length ? nothing : 'roomy'}>
    <small>${name}</small>
    <span>${keys.map((key) => button(key))}${roomy.map((key) => button(key, sizeOf(key)))}${keys.length ? nothing : more()}</span>
  </div>`

/** A call of another window can only be ended here: its microphone is there. */
export const controlBar = () => html`
  <div class="controls">
    ${takesPart() ? html`${GROUPS.map(group)}<div class="more">${more()}</div>` : nothing}
    <div role="group" aria-label="End Call">
      <small>End call</small>
      <button type="button" class="danger" data-control="leave" aria-label="Leave · End call" title="End call" @click=${() => voiceControl('leave')}>${icon(PhoneOff)}<span>Leave</span></button>
    </div>
  </div>`
