/** Callers' addresses, kept only as hashes that change with the day. */
import { createHash } from 'node:crypto'
import { dayKey } from '../../common/calendar.ts'

export const dlHashIp = (ip: string) =>
  createHash('sha256')
    .update(`${ip || '?'}|${dayKey()}`)
    .digest('hex')
    .slice(0, 16)
