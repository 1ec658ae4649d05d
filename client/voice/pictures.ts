/** What the person shows in a call: their camera, and their screen. */
import { choiceModal } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { call, cameraWanted, hasPicture, patchVoice } from './call.ts'
import { dropTracks, sendTrack, tellScreen } from './peers.ts'

/**
 * Turns the camera and the screen share on and off, keeping three things in step: the streams on
 * call, the tracks sent to the peers, and the voice state that patchVoice reports. Opening either
 * one waits for the browser, so both starts remember the channel first and stop the new tracks if
 * the call has changed meanwhile.
 */
const openCamera = async () =>
  (await navigator.mediaDevices.getUserMedia({ video: cameraWanted() })).getVideoTracks()[0]

async function startCamera() {
  // A camera opened earlier is only enabled again: no new request to the browser, and nothing to
  // agree on anew with the peers.
  const known = call.localStream?.getVideoTracks() ?? []
  for (const track of known) track.enabled = true
  if (known.length || !call.channel) return
  const { channel } = call
  const track = await openCamera().catch(() => undefined)
  if (!track) {
    // Set back here, so that toggleCamera goes on to report video as off.
    call.camera = false
    return toast('📷 Camera unavailable')
  }
  // While the browser asked, the call may have ended, or the person thought better of it.
  if (!call.camera || call.channel !== channel || hasPicture(call.localStream)) return track.stop()
  // Someone without a microphone may have no local stream yet.
  call.localStream ??= new MediaStream()
  call.localStream.addTrack(track)
  sendTrack(track, call.localStream)
}

/** Off, the camera stays ready: it is back at once. */
export async function toggleCamera() {
  // Flipped before the wait, so that a second press during the browser's question is seen by
  // startCamera, which then drops the track.
  call.camera = !call.camera
  if (call.camera) await startCamera()
  else for (const track of call.localStream?.getVideoTracks() ?? []) track.enabled = false
  call.room?.follow()
  patchVoice({ video: call.camera })
  repaint()
}

type Quality = 'game' | 'text' | 'muted'
/**
 * The browser aims for ideal and stays within max: text asks for 15 frames a second and accepts up
 * to 30.
 */
const FRAMES: Readonly<Record<Quality, { ideal: number; max: number }>> = {
  game: { ideal: 60, max: 60 },
  text: { ideal: 15, max: 30 },
  muted: { ideal: 30, max: 60 },
}

async function openScreen(quality: Quality) {
  const audio = quality !== 'muted'
  const { mediaDevices } = navigator
  try {
    return await mediaDevices.getDisplayMedia({ video: { frameRate: FRAMES[quality] }, audio })
  } catch (error) {
    // Only a frame rate that can't be met earns a second try, without limits. A refusal is thrown
    // on to toggleScreen.
    if (!(error instanceof Error) || error.name !== 'OverconstrainedError') throw error
    return mediaDevices.getDisplayMedia({ video: true, audio })
  }
}

function showScreen(stream: MediaStream | null) {
  // Must be set first, since tellScreen reads the stream's id from call.
  call.screenStream = stream
  tellScreen()
  patchVoice({ screenshare: !!stream })
}

/**
 * Runs from the button and also when the shared track ends by itself. Calling stop on a track
 * fires no ended event, so it doesn't call itself again.
 */
export function stopScreenShare() {
  if (!call.screenStream) return
  const tracks = call.screenStream.getTracks()
  dropTracks(tracks)
  for (const track of tracks) track.stop()
  showScreen(null)
  repaint()
}

async function startScreenShare(quality: Quality) {
  const { channel } = call
  const stream = await openScreen(quality)
  if (!channel || call.channel !== channel) {
    for (const track of stream.getTracks()) track.stop()
    return
  }
  // Goes before the tracks: receivers compare a stream's id with the announced one, and could
  // otherwise take the screen for a camera.
  showScreen(stream)
  for (const track of stream.getTracks()) sendTrack(track, stream)
  stream.getVideoTracks()[0]?.addEventListener('ended', stopScreenShare)
  toast('🖥️ Sharing your screen — everyone in this voice chat gets a watch tile (double-click it for fullscreen)')
  repaint()
}

export async function toggleScreen() {
  if (call.screenStream) {
    stopScreenShare()
    return toast('🖥️ Stopped sharing')
  }
  const quality = await choiceModal<{ label: string; value: Quality }>('Share your screen — quality', [
    { label: '🎮 Gaming — smoother video (60fps)', value: 'game' },
    { label: '📝 Screenshare — clearer text (15fps)', value: 'text' },
    { label: '🔇 Share muted (no stream audio)', value: 'muted' },
  ])
  if (quality) await startScreenShare(quality).catch(() => toast('Screen share cancelled'))
}
