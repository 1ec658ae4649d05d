/** What someone keeps for themselves about others: another name, and a memo. They never leave this device. */
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { aliases } from '../people/users.ts'

const memos = jparse<Record<string, string>>(lsGet('bm_memos'), {})
export const memoOf = (id: string) => memos[id] ?? ''
export const aliasOf = (id: string) => aliases[id] ?? ''

function write(notes: Record<string, string>, key: string, id: string, text: string, most: number) {
  const own = text.trim().slice(0, most)
  if (own) notes[id] = own
  else delete notes[id]
  lsSet(key, JSON.stringify(notes))
  repaint()
}

export const setAlias = (id: string, text: string) => write(aliases, 'bm_aliases', id, text, 24)
export const setMemo = (id: string, text: string) => write(memos, 'bm_memos', id, text, 200)
