/** Calls through the world's media server: one connection to it, instead of one to each participant. */
import { api } from '../page/api.ts'
import { repaint } from '../page/views.ts'
import { call, type MediaRoom } from './call.ts'
import { debugLog } from './log.ts'
import { applyAudioOut } from './output.ts'
import { picture } from './picture.ts'

/** The server's own library, which only those need who use it. The digest is that of this very version. */
const LIBRARY = {
  src: 'https://cdn.jsdelivr.net/npm/livekit-client@2.22.3/dist/livekit-client.umd.js',
  integrity: 'sha384-G/xxtkVytOx/ia9Q8MXxM+V0ohsaY1fZAgVP3iSGTPz4wJ0s3+ulJNKXh/gnzEDZ',
  crossOrigin: 'anonymous',
}
const PATIENCE = 15_000

interface Track {
  mediaStreamTrack: MediaStreamTrack
  /** Without it, the server takes the picture for unseen and sends none. */
  attach(element: HTMLMediaElement): unknown
}
interface Publication {
  trackSid: string
  source: string
  isSubscribed: boolean
  track?: Track
  mute(): Promise<unknown>
  unmute(): Promise<unknown>
}
interface Participant {
  identity: string
  isSpeaking: boolean
  trackPublications: Map<string, Publication>
}
interface Room {
  remoteParticipants: Map<string, Participant>
  localParticipant: Participant & {
    publishTrack(track: MediaStreamTrack, how: { source: string }): Promise<unknown>
    unpublishTrack(track: MediaStreamTrack, stops: boolean): Promise<unknown>
  }
  on(
    event: 'trackSubscribed' | 'trackUnsubscribed',
    run: (track: Track, own: Publication, by: Participant) => void,
  ): void
  on(event: 'trackUnmuted', run: (own: Publication, by: Participant) => void): void
  on(event: 'participantDisconnected', run: (participant: Participant) => void): void
  on(event: 'disconnected', run: () => void): void
  connect(url: string, token: string): Promise<void>
  disconnect(): Promise<void>
}
declare global {
  var LivekitClient: { Room: new (options: object) => Room } | undefined
}

/** Answers the library, once it is there. */
async function library() {
  // The script defines this global when it runs, so once it has loaded, later joins return here
  // without adding a script tag.
  if (globalThis.LivekitClient) return globalThis.LivekitClient
  const script = Object.assign(document.createElement('script'), LIBRARY)
  // Whichever comes first settles the promise: load, a load error or the 15 seconds of PATIENCE.
  // The timer is not cleared, but a late call of failed does nothing to a promise that is already
  // settled.
  await new Promise((done, failed) => {
    Object.assign(script, { onload: done, onerror: failed })
    setTimeout(failed, PATIENCE, new Error('The media server’s library did not load'))
    document.head.append(script)
  })
  // Still undefined if the script ran without defining the global; joinRoom turns that into an
  // error.
  return globalThis.LivekitClient
}

const isScreen = (source: string) => source.startsWith('screen_share')

function sourceOf(track: MediaStreamTrack, stream: MediaStream) {
  // The stream is compared by identity, so call.screenStream must already hold the shared screen
  // when its tracks are published. Otherwise they would go out as microphone and camera.
  if (stream === call.screenStream) return track.kind === 'audio' ? 'screen_share_audio' : 'screen_share'
  return track.kind === 'audio' ? 'microphone' : 'camera'
}

/** Puts just these tracks into a stream. Whoever plays it goes on. */
function fill(stream: MediaStream, tracks: readonly MediaStreamTrack[]) {
  // The stream object stays the same and only its tracks change, so an element that plays it needs
  // no new source. Adding a track that is already in the stream has no effect.
  for (const track of stream.getTracks()) if (!tracks.includes(track)) stream.removeTrack(track)
  for (const track of tracks) stream.addTrack(track)
  return stream
}

