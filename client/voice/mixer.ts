/** Several people's sound as one stream, to be recorded. */
import { call } from './call.ts'
import { sounds } from './tones.ts'

export function openMixer() {
  const audio = sounds()
  const out = new MediaStreamAudioDestinationNode(audio)
  /** By the id of each track: a microphone that is switched brings another one. */
  const sources = new Map<string, AudioNode>()
  return {
    stream: out.stream,
    /** Takes in whatever sound of these streams isn't in yet. */
    add(streams: Iterable<MediaStream | null>) {
      for (const stream of streams)
        for (const track of stream?.getAudioTracks() ?? []) {
          if (sources.has(track.id)) continue
          const source = new MediaStreamAudioSourceNode(audio, { mediaStream: new MediaStream([track]) })
          source.connect(out)
          sources.set(track.id, source)
        }
    },
    close() {
      for (const source of sources.values()) source.disconnect()
    },
  }
}

/** Everything that is heard in the call, the person's own microphone included. */
export const allStreams = () => [
  call.localStream,
  ...[...call.remote.values()].flatMap(({ camera, screens }) => [camera, ...screens.values()]),
]
