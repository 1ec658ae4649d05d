/** How far an update is, for the page that waits and for the taskbar; and downloads that tell it. */
import type { UpdateProgress } from '../../common/bridge.ts'
import { quietly, type Shell } from '../shell.ts'
import { refused } from './sources.ts'

export function report(shell: Shell, progress: UpdateProgress) {
  shell.updateProgress = progress
}

export const showInTaskbar = ({ windows }: Shell, progress: number | 'unknown' | null) =>
  quietly(() => windows.main?.setProgress(progress))

/** After a failure nothing is on its way any more. */
export function rest(shell: Shell) {
  report(shell, { phase: 'idle', done: 0, total: 0 })
  showInTaskbar(shell, null)
}

export const TICK = 2 ** 20

/** Fetches a file whole, and tells of every mebibyte on the way. */
export async function download(shell: Shell, from: string, url: string, expected = 0, most = Number.POSITIVE_INFINITY) {
  const answer = await fetch(url)
  if (!answer.ok) throw await refused(answer)
  const length = Number(answer.headers.get('content-length')) || expected
  if (length > most) throw new Error('too big')
  const chunks: Uint8Array[] = []
  let done = 0
  // The type of the stream does not tell that it can be gone through.
  for await (const chunk of (answer.body ?? []) as AsyncIterable<Uint8Array>) {
    chunks.push(chunk)
    const before = done
    done += chunk.length
    if (done > most) throw new Error('too big')
    if (length && done < length && Math.floor(before / TICK) === Math.floor(done / TICK)) continue
    report(shell, { phase: 'downloading', done, total: length || done, from })
    if (length) showInTaskbar(shell, Math.min(1, done / length))
  }
  return Buffer.concat(chunks)
}
