/** Times as people type them in a command, and as notices tell them. */
import { dated } from '../page/format.ts'

/** What is to happen at a time, once or every day. */
export interface Timed {
  /** Epoch milliseconds. */
  at: number
  text: string
  /** HH:MM, for every day. */
  daily: string | null
}

const UNITS: Readonly<Record<string, number>> = { s: 1_000, m: 60_000, h: 3_600_000, d: 86_400_000 }

export const newId = () => Math.random().toString(36).slice(2, 10).padEnd(8, '0')

/** The next time that the clock here shows these hours and minutes. */
export function nextAt(time: string, now = Date.now()) {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  const next = new Date(now)
  next.setHours(hours, minutes, 0, 0)
  if (next.getTime() <= now) next.setDate(next.getDate() + 1)
  return next.getTime()
}

/** Reads "10m call mom" and "daily 09:00 stand up". */
export function timed(typed: string, now = Date.now()): Timed | undefined {
  const [, hours = '', minutes = '', each] = /^daily\s+(\d{1,2}):(\d{2})\s+(.+)$/is.exec(typed.trim()) ?? []
  if (each) {
    const daily = `${hours.padStart(2, '0')}:${minutes}`
    return { at: nextAt(daily, now), text: each, daily }
  }
  const [, count, unit = '', text] = /^(\d+)\s*([smhd])\s+(.+)$/is.exec(typed.trim()) ?? []
  const at = now + Number(count) * (UNITS[unit.toLowerCase()] ?? 0)
  // Nobody's calendar goes further.
  return text && !Number.isNaN(new Date(at).getTime()) ? { at, text, daily: null } : undefined
}

export const whenOf = ({ at, daily }: Pick<Timed, 'at' | 'daily'>) => (daily ? `daily ${daily}` : dated(at))

/** The entry that a command names by its place in the list, from 1. */
export const without = <Entry>(list: readonly Entry[], typed: string) =>
  list.filter((_entry, i) => i + 1 !== Number(typed))
