/** What went wrong in this page lately, for reports of faults. */
import { when } from './announce.ts'

interface ErrorBufferEntry {
  at: string
  where: string
  msg: string
}

const MOST = 20
const LONGEST = 300

/** Oldest first. */
export const _bmErrBuf: ErrorBufferEntry[] = []

export function _bmErrPush(where: string, msg: string) {
  _bmErrBuf.push({ at: new Date().toISOString(), where, msg: msg.slice(0, LONGEST) })
  if (_bmErrBuf.length > MOST) _bmErrBuf.shift()
}

Object.assign(globalThis, { _bmErrBuf })

addEventListener('error', ({ message }) => _bmErrPush('window', message || 'error'))
addEventListener('unhandledrejection', ({ reason }) =>
  _bmErrPush('promise', String(reason?.message ?? reason ?? 'rejection')),
)
// What someone searched for or asked about stands behind the question mark, and is nobody's business.
when('requestFailed', ({ where, error }) => _bmErrPush(where.replace(/\?.*/s, ''), error))
