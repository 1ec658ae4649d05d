/** Which groups of the lists are folded: kept on this device. */
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

const KEY = 'bm_collapsed'
const collapsed = jparse<Record<string, boolean>>(lsGet(KEY), {})

export const isCollapsed = (key: string, atFirst = false) => collapsed[key] ?? atFirst

export function toggleCollapsed(key: string, atFirst = false) {
  collapsed[key] = !isCollapsed(key, atFirst)
  lsSet(KEY, JSON.stringify(collapsed))
  repaint()
}
