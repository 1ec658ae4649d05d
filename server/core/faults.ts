/** The world's own faults: each gets a short id that people can quote, and a line in the fault log. */
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { now } from './ids.ts'

/** Records a fault and answers its id. `request` is the method and the route's pattern: real paths may hold tokens. */
export type SrvErr = (place: string, error: unknown, request?: string) => string

export interface Faults extends SrvErr {
  /** The last hundred lines, oldest first. */
  latest(): string[]
}

/** Lines in the fault log, and in what of it staff see. */
const KEPT = 499
const SHOWN = 100

function textOf(error: unknown) {
  try {
    const { stack, message } = error instanceof Error ? error : { stack: '', message: String(error ?? '') }
    return (stack || message || 'unknown').slice(0, 500).replace(/\r?\n/g, ' | ')
  } catch {
    return 'unknown'
  }
}

export const faultLog = (appRoot: string) => join(appRoot, 'data', 'errors.log')

function linesIn(file: string) {
  try {
    return readFileSync(file, 'utf8').split('\n').filter(Boolean)
  } catch {
    return []
  }
}

export function openFaults(appRoot: string): Faults {
  const file = faultLog(appRoot)
  let count = 0
  /** Lines that the disk refused: they go into the log with the next one that it takes. */
  let unlogged: string[] = []

  function log(line: string) {
    unlogged = [...unlogged, line].slice(-SHOWN)
    try {
      mkdirSync(dirname(file), { recursive: true })
      appendFileSync(file, `${unlogged.join('\n')}\n`, { mode: 0o600 })
      unlogged = []
      const lines = linesIn(file)
      if (lines.length > KEPT) writeFileSync(file, `${lines.slice(-KEPT).join('\n')}\n`)
    } catch {}
  }

  const srvErr: SrvErr = (place, error, request = '') => {
    count = (count + 1) % 36 ** 3
    const id = count.toString(36).padStart(3, '0')
    const text = textOf(error)
    console.error(`[err #${id}] ${place} ${text.slice(0, 200)}`)
    log(`${now()} #${id} ${place} ${request} :: ${text}`)
    return id
  }
  return Object.assign(srvErr, { latest: () => [...linesIn(file), ...unlogged].slice(-SHOWN) })
}
