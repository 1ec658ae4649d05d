/** What someone keeps for themselves about others: another name, and a memo. They never leave this device. */
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { aliases } from '../people/users.ts'

const memos = jparse<Record<string, string>>(lsGet('bm_memos'), {})
export const memoOf = (id: string) => memos[id] ?? ''
export const aliasOf = (id: string) => aliases[id] ?? ''

function write(notes: Record<string, string>, key: string, id: string, text: string) {
  if (text) notes[id] = text
  else delete notes[id]
  lsSet(key, JSON.stringify(notes))
}

export function keepNotes(id: string, alias: string, memo: string) {
  write(aliases, 'bm_aliases', id, alias.trim().slice(0, 24))
  write(memos, 'bm_memos', id, memo.trim().slice(0, 200))
  repaint()
}
