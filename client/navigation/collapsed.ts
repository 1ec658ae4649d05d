/** Which groups of the lists are folded: kept on this device. */
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

const KEY = 'bm_collapsed'
let collapsed = jparse<Readonly<Record<string, boolean>>>(lsGet(KEY), {})

/** All of them: a new record after each change. */
export const folds = () => collapsed

export const isCollapsed = (key: string, atFirst = false) => collapsed[key] ?? atFirst

export function toggleCollapsed(key: string, atFirst = false) {
  collapsed = { ...collapsed, [key]: !isCollapsed(key, atFirst) }
  lsSet(KEY, JSON.stringify(collapsed))
  repaint()
}
