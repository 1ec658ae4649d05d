/** The world's own faults: each gets a short id that people can quote, and a line in the fault log. */
import { appendFileSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { now } from './ids.ts'

/** Records a fault and answers its id. `request` is the method and the route's pattern: real paths may hold tokens. */
export type SrvErr = (place: string, error: unknown, request?: string) => string

const textOf = (error: unknown) => {
  const { stack, message } = error instanceof Error ? error : { stack: '', message: String(error ?? '') }
  return (stack || message || 'unknown').slice(0, 500).replace(/\r?\n/g, ' | ')
}

export const faultLog = (appRoot: string) => join(appRoot, 'data', 'errors.log')

export function openFaults(appRoot: string): SrvErr {
  const file = faultLog(appRoot)
  let count = 0

  return (place, error, request = '') => {
    count = (count + 1) % 36 ** 3
    const id = count.toString(36).padStart(3, '0')
    const text = textOf(error)
    console.error(`[err #${id}] ${place} ${text.slice(0, 200)}`)
    try {
      appendFileSync(file, `${now()} #${id} ${place} ${request} :: ${text}\n`, { mode: 0o600 })
      const lines = readFileSync(file, 'utf8').split('\n')
      if (lines.length > 500) writeFileSync(file, lines.slice(-500).join('\n'))
    } catch {
      return '000'
    }
    return id
  }
}
