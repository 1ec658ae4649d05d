/** Looks into media files with the system's ffprobe. */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { fields } from '../../core/read.ts'

const run = promisify(execFile)

export interface Probe {
  audio?: string
  video?: string
  /** Seconds. */
  duration: number
  width: number
  height: number
}

/** What a file holds; nothing when that is neither sound nor pictures, or the programs are missing. */
export async function probeMedia(file: string): Promise<Probe | undefined> {
  const asks = ['-v', 'error', '-print_format', 'json', '-show_streams', '-show_format', '--', file]
  const answer = await run('ffprobe', asks, { timeout: 20_000, maxBuffer: 4_000_000 }).catch(() => undefined)
  if (!answer) return undefined
  const { streams, format } = fields(JSON.parse(answer.stdout))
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

export const probeAudioCodec = async (file: string) => (await probeMedia(file))?.audio