/** What someone sends, as the tray and the speakers know it. */
function rebuild({ identity, trackPublications }: Participant) {
  const before = call.remote.get(identity)
  const sent = [...trackPublications.values()].flatMap(({ isSubscribed, track, source, trackSid }) =>
    isSubscribed && track ? [{ track, source, trackSid }] : [],
  )
  const own = sent.filter(({ source }) => !isScreen(source)).map(({ track }) => track.mediaStreamTrack)
  const camera = own.length ? fill(before?.camera ?? new MediaStream(), own) : null
  // Each screen track gets a stream of its own under its trackSid, while microphone and camera
  // share one. Someone who sends microphone, camera and a screen with sound ends up with one
  // camera stream of two tracks and two screens entries of one track each. Tracks no longer sent
  // drop out, as the map is built anew.
  const screens = new Map(
    sent
      .filter(({ source }) => isScreen(source))
      .map(({ track, trackSid }) => [
        trackSid,
        fill(before?.screens.get(trackSid) ?? new MediaStream(), [track.mediaStreamTrack]),
      ]),
  )
  call.remote.set(identity, { camera, screens })
  for (const { track, trackSid } of sent) {
    // Only screen tracks are found by trackSid; a camera track falls back to the shared stream.
    const stream = screens.get(trackSid) ?? camera
    if (stream && track.mediaStreamTrack.kind === 'video') track.attach(picture(stream))
  }
  applyAudioOut()
  repaint()
}

function forget({ identity }: Participant) {
  call.remote.delete(identity)
  applyAudioOut()
  repaint()
}

const publicationsOf = ({ localParticipant }: Room) => [...localParticipant.trackPublications.values()]

const publish = (room: Room, track: MediaStreamTrack, stream: MediaStream) =>
  room.localParticipant.publishTrack(track, { source: sourceOf(track, stream) })

/** What the call needs of a room, whatever the library calls it. */
const asMediaRoom = (room: Room): MediaRoom => ({
  async send(track, stream, before) {
    // The old track is unpublished first, and false keeps it from being stopped, which is left to
    // the caller. Failures are only logged, so send doesn't reject, and follow then brings the new
    // publication in line with the switches.
    if (before) await room.localParticipant.unpublishTrack(before, false).catch(debugLog)
    await publish(room, track, stream).catch(debugLog)
    this.follow()
  },
  drop(tracks) {
    for (const track of tracks) room.localParticipant.unpublishTrack(track, false).catch(debugLog)
  },
  follow() {
    // Reads the enabled flag that applyMic sets on the local audio track, so the flag has to
    // change before follow is called. With no local audio track, the microphone counts as not
    // heard.
    const isHeard = !!call.localStream?.getAudioTracks()[0]?.enabled
    for (const own of publicationsOf(room)) {
      if (!own.track || isScreen(own.source)) continue
      const isOn = own.source === 'camera' ? call.camera : isHeard
      own[isOn ? 'unmute' : 'mute']().catch(debugLog)
    }
  },
  talking: () =>
    [...room.remoteParticipants.values()].filter(({ isSpeaking }) => isSpeaking).map((own) => own.identity),
  leave: () => void room.disconnect().catch(debugLog),
})

/** Enters the call's room with everything that the person sends. Throws when it can't be had. */
export async function joinRoom(channelId: string, lost: () => void) {
  const client = await library()
  if (!client) throw new Error('no library')
  const { url, token } = await api<{ url: string; token: string }>('POST', '/api/voice/token', { channelId })
  const room = new client.Room({ adaptiveStream: true, dynacast: true })
  const own = asMediaRoom(room)
  // False until the caller stores the returned room in call.room, so events during connecting are
  // ignored. Once another room or none is stored there, late events of this one change nothing,
  // and its disconnecting doesn't count as a lost call.
  const isIn = () => call.room === own
  const heard = (_track: Track, _own: Publication, by: Participant) => isIn() && rebuild(by)
  room.on('trackSubscribed', heard)
  room.on('trackUnsubscribed', heard)
  // While a camera is off, its track is taken out of the picture.
  room.on('trackUnmuted', (_own, by) => isIn() && by !== room.localParticipant && rebuild(by))
  room.on('participantDisconnected', (participant) => isIn() && forget(participant))
  room.on('disconnected', () => isIn() && lost())
  try {
    await room.connect(url, token)
    const { localStream, screenStream } = call
    // Publishing directly lets a failed microphone or camera track abort the join, whereas a
    // screen track goes through send, which only logs its failure.
    if (localStream) for (const track of localStream.getTracks()) await publish(room, track, localStream)
    if (screenStream) for (const track of screenStream.getTracks()) await own.send(track, screenStream)
  } catch (error) {
    // Nothing stays published.
    own.leave()
    throw error
  }
  // Draws the participants who were there before call.room was set, whose events the handlers
  // passed over.
  return { room: own, begin: () => [...room.remoteParticipants.values()].forEach(rebuild) }
}
