/** Messages that the person marked to find again. */
import type { Bookmark } from '../../common/records/store.ts'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { attempt, toast } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'

/**
 * Keeps the list of bookmarks that the server answers and asks for it afresh after one is added or
 * dropped, so no copy is edited by hand here.
 */
export const bookmarks = fetched(
  async () => (await api<{ bookmarks: readonly Bookmark[] }>('GET', '/api/bookmarks')).bookmarks,
)

export async function bookmark({ id }: ClientMessage) {
  if (!(await attempt(() => api('POST', '/api/bookmarks', { messageId: id })))) return
  toast('🔖 Bookmarked — find it in 📥 Inbox')
  // While the list has no value yet, there is nothing on show to renew.
  if (bookmarks.value) bookmarks.load()
}

export async function dropBookmark(messageId: string) {
  if (await attempt(() => api('DELETE', path`/api/bookmarks/${messageId}`))) bookmarks.load()
}
