/** Looks into media files. */
import { fields } from '../../core/read.ts'
import type { World } from '../../core/world.ts'
import { ffprobe } from './programs.ts'

interface Probe {
  audio?: string
  video?: string
  /** Seconds. */
  duration: number
  width: number
  height: number
}

const HOW = ['-v', 'error', '-print_format', 'json', '-show_streams', '-show_format']

/** What a file holds; nothing when that is neither sound nor pictures, or the programs are missing. */
export async function probeMedia(world: World, file: string): Promise<Probe | undefined> {
  const answer = await ffprobe(world, file, HOW)
    .then(({ stdout }) => fields(JSON.parse(stdout)))
    .catch(() => undefined)
  if (!answer) return undefined
  const { streams, format } = answer
  const all = Array.isArray(streams) ? streams.map(fields) : []
  const audio = all.find(({ codec_type }) => codec_type === 'audio')
  // A cover picture in a song is no video.
  const video = all.find((stream) => stream.codec_type === 'video' && !fields(stream.disposition).attached_pic)
  if (!audio && !video) return undefined
  return {
    ...(audio && { audio: String(audio.codec_name) }),
    ...(video && { video: String(video.codec_name) }),
    duration: Number(fields(format).duration) || 0,
    width: Number(video?.width) || 0,
    height: Number(video?.height) || 0,
  }
}
