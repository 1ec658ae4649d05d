/** In conversations that want it: how far the other has read, and telling them how far oneself has. */
import { api, path } from '../page/api.ts'
import { S } from '../page/state.ts'
import { isIncognito } from '../people/accounts.ts'

/** The last message reported by conversation, for as long as the page is open. */
const reported = new Map<string, string>()

/** The person's newest message, once the other has read that far. */
export function seenMessage() {
  const dm = S.activeDM
  const other = dm?.memberIds.find((id) => id !== S.user?.id)
  if (!dm?.readReceipts || !other) return undefined
  const read = S.messages.findIndex(({ id }) => id === dm.readBy?.[other])
  const own = S.messages.findLastIndex(({ authorId }) => authorId === S.user?.id)
  return own >= 0 && read >= own ? S.messages[own]?.id : undefined
}

/** Tells the world what was read here last, unless the person is here incognito. */
export async function reportRead() {
  if (isIncognito()) return
  const dm = S.activeDM
  const newest = S.messages.findLast(({ authorId }) => authorId !== S.user?.id)
  if (!dm?.readReceipts || document.hidden || !newest || reported.get(dm.id) === newest.id) return
  reported.set(dm.id, newest.id)
  await api('POST', path`/api/dms/${dm.id}/read`, { mid: newest.id }).catch(() => reported.delete(dm.id))
}
