/** What happened in each call while this page was open, in the call's own words. */
import { lsGet } from '../page/storage.ts'
import { call } from './call.ts'

interface Entry {
  at: number
  evt: string
}

const MOST = 100
const logs = new Map<string, readonly Entry[]>()

export const callLog = (): readonly Entry[] => logs.get(call.channel ?? '') ?? []

/** Adds to the log of the call that the page is in. */
export function voiceLog(evt: string) {
  if (call.channel) logs.set(call.channel, [...callLog(), { at: Date.now(), evt }].slice(-MOST))
}

/** Faults of the transport that people can do nothing about. */
export function debugLog(error: unknown) {
  if (lsGet('bm_debug') === '1') console.warn('[brimlake:voice]', error)
}
