/** Lighter copies of videos, made beside them by the system's ffmpeg. */
import { execFile } from 'node:child_process'
import { rename, rm, stat } from 'node:fs/promises'
import { promisify } from 'node:util'
import { isRendition, renditionOf } from '../../../common/media.ts'
import { probeMedia } from './probe.ts'

const run = promisify(execFile)

const LONGEST = 600
const PATIENCE = 300_000

/** Starts every encode: quiet, without a terminal, over what a broken one left. */
export const ffmpeg = (source: string, how: readonly string[], into: string, timeout = PATIENCE) =>
  run('ffmpeg', ['-hide_banner', '-nostdin', '-y', '-i', source, '-map_metadata', '0', ...how, into], {
    timeout,
    maxBuffer: 16_000_000,
  })

export const toLines = (lines: number) => [
  '-vf',
  `scale=-2:${lines}`,
  '-c:v',
  'libx264',
  '-preset',
  'veryfast',
  '-crf',
  '23',
]

/** The peak rate that keeps a clip of that length well under 35 MB, in kbit/s. */
const peakRate = (duration: number) =>
  duration ? Math.max(250, Math.min(600, Math.floor((35 * 8_192 * 0.85) / duration))) : 600

interface Rung {
  tag: string
  ending: string
  /** Only made of sources with more lines. */
  above: number
  how: readonly string[]
}

const video = (lines: number, how: readonly string[] = []): Rung => ({
  tag: `${lines}p`,
  ending: `.${lines}p.mp4`,
  above: lines,
  how: [...toLines(lines), ...how, '-c:a', 'aac', '-b:a', '96k', '-movflags', '+faststart', '-f', 'mp4'],
})

const rungs = (duration: number): readonly Rung[] => {
  const peak = peakRate(duration)
  return [
    video(720),
    video(360, ['-b:v', '600k', '-maxrate', `${peak}k`, '-bufsize', `${peak * 2}k`]),
    video(240, ['-b:v', '400k']),
    video(144, ['-b:v', '200k', '-r', '15']),
    { tag: 'audio', ending: '.audio.mp3', above: 0, how: ['-vn', '-c:a', 'libmp3lame', '-b:a', '128k', '-f', 'mp3'] },
  ]
}

/** Makes one copy under a name of its own, and gives it the real one once it has proved whole. */
async function make(file: string, { ending, tag, how }: Rung, duration: number) {
  const final = renditionOf(file, ending)
  const part = `${final}.part`
  try {
    await ffmpeg(file, how, part)
    if (!(await stat(part)).size) throw new Error('empty encode')
    const made = tag === 'audio' ? duration : ((await probeMedia(part))?.duration ?? 0)
    if (!made || (duration && Math.abs(made - duration) > Math.max(5, duration * 0.03)))
      throw new Error(`duration drift: ${Math.round(made)} s of ${Math.round(duration)} s`)
    await rename(part, final)
  } catch (error) {
    await rm(part, { force: true })
    throw error
  }
}

/** Makes the lighter copies of a video and answers their addresses. One that fails does not stop the others. */
export async function renditionize(file: string, url: string) {
  const probe = isRendition(url) ? undefined : await probeMedia(file)
  if (!probe?.video || probe.duration > LONGEST) return []
  const { height, duration, audio } = probe
  const made: string[] = []
  for (const rung of rungs(duration)) {
    if ((rung.above && height && height <= rung.above) || (rung.tag === 'audio' && !audio)) continue
    try {
      await make(file, rung, duration)
      made.push(renditionOf(url, rung.ending))
    } catch (error) {
      if (process.env.BM_MEDIA_DEBUG) console.log('[rendition] tier', rung.tag, url, 'fail:', error)
    }
  }
  return made
}
