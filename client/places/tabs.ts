/** The places where this person was last, newest first: the tabs above the conversation. */
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { placeIds } from './find.ts'

const KEY = 'bm_chantabs'
const MOST = 8

export const chanTabs = () => jparse<string[]>(lsGet(KEY), []).filter((id) => typeof id === 'string')

export const saveChanTabs = (ids: readonly string[]) => lsSet(KEY, JSON.stringify(ids.slice(0, MOST)))

export const trackChanTab = (id: string) => void (id && saveChanTabs([id, ...chanTabs().filter((tab) => tab !== id)]))

/** Tabs whose place is still there. */
export function knownTabs() {
  const known = placeIds()
  return chanTabs().filter((id) => known.has(id))
}
