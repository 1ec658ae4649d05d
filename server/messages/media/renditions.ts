/** Lighter copies of videos, made beside them. */
import { rename } from 'node:fs/promises'
import { isRendition, renditionOf } from '../../../common/media.ts'
import type { World } from '../../core/world.ts'
import { clear, fileOf, sizeOf, together } from './files.ts'
import { probeMedia } from './probe.ts'
import { ffmpeg } from './programs.ts'

const LONGEST = 600

const report = ({ settings }: World, ...words: unknown[]) => settings.mediaDebug && console.log('[rendition]', ...words)

/** Scales a video and encodes it as every browser can play it, whatever colours its source has. */
export const toLines = (lines: number) => [
  ...['-vf', `scale=-2:${lines}`, '-pix_fmt', 'yuv420p'],
  ...['-c:v', 'libx264', '-preset', 'veryfast', '-crf', '23'],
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

async function checkWhole(world: World, part: string, { tag }: Rung, duration: number) {
  if (!(await sizeOf(part))) throw new Error('empty encode')
  if (tag === 'audio') return
  const made = (await probeMedia(world, part))?.duration ?? 0
  if (!made || (duration && Math.abs(made - duration) > Math.max(5, duration * 0.03)))
    throw new Error(`duration drift: ${Math.round(made)} s of ${Math.round(duration)} s`)
}

/** Makes one copy under a name of its own, and gives it the real one once it has proved whole. */
async function make(world: World, file: string, rung: Rung, duration: number) {
  const final = renditionOf(file, rung.ending)
  const part = `${final}.part`
  try {
    await ffmpeg(world, file, rung.how, part)
    await checkWhole(world, part, rung, duration)
    await rename(part, final)
  } catch (error) {
    await clear(part)
    throw error
  }
}

async function climb(world: World, url: string) {
  const file = fileOf(world, url)
  const probe = await probeMedia(world, file)
  report(world, 'probe', url, JSON.stringify(probe))
  if (!probe?.video || probe.duration > LONGEST) return []
  const { height, duration, audio } = probe
  const made: string[] = []
  for (const rung of rungs(duration)) {
    if ((rung.above && height && height <= rung.above) || (rung.tag === 'audio' && !audio)) continue
    try {
      await make(world, file, rung, duration)
      made.push(renditionOf(url, rung.ending))
    } catch (error) {
      report(world, 'tier', rung.tag, url, 'fail:', error)
    }
  }
  return made
}

const climbing = together<string[]>()

/** Makes the lighter copies of a video and answers their addresses. One that fails does not stop the others. */
export const renditionize = async (world: World, url: string) =>
  isRendition(url) ? [] : climbing(world, fileOf(world, url), () => climb(world, url))
