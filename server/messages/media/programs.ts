/** Runs the system's ffmpeg and ffprobe on uploads, for as long as the world is open. */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { memory, type World } from '../../core/world.ts'

const run = promisify(execFile)

/**
 * What an upload may be read as. The others include playlists, which have the program open files that they name:
 * another person's, or the world's own.
 */
const FORMATS = (
  'mov matroska webm avi flv live_flv asf mpeg mpegts mpegvideo m4v h264 hevc obu ivf ogg rm dv mxf wtv nut gif ' +
  'mp3 aac ac3 eac3 dts flac wav w64 aiff caf au ape wv tta tak mpc mpc8 dsf amr oma voc xwma'
).replaceAll(' ', ',')
const SOURCE = ['-protocol_whitelist', 'file', '-format_whitelist', FORMATS]

const ending = memory(() => new AbortController())

/** Whether the world is closing: what its programs were at is unfinished. */
export const isEnding = (world: World) => ending(world).signal.aborted
export const endPrograms = (world: World) => ending(world).abort()

const start = (world: World, program: string, args: readonly string[], timeout: number) =>
  run(program, args, { timeout, maxBuffer: 16_000_000, signal: ending(world).signal, killSignal: 'SIGKILL' })

export const ffprobe = (world: World, source: string, how: readonly string[]) =>
  start(world, 'ffprobe', [...how, ...SOURCE, '-i', source], 20_000)

/** Starts every encode: quiet, without a terminal, over what a broken one left. */
export const ffmpeg = (world: World, source: string, how: readonly string[], into: string, timeout = 300_000) =>
  start(
    world,
    'ffmpeg',
    ['-hide_banner', '-nostdin', '-y', ...SOURCE, '-i', source, '-map_metadata', '0', ...how, into],
    timeout,
  )
