/** From the microphone to the call: how loud it goes out, a gate against noise, and a meter that reads along. */
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { call, cameraWanted } from './call.ts'
import { audioPrefs } from './output.ts'
import { sendTrack } from './peers.ts'
import { markTalking } from './talking.ts'
import { sounds } from './tones.ts'

const AUDIBLE = 0.02
const LEVELS = [AUDIBLE, 0.1, 0.25]
const QUIETEST_TALK = 0.03
const HOLD = 300
const READ_EVERY = 16
/** After a switch the old microphone ends, which is no loss. */
const SWAP = 2_000

export const BLOCKED = '🎙️ Mic blocked — joined muted (check browser permission)'

interface Chain {
  raw: MediaStreamTrack
  volume: GainNode
  timer: number
  nodes: readonly AudioNode[]
}

let chain: Chain | null = null
let swappedAt = 0
let isKeyHeld = false

/** The level below which the gate closes; 0 leaves it open. */
export function sensThreshold() {
  const value = Number(lsGet('bm_sens') ?? 25)
  return value > 0 ? 0.008 + (Math.min(100, value) / 100) * 0.22 : 0
}

const isOpen = () => !call.mute && (!call.ptt || isKeyHeld)

/** The microphone is heard exactly when the person's switches say so. */
export function applyMic() {
  for (const track of call.localStream?.getAudioTracks() ?? []) track.enabled = isOpen()
  call.room?.follow()
}

export function holdTalkKey(held: boolean) {
  isKeyHeld = held
  applyMic()
}

export const setInputVolume = (percent: number) => {
  if (chain) chain.volume.gain.value = percent / 100
}

const wanted = (device: string): MediaTrackConstraints =>
  device ? { deviceId: { exact: device } } : { echoCancellation: call.echo, noiseSuppression: call.noise }

function peakOf(meter: AnalyserNode, samples: Uint8Array<ArrayBuffer>) {
  meter.getByteTimeDomainData(samples)
  let peak = 0
  for (let i = 0; i < samples.length; i += 2) peak = Math.max(peak, Math.abs((samples[i] ?? 128) - 128) / 128)
  return peak
}

/** Reads the microphone's own level and works the gate by it. */
function micGateLoop(meter: AnalyserNode, gate: GainNode) {
  const samples = new Uint8Array(meter.fftSize / 2)
  let openUntil = 0
  let fadesAt = 0
  return window.setInterval(() => {
    const peak = peakOf(meter, samples)
    const threshold = sensThreshold()
    const now = Date.now()
    if (peak > AUDIBLE) call.lastVoiceAt = now
    const level = 1 + LEVELS.filter((limit) => peak > limit).length
    // It falls slowly: every change paints the page.
    const bars = now < fadesAt ? Math.max(level, call.micBars) : level
    if (level === bars) fadesAt = now + HOLD
    if (bars !== call.micBars) {
      call.micBars = bars
      repaint()
    }
    if (S.user && isOpen() && peak > Math.max(QUIETEST_TALK, threshold)) markTalking(S.user.id)
    if (peak >= threshold) openUntil = now + HOLD
    // Behind another tab this runs too seldom to catch the beginning of a word.
    gate.gain.value = now < openUntil || document.hidden ? 1 : 0
  }, READ_EVERY)
}

/** What the call sends of a microphone; the microphone itself where the browser can't change sound. */
export function chainMicTrack(raw: MediaStreamTrack) {
  try {
    const audio = sounds()
    const source = new MediaStreamAudioSourceNode(audio, { mediaStream: new MediaStream([raw]) })
    const meter = new AnalyserNode(audio, { fftSize: 512 })
    const volume = new GainNode(audio, { gain: audioPrefs().inv / 100 })
    const gate = new GainNode(audio)
    const out = new MediaStreamAudioDestinationNode(audio)
    source.connect(meter)
    source.connect(volume).connect(gate).connect(out)
    const [track] = out.stream.getAudioTracks()
    if (!track) return raw
    chain = { raw, volume, timer: micGateLoop(meter, gate), nodes: [source, volume, gate] }
    return track
  } catch {
    return raw
  }
}

export function stopMicChain() {
  if (!chain) return
  clearInterval(chain.timer)
  chain.raw.stop()
  for (const node of chain.nodes) node.disconnect()
  chain = null
  call.micBars = 0
}

function watchMicDeath(raw: MediaStreamTrack) {
  raw.addEventListener('ended', () => {
    if (!call.channel || Date.now() - swappedAt < SWAP) return
    toast('🎧 Mic device lost (Bluetooth off / out of range?) — falling back to system default')
    switchMic('')
  })
}

function throughChain(raw: MediaStreamTrack) {
  watchMicDeath(raw)
  return chainMicTrack(raw)
}

/** Opens the microphone, and the camera when it is wanted. Throws when neither can be had. */
export async function capture() {
  const audio = wanted(audioPrefs().in)
  return navigator.mediaDevices.getUserMedia({ audio, video: call.camera && cameraWanted() }).catch((error) => {
    if (!call.camera) throw error
    // A missing camera is no reason to be silent.
    return navigator.mediaDevices.getUserMedia({ audio }).then((own) => {
      call.camera = false
      toast('📷 Camera unavailable')
      return own
    })
  })
}

/** What the call sends of a fresh capture. */
export function chained(stream: MediaStream) {
  const [raw] = stream.getAudioTracks()
  const pictures = stream.getVideoTracks()
  // The camera may have been turned off while the browser asked.
  for (const track of pictures) track.enabled = call.camera
  return new MediaStream([...(raw ? [throughChain(raw)] : []), ...pictures])
}

async function swap(stream: MediaStream, device: string) {
  const fresh = await navigator.mediaDevices.getUserMedia({ audio: wanted(device) })
  const [raw] = fresh.getAudioTracks()
  if (!raw) throw new Error('no mic track from that device')
  // The call may have ended while the browser asked.
  if (call.localStream !== stream) return raw.stop()
  swappedAt = Date.now()
  const [before] = stream.getAudioTracks()
  stopMicChain()
  const track = throughChain(raw)
  if (before) stream.removeTrack(before)
  stream.addTrack(track)
  applyMic()
  sendTrack(track, stream, before)
  before?.stop()
  repaint()
  toast('🎙️ Input switched live')
}

/** Talks through another microphone from now on; empty for the system's own. */
export async function switchMic(device: string) {
  lsSet('bm_in_device', device)
  if (!call.channel || !call.localStream) return toast('🎙️ Input saved — applies to your next call')
  await swap(call.localStream, device).catch((error) => toast(`⚠️ Mic switch failed: ${wordsOf(error)}`))
}

/** Opens the microphone in a call that went on without one. Answers whether there is one now. */
export async function openMic() {
  call.localStream ??= new MediaStream()
  await swap(call.localStream, audioPrefs().in).catch(() => toast(BLOCKED))
  return call.localStream.getAudioTracks().length > 0
}

/** A headset that went away gives way to the system's own microphone. */
export async function checkMicStillThere() {
  if (!call.channel || !call.localStream) return
  const stored = audioPrefs().in
  const devices = await navigator.mediaDevices.enumerateDevices()
  const isGone = stored && !devices.some(({ kind, deviceId }) => kind === 'audioinput' && deviceId === stored)
  if (!isGone && chain?.raw.readyState !== 'ended') return
  toast('🎧 Headset gone — falling back to system default mic')
  await switchMic('')
}
