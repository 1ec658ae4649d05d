/** Sizes, times and kinds of files, as people read them. */
import type { PresenceEntry } from '../../common/gateway.ts'
import { S } from './state.ts'

export function fmtSize(bytes: number) {
  const size = Number(bytes) || 0
  if (size < 1_024) return `${Math.round(size)} B`
  if (size < 1_048_576) return `${(size / 1_024).toFixed(1)} KB`
  if (size < 1_073_741_824) return `${(size / 1_048_576).toFixed(1)} MB`
  return `${(size / 1_073_741_824).toFixed(2)} GB`
}

interface File {
  mime?: string
  name?: string
}

export const playableVideo = ({ mime = '', name = '' }: File) =>
  /^video\/(mp4|webm|ogg)$/i.test(mime) || /\.(mp4|webm|ogv|ogg|m4v)$/i.test(name)

export const playableAudio = ({ mime = '', name = '' }: File) =>
  /^audio\/(mpeg|mp3|wav|ogg|opus|webm)$/i.test(mime) || /\.(mp3|wav|ogg|opus|m4a|flac)$/i.test(name)

const clocks = new Map<string, Intl.DateTimeFormat>()

/** Making a clock takes far longer than reading it. */
function clock(options: Intl.DateTimeFormatOptions) {
  const key = JSON.stringify(options)
  const known = clocks.get(key) ?? new Intl.DateTimeFormat([], options)
  clocks.set(key, known)
  return known
}

/** The time of day, by twelve or twenty-four hours as this device was set. */
export function tfmt(time: string | number, more: Intl.DateTimeFormatOptions = {}) {
  const date = new Date(time)
  if (Number.isNaN(date.getTime())) return ''
  // Without h23, some languages write the first hour of the day as 24.
  const hours: Intl.DateTimeFormatOptions =
    S.settings.timefmt === '24' ? { hour: '2-digit', hourCycle: 'h23' } : { hour: 'numeric', hour12: true }
  return clock({ ...hours, minute: '2-digit', ...more }).format(date)
}

/** The day and the time, as a hint beside a time of day alone. */
export const dated = (time: string | number) =>
  clock({ dateStyle: 'medium', timeStyle: 'short' }).format(new Date(time))

const both = (first: number, unit: string, second: number, part: string) =>
  second ? `${first}${unit} ${second}${part}` : `${first}${unit}`

export function fmtDurCli(ms: number) {
  const minutes = Math.floor(Math.max(0, ms || 0) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (!hours) return `${minutes}m`
  if (hours < 48) return both(hours, 'h', minutes % 60, 'm')
  return both(Math.floor(hours / 24), 'd', hours % 24, 'h')
}

/** How long ago that was, always rounded down. */
export function ago(time: number) {
  const minutes = Math.floor((Date.now() - time) / 60_000)
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes}m ago`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}h ago` : `${Math.floor(hours / 24)}d ago`
}

/** For how long someone has been at it. */
export const actDur = ({ activity, activitySince }: Partial<PresenceEntry>) =>
  activity && activitySince ? ` · ${fmtDurCli(Date.now() - activitySince)}` : ''
