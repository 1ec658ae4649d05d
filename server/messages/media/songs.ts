/** Songs and intros are made playable while they are uploaded: their owner hears them at once. */
import { rm, stat } from 'node:fs/promises'
import { isSafeAudio, isSafeVideo, renditionOf } from '../../../common/media.ts'
import { probeMedia } from './probe.ts'
import { ffmpeg, toLines } from './renditions.ts'

const BIGGEST = 100 * 1_048_576
const LONGEST = 600

/** A copy that takes its source's place. */
export interface Converted {
  file: string
  url: string
}

const sizeOf = (file: string) =>
  stat(file).then(
    (found) => (found.isFile() ? found.size : 0),
    () => 0,
  )

async function convert(file: string, url: string, ending: string, how: readonly string[], timeout: number) {
  const into = renditionOf(file, ending)
  await ffmpeg(file, how, into, timeout).catch(() => {})
  if (!(await sizeOf(into))) {
    await rm(into, { force: true })
    return undefined
  }
  await rm(file)
  return { file: into, url: renditionOf(url, ending) }
}

const extensionOf = (url: string) => /\.([a-z0-9]+)$/i.exec(url.replace(/[?#].*$/s, ''))?.[1] ?? ''

/** The converted video; nothing when it played already or can't be converted. */
export async function normalizeSongVideo(file: string, url: string): Promise<Converted | undefined> {
  const size = await sizeOf(file)
  const probe = size && size <= BIGGEST ? await probeMedia(file) : undefined
  if (!probe || isSafeVideo(probe, extensionOf(url)) || probe.duration > LONGEST) return undefined
  const how = [...toLines(720), '-c:a', 'aac', '-b:a', '128k', '-movflags', '+faststart', '-f', 'mp4']
  return convert(file, url, '.norm.mp4', how, 300_000)
}

export async function normalizeSongAudio(file: string, url: string): Promise<Converted | undefined> {
  const size = await sizeOf(file)
  const probe = size && size <= BIGGEST ? await probeMedia(file) : undefined
  if (!probe?.audio || isSafeAudio(probe)) return undefined
  return convert(file, url, '.norm.mp3', ['-vn', '-c:a', 'libmp3lame', '-b:a', '128k', '-f', 'mp3'], 90_000)
}
