/** Clearing a place: of what the person wrote there, or of everything. */
import { html } from 'lit-html'
import { Eraser } from 'lucide'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'

/**
 * Builds the menu entries that clear a conversation or channel. Each entry asks for confirmation
 * first, then sends a DELETE through this helper. The count in the answer goes into the closing
 * toast, and without an answer nothing more is shown.
 */
const remove = (where: string) => attempt(() => api<{ deleted: number }>('DELETE', where))

export const clearMine = (id: string, name: string): CtxMenuItem => ({
  icon: icon(Eraser),
  label: 'Clear MY messages here',
  async fn() {
    const words = html`Deletes every message YOU sent in <b>${name}</b>. Others' messages stay.`
    if (!(await confirmModal('Clear your messages?', words, 'Clear Mine'))) return
    // The trailing `mine` is all that sets this path apart from the one in clearAll: without it
    // the request covers everyone's messages.
    const answer = await remove(path`/api/channels/${id}/messages/mine`)
    if (answer) toast(`🧹 Cleared ${answer.deleted} of your messages`)
  },
})

export const clearAll = (id: string, name: string): CtxMenuItem => ({
  icon: icon(Eraser),
  label: 'Clear ALL history',
  danger: true,
  async fn() {
    const words = html`Deletes EVERY message in <b>${name}</b> for everyone. Cannot be undone.`
    if (!(await confirmModal('Clear ALL history?', words, 'Clear All'))) return
    const answer = await remove(path`/api/channels/${id}/messages`)
    if (answer) toast(`🧨 Cleared ${answer.deleted} messages`)
  },
})
