/** What the person shows in a call: their camera, and their screen. */
import { choiceModal } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { repaint } from '../page/views.ts'
import { call, patchVoice } from './call.ts'
import { dropTracks, sendTrack } from './peers.ts'

const openCamera = async () => (await navigator.mediaDevices.getUserMedia({ video: true })).getVideoTracks()[0]

async function startCamera() {
  const known = call.localStream?.getVideoTracks() ?? []
  for (const track of known) track.enabled = true
  if (known.length || !call.channel) return
  const { channel } = call
  const track = await openCamera().catch(() => undefined)
  // The call may have ended while the browser asked.
  if (!track || call.channel !== channel) {
    track?.stop()
    call.camera = false
    if (!track) toast('📷 Camera unavailable')
    return
  }
  call.localStream ??= new MediaStream()
  call.localStream.addTrack(track)
  sendTrack(track, call.localStream)
}

/** Off, the camera stays ready: it is back at once. */
export async function toggleCamera() {
  call.camera = !call.camera
  if (call.camera) await startCamera()
  else for (const track of call.localStream?.getVideoTracks() ?? []) track.enabled = false
  patchVoice({ video: call.camera })
  repaint()
}

type Quality = 'game' | 'text' | 'muted'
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
    if (!(error instanceof Error) || error.name !== 'OverconstrainedError') throw error
    return mediaDevices.getDisplayMedia({ video: true, audio })
  }
}

const announceScreen = (screenId: string | null) => {
  if (!call.channel) return
  tell('signal', { channelId: call.channel, kind: 'screen-meta', screenId, on: !!screenId })
  patchVoice({ screenshare: !!screenId })
}

export function stopScreenShare() {
  if (!call.screenStream) return
  const tracks = call.screenStream.getTracks()
  dropTracks(tracks)
  for (const track of tracks) track.stop()
  call.screenStream = null
  announceScreen(null)
  repaint()
}

async function startScreenShare(quality: Quality) {
  const { channel } = call
  const stream = await openScreen(quality)
  if (!channel || call.channel !== channel) {
    for (const track of stream.getTracks()) track.stop()
    return
  }
  call.screenStream = stream
  // Known first, so that nobody takes it for a camera.
  announceScreen(stream.id)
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
