/** What someone keeps for themselves about others: another name, and a memo. They never leave this device. */
import { keptFor } from '../page/kept.ts'
import { aliases, keepAliases } from '../people/users.ts'

type Notes = Readonly<Record<string, string>>

const memos = keptFor<Notes>('bm_memos', {})
export const memoOf = (id: string) => memos.read()[id] ?? ''
export const aliasOf = (id: string) => aliases[id] ?? ''

function changed(notes: Notes, id: string, text: string): Notes {
  const { [id]: _before, ...others } = notes
  return text ? { ...others, [id]: text } : others
}

export function keepNotes(id: string, alias: string, memo: string) {
  keepAliases(changed(aliases, id, alias.trim().slice(0, 24)))
  memos.write(changed(memos.read(), id, memo.trim().slice(0, 200)))
}
