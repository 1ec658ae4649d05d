/** The places where this person was last, newest first: the tabs above the conversation. */
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'

const KEY = 'bm_chantabs'
const MOST = 8

export const chanTabs = () => jparse<string[]>(lsGet(KEY), []).filter((id) => typeof id === 'string')

export const saveChanTabs = (ids: readonly string[]) => lsSet(KEY, JSON.stringify(ids.slice(0, MOST)))

export const trackChanTab = (id: string) => void (id && saveChanTabs([id, ...chanTabs().filter((tab) => tab !== id)]))

/** Tabs whose place is still there. */
export function knownTabs() {
  const known = new Set([...S.dms, ...S.guilds.flatMap(({ channels }) => channels)].map(({ id }) => id))
  return chanTabs().filter((id) => known.has(id))
}
