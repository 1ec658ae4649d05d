/** Files for tests, and sending them as the page does. */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Member, openTestWorld } from '../test-world.ts'

type TestWorld = Awaited<ReturnType<typeof openTestWorld>>

/** A film or a sound, as the system's ffmpeg writes it. */
export function media(name: string, ...how: string[]) {
  const folder = mkdtempSync(join(tmpdir(), 'brimlake-media-'))
  try {
    const file = join(folder, name)
    execFileSync('ffmpeg', ['-v', 'error', ...how, file])
    return readFileSync(file)
  } finally {
    rmSync(folder, { recursive: true })
  }
}

/** Moving test pictures, so many lines high. */
export const film = (lines: number, { seconds = 1, rate = 5 } = {}) => [
  ...['-f', 'lavfi', '-i', `testsrc=size=${lines * 2}x${lines}:rate=${rate}:duration=${seconds}`],
]
export const tone = (seconds = 1) => ['-f', 'lavfi', '-i', `sine=frequency=440:duration=${seconds}`]

interface Sent {
  name?: string
  type?: string
  query?: string
  /** Form fields that come before the file, and after it. */
  before?: Record<string, string>
  after?: Record<string, string>
}

type Answer = Awaited<ReturnType<Member['post']>>

export async function send(
  { address }: TestWorld,
  { token }: Member,
  content: string | Uint8Array,
  sent: Sent = {},
): Promise<Answer> {
  const form = new FormData()
  for (const [name, value] of Object.entries(sent.before ?? {})) form.append(name, value)
  const bytes = new Uint8Array(Buffer.from(content))
  form.append('file', new Blob([bytes], { type: sent.type ?? 'text/plain' }), sent.name ?? 'a.txt')
  for (const [name, value] of Object.entries(sent.after ?? {})) form.append(name, value)
  const headers = { authorization: `Bearer ${token}` }
  const answer = await fetch(`${address}/api/upload?${sent.query ?? ''}`, { method: 'POST', headers, body: form })
  return { status: answer.status, body: await answer.json() }
}

/** Has ffmpeg write what every browser plays. */
export const PLAIN = ['-c:v', 'libx264', '-pix_fmt', 'yuv420p', '-c:a', 'aac']

export const fileOf = ({ settings }: TestWorld, url: string) => join(settings.uploadDir, url.slice('/uploads/'.length))

/** A file's codecs, lines and colours, as another program finds them. */
export const look = (file: string) =>
  execFileSync('ffprobe', ['-v', 'error', '-show_entries', 'stream=codec_name,height,pix_fmt', '-of', 'csv=p=0', file])
    .toString()
    .trim()
    .replaceAll('\n', ' ')

/** What lies in the world's upload folder, hashes included. */
export const stored = ({ settings }: TestWorld) =>
  readdirSync(settings.uploadDir, { recursive: true })
    .map(String)
    .filter((name) => name !== '.hashes')
